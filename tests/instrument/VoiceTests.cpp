// What a single voice makes of its parameters, through the built plug-in.

#include "PlayedInstrument.h"
#include "SampleFiles.h"
#include "instrument/model/AutomationTarget.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace fennik;
using namespace fennik::SoundParameter;

namespace
{

constexpr double rate = 48000.0, twoPi = 6.283185307179586;
constexpr int second = 48000;

// The order matters, as these are the plain values of the type parameter. Tests count on it: 1.0 +
// i gives sine, triangle, pulse and saw.
enum OscillatorType { sample, sine, triangle, pulse, saw, whiteNoise };
// Also plain values, with gaps where no test needs a name. The 32 modifiers reach from 26 to 57,
// so modifier1 + 31 is the last one before the macros.
enum Source { off, max, key, velocity, releaseVelocity, unison, channelPressure, polyPressure, pitchBendWheel, wheel, breathControl,
              footControl, pedal, lfo1 = 14, env1 = 18, env4 = 21, modifier1 = 26, macro1 = 58, lfo8 = 93 };

/** Plain values of the sound's parameters. */
using Settings = std::vector<std::pair<int, double>>;

// Later entries win, because set() applies them in order. Settings that switch the equaliser on,
// followed by a case with { eqActive, 0.0 }, leave it off.
Settings operator+ (Settings first, const Settings& second_)
{
    first.insert (first.end(), second_.begin(), second_.end());
    return first;
}

/** An entry of the modulation matrix. The first six are taken. */
Settings assign (int slot, int source, int destination, double depth, int source2 = max)
{
    // With the default second source, a constant 1, the depth alone scales the first source.
    return { { assignSource1 (slot), source }, { assignSource2 (slot), source2 }, { assignDestination (slot), destination }, { assignDepth (slot), depth } };
}

/** Note 33, moved to this frequency */
Settings atFrequency (int oscillator, double frequency)    { return { { oscPitch (oscillator), std::log2 (frequency / 55.0) / 16.0 } }; }

/** What a parameter is set to by a typed text: what one reads there must be what one hears. */
double typed (int index, const char* text)
{
    // Goes the way of a typed entry: the text becomes a normalised value, and the parameter's own
    // row turns that into a plain one.
    const auto& row = AurikParameterManager::getDescriptor (DocumentType::sound, index);
    return row.toPlainValue (AurikParameterManager::getValueFromText (row, text));
}

// A position in semitones, where 440 Hz is 60 of 128. An octave is 12 / 128, so 440 Hz gives
// 0.46875 and 880 Hz gives 0.5625.
double cutoffAt (double frequency)                         { return (60.0 + 12.0 * std::log2 (frequency / 440.0)) / 128.0; }

/** Full amplitude for as long as the key is down */
const Settings organ { { env4Level01, 1.0 } };

// The curve of the level controls, from 0 at 0 to 1 at 1. In between, 0.5 gives 5 * 0.5 * 0.04 =
// 0.1, and 0.8 gives about 0.42.
double gainOf (double level) { return std::pow (25.0, level) * level * 0.04; }

// Tests call set() first, then queue keys with press() and release(), and hear them with left().
// Each left() moves time on, so what a test skips and what it measures depends on the order of its
// calls. A document changed after set() has to be loaded again.
class Voices : public testing::Test, protected PlayedInstrument
{
protected:
    /** A new instrument without notes yet. Its own settings are normalised, those of the sound plain. */
    void set (const Settings& settings, const Settings& instrumentSettings = {})
    {
        // Starting from a new document keeps settings of an earlier case out of the next one.
        document = new FennikInstrumentDocument;

        for (const auto& [index, value] : settings)
            sound().setPlainValue (index, (float) value);

        for (const auto& [index, value] : instrumentSettings)
            document->setValueNoUndo (index, (float) value);

        load();
        plugin.process (1024);
    }

    // Only queues the event. The position counts samples from the start of the next processed
    // stretch.
    void press (int note, int velocity = 127, int position = 0)    { plugin.queueMidi (position, { 0x90, (unsigned char) note, (unsigned char) velocity }); }
    void release (int note, int position = 0)                      { plugin.queueMidi (position, { 0x80, (unsigned char) note, 64 }); }

    host::Signal left (int length)                                 { return plugin.process (length).front(); }

    /** The left side of a held note of a new instrument. */
    host::Signal hold (const Settings& settings, int note = 69, int velocity = 127, int length = second)
    {
        set (settings);
        press (note, velocity);
        return left (length);
    }
};

/** Of the partial near this one, from its phase in two halves of the signal. */
double frequencyNear (double expected, const host::Signal& signal)
{
    // A tone moves on by frequency * half / rate turns from one half to the next. Taking away the
    // turns of the expected frequency leaves the deviation, but only within half a turn. For a
    // signal of 48000 samples the range is 1 Hz to either side, for 9600 it is 5 Hz; anything
    // further off wraps around.
    const auto half = (int) signal.size() / 2;
    const auto phase = [&] (int start) { return std::arg (host::partial (host::slice (signal, start, half), expected)); };
    return expected + std::remainder (phase (half) - phase (0) - twoPi * std::remainder (expected * half / rate, 1.0), twoPi) / twoPi * rate / half;
}

/** Of a pure tone, from the distance between its first and its last upward crossing of 0. */
double frequencyAround (const host::Signal& signal)
{
    std::vector<double> crossings;

    // The crossing lies between two samples and is found on a straight line: from -0.1 to 0.3 it
    // is at i - 0.3 / 0.4, a quarter of the way. This is much finer than whole samples.
    for (size_t i = 1; i < signal.size(); ++i)
        if (signal[i - 1] < 0.0f && signal[i] >= 0.0f)
            crossings.push_back ((double) i - signal[i] / (signal[i] - signal[i - 1]));

    // As many periods as crossings, less one. A signal with fewer than two crossings, such as
    // silence, gives 0 rather than a division by 0.
    return crossings.size() > 1 ? rate * (double) (crossings.size() - 1) / (crossings.back() - crossings.front()) : 0.0;
}

double levelAt (double frequency, const host::Signal& signal) { return std::abs (host::partial (signal, frequency)); }

} // namespace

TEST_F (Voices, PlaysInTuneAtItsLevel)
{
    // Oscillator, volume and master stand at 0.8, a centred voice gets 3/4 of the gain, and the amplitude settles at a half.
    const auto expected = std::pow (gainOf (0.8), 3) * 0.75 * 0.5;

    for (const int note : { 33, 69, 100 })
    {
        const auto frequency = 440.0 * std::exp2 ((note - 69) / 12.0);
        // Leaves out the first second, in which the amplitude is still on its way to a half.
        const auto signal = host::slice (hold ({}, note, 127, 2 * second), second);
        EXPECT_NEAR (frequencyNear (frequency, signal), frequency, frequency * 1e-5) << note;
        EXPECT_NEAR (levelAt (frequency, signal) / expected, 1.0, 0.01) << note;
    }
}

