// make_instruments <folder> <text>...: makes an instrument file of each text, all equally loud.
//
//     Name = Warm Bass                     the instrument's own parameters, as the window names and writes them
//     Macro 1 = Brightness                 names a macro; "Macro 1 = Brightness at 40" also turns it
//
//     Layer Body                           what follows belongs to a layer of this name
//     Osc 1 Type = Saw
//     Env 2 = 5 100, 300 30 -50, 200 0     for each stage: milliseconds, level and, if it isn't straight, slope
//     FX1 Type = Chorus                    fills a slot of the layer and switches it on
//     FX1 Mix = 40                         what the slot's effect offers
//     Macro 1 > Filter 1 Cutoff = 60       lets a source move a parameter, by percent
//     Mod Wheel x LFO 1 > Osc 1 Pitch = 2  or two of them
//     Key x Max > Osc 2 Pitch = none       takes an assignment away
//
// Anything else ends the build.

#include "instrument/common/MIDIBufferImplementation.h"
#include "instrument/engine/AurikSynthesizer.h"
#include "instrument/model/ChoiceLists.h"
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/SoundDocument.h"
#include "platform/files/WholeFile.h"

#include <iostream>
#include <numeric>

using namespace fennik;

namespace
{

// Errors in a text go through here. make() puts the file's path in front, and the line number
// where there is one, and main() prints the result and returns 1.
[[noreturn]] void fail (const juce::String& text) { throw std::runtime_error (text.toStdString()); }

// Applies a text to the document line by line, as the lines come. The state between lines is the
// current layer, so order matters: plain parameters go to the instrument until the first "Layer"
// line and from then on to the layer begun last.
class InstrumentReader
{
public:
    // The layer starts as the instrument's first sound document, which must already exist. The
    // first "Layer" line takes it over instead of adding another.
    explicit InstrumentReader (InstrumentDocument& document) : instrument (document), layer (document.findDocument (DocumentType::sound, 0)) {}

    // The order of the tests decides what a line is. "Layer" comes first and uses the whole line,
    // so a layer's name may contain "=" or " > ". Assignments come before macros, because "Macro 1
    // > ..." begins like a macro's name too. "Env ?" fits only a single character after the blank,
    // so a longer name such as "Env 2 Stage Count" is set as a plain parameter.
    void readLine (const juce::String& line)
    {
        // Without "=" the name is the whole line and the value is empty.
        const juce::String name = line.upToFirstOccurrenceOf ("=", false, false).trim();
        const juce::String value = line.fromFirstOccurrenceOf ("=", false, false).trim();

        if (line.startsWith ("Layer "))
            startLayer (line.substring (6).trim());
        else if (name.contains (" > "))
            assign (name.upToFirstOccurrenceOf (" > ", false, false), name.fromFirstOccurrenceOf (" > ", false, false), value);
        else if (name.matchesWildcard ("Env ?", false))
            setEnvelope (name, value);
        else if (name.startsWith ("Macro ") && name.getTrailingIntValue() > 0)
            setMacro (name.getTrailingIntValue() - 1, value);
        else if (name.matchesWildcard ("FX? *", false))
            setEffect (name.substring (2, 3).getIntValue() - 1, name.substring (4), value);
        else if (isInLayer)
            set (*layer, findIndex (DocumentType::sound, "Sound " + name), value);
        else
            set (instrument, findIndex (DocumentType::instrument, "Instrument " + name), value);
    }

private:
    // Gives the place of a parameter within its document, not its global id, so the same index
    // serves each layer.
    static int findIndex (int type, const juce::String& longName)
    {
        const GlobalParameterId id = AurikParameterManager::findParameterIdByName (longName.toStdString());
        // The type is compared as well, because an index means something only in a document of its
        // own type.
        if (id == noParameter || getParameterLocation (id).type != type)
            fail ("there is no \"" + longName + "\"");

        return getParameterLocation (id).index;
    }

    // Turns text as the window writes it into the normalised value that setValueNoUndo() takes.
    // Plain values, such as a position in a list, have to be converted first, as setPlain does in
    // assign().
    static float readValue (const ParameterDescriptor& row, const juce::String& text) { return AurikParameterManager::getValueFromText (row, text.toStdString()); }

