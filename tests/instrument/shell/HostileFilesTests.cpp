// Flipped, cut and extended files of every kind that the instrument reads. FUZZ_SECONDS=3600 makes it a long run, FUZZ_SEED
// another one.

#include "instrument/common/AutomationLanes.h"
#include "instrument/engine/ArpPattern.h"
#include "instrument/guibuilder/GUIComponentBuilder.h"
#include "instrument/presets/PresetLibrary.h"
#include "instrument/samples/MultiSampleManager.h"
#include "instrument/shell/AurikAudioProcessor.h"
#include "tests/instrument/SampleFiles.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <chrono>
#include <functional>
#include <random>

namespace fennik
{

namespace
{

int getSetting (const char* name, int otherwise)
{
    const char* const value = std::getenv (name);
    return value != nullptr ? std::atoi (value) : otherwise;
}

class Damage
{
public:
    explicit Damage (unsigned seed) : generator (seed) {}

    std::string inBytes (std::string bytes)
    {
        for (int i = 1 + below (6); --i >= 0 && ! bytes.empty();)
        {
            const size_t place = below (bytes.size()), length = std::min (bytes.size() - place, 1 + below (64));

            switch (below (7))
            {
                case 0: bytes[place] = (char) below (256); break;
                case 1: bytes[place] = (char) (bytes[place] ^ (1 << below (8))); break;
                case 2: bytes.resize (place); break;
                case 3: bytes.erase (place, length); break;
                case 4: bytes.insert (below (bytes.size()), bytes.substr (place, length)); break;
                case 5: bytes.replace (place, std::min<size_t> (4, length), below (2) == 0 ? "\xff\xff\xff\x7f" : "\xff\xff\xff\xff"); break;
                default: bytes.replace (place, std::min<size_t> (9, length), "999999999"); break;
            }
        }

        return bytes;
    }

    /** Leaves the document whole but for values that no one could have set. */
    std::string inValues (std::string text)
    {
        const char* const odd[] = { "nan", "inf", "-inf", "1e30", "-1e30", "-1", "0", "0.5", "1", "3", "127", "1e-40", "" };
        const std::string label = "value=\"";

        for (int i = 1 << below (8); --i >= 0;)
            if (const size_t found = text.find (label, below (text.size())); found != std::string::npos)
            {
                const size_t start = found + label.size();
                text.replace (start, text.find ('"', start) - start, odd[below (std::size (odd))]);
            }

        return text;
    }

private:
    size_t below (size_t end) { return generator() % end; }

    std::minstd_rand generator;
};

juce::MemoryInputStream toStream (const std::string& bytes) { return { bytes.data(), bytes.size(), false }; }
juce::String toText (const std::string& bytes) { return juce::String::createStringFromData (bytes.data(), (int) bytes.size()); }

std::string getPattern()
{
    juce::MidiMessageSequence notes;
    for (int i = 0; i < 8; ++i)
    {
        notes.addEvent (juce::MidiMessage::noteOn (1, 60 + i, (juce::uint8) 90), 240.0 * i);
        notes.addEvent (juce::MidiMessage::noteOff (1, 60 + i), 240.0 * i + 200.0);
    }

    juce::MidiFile file;
    file.setTicksPerQuarterNote (960);
    file.addTrack (notes);
    juce::MemoryOutputStream stream;
    file.writeTo (stream);
    return { static_cast<const char*> (stream.getData()), stream.getDataSize() };
}

std::string getFactoryInstrument (const char* name)
{
    juce::MemoryBlock bytes;
    EXPECT_TRUE (juce::File (INSTRUMENT_FOLDER).getChildFile (name + juce::String (".fennikinstrument")).loadFileAsData (bytes)) << name;
    return bytes.toString().toStdString();
}

/** Hands over a state, plays a chord and lets it go, as a host does. */
void play (AurikAudioProcessor& processor, const std::string& state)
{
    processor.setStateInformation (state.data(), (int) state.size());

    for (int block = 0; block < 12; ++block)
    {
        juce::AudioBuffer<float> sound (2, 1024);
        juce::MidiBuffer notes;

        for (int note : { 40, 60, 64, 67 })
            if (block % 6 == 0)
                notes.addEvent (block == 0 ? juce::MidiMessage::noteOn (1, note, 0.8f) : juce::MidiMessage::noteOff (1, note), note);

        processor.processBlock (sound, notes);

        for (int i = 0; i < sound.getNumSamples(); ++i)
            ASSERT_TRUE (std::abs (sound.getSample (0, i)) < 100.0f) << sound.getSample (0, i);
    }
}

std::string getMovement()
{
    AutomationLanes lanes;
    for (int beat = 0; beat < 8; ++beat)
        lanes.getLane (3)[beat] = 0.1f * (float) beat;

    return lanes.toString().toStdString();
}

} // namespace

TEST (HostileFiles, NeitherCrashNorHangNorTakeAllMemory)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    AurikAudioProcessor processor;
    processor.prepareToPlay (48000.0, 1024);
    juce::Component window;
    GUIComponentBuilder builder (processor.getController(), window);
    const files::Folder folder;