TEST_F (Voices, TransposesAndBends)
{
    struct Case
    {
        Settings settings;
        double semitones;
    };

    // An octave control of 1 stands for 4 octaves and a semitone control of 1 for 12 semitones,
    // and both drop fractions towards 0: -0.74 * 4 = -2.96 gives -2 octaves, and 0.2 * 12 = 2.4
    // gives 2 semitones. A pitch of 1 is 192 semitones. The last case adds up to 24 - 12 + 0.25 -
    // 0.5 + 2 = 13.75.
    const Case cases[] {
        { { { octave, 0.25 } }, 12.0 },       { { { octave, -0.74 } }, -24.0 },      { { { semitone, 0.25 } }, 3.0 },
        { { { semitone, -1.0 } }, -12.0 },    { { { detune, 0.3 } }, 0.3 },          { { { pitch, 0.0625 } }, 12.0 },
        { { { osc1Octave, -0.25 } }, -12.0 }, { { { osc1Semitone, 0.5 } }, 6.0 },    { { { osc1Detune, -0.5 } }, -0.5 },
        { { { osc1Pitch, 0.03125 } }, 6.0 },  { { { uniTranspose (0), 7.0 } }, 7.0 },
        { { { osc1Octave, 0.5 }, { octave, -0.25 }, { osc1Detune, 0.25 }, { detune, -0.5 }, { semitone, 0.2 } }, 13.75 },
    };

    for (const auto& c : cases)
    {
        const auto expected = 440.0 * std::exp2 (c.semitones / 12.0);
        EXPECT_NEAR (frequencyNear (expected, hold (c.settings)), expected, expected * 1e-5) << c.settings.front().first;
    }

    // Different ranges up and down, and one of them negative, show that each side of the wheel
    // uses its own.
    set ({ { pitchBendUp, 12.0 }, { pitchBendDown, -5.0 } });
    press (69);

    for (const auto& [wheelPosition, semitones] : { std::pair (16383, 12.0), std::pair (0, -5.0), std::pair (8192, 0.0) })
    {
        // The 14 bits go out in two sevens, the lower ones first: the centre 8192 is sent as 0 and
        // 64.
        plugin.queueMidi (0, { 0xe0, (unsigned char) (wheelPosition & 127), (unsigned char) (wheelPosition >> 7) });
        // Gives the pitch time to arrive. The phases measured next must belong to a steady tone.
        left (1024);
        const auto expected = 440.0 * std::exp2 (semitones / 12.0);
        EXPECT_NEAR (frequencyNear (expected, left (second / 2)), expected, expected * 1e-4) << wheelPosition;
    }
}

/** The routings as the manual draws them, and a plain model of four sines that modulate each other's frequency. */
TEST_F (Voices, CombinesItsOscillatorsInTenWays)
{
    // Far enough apart for the sidebands of different routings to fall on different frequencies,
    // and all multiples of 10 Hz.
    constexpr double frequencies[] { 1000.0, 700.0, 170.0, 90.0 };

    struct Routing
    {
        const char* audible;
        std::vector<const char*> modulations; ///< from > to
    };

    // The place in this list is the value of fmAlgorithm. In the fourth, for example, 4 modulates
    // 3 and 2 modulates 1, and only 3 and 1 are heard.
    const Routing routings[] {
        { "1234", {} },
        { "123", { "4>3" } },
        { "123", { "4>3", "4>2" } },
        { "13", { "4>3", "2>1" } },
        { "12", { "4>3", "3>2" } },
        { "12", { "4>3", "3>2", "3>1" } },
        { "1", { "3>2", "2>1", "4>1" } },
        { "1", { "3>2", "4>2", "2>1" } },
        { "1", { "4>1", "3>1", "2>1" } },
        { "1", { "4>3", "3>2", "2>1" } },
    };

    for (int number = 0; number < 10; ++number)
    {
        const auto& routing = routings[number];
        const auto isAudible = [&] (int oscillator) { return std::string (routing.audible).find ((char) ('1' + oscillator)) != std::string::npos; };

        Settings settings = organ + Settings { { fmAlgorithm, number } };
        double gains[4];

        for (int i = 0; i < 4; ++i)
        {
            // Modulators stay quiet, or the sidebands would spread too far, and each has its own
            // level: 0.2, 0.16 and 0.12 for the second to the fourth. So two that are exchanged
            // are noticed.
            const auto level = isAudible (i) ? 0.5 : 0.12 + 0.04 * (3 - i); // a modulator of gain 0.01 moves the frequency by 220.5 Hz
            gains[i] = gainOf (level);
            // A start phase of 1 is one whole turn, so the sines begin at 0 as those of the model
            // do. How partials add up depends on these phases.
            settings = settings + Settings { { oscActive (i), 1.0 }, { oscLevel (i), level }, { oscStartPhase (i), 1.0 } }
                     + atFrequency (i, frequencies[i]);
        }

        // Measures the second half only, 4800 samples or 0.1 seconds, which holds whole periods of
        // all multiples of 10 Hz. So no partial leaks into its neighbours.
        constexpr int length = 9600, period = 4800; // All partials are multiples of 10 Hz.
        host::Signal expected (length);
        double phases[4] {};

        for (auto& sum : expected)
        {
            double outputs[4], modulation[4] {};

            // From the fourth down to the first, since modulations lead from a higher number to a
            // lower one. The output of a modulator is thus there before its target moves on in the
            // same sample.
            for (int i = 3; i >= 0; --i)
            {
                outputs[i] = gains[i] * std::sin (twoPi * phases[i]);
                sum += isAudible (i) ? (float) outputs[i] : 0.0f;

                // In "4>3", character 0 is the source and character 2 the target, both counted
                // from '1'.
                for (const auto* m : routing.modulations)
                    if (m[0] == '1' + i)
                        modulation[m[2] - '1'] += outputs[i];

                // Phases count turns. An output of 1 would add 22050 Hz to the target's frequency,
                // and what has been added stays in the phase for the samples that follow.
                phases[i] += (frequencies[i] + 22050.0 * modulation[i]) / rate;
            }
        }

        const auto signal = host::slice (hold (settings, 33, 127, length), period);
        // What the model leaves out: the centred pan, the volume and the master. The oscillators'
        // own levels are in gains already.
        const auto voiceGain = 0.75 * gainOf (0.8) * gainOf (0.8);
        expected = host::slice (expected, period);

        // Also visits frequencies where nothing should be. There the fixed 0.001 is the limit,
        // while strong partials get 3 percent on top.
        for (int frequency = 100; frequency < 3000; frequency += 10)
        {
            const auto wanted = levelAt (frequency, expected);
            EXPECT_NEAR (levelAt (frequency, signal) / voiceGain, wanted, 0.001 + 0.03 * wanted) << "routing " << number << ", " << frequency << " Hz";
        }
    }
}