    static void set (BaseDocument& document, int index, const juce::String& text)
    {
        const ParameterDescriptor& row = AurikParameterManager::getDescriptor (document.getTypeIndex(), index);

        if (row.isString())
            document.setStringValueNoUndo (index, text);
        else
            document.setValueNoUndo (index, readValue (row, text));
    }

    void startLayer (const juce::String& name)
    {
        // Only the second and later "Layer" lines add a document; the first one fills the layer
        // that is already there.
        if (isInLayer)
            layer = instrument.createChild (DocumentType::sound, -1, false);

        isInLayer = true;
        layer->setStringValueNoUndo (SoundParameter::name, name);

        // Comes before the layer's own lines, so a later "Vel > Volume = 20" finds this assignment
        // and replaces it, and "Vel > Volume = none" removes it.
        assign ("Vel", "Volume", "40");

        // The instrument's own switches begin the arpeggio, and hold it.
        for (const int index : { SoundParameter::arpActive, SoundParameter::arpLatch })
            set (*layer, index, "On");

        // What a slot's values mean depends on its effect, so they are set to that effect's
        // defaults even if the text never names the slot.
        for (int slot = 0; slot < SoundDocument::numEffectSlots; ++slot)
            fillSlot (slot);
    }

    /** With the defaults of its type. */
    void fillSlot (int slot)
    {
        // The effect's rows and the slot's parameters run in the same order: the third row belongs
        // to fx (slot, 2). The type is read back from the layer, so it has to be set before this
        // is called.
        int index = 0;
        for (const ParameterDescriptor& row : AurikParameterManager::getEffectParameterDescriptors (layer->getPlainValueAsInt (SoundParameter::fxType (slot))))
            layer->setValueNoUndo (SoundParameter::fx (slot, index++), row.getNormalisedDefault());
    }

    // Counts from 0, while the text counts from 1. "Brightness at 40" gives the name "Brightness"
    // and the value 0.4. Without " at " the number is read from an empty text, which turns the
    // macro to 0.
    void setMacro (int macro, const juce::String& text)
    {
        instrument.setStringValueNoUndo (SoundParameter::macroName (macro), text.upToFirstOccurrenceOf (" at ", false, false));
        instrument.setValueNoUndo (SoundParameter::macro (macro), text.fromFirstOccurrenceOf (" at ", false, false).getFloatValue() / 100.0f);
    }

    // Traced with "5 100, 300 30 -50, 200 0": stage 00 gets "5 ms" and level "100", stage 01 "300
    // ms", "30" and a slope, stage 02 "200 ms" and "0". The stage count becomes "3" and the
    // sustain stage "2", the index of the last one.
    void setEnvelope (const juce::String& name, const juce::String& text)
    {
        const auto stages = juce::StringArray::fromTokens (text, ",", {});
        const auto setStage = [&] (const char* parameter, int stage, const juce::String& value) {
            // Stages are numbered from 0 with two digits, as in "Sound Env 2 Rate 00".
            set (*layer, findIndex (DocumentType::sound, "Sound " + name + parameter + juce::String (stage).paddedLeft ('0', 2)), value);
        };

        for (int i = 0; i < stages.size(); ++i)
        {
            // One blank stands between the numbers; a second one would make an empty token and
            // shift those after it.
            const auto numbers = juce::StringArray::fromTokens (stages[i].trim(), " ", {});
            setStage (" Rate ", i, numbers[0] + " ms");
            setStage (" Level ", i, numbers[1]);
            // Maps -100 to 100 onto 0 to 1: a slope of -50 gives 0.25. If the third number is
            // absent, StringArray answers with an empty string, which counts as 0 and gives 0.5, a
            // straight stage.
            layer->setValueNoUndo (findIndex (DocumentType::sound, "Sound " + name + " Slope " + juce::String (i).paddedLeft ('0', 2)),
                                   0.5f + 0.005f * numbers[2].getFloatValue());
        }

        set (*layer, findIndex (DocumentType::sound, "Sound " + name + " Stage Count"), juce::String (stages.size()));
        set (*layer, findIndex (DocumentType::sound, "Sound " + name + " Sustain Stage"), juce::String (stages.size() - 1));
    }