    const auto write = [&] (const juce::String& name, const std::string& bytes) { return juce::File (folder.write (name.toStdString(), bytes)); };
    const auto loadSample = [&] (const char* name) {
        return [&, name] (const std::string& bytes) {
            LoadError error = LoadError::none;
            juce::SharedResourcePointer<MultiSampleManager>()->loadMultiSample (write (name, bytes), error);
        };
    };

    const FennikInstrumentDocument instrument;
    juce::MemoryOutputStream instrumentText, soundText;
    instrument.writeToStream (instrumentText);
    instrument.getChild (instrument.getNumChildren() - 1)->writeToStream (soundText);

    const std::string wav = files::Wav { { files::sine (300, 50.0) }, 48000, 60, 0, 10, 90 }.bytes();
    write ("sine.wav", wav);
    const files::Exs exs { false, 60, -1, 25, 10, 90, "/Disk", "sine.wav", wav };

    Damage damage ((unsigned) getSetting ("FUZZ_SEED", 1));
    const auto playState = [&] (const std::string& bytes) { play (processor, bytes); };

    const struct
    {
        const char* kind;
        std::string bytes;
        std::function<void (const std::string&)> read;
        std::string (Damage::*harm) (std::string) = &Damage::inBytes;
    } cases[] = {
        { "instrument", getFactoryInstrument ("Cathedral Dust"), playState },
        { "values", getFactoryInstrument ("Cathedral Dust"), playState, &Damage::inValues },
        { "arpeggio", getFactoryInstrument ("Clockwork Garden"), playState, &Damage::inValues },
        { "sound", soundText.toString().toStdString(),
          [] (const std::string& bytes) {
              const juce::ReferenceCountedObjectPtr<InstrumentDocument> tree (new InstrumentDocument());
              auto stream = toStream (bytes);
              tree->createChildDocumentFromStream (tree.get(), stream);
          } },
        { "preset", instrumentText.toString().toStdString().substr (0, 3000),
          [&] (const std::string& bytes) { PresetLibrary::readPresetInfo (write ("a.fennikinstrument", bytes)); } },
        { "wav", wav, loadSample ("a.wav") },
        { "exs", exs.bytes(), loadSample ("a.exs") },
        { "sf2", files::SoundFont().bytes(), loadSample ("a.sf2") },
        { "sfz", "<group> key=60 <region> sample=sine.wav lokey=0 hikey=90 loop_start=3 loop_end=200\n", loadSample ("a.sfz") },
        { "pattern", getPattern(), [&] (const std::string& bytes) { ArpPattern::fromMidiFile ({ bytes.data(), bytes.size() }); } },
        { "movement", getMovement(), [] (const std::string& bytes) { AutomationLanes (toText (bytes)); } },
        { "definition",
          "<juce-ui><colours><colour name='a' argb='ff102030'/></colours><fonts><font name='f' size='12'/></fonts><frames><component "
          "bounds='0,0,90,90'><parameterslider bounds='1,1,20,20' index='Sound Pan'/><envelope stageCount='8' bounds='2,2,60,20' autoIndex='true' "
          "rate00='Sound Env 1 Rate 00'/><textbutton menu='true' index='Sound FX1 Type' font='f'/></component></frames></juce-ui>",
          [&] (const std::string& bytes) { builder.build (toText (bytes), {}); } },
    };

    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::seconds (getSetting ("FUZZ_SECONDS", 4));

    for (int round = 0; round < 20 || Clock::now() < end; ++round)
    {
        for (const auto& c : cases)
        {
            SCOPED_TRACE (c.kind + (" in round " + std::to_string (round)));
            const std::string bytes = (damage.*c.harm) (c.bytes);
            const auto start = Clock::now();
            const size_t memory = mallinfo2().hblkhd;
            c.read (bytes);

            ASSERT_LT (Clock::now() - start, std::chrono::seconds (20));
            ASSERT_LT (mallinfo2().hblkhd, memory + (size_t) 500e6);
            ASSERT_FALSE (HasFailure());
        }
    }
}

} // namespace fennik
