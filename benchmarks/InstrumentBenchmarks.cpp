// What a second of 48 kHz costs in Fennik, as a ratio to the reference loop.

#include "Cost.h"
#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/InstrumentDocument.h"
#include "instrument/model/ParameterIndices.h"
#include "tests/host/Plugin.h"
#include "tests/instrument/SampleFiles.h"

#include <chrono>
#include <cstdio>
#include <memory>
#include <string>
#include <thread>
#include <vector>

using namespace fennik;

namespace
{

// What to play and on which sound. The path is empty for sounds without a sample, and the settings
// go to the first sound of the instrument.
struct Case
{
    std::string name;
    int numNotes;
    double goal;
    std::vector<std::pair<int, float>> settings; ///< plain values of the sound's parameters
    std::string samplePath {};
};

// Gives the slots 50 to 149 a destination but neither source nor depth, so they are filled in
// without being set to do anything.
std::vector<std::pair<int, float>> unusedAssignments()
{
    std::vector<std::pair<int, float>> settings;

    for (int slot = 50; slot < 150; ++slot)
        settings.push_back ({ SoundParameter::assignDestination (slot), (float) SoundParameter::pan });

    return settings;
}

/** The whole layer through these effects, as they are when they are chosen */
std::vector<std::pair<int, float>> through (const std::vector<int>& kinds)
{
    std::vector<std::pair<int, float>> settings { { SoundParameter::effectMix, 1.0f } };

    for (int slot = 0; slot < (int) kinds.size(); ++slot)
    {
        // The position in the list is the slot, so the effects take the slots in the order in
        // which they are named; the same kind may come several times.
        const auto kind = kinds[(std::size_t) slot];
        settings.push_back ({ SoundParameter::fxActive (slot), 1.0f });
        settings.push_back ({ SoundParameter::fxType (slot), (float) kind });
        int number = 0;

        // A descriptor's place in the list is taken as the number of the parameter in its slot, so
        // the two orders have to agree.
        for (const auto& row : AurikParameterManager::getEffectParameterDescriptors (kind))
            settings.push_back ({ SoundParameter::fx (slot, number++), row.defaultValue });
    }

    return settings;
}

/** A loop of 440 Hz in stereo */
std::string writeSample (const files::Folder& folder)
{
    files::Wav wav;
    wav.channels = { files::sine (48000, 48000.0 / 440.0), files::sine (48000, 48000.0 / 440.0) };
    // MIDI note 69 is the A of 440 Hz, so the root matches the sine.
    wav.rootNote = 69;
    // A period is 48000 / 440, about 109.09 frames. Frame 1200 is the start of period 11 and frame
    // 46800, the first after the loop, that of period 429, so the loop holds 418 whole periods and
    // has no click at its seam.
    wav.loopStart = 1200;
    wav.loopLastFrame = 46799;
    return folder.write ("Loop.wav", wav.bytes());
}

/** Two saws, a filter with an envelope and an LFO, and the amplitude's envelope */
std::vector<std::pair<int, float>> classic()
{
    using namespace SoundParameter;
    // Plain values as the sound's parameters count them. They are copies, so they have to follow
    // when the instrument's lists of types or sources change.
    enum { saw = 4, lowPass12 = 2, lfo1 = 14, env1 = 18, max = 1 };

    return {
        { osc1Type, saw }, { osc2Type, saw }, { osc2Active, 1.0f }, { osc2Detune, 0.1f },
        { filter1Active, 1.0f }, { filter1Type, lowPass12 }, { filter1Cutoff, 0.5f }, { filter1Resonance, 0.5f },
        { assignSource1 (10), env1 }, { assignSource2 (10), max }, { assignDestination (10), filter1Cutoff }, { assignDepth (10), 0.5f },
        { assignSource1 (11), lfo1 }, { assignSource2 (11), max }, { assignDestination (11), filter1Cutoff }, { assignDepth (11), 0.3f },
    };
}

std::vector<Case> cases (const std::string& samplePath)
{
    // Numbers of the effect kinds: distortion is 0, chorus 1, delay 5 and hall 6.
    enum { distortion, chorus, delay = 5, hall };
    using namespace SoundParameter;

    // The row with unused assignments has the same goal as the one without: they should add next
    // to nothing.
    return {
        { "silent", 0, 0.1, {} },
        { "silent, four reverbs", 0, 0.1, through ({ hall, hall, hall, hall }) },
        { "one note", 1, 1.0, {} },
        { "one note, distortion", 1, 2.0, through ({ distortion }) },
        { "one note, distortion, chorus, delay, hall", 1, 5.0, through ({ distortion, chorus, delay, hall }) },
        { "64 notes of a new instrument", 64, 30.0, {} },
        { "64 notes, a hundred unused assignments", 64, 30.0, unusedAssignments() },
        { "64 notes, two oscillators and a filter", 64, 70.0, classic() },
        { "64 notes of a looped stereo sample", 64, 34.0, { { osc1Type, 0.0f } }, samplePath },
    };
}

// Settings are made in a document of their own and reach the plug-in as a saved state, the way a
// project would load them. That allows plain values and a sample path.
std::vector<char> makeState (const Case& c)
{
    const juce::ReferenceCountedObjectPtr<InstrumentDocument> instrument { new FennikInstrumentDocument };
    instrument->setValueNoUndo (InstrumentParameter::voiceCount, 1.0f);

    for (const auto& [index, value] : c.settings)
        instrument->findChild (DocumentType::sound, 0)->setPlainValue (index, value);

    instrument->findChild (DocumentType::sound, 0)->setStringValueNoUndo (SoundParameter::osc1SamplePath, c.samplePath);

    juce::MemoryBlock state;
    instrument->getStateInformation (state);

    // Copied out, since the memory block ends with this function.
    return { state.begin(), state.end() };
}

double measure (const Case& c)
{
    host::Plugin plugin ("Fennik");
    plugin.setChunk (makeState (c));
    plugin.start (benchmarkSampleRate, benchmarkBlockSize);

    // Each note has its own key, from 30 up to 93 for 64 notes, so none strikes a key that is
    // already down. No note-off follows, so the keys stay held during the measurement.
    for (int i = 0; i < c.numNotes; ++i)
        plugin.queueMidi (i, { 0x90, (unsigned char) (30 + i), 100 });

    // Two seconds go by untimed, so that the notes have begun and the start of the sounds isn't
    // measured.
    plugin.process (benchmarkSampleRate * 2);

    std::vector<float> left (benchmarkBlockSize), right (benchmarkBlockSize);
    float* outputs[] { left.data(), right.data() };
    return costOfASecond ([&] (int) { plugin.processBlock (nullptr, outputs, benchmarkBlockSize); });
}

/** Twenty pads of a project begin with the same beat: what their first block costs, or one of the next. */
double measureTogether (bool isFirstBlock)
{
    constexpr int numInstances = 20;
    // Only the settings matter here; name, notes and goal are never read.
    Case pad { "", 0, 0.0, classic() };
    pad.settings.push_back ({ SoundParameter::unisonCount, 7.0f });
    const auto state = makeState (pad);

    std::vector<std::unique_ptr<host::Plugin>> plugins;
    std::vector<float> left (benchmarkBlockSize), right (benchmarkBlockSize);
    float* outputs[] { left.data(), right.data() };

    // The instances run one after the other into the same two buffers. Each overwrites the one
    // before, as nobody listens to the sum.
    const auto processBlock = [&]
    {
        for (auto& plugin : plugins)
            plugin->processBlock (nullptr, outputs, benchmarkBlockSize);
    };

    // A first block comes only once in an instance's life, so every round needs twenty new ones.
    // None of this is timed.
    const auto prepare = [&]
    {
        // The old instances go before the new ones come, so there are never forty at once.
        plugins.clear();

        for (int i = 0; i < numInstances; ++i)
        {
            plugins.push_back (std::make_unique<host::Plugin> ("Fennik"));
            plugins.back()->setChunk (state);
            plugins.back()->start (benchmarkSampleRate, benchmarkBlockSize);
        }

        // They lie open for a second before the song starts.
        for (int i = 0; i < benchmarkSampleRate / benchmarkBlockSize; ++i)
        {
            processBlock();
            // Gives other threads a chance to run between the blocks.
            std::this_thread::sleep_for (std::chrono::milliseconds (1));
        }

        // Four keys in each of twenty instances make 80 notes, all queued for the same coming
        // block.
        for (auto& plugin : plugins)
            for (const auto key : { 48, 55, 60, 64 })
                plugin->queueMidi (0, { 0x90, (unsigned char) key, 100 });

        // Takes the chord's first block out of the measurement, so that the timed one is the
        // second.
        if (! isFirstBlock)
            processBlock();
    };

    return costOfABlock (prepare, processBlock);
}

} // namespace

int main()
{
    std::printf ("%-42s%8s%8s\n", "Fennik", "cost", "goal");

    // The user's own preferences may share the work among several processors, and his display may go away meanwhile.
    const files::Folder folder;
    // Has to happen before the first plug-in is made, so that it finds the empty folder and not
    // the user's.
    setenv ("HOME", folder.path.c_str(), 1);
    setenv ("DISPLAY", ":none", 1);

    for (const auto& c : cases (writeSample (folder)))
    {
        const auto cost = measure (c);
        std::printf ("%-42s%8.2f%8.1f%s\n", c.name.c_str(), cost, c.goal, cost > c.goal ? "  too slow" : "");
    }

    // Both runs build their own instances and don't depend on each other. The second block sets
    // the goal for the first, which may cost twice as much: if the one costs 20, the other passes
    // up to 40.
    const auto next = measureTogether (false), first = measureTogether (true);
    std::printf ("%-42s%8.2f%8.1f%s\n", "the first chord of twenty pads", first, 2.0 * next, first > 2.0 * next ? "  too slow" : "");
    std::printf ("%-42s%8.2f\n", "the block after it", next);

    std::printf ("\nA cost of 1 is that of eight biquads in series on two channels.\n");
}
