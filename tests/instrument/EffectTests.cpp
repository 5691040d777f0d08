// The effects of a layer, as a musician hears them.

#include "PlayedInstrument.h"
#include "instrument/engine/ModulationPlan.h"
#include "instrument/model/AurikParameterManager.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace fennik;

namespace
{

// Renders short notes through the effect slots of a sound and compares the signals, or their peaks
// and steps, with one another. A test builds its sound with startAnew() and choose(), and play()
// loads it into the plug-in and returns the first channel. Changes to the document are heard only
// from the next play(), and they stay until they are overwritten or startAnew() replaces the
// document.
class Effects : public testing::Test, protected PlayedInstrument
{
protected:
    // The values are the numbers that fxType and the descriptors are asked with, so their order is
    // fixed. numKinds has to stay last, as it ends the loop over all effects.
    enum { distortion, chorus, phaser, compressor, filter, delay, naturalReverb, plateReverb, nonlinearReverb, numKinds };

    /** A sound whose notes are all the same. */
    void startAnew()
    {
        document = new FennikInstrumentDocument;
        sound().setPlainValue (SoundParameter::osc1Type, 4); // a saw
        sound().setPlainValue (SoundParameter::osc1StartPhase, 0.5);
    }

    /** Sends the whole layer through an effect with the settings that it has when it is chosen. */
    void choose (int slot, int kind, const std::map<int, float>& changes = {})
    {
        sound().setPlainValue (SoundParameter::effectMix, 1.0);
        sound().setPlainValue (SoundParameter::fxActive (slot), 1.0);
        sound().setPlainValue (SoundParameter::fxType (slot), kind);
        int number = 0;

        // The place of a row is the number of its setting. All settings get their defaults first,
        // so changes needs to name only what differs, and choosing again leaves nothing of the
        // slot's former settings.
        for (const auto& row : AurikParameterManager::getEffectParameterDescriptors (kind))
            sound().setValueNoUndo (SoundParameter::fx (slot, number++), row.getNormalisedDefault());

        for (auto [setting, value] : changes)
            sound().setValueNoUndo (SoundParameter::fx (slot, setting), value);
    }

    /** What the instrument makes of a short note. */
    host::Signal play (int length = 24000, int blockSize = 512)
    {
        // Loading comes first, so the note meets the document as it is now. It lasts 4800 samples,
        // a tenth of a second, and whatever sounds later is release or effect.
        load();
        plugin.start (48000.0, blockSize);
        plugin.queueNote (0, 4800, 48);
        return plugin.process (length, {}, { blockSize }).front();
    }
};

} // namespace

TEST_F (Effects, AreHeardInEverySlot)
{
    startAnew();
    const auto dry = play();

    for (int kind = 0; kind < numKinds; ++kind)
    {
        host::Signal first;

        for (int slot = 0; slot < 4; ++slot)
        {
            startAnew();
            choose (slot, kind);

            if (kind == compressor) // It does nothing until it is told to.
                for (const int setting : { SoundCompressorParameter::threshold, SoundCompressorParameter::ratio })
                    sound().setValueNoUndo (SoundParameter::fx (slot, setting), 0.4f);

            const auto wet = play();
            EXPECT_GT (host::maxDifference (wet, dry), 0.002f) << kind << " " << slot;
            EXPECT_GT (host::rms (wet), 0.001) << kind << " " << slot;

            if (slot == 0)
                first = wet;

            // Every slot must sound like the first one. For slot 0 the signal is compared with
            // itself and passes.
            EXPECT_LT (host::maxDifference (wet, first), 1e-5f) << kind << " " << slot;
        }
    }

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());
}

TEST_F (Effects, FollowOneAnotherInTheOrderOfTheirSlots)
{
    // Puts a low-pass and a decimator into slots 0 and 1; 1 - slotOfLowPass is the other one. If
    // the low-pass is in slot 0, the steps of the decimator reach the output as they are; in slot
    // 1 it smooths them.
    const auto getLargestStep = [this] (int slotOfLowPass)
    {
        const auto chooseFilter = [this] (int slot, FilterType type)
        { choose (slot, filter, { { SoundFilterParameter::type, (float) type / 11.0f }, { SoundFilterParameter::cutoff, 0.5f } }); };

        startAnew();
        chooseFilter (slotOfLowPass, FilterType::lowPass24);
        chooseFilter (1 - slotOfLowPass, FilterType::decimator);
        // Looks at samples 2400 to 4800, the second half of the held note, away from its onset and
        // its end.
        return host::largestStep (host::slice (play(), 2400, 2400));
    };

    EXPECT_GT (getLargestStep (0), 10.0f * getLargestStep (1)) << "only a low-pass behind it softens what the decimator makes";
}