    // "Type" has to come before the slot's other lines: their names are looked up among the
    // parameters of the current effect, and a new type overwrites them with its defaults.
    void setEffect (int slot, const juce::String& name, const juce::String& text)
    {
        if (name == "Type")
        {
            // The type goes first, since fillSlot() reads it from the layer.
            set (*layer, SoundParameter::fxType (slot), text);
            set (*layer, SoundParameter::fxActive (slot), "On");
            fillSlot (slot);
            return;
        }

        const auto [index, row] = findEffectParameter (slot, name);
        // Uses the effect's own row to read the text. set() would choose the row by index alone,
        // without regard to the slot's effect.
        layer->setValueNoUndo (index, readValue (*row, text));
    }

    // Answers with the index in the sound document and the row that describes it. The row is
    // pointed to, not copied, so it must outlive the call.
    std::pair<int, const ParameterDescriptor*> findEffectParameter (int slot, const juce::String& name) const
    {
        int index = 0;
        for (const ParameterDescriptor& row : AurikParameterManager::getEffectParameterDescriptors (layer->getPlainValueAsInt (SoundParameter::fxType (slot))))
        {
            // "Sound Delay Mod Speed" is the slot's "Mod Speed".
            if (juce::String (row.longName).fromFirstOccurrenceOf (" ", false, false).fromFirstOccurrenceOf (" ", false, false) == name)
                return { SoundParameter::fx (slot, index), &row };
            // Counts the rows passed over, which is the parameter's offset in the slot.
            ++index;
        }

        fail ("the effect has no \"" + name + "\"");
    }

    // "FX1 Mix" is looked for in the effect that slot 0 has now, so the effect's type must be set
    // before something is assigned to it.
    int findDestination (const juce::String& name) const
    {
        return name.matchesWildcard ("FX? *", false) ? findEffectParameter (name.substring (2, 3).getIntValue() - 1, name.substring (4)).first
                                                     : findIndex (DocumentType::sound, "Sound " + name);
    }

    // All names are looked up before a slot is touched, so an unknown one fails without leaving
    // half an assignment.
    void assign (const juce::String& sources, const juce::String& destinationName, const juce::String& depth)
    {
        const auto findSource = [] (juce::String name) {
            // The list of sources writes macros with three digits: "Macro 1" is looked up as
            // "Macro 001".
            if (name.startsWith ("Macro "))
                name = "Macro " + juce::String (name.getTrailingIntValue()).paddedLeft ('0', 3);

            const ChoiceList names = getChoices (DisplayKind::modulationSource);
            const auto found = std::find_if (names.begin(), names.end(), [&] (const char* known) { return name == juce::String (known); });
            if (found == names.end())
                fail ("there is no source \"" + name + "\"");
            // A source's plain value is its position in the list.
            return (float) (found - names.begin());
        };

        const int destination = findDestination (destinationName);
        const float source1 = findSource (sources.upToFirstOccurrenceOf (" x ", false, false).trim());
        // With a single source, the second one is set to position 1 of the list.
        const float source2 = sources.contains (" x ") ? findSource (sources.fromFirstOccurrenceOf (" x ", false, false).trim()) : 1.0f;

        // In place of what the layer already has, or in the first free place
        const auto find = [&] (float wantedSource, int wantedDestination) {
            // Source 0 marks a free slot, whose destination doesn't matter. Otherwise the first
            // source and the destination must both agree. The second source isn't compared, so
            // "Mod Wheel x LFO 1 > Osc 1 Pitch" replaces "Mod Wheel > Osc 1 Pitch".
            for (int slot = 0; slot < SoundDocument::numAssignSlots; ++slot)
                if (layer->getPlainValue (SoundParameter::assignSource1 (slot)) == wantedSource
                    && (wantedSource == 0.0f || layer->getPlainValueAsInt (SoundParameter::assignDestination (slot)) == wantedDestination))
                    return slot;
            return -1;
        };

        int slot = find (source1, destination);
        if (slot < 0)
            slot = find (0.0f, 0);

        const auto setPlain = [&] (int index, float value) {
            layer->setValueNoUndo (index, AurikParameterManager::getDescriptor (DocumentType::sound, index).toNormalisedValue (value));
        };
        // Removing clears the first source to 0, which makes the slot free for a later assignment.
        const bool isRemoved = depth == "none";
        setPlain (SoundParameter::assignSource1 (slot), isRemoved ? 0.0f : source1);
        setPlain (SoundParameter::assignSource2 (slot), isRemoved ? 0.0f : source2);
        setPlain (SoundParameter::assignDestination (slot), isRemoved ? 0.0f : (float) destination);
        set (*layer, SoundParameter::assignDepth (slot), isRemoved ? "0" : depth);
    }