TEST_F (Voices, RingsOneOscillatorWithAnother)
{
    // The first one with the second, or with the fourth where that one modulates it, too; heard or not
    for (const auto& [algorithm, partner] : { std::pair (0, 700.0), std::pair (9, 700.0), std::pair (6, 90.0) })
    {
        // Both partners are at level 0, so the ring modulation must work on oscillators that are
        // not heard themselves. At 0.01 the fourth moves a frequency by just 9 Hz, which hardly
        // disturbs the result.
        auto settings = organ + Settings { { fmAlgorithm, algorithm }, { ringMod, 0.5 }, { osc1Level, 0.0 }, { osc2Level, 0.0 }, { osc4Active, 1.0 }, { osc4Level, 0.01 } };

        settings = settings + atFrequency (0, 1000.0) + atFrequency (1, 700.0) + atFrequency (3, 90.0);
        const auto signal = host::slice (hold (settings, 33, 127, 9600), 4800);
        // The control at 0.5 has a gain of 0.1. A product of two sines is a pair of tones at the
        // sum and the difference of their frequencies, each with half the amplitude, hence the
        // 0.5.
        const auto expected = 0.1 * 0.5 * 0.75 * gainOf (0.8) * gainOf (0.8);
        EXPECT_NEAR (levelAt (1000.0 + partner, signal) / expected, 1.0, 0.02) << algorithm;
        EXPECT_NEAR (levelAt (1000.0 - partner, signal) / expected, 1.0, 0.02) << algorithm;
        // The carrier itself must vanish: this is what tells a ring modulation from a tremolo.
        EXPECT_LT (levelAt (1000.0, signal) / expected, 0.01) << algorithm;
    }
}

TEST_F (Voices, HearsEverySourceOfModulation)
{
    struct Case
    {
        int source;
        double value;
        Settings settings;
    };

    // Keys count from 60, so 69 gives 9 / 128. The bend 96 * 128 = 12288 is half way from 8192 to
    // the top. Modifier 1 reads modifier 2: 1 * 0.8 * 0.5 = 0.4. The last one yields the mean of
    // 0.25 and 1, which is 0.625. The release velocity reads 0.5 while the key is still down.
    const Case cases[] {
        { off, 0.0, {} },
        { max, 1.0, {} },
        { key, 9.0 / 128.0, {} },
        { velocity, 100.0 / 127.0, {} },
        { releaseVelocity, 0.5, {} },
        { channelPressure, 32.0 / 127.0, {} },
        { polyPressure, 64.0 / 127.0, {} },
        { pitchBendWheel, 0.5, {} },
        { wheel, 10.0 / 127.0, {} },
        { breathControl, 20.0 / 127.0, {} },
        { footControl, 30.0 / 127.0, {} },
        { pedal, 1.0, {} },
        { pedal, 0.0, { { sustainPedalActive, 0.0 } } },
        { lfo1, 0.5, { { lfo1Shape1, 2.0 }, { lfo1Rate1, 0.0 }, { lfo1StartPhase1, 0.1 }, { lfo1Depth1, 0.5 } } },
        { lfo8, -1.0, { { lfo8Shape1, 2.0 }, { lfo8Rate1, 0.0 }, { lfo8StartPhase1, 0.9 } } },
        { env1, 0.75, { { env1Rate01, 0.0 }, { env1Level01, 0.75 } } },
        { env4, 0.75, { { env4Rate01, 0.0 }, { env4Level01, 0.75 } } },
        { macro1, 0.25, {} },
        { modifier1, 0.4, { { modifier001SourceA, modifier1 + 1 }, { modifier001Constant, 0.5 }, { modifier002SourceA, max }, { modifier002Constant, 0.8 } } },
        { modifier1 + 31, 0.625, { { modifier032SourceA, macro1 }, { modifier032SourceB, max }, { modifier032Operation, 3.0 } } },
    };

    for (const auto& c : cases)
    {
        // For a source of 1, this depth moves the pitch by 8 semitones.
        set (organ + c.settings + Settings { { pitchBendUp, 0.0 } } + assign (10, c.source, osc1Pitch, 0.25), { { macro (0), 0.25 } });

        // Controllers arrive at sample 0 and the key at sample 1, so the note finds them in place
        // when it starts. All are sent in each case; a source that listens to the wrong one gets a
        // different value. The bend range is 0 here, so the wheel moves the pitch through the
        // matrix alone.
        for (const std::vector<unsigned char>& event : std::vector<std::vector<unsigned char>> {
                 { 0xb0, 1, 10 }, { 0xb0, 2, 20 }, { 0xb0, 4, 30 }, { 0xb0, 64, 127 }, { 0xd0, 32, 0 }, { 0xa0, 69, 64 }, { 0xe0, 0, 96 } })
            plugin.queueMidi (0, event);

        press (69, 100, 1);
        left (4096);
        const auto expected = 440.0 * std::exp2 (c.value * 8.0 / 12.0);
        EXPECT_NEAR (frequencyNear (expected, left (9600)), expected, expected * 1e-4) << "source " << c.source;
    }
}

TEST_F (Voices, HearsWhatAFingerDoesWithItsKey)
{
    for (const auto& [source, status] : { std::pair (polyPressure, 0xa0), { releaseVelocity, 0x80 } })
    {
        // A longer release keeps the tone audible after the key is let go at 4096, as the
        // measurement runs from 8192 to 17792.
        set (organ + Settings { { env4Rate02, 0.5 } } + assign (10, source, osc1Pitch, 0.25));
        press (69);
        plugin.queueMidi (4096, { (unsigned char) status, 69, 32 });
        // Comes at the same time with the highest value, so a voice that didn't check the key
        // would be clearly too high.
        plugin.queueMidi (4096, { 0xa0, 70, 127 }); // another key
        left (8192);
        // The value 32 / 127 of 8 semitones is about 2 semitones, which takes 440 Hz to about 494
        // Hz.
        EXPECT_NEAR (frequencyAround (left (9600)), 440.0 * std::exp2 (32.0 / 127.0 * 8.0 / 12.0), 0.5) << "source " << source;
    }
}

TEST_F (Voices, SpreadsAUnisonToBothSidesOfItsPitch)
{
    const auto signal = hold (organ + Settings { { unisonCount, 3.0 }, { unisonDetune, 1.0 } });

    // The three voices don't lie evenly around the note: one is on it, one a third of a semitone
    // above and one two thirds below.
    for (const auto semitones : { 0.0, 1.0 / 3.0, -2.0 / 3.0 })
        EXPECT_GT (levelAt (440.0 * std::exp2 (semitones / 12.0), signal), 0.05) << semitones;
}

