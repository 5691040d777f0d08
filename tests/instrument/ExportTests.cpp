// An export, in the longest blocks, against what was heard while the song was played.

#include "PlayedInstrument.h"
#include "instrument/engine/ModulationPlan.h"
#include "instrument/model/AurikParameterManager.h"

#include <gtest/gtest.h>

using namespace fennik;
using namespace SoundParameter;

namespace
{

using Settings = std::vector<std::pair<int, double>>;

// Entries are applied in order, so a parameter that both lists hold ends with the value from the
// second one. That is how a case overrides a default of an effect.
Settings operator+ (Settings first, const Settings& others)
{
    first.insert (first.end(), others.begin(), others.end());
    return first;
}

// Four entries fill one slot of the modulation. Only the first source is chosen by the caller, the
// second one is set to ModulationSource::max.
Settings assign (int slot, int source, int destination, double depth)
{
    return { { assignSource1 (slot), source }, { assignSource2 (slot), ModulationSource::max }, { assignDestination (slot), destination }, { assignDepth (slot), depth } };
}

/** The whole layer through an effect as it is when it is chosen */
Settings through (int kind)
{
    Settings settings { { effectMix, 1.0 }, { fxActive (0), 1.0 }, { fxType (0), kind } };
    int number = 0;

    // The place of a row among the descriptors is also its number within the effect, so none may
    // be skipped here.
    for (const auto& row : AurikParameterManager::getEffectParameterDescriptors (kind))
        settings.push_back ({ fx (0, number++), row.getNormalisedDefault() });

    return settings;
}

class Export : public testing::Test, protected PlayedInstrument
{
protected:
    /** A chord whose keys are released one after the other, a wheel that moves while the next note sounds, and a note after a rest. */
    host::Signal play (const Settings& settings, int blockSize, double firstBeat = 0.0)
    {
        // A new document for each performance, so that no setting of the previous case stays
        // behind.
        document = new FennikInstrumentDocument;
        document->setValueNoUndo (arpActive, 1.0f);

        // The case's own settings come last and win over the two that all cases begin with.
        for (const auto& [index, value] : Settings { { osc1Type, 4.0 }, { osc1StartPhase, 0.5 } } + settings)
            sound().setPlainValue (index, (float) value);

        load();
        plugin.transport.isPlaying = true;
        plugin.transport.ppqPosition = firstBeat;
        plugin.start (48000.0, blockSize);

        // The chord starts together at 1003, but its keys are released at 10003 and 9903, 100
        // samples apart. The note at 19007 lasts until 31007, so the wheel at 23456 moves while it
        // sounds. The rest then goes on until 110021.
        plugin.queueNote (1003, 9000, 60);
        plugin.queueNote (1003, 8900, 48);
        plugin.queueNote (19007, 12000, 55);
        plugin.queueMidi (23456, { 0xb0, 1, 127 });
        plugin.queueNote (110021, 12000, 50);
        return plugin.process (125000, {}, { blockSize }).front();
    }
};

} // namespace

// Blocks of 16 samples give the reference. The same song is then played in longer blocks, and once
// from a later beat, and has to come out nearly sample for sample the same.
TEST_F (Export, SoundsAsTheSongWasPlayed)
{
    enum { phaser = 2, filter = 4 };
    const auto cutoff = fx (0, SoundFilterParameter::cutoff);
    // The added cutoff replaces the default that the effect brings along, so the filter starts low
    // and a modulation has something to open.
    const Settings closedFilter = through (filter) + Settings { { cutoff, 0.3 } };
    const Settings gate { { lfoMonoActive (0), 1.0 }, { lfoClockActive (0), 1.0 }, { lfo1Shape1, 2.0 }, { lfo1ClockRate1, 7.5 / 36.0 }, { lfo1StartPhase1, 1.0 } };

    const struct
    {
        const char* what;
        Settings settings;
    } cases[] {
        { "an envelope opens an effect", closedFilter + assign (20, ModulationSource::env1, cutoff, 0.8) },
        { "an envelope that notes share opens an effect", closedFilter + assign (20, ModulationSource::env4, cutoff, 0.8) + Settings { { envTrigger (3), 2.0 } } },
        { "a wheel opens an effect", closedFilter + assign (20, ModulationSource::modWheel, cutoff, 0.8) },
        { "a phaser wakes", through (phaser) },
        { "an LFO moves the arpeggio's clock", Settings { { arpActive, 1.0 }, { arpClock, 8.5 / 36.0 }, { lfo1StartPhase1, 0.4 }, { lfo1Rate1, 0.6 } } + assign (20, ModulationSource::lfo1, arpClock, 0.4) },
        { "a gate is locked to the song", gate + assign (20, ModulationSource::lfo1, volume, 0.8) },
        { "a note glides from a chord", { { glideActive, 1.0 }, { glideRate, 0.5 } } },
    };

    for (const auto& c : cases)
    {
        const auto played = play (c.settings, 16);
        // Measured from the last note on, which comes after the rest. The tolerance below is a
        // thousandth of this peak, and an effect that stayed asleep would fail here.
        const auto loudness = host::peak (host::slice (played, 110021));
        EXPECT_GT (loudness, 0.01f) << c.what;

        // 441 is no multiple of 16, so its blocks begin at other places than those of the
        // reference. 4096 is one, but puts many events into one block.
        for (const int blockSize : { 441, 4096 })
            EXPECT_LT (host::maxDifference (play (c.settings, blockSize), played), 1e-3f * loudness) << c.what << ", in blocks of " << blockSize;

        // 32 beats are eight bars of four, so whatever is locked to the song should stand where it
        // stood at beat 0.
        EXPECT_LT (host::maxDifference (play (c.settings, 1024, 32.0), played), 1e-3f * loudness) << c.what << ", from bar 9";
    }
}

/** The engine takes blocks that are longer than announced in pieces, and has to know where in the song each of them begins. */
TEST_F (Export, FindsItsPlaceInTheSongThoughItHasItsOwnTempo)
{
    document->setPlainValue (getParameterId (DocumentType::instrument, 0, InstrumentParameter::syncExternal), 0.0f);
    document->setPlainValue (getParameterId (DocumentType::instrument, 0, InstrumentParameter::tempo), 171.0f);

    for (const auto& [index, value] : Settings { { osc1StartPhase, 0.5 }, { lfoMonoActive (0), 1.0 }, { lfoClockActive (0), 1.0 }, { lfo1ClockRate1, 8.5 / 36.0 }, { lfo1StartPhase1, 0.5 } }
                                           + assign (20, ModulationSource::lfo1, oscPitch (0), 0.5))
        sound().setPlainValue (index, (float) value);

    load();
    plugin.transport.isPlaying = true;

    // Both runs hand over 4096 samples at a time and differ only in what was announced. With 64
    // announced, such a block is 64 times too long. The note at 5003 starts 907 samples into the
    // second block, which is inside a piece and not at its edge.
    const auto play = [this] (int announcedBlockSize)
    {
        plugin.stop();
        plugin.start (48000.0, announcedBlockSize);
        // Set back for each run, as the second one has to begin at the same beat as the first.
        plugin.transport.ppqPosition = 0.0;
        plugin.queueNote (5003, 12000, 60);
        return plugin.process (24000, {}, { 4096 }).front();
    };

    const auto expected = play (4096);
    EXPECT_GT (host::peak (expected), 0.01f);
    // The clocked LFO moves the pitch, so a piece that took a wrong place in the song would drift
    // away from the expected wave.
    EXPECT_LT (host::maxDifference (play (64), expected), 1e-3f * host::peak (expected));
}