    InstrumentDocument& instrument;
    // Not owned here; points to the layer that lines apply to.
    BaseDocument* layer;
    // Kept apart from the pointer, which is set from the beginning, before any "Layer" line.
    bool isInLayer = false;
};

//==============================================================================
/** What a held chord sounds like, in dB. */
struct Loudness
{
    float level; ///< of the loudest 400 ms
    // The average of the chords' highest samples, not the highest of them all.
    float peak;
};

// Plays an instrument offline through the real synthesizer and measures the output. It is the
// engine's listener itself, but with nothing to show.
class Listener final : private EngineListener
{
public:
    /** On the average of some chords: what an instrument draws at random may make one of them louder by many decibels. */
    Loudness measure (InstrumentDocument& document)
    {
        AurikSynthesizer synthesizer (*this);
        synthesizer.prepare (blockSize, sampleRate);
        // The synthesizer has to know the document and swap it in before the first chord is
        // rendered.
        synthesizer.documentChanged (document);
        synthesizer.swapInPendingInstrument();

        constexpr int numChords = 12;
        // Starting just above zero keeps the logarithm finite: complete silence gives -120 dB for
        // both.
        double level = 1.0e-12, peak = 1.0e-6;

        for (int i = 0; i < numChords; ++i)
        {
            const auto [chordLevel, chordPeak] = playChord (synthesizer);
            // Averages are taken of energies and samples, and turned into dB only at the end.
            level += chordLevel / numChords;
            peak += chordPeak / numChords;
        }

        // Energy is already a square, so it takes a factor of 10, the peak 20.
        return { (float) (10.0 * std::log10 (level)), (float) (20.0 * std::log10 (peak)) };
    }

private:
    /** Two seconds and their end. Answers with the energy of the loudest moment, and the highest sample. */
    static std::pair<double, float> playChord (AurikSynthesizer& synthesizer)
    {
        // 4 * 100 / 10 = 40 blocks of 10 ms, which are 400 ms.
        constexpr std::size_t window = 4 * blocksPerSecond / 10;
        MIDIBufferImplementation notes, nothing;
        notes.setCapacity (16);
        std::array<float, blockSize> left, right;
        std::vector<double> energies;
        double loudest = 0.0;
        float peak = 0.0f;

        // 300 blocks: the notes start in block 0 and end in block 200, which leaves a second for
        // the release.
        for (int block = 0; block < 3 * blocksPerSecond; ++block)
        {
            for (int note : { 48, 55, 64 })
                if (block == 0 || block == 2 * blocksPerSecond)
                    notes.addEvent ({ 0, block == 0 ? 0x90 : 0x80, note, 100, MIDIMessage::noPitchOffset, 0.0 });

            // Each block starts from silence, so nothing of the last one can be counted again.
            left.fill (0.0f);
            right.fill (0.0f);
            float* out[] { left.data(), right.data() };
            synthesizer.renderNextBlock (nullptr, out, blockSize, notes, nothing);
            // No message loop runs in this tool, so its share of the work is done here between
            // blocks.
            synthesizer.doMessageThreadWork();
            // Otherwise the same events would be sent again with the next block.
            notes.clear();

            double energy = 0.0;
            for (std::size_t i = 0; i < blockSize; ++i)
            {
                peak = std::max ({ peak, std::abs (left[i]), std::abs (right[i]) });
                // The mean square over both channels: a full-scale sine on both gives about 0.5,
                // or -3 dB.
                energy += 0.5 * ((double) left[i] * left[i] + (double) right[i] * right[i]) / blockSize;
            }

            energies.push_back (energy);

            // The window moves on by one block at a time, and counts only once it is full.
            if (energies.size() >= window)
                loudest = std::max (loudest, std::accumulate (energies.end() - (long) window, energies.end(), 0.0) / window);
        }

        return { loudest, peak };
    }