TEST_F (Voices, FollowsVolumePanAndVelocity)
{
    const auto soundLevel = [] (double volumeNow) { return gainOf (0.8) * gainOf (volumeNow) * gainOf (0.8) * 0.99; };

    struct Case
    {
        Settings settings;
        int velocity;
        double left, right;
    };

    // With the pan p, the left side gets 1 - p * p and the right one 1 - (1 - p) * (1 - p). The
    // centre gives 0.75 on both, and 0.75 gives 0.4375 and 0.9375. In the unison cases the second
    // voice plays an octave higher, so 440 Hz shows the first voice alone: a spread of 0.3 puts it
    // at 0.2 and one of 0.5 at 0.1. A wheel at rest with a depth of 0.5 halves the volume.
    const Case cases[] {
        { {}, 1, 0.75 * soundLevel (0.8 - 0.0625 * 126.0 / 127.0), 0.75 * soundLevel (0.8 - 0.0625 * 126.0 / 127.0) },
        { { { volume, 0.5 } }, 127, 0.75 * soundLevel (0.5), 0.75 * soundLevel (0.5) },
        { { { pan, 0.75 } }, 127, 0.4375 * soundLevel (0.8), 0.9375 * soundLevel (0.8) },
        { { { pan, 0.05 } }, 127, 0.9975 * soundLevel (0.8), 0.0975 * soundLevel (0.8) },
        { { { pan, 0.0 } }, 127, soundLevel (0.8), 0.0 },
        { { { pan, 1.0 } }, 127, 0.0, soundLevel (0.8) },
        { { { mute, 1.0 } }, 127, 0.0, 0.0 },
        { Settings { { volume, 0.5 } } + assign (10, wheel, volume, 0.5), 127, 0.75 * soundLevel (0.25), 0.75 * soundLevel (0.25) },
        { { { unisonCount, 2.0 }, { unisonStereoSpread, 0.3 }, { uniTranspose (1), 12.0 } }, 127, 0.96 * soundLevel (0.8), 0.36 * soundLevel (0.8) },
        { { { unisonCount, 2.0 }, { unisonStereoSpread, 0.5 }, { uniTranspose (1), 12.0 } }, 127, 0.99 * soundLevel (0.8), 0.19 * soundLevel (0.8) },
        { { { effectMix, 0.5 } }, 127, 0.75 * soundLevel (0.8), 0.75 * soundLevel (0.8) },
    };

    for (const auto& c : cases)
    {
        set (organ + c.settings);
        press (69, c.velocity);
        // After a second the amplitude has settled. The 4800 samples that follow hold 44 whole
        // periods of 440 Hz.
        left (second);
        const auto output = plugin.process (4800);
        // The small constant leaves some room where the expected level is 0 and a relative
        // tolerance would be 0, too. The number printed on failure is the place of the case in the
        // list.
        EXPECT_NEAR (levelAt (440.0, output[0]), c.left, 0.01 * c.left + 1e-6) << &c - cases;
        EXPECT_NEAR (levelAt (440.0, output[1]), c.right, 0.01 * c.right + 1e-6) << &c - cases;
    }

    // Controllers multiply the place of the volume control.
    set (organ);
    press (69);
    plugin.queueMidi (0, { 0xb0, 7, 64 });
    plugin.queueMidi (0, { 0xb0, 11, 100 });
    left (second);
    // The factors act on the control, before its curve: 0.8 * 64 / 127 * 100 / 127 is about 0.317,
    // and only then comes the gain.
    EXPECT_NEAR (levelAt (440.0, left (4800)) / (0.75 * soundLevel (0.8 * 64.0 / 127.0 * 100.0 / 127.0)), 1.0, 0.01);
}

TEST_F (Voices, FiltersTheirSound)
{
    struct Case
    {
        int type;
        double below, above; ///< dB in an octave far below the cutoff and in one far above it
    };

    // The slopes in dB per octave, for each type in order. Types 5 and 9 leave both octaves level,
    // as they only act near the cutoff.
    for (const auto& c : { Case { 0, 0, -6 }, Case { 1, 6, 0 }, Case { 2, 0, -12 }, Case { 3, 6, -6 }, Case { 4, 12, 0 }, Case { 5, 0, 0 },
                           Case { 6, 0, -24 }, Case { 7, 12, -12 }, Case { 8, 24, 0 }, Case { 9, 0, 0 } })
    {
        // A saw has all harmonics of 100 Hz, so there is something to measure at 100, 200, 3000
        // and 6000 Hz.
        const auto settings = organ + atFrequency (0, 100.0) + Settings { { osc1Type, saw } };
        const auto dry = host::slice (hold (settings, 33, 127, 9600), 4800);

        for (const int number : { 0, 1 })
        {
            // Relies on the parameters of both filters being laid out in the same order: what is
            // added to reach the second one's switch also reaches its type and cutoff.
            const auto offset = number * (filter2Active - filter1Active);
            const auto filtered = host::slice (hold (settings + Settings { { filter1Active + offset, 1.0 }, { filter1Type + offset, c.type },
                                                                           { filter1Cutoff + offset, cutoffAt (1000.0) } }, 33, 127, 9600), 4800);

            // Compares the filter's gain at a frequency with that an octave above. Dividing by the
            // dry signal cancels the fall of the saw's own harmonics.
            const auto getSlope = [&] (double frequency)
            { return host::toDb (levelAt (2 * frequency, filtered) / levelAt (2 * frequency, dry) / levelAt (frequency, filtered) * levelAt (frequency, dry)); };

            EXPECT_NEAR (getSlope (100.0), c.below, 1.5) << c.type << ", filter " << number + 1;
            EXPECT_NEAR (getSlope (3000.0), c.above, 3.5) << c.type << ", filter " << number + 1;
        }
    }
}

TEST_F (Voices, CombsAndCrushesTheirSound)
{
    const auto noisy = organ + Settings { { osc1Type, whiteNoise }, { osc1Pitch, 1.0 }, { filter1Active, 1.0 }, { filter1Resonance, 0.95 } };
    // In noise the level at one frequency differs from moment to moment. Adding up the 20 pieces
    // of a two-second signal evens this out.
    const auto getLevel = [] (const host::Signal& signal, double frequency)
    {
        double sum = 0.0;
        for (int start = 0; start + 4800 <= (int) signal.size(); start += 4800)
            sum += levelAt (frequency, host::slice (signal, start, 4800));
        return sum;
    };

    // The comb lies an octave below its cutoff, and rings at all multiples.
    const auto combed = hold (noisy + Settings { { filter1Type, 10.0 }, { filter1Cutoff, cutoffAt (2000.0) } }, 33, 127, 2 * second);
    // Compares each peak with the gap half a tooth above it, such as 2000 Hz with 2500 Hz.
    for (const double multiple : { 1.0, 2.0, 5.0 })
        EXPECT_GT (getLevel (combed, 1000.0 * multiple), 8.0 * getLevel (combed, 1000.0 * (multiple + 0.5))) << multiple;

    // A sample rate of 1000 Hz mirrors 300 Hz around it.
    const auto crushed = hold (organ + atFrequency (0, 300.0) + Settings { { filter1Active, 1.0 }, { filter1Type, 11.0 }, { filter1Cutoff, cutoffAt (1000.0) },
                                                                           { filter1Resonance, 1.0 } }, 33, 127, second);
    // 1000 - 300 = 700 Hz must be there. At 600 Hz, twice the tone, there must be next to nothing:
    // the new partials come from the sample rate and not from distortion.
    EXPECT_GT (levelAt (700.0, crushed), 0.2 * levelAt (300.0, crushed));
    EXPECT_LT (levelAt (600.0, crushed), 0.01 * levelAt (300.0, crushed));
}

