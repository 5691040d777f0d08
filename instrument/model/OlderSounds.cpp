/*
 * Brings a sound read from an older format to today's meaning of its settings, so that it sounds
 * as it did, and tells which format number a sound needs when written. The number stored in the
 * sound decides which steps of Update run; each changes values past the undo history and adds a
 * line to the report for the user. Reading and writing share findNewSettings, which lists the
 * settings whose values once sounded different, so both sides agree on what is affected.
 */
#include "instrument/model/OlderSounds.h"

#include "instrument/common/StoredNumbers.h"
#include "instrument/common/ValueMeanings.h"
#include "instrument/model/ParameterIndices.h"

#include <algorithm>

namespace fennik
{

namespace
{

struct NewSetting
{
    int index;
    // Subtracted from the plain value, not the normalised one.
    int difference; ///< to the one that sounds as it did
    const char* name;
};

/** Until format 7, the effects' filters of 24 dB had 12, and random arpeggios left out the highest octave. */
std::vector<NewSetting> findNewSettings (const SoundDocument& sound)
{
    // One difference serves every type from lowPass24 to notch24, so FilterType has to keep the 12
    // dB types in the same order and spacing as those of 24 dB.
    constexpr int lowPass12 = (int) FilterType::lowPass12, lowPass24 = (int) FilterType::lowPass24, notch24 = (int) FilterType::notch24;
    constexpr int randomDirection = 5;
    std::vector<NewSetting> settings;

    const auto getPlain = [&sound] (const ParameterDescriptor& row, int index) { return (int) row.toPlainValue (sound.getValueNoUndo (index)); };
    const auto getOwn = [&] (int index) { return getPlain (AurikParameterManager::getDescriptor (DocumentType::sound, index), index); };

    for (int slot = 0; slot < SoundDocument::numEffectSlots; ++slot)
    {
        const auto index = SoundParameter::fx (slot, SoundFilterParameter::type);
        // Read as a filter type whatever the slot holds; the number means something only once the
        // test below has confirmed a filter.
        const auto type = getPlain (AurikParameterManager::getEffectParameterDescriptors (EffectKind::filter).rows[SoundFilterParameter::type], index);

        if (sound.getEffectKind (slot) == EffectKind::filter && type >= lowPass24 && type <= notch24)
            settings.push_back ({ index, lowPass24 - lowPass12, "Filter Type" });
    }

    // At a range of 0 there was no higher octave to leave out. A range of 2 sounded like 1 does
    // now, hence the difference of 1.
    if (getOwn (SoundParameter::arpDirection) == randomDirection && getOwn (SoundParameter::arpOctaveRange) > 0)
        settings.push_back ({ SoundParameter::arpOctaveRange, 1, "Arp Octave Range" });

    return settings;
}

class Update
{
public:
    Update (SoundDocument& soundToUpdate, juce::String& reportToWrite) : sound (soundToUpdate), report (reportToWrite) {}

    void limitUnisonCount()
    {
        const auto normalised = sound.getValueNoUndo (SoundParameter::unisonCount);
        const auto& row = sound.getDescriptor (SoundParameter::unisonCount);
        // Worked out by hand from the stored number, which may be negative: with a minimum of 1
        // and 10 steps, -0.1 gives 1 - 1 = 0, which is then raised to 1.
        const auto count = juce::roundToInt (row.minimum + normalised * row.numSteps); // also below the minimum

        if (count < 1)
        {
            report << "Unison Count changed from " << count << " to 1, normal value was " << normalised << "\n";
            set (SoundParameter::unisonCount, 1.0f);
        }
    }

    void takeLfoLevels (const std::array<float, 2>& levels)
    {
        report << "LFO Depth controls updated\n";
        set (SoundParameter::lfo1Level, levels[0]);
        set (SoundParameter::lfo2Level, levels[1]);

        for (int i = 0; i < SoundDocument::numAssignSlots; ++i)
        {
            const auto slot = sound.getAssignSlot (i);

            // The first LFO pairs with macro index 30 and the second with 31. Just these pairs
            // lose the macro as their second source; an LFO joined with any other macro keeps it.
            for (int lfo = 0; lfo < 2; ++lfo)
                if (slot.source1 == ModulationSource::lfo (lfo) && slot.source2 == ModulationSource::macro (30 + lfo))
                    set (SoundParameter::assignSource2 (i), ModulationSource::max);
        }
    }