    // blockSize * blocksPerSecond must equal sampleRate, or the times in playChord() are wrong.
    static constexpr std::size_t blockSize = 480;
    static constexpr float sampleRate = 48000.0f;
    static constexpr int blocksPerSecond = 100;

    bool hasDisplays() const override { return false; }
    void scopeDataArrived (GlobalParameterId, const float*, std::size_t) override {}
};

/** Sets the layers' volumes, which keep their proportions. */
void makeEquallyLoud (InstrumentDocument& document)
{
    constexpr float wantedLevel = -22.0f, highestPeak = -6.0f;
    const Loudness now = Listener().measure (document);
    // The smaller gain wins, so the peak limits how far a sharp sound is raised. At a level of -30
    // and a peak of -10, min (8, 4) gives 4 dB.
    const float gain = std::min (wantedLevel - now.level, highestPeak - now.peak);

    for (int i = 0; i < document.getNumChildren(); ++i)
    {
        BaseDocument& layer = *document.getChild (i);
        if (layer.getTypeIndex() != DocumentType::sound)
            continue;

        const ParameterDescriptor& volume = layer.getDescriptor (SoundParameter::volume);
        // The volume's text is in dB, so the gain can simply be added there. The same sum for each
        // layer keeps their proportions.
        const float volumeNow = juce::String (AurikParameterManager::getValueText (volume, layer.getValueNoUndo (SoundParameter::volume))).getFloatValue();
        constexpr float unheardDifference = 2.0f;
        // Up to 2 dB above 0 is let through. At -3 dB and a gain of 6, the sum of 3 ends the
        // build.
        if (volumeNow + gain > unheardDifference)
            fail ("it is " + juce::String (volumeNow + gain, 1) + " dB too quiet: turn its oscillators up");

        layer.setValueNoUndo (SoundParameter::volume, AurikParameterManager::getValueFromText (volume, std::to_string (volumeNow + gain)));
    }
}

// Settings, lines, loudness and file follow in this order; an error on the way leaves before the
// file is written.
void make (const juce::File& text, const juce::File& folder)
{
    const juce::ReferenceCountedObjectPtr<InstrumentDocument> document (new FennikInstrumentDocument());
    InstrumentReader reader (*document);
    // These come before the text is read, so that its lines can replace them.
    document->setStringValueNoUndo (InstrumentParameter::author, "Corvane");
    document->setValueNoUndo (InstrumentParameter::syncExternal, 1.0f);

    // Who records a movement of the macros finds a bar that repeats.
    document->setValueNoUndo (InstrumentParameter::modSeqLoop, 1.0f);
    // Takes a plain 4 and a global id, unlike the normalised values above.
    document->setPlainValue (getParameterId (DocumentType::instrument, 0, InstrumentParameter::modSeqLength), 4.0f);

    int number = 0;

    for (const juce::String& line : juce::StringArray::fromLines (text.loadFileAsString()))
    {
        // Blank lines and comments count too, so the number is the one an editor shows.
        ++number;
        try
        {
            if (const juce::String bare = line.trim(); bare.isNotEmpty() && ! bare.startsWithChar ('#'))
                reader.readLine (bare);
        }
        catch (const std::exception& error)
        {
            fail (text.getFullPathName() + ":" + juce::String (number) + ": " + error.what());
        }
    }

    try
    {
        // Needs the finished instrument, since any line may change how loud it is.
        makeEquallyLoud (*document);
    }
    catch (const std::exception& error)
    {
        fail (text.getFullPathName() + ": " + error.what());
    }

    juce::MemoryBlock state;
    document->getStateInformation (state);
    // Only the text's name counts, not its folder: "bass/Warm.txt" becomes
    // "Warm.fennikinstrument".
    const juce::File file = folder.getChildFile (text.getFileNameWithoutExtension() + ".fennikinstrument");
    if (! corvane::writeWholeFile (file, state.getData(), state.getSize()))
        fail ("can't write " + file.getFullPathName());
}

} // namespace

// Stops at the first text that fails; instruments already written stay.
int main (int count, char** arguments)
{
    try
    {
        // juce::File expects absolute paths, here and for the texts.
        const juce::File folder (juce::String::fromUTF8 (arguments[1]));
        folder.createDirectory();
        for (int i = 2; i < count; ++i)
            make (juce::File (juce::String::fromUTF8 (arguments[i])), folder);
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