TEST_F (Voices, DrivesTheirSound)
{
    const auto settings = organ + atFrequency (0, 100.0) + Settings { { driveActive, 1.0 } };
    // Skips the first 4800 samples. The rest holds 10 periods of 100 Hz, so harmonics are measured
    // without leaking into each other.
    const auto getHarmonic = [] (const host::Signal& signal, int number) { return levelAt (100.0 * number, host::slice (signal, 4800)); };

    // Those that treat both sides of the wave alike add odd harmonics only.
    struct Case
    {
        int type;
        double overdrive;
        bool hasEvenHarmonics;
    };

    for (const auto& c : { Case { 0, 0.5, false }, Case { 1, 0.5, false }, Case { 2, 0.15, true }, Case { 3, 0.5, false }, Case { 4, 0.15, true }, Case { 5, 1.0, false } })
    {
        const auto driven = hold (settings + Settings { { driveType, c.type }, { driveOverdrive, c.overdrive } }, 33, 127, 9600);
        EXPECT_GT (getHarmonic (driven, 3), 0.05 * getHarmonic (driven, 1)) << c.type;
        // Works in both directions: a drive listed without even harmonics fails if it has them,
        // and one listed with them fails if it lacks them.
        EXPECT_EQ (getHarmonic (driven, 2) > 0.02 * getHarmonic (driven, 1), c.hasEvenHarmonics) << c.type;
    }

    // What is clipped hard becomes a square, whose harmonics fall like 1/n. The tone control filters them, unless it is at its top.
    const auto clip = settings + Settings { { driveType, 3.0 }, { driveOverdrive, 1.0 } };
    const auto bright = hold (clip, 33, 127, 9600), dark = hold (clip + Settings { { driveTone, cutoffAt (300.0) } }, 33, 127, 9600);
    // The ninth harmonic of a square has a ninth of the first one's amplitude, so this also shows
    // that the tone control at its default takes nothing away.
    EXPECT_NEAR (getHarmonic (bright, 9) / getHarmonic (bright, 1), 1.0 / 9.0, 0.01);
    EXPECT_LT (getHarmonic (dark, 9) / getHarmonic (dark, 1), 0.2 / 9.0);

    const auto emphasised = hold (clip + Settings { { driveTone, cutoffAt (300.0) }, { driveEmphasis, 0.9 } }, 33, 127, 9600);
    // Compared with the same low tone setting, the emphasis alone has to bring the third harmonic
    // up to more than twice its level.
    EXPECT_GT (getHarmonic (emphasised, 3), 2.0 * getHarmonic (dark, 3));
}

TEST_F (Voices, EqualisesTheirSound)
{
    // The bands lie apart, so 100 Hz, 1 kHz and 15 kHz each show one of them. All three are
    // harmonics of the saw.
    const auto settings = organ + atFrequency (0, 100.0) + Settings { { osc1Type, saw }, { eqLowFrequency, cutoffAt (300.0) },
                                                                      { eqMid1Frequency, cutoffAt (1000.0) }, { eqHighFrequency, cutoffAt (4000.0) } };
    const auto dry = host::slice (hold (settings, 33, 127, 9600), 4800);

    struct Case
    {
        Settings settings;
        double low, middle, high; ///< dB at 100 Hz, 1 kHz and 15 kHz
    };

    // Half of a gain control is 10 dB. In the last case the equaliser is switched off again, and a
    // low gain that is set must then do nothing.
    const Case cases[] {
        { { { eqLowGain, 0.5 } }, 10, 0, 0 },
        { { { eqLowGain, 0.5 }, { eqHighGain, -0.5 } }, 10, 0, -10 }, // together they are 0
        { { { eqMid1Gain, 0.5 }, { eqMid1Quality, 0.8 } }, 0, 10, 0 },
        { { { eqHighType, 2.0 } }, 0, 0, -30 },
        { { { eqLowGain, 0.5 }, { eqActive, 0.0 } }, 0, 0, 0 },
    };

    for (const auto& c : cases)
    {
        const auto equalised = host::slice (hold (settings + Settings { { eqActive, 1.0 } } + c.settings, 33, 127, 9600), 4800);
        // Relative to the dry signal, so the saw's own spectrum doesn't matter.
        const auto getGain = [&] (double frequency) { return host::toDb (levelAt (frequency, equalised) / levelAt (frequency, dry)); };
        EXPECT_NEAR (getGain (100.0), c.low, 1.5) << &c - cases;
        EXPECT_NEAR (getGain (1000.0), c.middle, 1.5) << &c - cases;
        EXPECT_NEAR (getGain (15000.0), c.high, 2.0) << &c - cases;
    }
}

TEST_F (Voices, GlidesBetweenNotes)
{
    // It takes this time whatever the distance.
    const auto settings = organ + Settings { { glideActive, 1.0 }, { glideRate, typed (glideRate, "1.25 s") } };
    // Processes 960 samples, so each call also moves time on, and the result belongs to the middle
    // of that stretch.
    const auto getNote = [this] { return 69.0 + 12.0 * std::log2 (frequencyAround (left (960)) / 440.0); };

    struct Case
    {
        Settings settings;
        bool isLegato;
        double noteOnItsWay;
    };

    // After 32500 of 60000 samples a linear glide has gone 6.5 of the 12 semitones from 69 to 81,
    // hence 75.5. The other type has a curve of its own and is at 75. Legato glides only happen
    // while the last key is still down; otherwise the note is at 81 at once.
    const Case cases[] {
        { {}, false, 75.5 },
        { { { glideType, 1.0 } }, false, 75.0 },
        { { { glideLegato, 1.0 } }, false, 81.0 },
        { { { glideLegato, 1.0 } }, true, 75.5 },
        { { { glideLegato, 1.0 }, { voiceAssign, 2.0 } }, false, 81.0 }, // an exclusive group
        { { { glideLegato, 1.0 }, { voiceAssign, 2.0 } }, true, 75.5 },
        { { { glideActive, 0.0 } }, false, 81.0 },
    };

    for (const auto& c : cases)
    {
        set (settings + Settings { { voiceAssign, 1.0 } } + c.settings);
        press (69);
        EXPECT_NEAR (getNote(), 69.0, 0.05) << "There is nothing to glide from.";

        // Queued for sample 0, while the next key comes at 100. So there is a real gap between the
        // two, and without the release they overlap.
        if (! c.isLegato)
            release (69);

        press (81, 127, 100);
        // Stops 480 samples early, because getNote() looks at 960 samples whose middle is then
        // 32500 after the key.
        left (100 + 32500 - 480);
        EXPECT_NEAR (getNote(), c.noteOnItsWay, 0.05) << &c - cases;
        // By now more than 60000 samples have passed since the key, so the glide must have come to
        // rest on its note.
        left (40000);
        EXPECT_NEAR (getNote(), 81.0, 0.05) << &c - cases;
    }
}