TEST_F (Effects, RepeatANoteByTheTempoOfTheSong)
{
    document->setValueNoUndo (InstrumentParameter::syncExternal, 1.0f);
    choose (0, delay, { { SoundDelayParameter::clockActive, 1.0f }, { SoundDelayParameter::clock, 17.5f / 24.0f }, { SoundDelayParameter::mix, 1.0f } });

    for (const double tempo : { 150.0, 90.0 })
    {
        plugin.transport.tempo = tempo;
        plugin.transport.isPlaying = true;
        // 19200 samples at a tempo of 150 and 32000 at 90. The note itself is over long before, at
        // 4800.
        const auto quarter = (int) (48000.0 * 60.0 / tempo);
        const auto wet = play (2 * quarter);
        // The window ends 100 samples before the beat, so an echo that comes too early is caught
        // here and one that comes too late in the next line.
        EXPECT_LT (host::peak (host::slice (wet, quarter - 1000, 900)), 1e-4f) << tempo;
        EXPECT_GT (host::peak (host::slice (wet, quarter, 1000)), 0.01f) << tempo;
    }
}

TEST_F (Effects, LetTheBeginningOfANoteThroughASlowCompressor)
{
    const auto getPeak = [this] (float attack, float release)
    {
        startAnew();
        choose (0, compressor, { { SoundCompressorParameter::threshold, 0.3f }, { SoundCompressorParameter::ratio, 0.9f },
                                 { SoundCompressorParameter::attack, attack }, { SoundCompressorParameter::release, release } });
        // From 10 to 60 ms after the start, when a fast attack already holds the note down and a
        // slow one still lets it pass.
        return host::peak (host::slice (play(), 480, 2400));
    };

    EXPECT_GT (getPeak (1.0f, 0.0f), 1.5f * getPeak (0.0f, 1.0f));
}

TEST_F (Effects, MoveWithTheModulationMatrix)
{
    const auto cutoff = SoundParameter::fx (1, SoundFilterParameter::cutoff);
    startAnew();
    choose (1, filter, { { SoundFilterParameter::cutoff, 0.9f } });
    const auto bright = play();

    choose (1, filter, { { SoundFilterParameter::cutoff, 0.3f } });
    const auto dark = play();

    /** While the note is held and envelopes have risen */
    const auto difference = [] (const host::Signal& a, const host::Signal& b)
    { return host::maxDifference (host::slice (a, 2400, 2400), host::slice (b, 2400, 2400)); };

    sound().setPlainValue (SoundParameter::assignSource2 (20), ModulationSource::max);
    sound().setPlainValue (SoundParameter::assignDestination (20), cutoff);
    // The cutoffs of the dark and the bright sound are 0.6 apart, 0.3 and 0.9, and the depth is
    // the square root of that, about 0.775.
    sound().setPlainValue (SoundParameter::assignDepth (20), std::sqrt (0.6f));
    sound().setPlainValue (SoundParameter::env1Trigger, 2); // only the effect needs this envelope, but every note starts it

    for (const int source : { (int) ModulationSource::max, (int) ModulationSource::env1, (int) ModulationSource::env4 })
    {
        sound().setPlainValue (SoundParameter::assignSource1 (20), source);
        const auto moved = play();
        // The moved sound need not equal the bright one, since an envelope takes its time. It has
        // to be at least a fifth nearer to it than the unmodulated dark one.
        EXPECT_LT (difference (moved, bright), 0.8f * difference (dark, bright)) << source;
    }
}

TEST_F (Effects, MoveAlikeInAnyBlockSize)
{
    startAnew();
    choose (0, filter, { { SoundFilterParameter::cutoff, 0.6f } });
    sound().setPlainValue (SoundParameter::lfo1Rate1, 0.7); // 12 Hz
    sound().setPlainValue (SoundParameter::lfo1StartPhase1, 0.5);
    sound().setPlainValue (SoundParameter::assignSource1 (20), ModulationSource::lfo1);
    sound().setPlainValue (SoundParameter::assignSource2 (20), ModulationSource::max);
    sound().setPlainValue (SoundParameter::assignDestination (20), SoundParameter::fx (0, SoundFilterParameter::cutoff));
    sound().setPlainValue (SoundParameter::assignDepth (20), 0.6);

    // At 12 Hz the LFO goes round once in 4000 samples, so the note hears more than one turn. A
    // block of 960 is almost a quarter of it: an effect that moved only once a block would differ
    // clearly from blocks of 64.
    const auto expected = play (4800, 64), inLongBlocks = play (4800, 960);
    EXPECT_LT (host::maxDifference (inLongBlocks, expected), 1e-3f * host::peak (expected));
}

TEST_F (Effects, RingOutIntoSilence)
{
    choose (0, plateReverb);
    choose (1, delay);
    // A minute of sound through the reverb and then the delay, from a note of a tenth of a second.
    const auto tail = play (60 * 48000);
    // One second in, something must still ring, or the silence asked for below would prove
    // nothing.
    EXPECT_GT (host::peak (host::slice (tail, 48000, 4800)), 1e-4f);
    // From 50 seconds to the end every sample has to be exactly zero, not just very small.
    EXPECT_EQ (host::peak (host::slice (tail, 50 * 48000)), 0.0f);
}