    /** These settings came with format 5; until then the effects sounded like this. */
    void setNewEffectParameters()
    {
        for (int slot = 0; slot < SoundDocument::numEffectSlots; ++slot)
        {
            const auto kind = sound.getEffectKind (slot);

            // Slots count from 0 in the code and from 1 in the report.
            const auto setParameter = [&] (int parameter, float value, const char* change)
            {
                set (SoundParameter::fx (slot, parameter), value);
                report << "FX " << slot + 1 << " " << change << "\n";
            };

            if (kind == EffectKind::distortion)
                setParameter (SoundOverdriveParameter::mix, 1.0f, "Drive Mix set to 100%");
            else if (kind == EffectKind::chorus)
                setParameter (SoundChorusParameter::rampDepth, 0.0f, "Chorus Ramp set to 0%");
            else if (kind == EffectKind::delay)
                setParameter (SoundDelayParameter::pan, 0.5f, "Delay Pan set to center");
            else if (kind >= EffectKind::naturalReverb && kind <= EffectKind::nonlinearReverb)
                setParameter (SoundReverbParameter::pan, 0.5f, "Reverb Pan set to center");
        }
    }

    /** The range of the pitch wheel was an assignment like any other. */
    void moveOutPitchBendRange()
    {
        for (int i = 0; i < SoundDocument::numAssignSlots; ++i)
        {
            const auto slot = sound.getAssignSlot (i);

            // Only a plain assignment of the wheel to pitch is a bend range; one scaled by a
            // further source stays an assignment.
            if (slot.destination != SoundParameter::pitch || ! slot.joins (ModulationSource::pitchBend, ModulationSource::max))
                continue;

            const auto depth = sound.getPlainValue (SoundParameter::assignDepth (i));
            // Taken before the loop below clears the depth.
            const auto semitones = (float) deepestPitchModulation * toModulationDepth (depth);
            report << "Pitch Bend Up/Down set to " << (int) semitones << "\n";

            // Runs over neighbouring indices, so it needs the slot's parameters to lie together,
            // with source 1 first and depth last.
            for (int parameter = SoundParameter::assignSource1 (i); parameter <= SoundParameter::assignDepth (i); ++parameter)
                set (parameter, 0.0f);

            // A depth of 72 semitones becomes 60 up and -60 down, while the report names 72. A
            // negative depth turns both round: -12 gives -12 up and 12 down. If several slots
            // match, the last one decides.
            const auto inRange = std::clamp (semitones, -60.0f, 60.0f);
            set (SoundParameter::pitchBendUp, inRange);
            set (SoundParameter::pitchBendDown, -inRange);
        }
    }

    bool lowerNewSettings()
    {
        // The list is complete before the first change, so no lowered value is looked at again.
        const auto settings = findNewSettings (sound);

        for (const auto& [index, difference, name] : settings)
        {
            set (index, sound.getPlainValue (index) - (float) difference);
            report << name << " changed to " << sound.getValueText (index, sound.getValueNoUndo (index)) << "\n";
        }

        return ! settings.empty();
    }

private:
    void set (int index, float plain) { sound.setValueNoUndo (index, sound.getDescriptor (index).toNormalisedValue (plain)); }

    SoundDocument& sound;
    juce::String& report;
};

} // namespace

int getFormatToWrite (const SoundDocument& sound)
{
    // With 6 or less in the file, updateSound would lower these settings at the next reading
    // although they are meant as they are. A sound without them has nothing to lower, whatever its
    // number.
    return findNewSettings (sound).empty() ? AurikParameterManager::formatVersion : 7;
}

// Returns true for a sound of format 4 or older and for one whose settings were lowered. A
// filled-in name, the emptied pattern path and the new version number don't count, and the report
// gets its "Sound" line in any case, so go by the result and not by an empty report.
bool updateSound (SoundDocument& sound, std::array<float, 2> lfoLevels, juce::String& report)
{
    const auto number = sound.getPart() + 1;
    // Read before anything changes, as the version is overwritten at the end.
    const auto format = sound.getPlainValueAsInt (SoundParameter::version);
    report << "Sound " << number << "\n";

    Update update (sound, report);

    if (format <= 4)
    {
        if (format <= 2)
            update.limitUnisonCount();

        // Format 4 alone takes the caller's levels; for other formats they are ignored.
        if (format == 4)
            update.takeLfoLevels (lfoLevels);

        update.setNewEffectParameters();
        update.moveOutPitchBendRange();
    }

    // Sounds of format 4 and older pass through here as well, after their own steps. From format 7
    // on, the values already have their present meaning and stay.
    const auto isLowered = format <= 6 && update.lowerNewSettings();

    if (sound.getStringValueNoUndo (SoundParameter::name).isEmpty())
        sound.setStringValueNoUndo (SoundParameter::name, "Sound " + juce::String (number));

    sound.setStringValueNoUndo (SoundParameter::arpPatternPath, {});
    sound.setValueNoUndo (SoundParameter::version, sound.getDefaultValue (SoundParameter::version));
    return format <= 4 || isLowered;
}

} // namespace fennik