TEST_F (Voices, GoOnFromTheLevelOfAMelodysLastNote)
{
    // The attack takes 1.536 seconds.
    for (const bool isMono : { false, true })
    {
        set (organ + Settings { { env4Rate00, 0.4 }, { voiceAssign, isMono ? 1.0 : 0.0 } });
        press (57);
        // The last 2400 samples of the first second, in the middle of the attack. They hold 11
        // periods of 220 Hz, and 22 of 440 Hz for the next note.
        const auto level = levelAt (220.0, host::slice (left (second), second - 2400));
        press (69);
        // A mono voice keeps its envelope, so the new note is about as loud as the old one was. In
        // the other mode the note gets a new voice that starts near 0, although the first key is
        // still down.
        EXPECT_NEAR (levelAt (440.0, left (2400)) / level, isMono ? 1.0 : 0.0, 0.06);
    }
}

// Plays oscillator 1 from a file that path names. A test may change path, but has to call
// setSamples() afterwards for the plug-in to load it.
class Samples : public Voices
{
protected:
    Samples()
    {
        // Two tones with their root notes, the upper one without a loop
        files::SoundFont font;
        // Periods of 48 and 24 frames are 1 kHz and 2 kHz, at the keys 60 and 72. The loop from
        // 480 to 4320 is 80 whole periods long, so it has no seam.
        font.samples = { { files::sine (4800, 48.0), 480, 4320, 48000, 60 }, { files::sine (9600, 24.0), 0, 0, 48000, 72 } };
        // Generator 43 is a key range with its low end in the low byte: 0 to 66 for the first zone
        // and 67 to 127 for the second. Generator 54 switches the loop on, and 53, which must come
        // last, picks the sample.
        font.zones = { { { 43, 66 << 8 }, { 54, 1 }, { 53, 0 } }, { { 43, 127 << 8 | 67 }, { 53, 1 } } };
        path = folder.write ("Tones.sf2", font.bytes());
    }

    void setSamples (const Settings& settings)
    {
        set (organ + Settings { { osc1Type, sample } } + settings);
        // Has to follow set(), which replaces the document and would lose the path. It needs a
        // second load() for the same reason.
        sound().setStringValueNoUndo (osc1SamplePath, path);
        load();
        left (1024);
    }

    const files::Folder folder;
    juce::String path;
};

TEST_F (Samples, PlayInTheirKeysAndLoops)
{
    struct Case
    {
        Settings settings;
        int note;
        double frequency, seconds;
    };

    // The upper sample lasts 9600 frames: 0.2 seconds on its root key, half of that an octave
    // higher and twice that an octave lower. Starting at its middle leaves 0.1 seconds. A depth
    // acts by its square, so the root of 0.5 with full velocity moves the start by 0.5.
    const Case cases[] {
        { {}, 60, 1000.0, 1.0 },
        { {}, 48, 500.0, 1.0 },
        { {}, 72, 2000.0, 0.2 },
        { {}, 84, 4000.0, 0.1 },
        { { { osc1SampleKeyShift, 12.0 } }, 60, 1000.0, 0.4 }, // the upper tone, an octave down
        { { { osc1SampleStart, 0.5 } }, 72, 2000.0, 0.1 },
        { Settings {} + assign (10, velocity, osc1SampleStart, std::sqrt (0.5)), 72, 2000.0, 0.1 },
    };

    for (const auto& c : cases)
    {
        setSamples (c.settings);
        press (c.note);
        const auto signal = left (second);
        const auto end = (int) (c.seconds * rate);
        EXPECT_NEAR (frequencyAround (host::slice (signal, 480, 2400)), c.frequency, 0.5) << &c - cases;
        // The tone must still be there in the last 10 ms before its end and gone 10 ms after it.
        // Where the loop goes on for the whole second, min() keeps the start of the rest within
        // the signal.
        EXPECT_GT (host::peak (host::slice (signal, end - 480, 480)), 0.01f) << &c - cases;
        EXPECT_LT (host::peak (host::slice (signal, std::min (end + 480, second))), 0.001f) << &c - cases;
    }
}

TEST_F (Samples, PlayOnTheirOwnKeyInAnyTuning)
{
    // As in a drum kit, every key has its own sample: here a tone of 1 kHz on even keys, of 2 kHz on odd ones.
    files::SoundFont kit;
    kit.samples = { { files::sine (4800, 48.0) }, { files::sine (4800, 24.0) } };

    // Each zone covers one key, with generator 58 making it the root, so all samples play at their
    // own speed whatever the key.
    for (int key = 0; key < 128; ++key)
        kit.zones.push_back ({ { 43, key | key << 8 }, { 58, key }, { 53, key % 2 } });

    path = folder.write ("Kit.sf2", kit.bytes());

    for (const double semitones : { 0.0, -0.1, 0.1 })
    {
        // The pitch lies slightly beside the key in both directions. If the sample were chosen by
        // a pitch rounded down, -0.1 would pick the neighbour's, an octave off.
        setSamples ({ { detune, semitones } });

        for (int key = 0; key < 128; ++key)
        {
            press (key);
            // 480 samples hold only about 10 periods of 1 kHz. The tolerance of 10 Hz is wide, but
            // 1 kHz and 2 kHz can't be confused.
            EXPECT_NEAR (frequencyAround (left (480)), (key % 2 == 0 ? 1000.0 : 2000.0) * std::exp2 (semitones / 12.0), 10.0) << key << " " << semitones;
            release (key);
            left (960);
        }
    }
}

TEST_F (Samples, AndWavesFollowTheMasterTuning)
{
    for (const auto& [type, frequency] : { std::pair { sample, 1000.0 }, { sine, 261.6256 } })
    {
        setSamples ({ { osc1Type, type } });
        // Belongs to the instrument and not to the sound, and comes after setSamples() has made
        // the document, so it has to be loaded once more. 1000 Hz becomes about 1091 Hz.
        document->setValueNoUndo (InstrumentParameter::masterTune, 0.8f); // 480 Hz
        load();
        press (60);
        EXPECT_NEAR (frequencyAround (host::slice (left (9600), 4800)), frequency * 480.0 / 440.0, 0.5) << type;
    }
}

TEST_F (Samples, AreHeardInStereo)
{
    // Each side goes through all devices as if it were a mono sample.
    const files::Words high = files::sine (4800, 24.0, 0.7), low = files::sine (4800, 48.0, 0.3);
    const auto stereo = folder.write ("Stereo.wav", files::Wav { { high, low } }.bytes());
    const auto justHigh = folder.write ("High.wav", files::Wav { { high } }.bytes()), justLow = folder.write ("Low.wav", files::Wav { { low } }.bytes());

    const auto play = [this] (const std::string& file, const Settings& settings)
    {
        path = file;
        setSamples (settings);
        left (second); // Nothing is left of the last one.
        press (60);
        return plugin.process (4800);
    };

    // No devices at first, then the first filter, drive and equaliser, and at last the second
    // filter with pan and effect mix. The drive is not linear, so sides mixed before it could not
    // be told apart afterwards.
    const Settings cases[] {
        {},
        { { filter1Active, 1.0 }, { filter1Type, 2.0 }, { filter1Cutoff, cutoffAt (1500.0) }, { filter1Resonance, 0.5 }, { driveActive, 1.0 },
          { driveType, 3.0 }, { driveOverdrive, 0.5 }, { driveTone, 0.7 }, { eqActive, 1.0 }, { eqMid1Gain, 0.5 }, { eqLowGain, -0.3 } },
        { { filter2Active, 1.0 }, { filter2Type, 10.0 }, { filter2Cutoff, 0.5 }, { filter2Resonance, 0.7 }, { pan, 0.3 }, { effectMix, 0.4 } },
    };

    for (const auto& settings : cases)
    {
        const auto both = play (stereo, settings);
        EXPECT_GT (host::peak (both[1]), 0.001f) << &settings - cases;
        // The left of the stereo file must match the left of a mono file with the same channel,
        // and likewise on the right. The pan is then the same in both.
        EXPECT_LT (host::maxDifference (both[0], play (justHigh, settings)[0]), 1e-6f) << &settings - cases;
        EXPECT_LT (host::maxDifference (both[1], play (justLow, settings)[1]), 1e-6f) << &settings - cases;
    }

    // The voices of a unison have one side each, wherever they are.
    const auto unison = play (stereo, { { unisonCount, 2.0 } });
    // Both tones are on the left: a voice takes one channel of the file, but its place between the
    // speakers comes from its own pan.
    EXPECT_GT (levelAt (1000.0, unison[0]), 0.001);
    EXPECT_GT (levelAt (2000.0, unison[0]), 0.001);
}

TEST_F (Samples, AndSinesAreModulatedAlikeAtEverySampleRate)
{
    // A tone of 1 kHz, whose frequency a sine of 100 Hz moves up and down: the sidebands follow from how far.
    struct Case
    {
        Settings carrier;
        double level, deviation;
    };

    // How far an output of 1 would move the frequency. For the sample it is a speed, 64 * 44100
    // frames per second, and at 48 frames per period this makes 58800 Hz. The pitch of 27 / 192
    // lifts key 33 by 27 semitones to the root key 60.
    const Case cases[] { { Settings { { osc1Type, sine } } + atFrequency (0, 1000.0), 0.15, 22050.0 },
                         { { { osc1Type, sample }, { osc1Pitch, 27.0 / 192.0 } }, 0.075, 64.0 * 44100.0 / 48.0 } };

    for (const auto& c : cases)
    {
        for (const double sampleRate : { 44100.0, 48000.0, 96000.0, 192000.0 })
        {
            plugin.start (sampleRate);
            setSamples (c.carrier + Settings { { fmAlgorithm, 3.0 }, { osc2Active, 1.0 }, { osc2Level, c.level } } + atFrequency (1, 100.0));
            press (33);
            // The time is given in seconds, so that each rate skips and measures the same stretch.
            // 0.4 seconds hold 40 periods of the 100 Hz between the sidebands.
            left ((int) (0.1 * sampleRate));
            const auto signal = left ((int) (0.4 * sampleRate));
            const auto levelOf = [&] (int sideband) { return std::abs (host::partial (signal, 1000.0 + 100.0 * sideband, sampleRate)); };
            // The modulation index: the deviation divided by the modulator's frequency. For the
            // sine it is about 0.0097 * 22050 / 100 = 2.14, for the sample about 2.25.
            const auto index = gainOf (c.level) * c.deviation / 100.0;

            // In frequency modulation the sideband n has the strength of the Bessel function of
            // order n at this index. Dividing by the sideband at 900 Hz cancels the gain of the
            // voice.
            for (const int sideband : { -3, -2, 0, 1, 2, 3 })
                EXPECT_NEAR (levelOf (sideband) / levelOf (-1), std::abs (std::cyl_bessel_j (std::abs (sideband), index)) / std::cyl_bessel_j (1, index), 0.03)
                    << &c - cases << " " << sampleRate << " " << sideband;
        }
    }
}

TEST_F (Samples, GoOnOrStartAnewWithTheNextNoteOfAMelody)
{
    // A new note takes its own sample, also when it glides there in 2 ms; a legato one bends the sample that plays.
    for (const bool isLegato : { false, true })
    {
        setSamples ({ { voiceAssign, 1.0 }, { osc1SampleLegato, isLegato ? 1.0 : 0.0 }, { glideActive, 1.0 }, { glideRate, 0.1 } });
        press (72);
        left (4800);
        press (60);
        left (480);
        // Both ways lead to 1000 Hz: the lower sample at its root, or the upper one of 2000 Hz
        // bent down by an octave. Only the loop tells them apart later.
        EXPECT_NEAR (frequencyAround (left (2400)), 1000.0, 1.0);
        left (7200);
        // After 4800 of its 9600 frames the bent sample runs at half speed and lasts another 9600
        // samples. By now 480 + 2400 + 7200 = 10080 have passed, so it is over.
        EXPECT_EQ (host::peak (left (4800)) > 0.001f, ! isLegato) << "only the lower sample has a loop";

        press (48);
        left (480);
        EXPECT_NEAR (frequencyAround (left (4800)), 500.0, 1.0) << "a sample that has ended starts again";
    }
}

TEST_F (Samples, MayBeSilencedForAWhile)
{
    // A square tremolo of 5 Hz between full level and nothing
    setSamples (Settings { { lfo1Shape1, 3.0 }, { lfo1Rate1, std::log (5.0 / 0.002) / std::log (250000.0) }, { lfo1StartPhase1, 0.001 }, { osc1Level, 0.0 } }
                + assign (10, lfo1, osc1Level, 1.0));
    // The rate control goes from 0.002 Hz up by a factor of 250000, so 5 Hz is at ln (2500) / ln
    // (250000), about 0.63. The level itself is 0, and the LFO alone opens it.
    press (60);
    const auto signal = left (second);

    for (int cycle = 0; cycle < 5; ++cycle)
    {
        // A cycle is 9600 samples long, with its loud half first. Both windows stay 1000 samples
        // clear of the edge before them, and the sample has to come back after each pause.
        EXPECT_GT (host::peak (host::slice (signal, 9600 * cycle + 1000, 2400)), 0.05f) << cycle;
        EXPECT_LT (host::peak (host::slice (signal, 9600 * cycle + 5800, 2400)), 0.001f) << cycle;
    }
}

TEST_F (Voices, WaitForTheirTriggerDelay)
{
    struct Case
    {
        Settings settings;
        int delay;
    };

    // 250 ms are 12000 samples. The clocked delay replaces the time and comes to half a second
    // here.
    for (const auto& c : { Case { { { triggerDelayTime, typed (triggerDelayTime, "250 ms") } }, 12000 }, Case { { { triggerDelayClockActive, 1.0 }, { triggerDelayClock, 0.71 } }, 24000 } })
    {
        // The sine starts at a quarter turn, its highest point, so the very first samples are loud
        // and show the start exactly.
        set (organ + c.settings + Settings { { osc1StartPhase, 0.25 } });
        press (69, 127, 100);
        const auto signal = left (second);
        EXPECT_LT (host::peak (host::slice (signal, 0, 100 + c.delay)), 1e-4f);
        // Within 3 samples after the delay, which itself counts from the key at sample 100.
        EXPECT_GT (host::peak (host::slice (signal, 100 + c.delay, 3)), 0.01f);
    }
}

TEST_F (Voices, FadeWithoutAClickWhenTheirPlaceIsNeeded)
{
    // The lowest voice count, so that each new key needs the place of the last one, which is still
    // held. The attack is slow enough not to make a step of its own.
    set (organ + Settings { { env4Rate00, 0.15 } }, { { InstrumentParameter::voiceCount, 0.0 } });
    press (33);
    press (40, 127, 20000);
    press (45, 127, 25000);
    const auto signal = left (second);

    // Each of them swings by 0.0005 from one sample to the next at most.
    EXPECT_LT (host::largestStep (host::slice (signal, 480)), 0.0015f);
    // The third key comes at 25000. A thousand samples later the first note, at 55 Hz, must have
    // faded for good although nobody let go of its key.
    EXPECT_LT (levelAt (55.0, host::slice (signal, 26000)), 0.001);
}

TEST_F (Voices, SoundTheSameInAnyBlockSize)
{
    // Switches on as much as possible at once, with modulations from an LFO, an envelope and a
    // modifier, since each device may keep a state that depends on how time is cut into blocks.
    auto settings = Settings { { filter1Active, 1.0 }, { filter1Type, 6.0 }, { filter1Cutoff, 0.5 }, { filter1Resonance, 0.6 }, { filter2Active, 1.0 }, { filter2Type, 10.0 },
                               { filter2Cutoff, 0.6 }, { driveActive, 1.0 }, { driveType, 4.0 }, { driveOverdrive, 0.2 }, { driveTone, 0.8 }, { eqActive, 1.0 }, { eqLowGain, 0.3 },
                               { glideActive, 1.0 }, { unisonCount, 3.0 }, { unisonDetune, 0.2 }, { unisonStereoSpread, 0.3 }, { fmAlgorithm, 3.0 }, { lfo1StartPhase1, 0.1 },
                               { effectMix, 0.5 }, { env1Rate00, 0.3 }, { modifier001SourceA, lfo1 }, { modifier001Operation, 23.0 }, { modifier001Constant, 0.3 } }
                  + assign (10, lfo1, osc1Pitch, 0.05) + assign (11, env1, filter1Cutoff, 0.5) + assign (12, modifier1, pan, 0.5);

    // The four tonal types, 1 to 4. Noise would differ from run to run, and fixed start phases
    // make the runs comparable.
    for (int i = 0; i < 4; ++i)
        settings = settings + Settings { { oscActive (i), 1.0 }, { oscType (i), 1.0 + i }, { oscStartPhase (i), 0.3 }, { oscLevel (i), 0.4 } };

    const auto playSomeNotes = [&] (const std::vector<int>& blockSizes)
    {
        // Each run starts from a newly loaded instrument, so nothing of the run before can make a
        // difference.
        set (settings);
        for (int i = 0; i < 12; ++i)
            plugin.queueNote (1000 + 2111 * i, 8000, 48 + 5 * i, 60 + 5 * i);

        return plugin.process (second, {}, blockSizes);
    };

    const auto reference = playSomeNotes ({ 512 });
    EXPECT_GT (host::peak (reference[0]), 0.05f);

    for (const auto& blockSizes : std::vector<std::vector<int>> { { 64 }, { 97 }, { 1, 15, 16, 17, 500 } })
    {
        const auto output = playSomeNotes (blockSizes);
        for (const int channel : { 0, 1 })
            EXPECT_LT (host::maxDifference (output[channel], reference[channel]), 1e-4f) << blockSizes.front();
    }

    EXPECT_EQ (plugin.audioFaults(), std::set<std::string>());
}

TEST_F (Voices, FollowTheMasterVolumeAlikeInAnyBlockSize)
{
    // The largest block used below must be announced here, before the plug-in plays.
    plugin.start (rate, 8192);

    // Where a quiet tone passes 0, blocks of a sample hold next to nothing. A long one may hold both a note and the rest behind it.
    for (const bool hasRested : { false, true })
    {
        const auto play = [&] (int blockSize)
        {
            set (organ + Settings { { volume, 0.2 }, { osc1StartPhase, 0.5 } } + atFrequency (0, 100.0));
            press (33);

            // With the key up at 960, a block of 8192 samples holds the note as well as the
            // silence after it, while small blocks hold one or the other.
            if (hasRested)
                release (33, 960);

            plugin.process (8192, {}, { blockSize });
            // Changed between two stretches, so it takes effect at the same sample whatever the
            // block size. What is compared is the way from the old volume to the new one.
            plugin.setParameter (findAutomationSlot (DocumentType::instrument, volume), 0.3f);

            if (hasRested)
                press (33);

            // Only the 960 samples after the change are returned, in which a volume that moved
            // once per block would stand out.
            return plugin.process (960, {}, { blockSize }).front();
        };

        const auto expected = play (64);

        for (const int blockSize : { 1, 8192 })
            EXPECT_LT (host::maxDifference (play (blockSize), expected), 0.001f * host::peak (expected)) << blockSize << (hasRested ? " after a rest" : "");
    }
}
