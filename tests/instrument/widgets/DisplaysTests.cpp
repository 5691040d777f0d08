/*
 * Checks what the displays draw, in many tests against the DSP objects themselves instead of
 * stored pictures. Such a test gives one setting to a display, through set() or setStage(), and to
 * an oscillator, LFO, filter, envelope or compressor, converting it where the two use different
 * scales. It then runs the object and asks a CurveReader whether the drawn curve passes the level
 * that came out. The settings of a display are complete before its reader is built. Repaint areas,
 * tints and axis markers have no sound to compare with, so those tests look at rectangles and
 * pixels.
 */
#include "CurveReader.h"
#include "TestWidgetHost.h"

#include "../dsp/Response.h"
#include "instrument/dsp/ControlValues.h"
#include "instrument/dsp/Envelope.h"
#include "instrument/dsp/WaveOscillator.h"
#include "instrument/widgets/displays/CompressorComponent.h"
#include "instrument/widgets/displays/EnvelopeComponent.h"
#include "instrument/widgets/displays/FilterDisplays.h"
#include "instrument/widgets/displays/GraphComponent.h"
#include "instrument/widgets/displays/LFODisplayComponent.h"
#include "instrument/widgets/displays/OscillatorDisplays.h"
#include "instrument/widgets/displays/OscilloscopeComponent.h"

#include <gtest/gtest.h>

using namespace fennik;

namespace
{

// Holds JUCE's GUI open for the length of a test. As a member of the fixture it is there before
// the test's own components and goes after them.
class Displays : public testing::Test
{
protected:
    // Uses a value's place in the display as its parameter number too, so the display's own enum
    // is enough to address it. The binding has to come first, because setParameterValue() finds
    // its target by that number.
    static void set (GraphicDisplayComponent& display, int place, float value)
    {
        display.bindValue ((size_t) place, place);
        display.setParameterValue (place, value);
    }

    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
};

/** A cycle of a deep note that begins at a start phase. */
std::vector<float> playCycle (OscillatorBase& oscillator, float startPhase)
{
    // At 48000 samples a second, a tenth of a second: exactly one cycle at 10 Hz.
    constexpr size_t length = 4800;
    oscillator.prepare (16, 48000.0f);
    oscillator.setFrequencyScale (440.0f);
    // Note 69 sounds at the 440 Hz set above, and 12 * log2 (44) semitones below it is 440 / 44 =
    // 10 Hz. A cycle this long has enough samples to be compared with a curve at any point.
    oscillator.setParameter (OscillatorBase::pitch, 69.0f - 12.0f * std::log2 (44.0f)); // 10 Hz
    oscillator.setParameter (OscillatorBase::startPhase, startPhase);
    oscillator.noteOn (0, 0, 0, 0, 0, 0.0f, 1.0f);

    std::vector<float> cycle (length);
    oscillator.processChannel (nullptr, cycle.data(), length);
    return cycle;
}

/** The curve from its start phase on is the cycle. */
void expectCycle (GraphicDisplayComponent& display, const std::vector<float>& cycle, float startPhase)
{
    const CurveReader curve (display);

    // 97 does not divide the 4800 samples, so the points do not keep to a regular pattern of the
    // wave. The last position is 96 / 97, which is sample 4750, so the index stays inside the
    // cycle.
    for (int i = 0; i < 97; ++i)
    {
        const float position = (float) i / 97.0f, level = cycle[(size_t) (position * (float) cycle.size())];
        // The cycle starts at the start phase, while the curve is drawn from phase 0, so the place
        // is shifted and wrapped. With a start phase of 0.3, i = 80 reads sample 3958 and looks
        // for it at 0.825 + 0.3 - 1 = 0.125 of the width.
        EXPECT_TRUE (curve.passes (std::fmod (position + startPhase, 1.0f), level)) << position << ": " << level;
    }
}

} // namespace

TEST_F (Displays, ShowWhatTheOscillatorsPlay)
{
    for (const float sync : { 0.0f, 0.15f })
    {
        const float startPhase = 0.3f;
        SCOPED_TRACE (sync);

        // The first set is the reference. The second, third and fifth each change one value of it,
        // and the fourth changes all three at once, so a failure points to the value at fault.
        const struct
        {
            float asymmetry, shape, saturation;
        } sines[] { { 1.0f, 0.5f, 0.5f }, { 0.3f, 0.5f, 0.5f }, { 1.0f, 0.7f, 0.5f }, { 0.8f, 0.4f, 0.8f }, { 1.0f, 0.5f, 0.2f } };

        for (auto& sine : sines)
        {
            SineDisplayComponent display;
            SineOsc oscillator;
            display.setSize (300, 100);

            // Place in the display, place in the oscillator, value. The two enums are separate, so
            // each setting names both.
            const std::tuple<int, int, float> values[] { { SineDisplayComponent::asymmetry, SineOsc::asymmetry, sine.asymmetry },
                                                         { SineDisplayComponent::shape, SineOsc::shape, sine.shape },
                                                         { SineDisplayComponent::saturation, SineOsc::saturation, sine.saturation },
                                                         { SineDisplayComponent::sync, SineOsc::syncOffset, sync } };

            for (auto [shown, played, value] : values)
            {
                set (display, shown, value);
                oscillator.setParameterFrom0to1 ((size_t) played, value);
            }

            expectCycle (display, playCycle (oscillator, startPhase), startPhase);
        }

        TriangleDisplayComponent triangleDisplay;
        WaveOscillator triangle;
        // The triangle has no class of its own here: it is a wave oscillator that plays the
        // triangle table, which has to be set before the cycle is played.
        triangle.setWavetable (&Wavetable::getTriangle());
        triangle.setParameterFrom0to1 (WaveOscillator::syncOffset, sync);
        triangleDisplay.setSize (300, 100);
        set (triangleDisplay, WaveDisplayComponent::sync, sync);
        expectCycle (triangleDisplay, playCycle (triangle, startPhase), startPhase);

        for (const float width : { 1.0f, 0.4f })
        {
            PulseDisplayComponent pulseDisplay;
            PulseOscillator pulse;
            pulse.setParameterFrom0to1 (PulseOscillator::pulseWidth, width);
            pulse.setParameterFrom0to1 (WaveOscillator::syncOffset, sync);
            pulseDisplay.setSize (300, 100);
            set (pulseDisplay, PulseDisplayComponent::width, width);
            set (pulseDisplay, PulseDisplayComponent::sync, sync);

            auto cycle = playCycle (pulse, startPhase);
            // Keeps only the sign of the pulse, with zero counted as low. The comparison is then
            // about where the edges lie, not about the exact level the oscillator reaches between
            // them.
            std::transform (cycle.begin(), cycle.end(), cycle.begin(), [] (float x) { return x > 0.0f ? 1.0f : -1.0f; });
            expectCycle (pulseDisplay, cycle, startPhase);
        }
    }
}

TEST_F (Displays, ShowTheLFOsOutput)
{
    // 44100 / 16 = 2756.25, cut to whole steps. Each processSample() call below counts as one
    // step, so at 1 Hz the vector holds one cycle.
    constexpr size_t length = 2756; // a second in steps of 16 samples

    for (size_t choice = 0; choice < std::size (lfoShapes); ++choice)
    {
        SCOPED_TRACE (choice);

        // These two are random, so a second run would not give the curve that the display shows.
        if (lfoShapes[choice] == MultiLFO::Shape::sampleAndHold || lfoShapes[choice] == MultiLFO::Shape::noise)
            continue;

        MultiLFO lfo;
        // All settings go to the first stage of the LFO, number 0.
        const auto setLFO = [&] (MultiLFO::StageParameter parameter, float value) { lfo.setParameter (MultiLFO::indexOf (0, parameter), value); };
        lfo.prepare (16, 44100.0f);
        setLFO (MultiLFO::shape, (float) lfoShapes[choice]);
        setLFO (MultiLFO::rateHz, 1.0f);
        setLFO (MultiLFO::startPhase, 0.25f);
        setLFO (MultiLFO::symmetry, 0.3f);
        setLFO (MultiLFO::depth, -0.8f);
        lfo.noteOn (0, 0, 0, 0, 0, 0.0f, 0.0f);

        std::vector<float> cycle (length);
        std::generate (cycle.begin(), cycle.end(), [&] { return lfo.processSample (0.0f); });

        LFODisplayComponent display;
        display.setSize (200, 100);
        // The LFO gets the shape itself, but the display gets its place in the list, scaled to 0
        // to 1. Choice 11 becomes 1.0, so the divisor belongs to a list of twelve shapes and has
        // to change with its length.
        set (display, LFODisplayComponent::shape, (float) choice / 11.0f);
        set (display, LFODisplayComponent::startPhase, 0.25f);
        set (display, LFODisplayComponent::symmetry, 0.3f);
        // The display's 0 to 1 covers depths from -1 to 1: 2 * 0.1 - 1 = -0.8, the depth given to
        // the LFO.
        set (display, LFODisplayComponent::depth, 0.1f);
        // Unlike the oscillator displays, this one is told the start phase and begins its curve
        // there. Cycle and curve start at the same point, so nothing is left to shift.
        expectCycle (display, cycle, 0.0f);
    }
}

TEST_F (Displays, LetOnlyTheDotOfAnLFOMove)
{
    // Stands in for the display's cached image to learn what it asks to repaint. JUCE passes each
    // repaint of a visible component to this object, which joins the areas into one rectangle.
    struct Repaints : juce::CachedComponentImage
    {
        explicit Repaints (juce::Rectangle<int>& a) : area (a) {}
        void paint (juce::Graphics&) override {}
        // Repeats the bounds given to the display below, so a repaint of the whole component
        // counts with its full size and fails the test.
        bool invalidateAll() override { return invalidate ({ 0, 0, 200, 100 }); }
        void releaseResources() override {}

        bool invalidate (const juce::Rectangle<int>& part) override
        {
            area = area.getUnion (part);
            return true;
        }

        juce::Rectangle<int>& area;
    };

    // Declared before the display, because the display owns the Repaints object and that keeps a
    // reference to this rectangle.
    juce::Rectangle<int> repainted;
    LFODisplayComponent display;
    display.setBounds (0, 0, 200, 100);
    display.setVisible (true);
    set (display, LFODisplayComponent::rate, 0.5f);

    for (auto place : { LFODisplayComponent::phase, LFODisplayComponent::output })
        set (display, place, 0.5f);

    // Paints the display once, so the counting starts from a picture in which the dot already has
    // a place.
    display.createComponentSnapshot (display.getLocalBounds());
    // The display takes ownership. Setting the image also asks for a full repaint, which is why
    // the rectangle is emptied on the next line and not before.
    display.setCachedComponentImage (new Repaints (repainted));
    repainted = {};
    set (display, LFODisplayComponent::phase, 0.55f);

    // The dot goes from 0.5 * 200 = 100 to 0.55 * 200 = 110. Both places have to be repainted, the
    // old one to remove the dot and the new one to draw it, but the limits below leave no room for
    // the rest of the curve.
    EXPECT_TRUE (repainted.contains (100, 50) && repainted.contains (109, 50)) << repainted.toString();
    EXPECT_LT (repainted.getWidth(), 25);
    EXPECT_LT (repainted.getHeight(), 15);

    // Too fast to follow
    set (display, LFODisplayComponent::rate, 0.8f);
    // The new rate may cause a repaint of its own, so the area is emptied again before the phase
    // moves.
    repainted = {};
    set (display, LFODisplayComponent::phase, 0.9f);
    EXPECT_TRUE (repainted.isEmpty());
}

namespace
{

/** Cutoff, gain, quality and type */
void setBand (FilterComponent& display, size_t band, const std::array<float, 4>& values)
{
    // Works on a copy and hands it back whole, so what the four values do not cover, such as the
    // size of a handle, stays as it was.
    auto stage = display.getStage (band);

    for (size_t i = 0; i < values.size(); ++i)
        stage.values[i].value = values[i];

    display.setStage (band, stage);
}

void expectLevel (const CurveReader& curve, float position, double decibels)
{
    // The height of the curve stands for 20 dB up and down: -10 dB is expected at -0.5. Levels of
    // 20 dB or more lie at or beyond the edge and are left out, so such a point passes without a
    // check.
    if (std::abs (decibels) < 20.0)
    {
        EXPECT_TRUE (curve.passes (position, (float) decibels / 20.0f)) << position << ": " << decibels << " dB";
    }
}

} // namespace

TEST_F (Displays, ShowWhatTheVoicesFiltersDo)
{
    using SVF = StateVariableFilterOversample;
    constexpr float samplePeriod = 1.0f / 44100.0f;

    // Builds the filter that belongs to a type: 0 and 1 are one-pole filters, 2 to 5 and 6 to 9
    // the modes of the two state variable filters, 10 the comb filter and 11 the decimator.
    const auto makeFilter = [] (int type, float resonance)
    {
        std::unique_ptr<AudioObject> filter;

        if (type < 2)
            filter = std::make_unique<OnePole>();
        else if (type < 6)
            filter = std::make_unique<SVF>();
        else if (type < 10)
            filter = std::make_unique<StateVariableFilterOversample24>();
        else if (type == 10)
            filter = std::make_unique<CombFilter>();
        else
            filter = std::make_unique<Decimator>();

        filter->prepare (16, 44100.0f);
        filter->setParameterFrom0to1 (0, toCutoff (0.7f, samplePeriod));
        // The second parameter differs between the classes: the one-pole filter takes its type
        // there, the others take the resonance.
        filter->setParameterFrom0to1 (1, type < 2 ? (float) type : resonance);

        // Both groups of four count their modes from 0: type 3 and type 7 are both mode 1. The
        // constant of one class serves for both, so they have to keep the mode at the same place.
        if (type >= 2 && type < 10)
            filter->setParameter (SVF::mode, (float) ((type - 2) % 4));

        return filter;
    };

    TestWidgetHost host;

    // How loud each type is where it lets everything pass, in dB
    const double loudness[] { 0.0, 0.0, -2.5, 3.5, 9.5, -2.5, -5.0, 7.0, 19.1, -5.0, 0.0, 0.0 };

    for (int type = 0; type < 12; ++type)
    {
        for (const float resonance : { 0.3f, 0.9f })
        {
            SCOPED_TRACE (testing::Message() << type << ' ' << resonance);

            FennikFilterComponent display (host);
            display.setSize (400, 200);
            setBand (display, 0, { 0.7f, 0.0f, resonance, (float) type / 11.0f });

            const CurveReader curve (display);

            // Most points lie close to the cutoff of 0.7, where resonance and slope show best.
            // Each gets a new filter, so nothing rings on from the point before. Taking off the
            // loudness puts a pass level of 19.1 dB, as for type 8, at 0 dB on the curve. The
            // decimator is measured with 1.0 for both resonances, so its curve must not depend on
            // the display's value.
            for (const float position : { 0.2f, 0.5f, 0.66f, 0.7f, 0.74f, 0.85f })
                expectLevel (curve, position, gainInDb (*makeFilter (type, type == 11 ? 1.0f : resonance), toCutoff (position, samplePeriod)) - loudness[type]);
        }
    }
}

TEST_F (Displays, ShowWhatTheEqualiserDoes)
{
    constexpr float samplePeriod = 1.0f / 44100.0f;

    // The display's type is a number whose meaning depends on the band: 0 is a low shelf in the
    // first, a peak in the middle ones and a high shelf in the last. The filter that should match
    // is therefore named beside it.
    struct Band
    {
        float cutoff, gain, quality, type;
        BiQuadFilter::Type filter;
    };

    const std::array<Band, 4> settings[] { { { { 0.3f, 0.8f, 0.0f, 0.0f, BiQuadFilter::Type::lowShelf },
                                               { 0.4f, 0.2f, 0.5f, 0.0f, BiQuadFilter::Type::peak },
                                               { 0.6f, 0.7f, 0.2f, 0.0f, BiQuadFilter::Type::peak },
                                               { 0.8f, 0.4f, 0.7f, 0.0f, BiQuadFilter::Type::highShelf } } },
                                           { { { 0.3f, 0.8f, 0.0f, 1.0f, BiQuadFilter::Type::highPass },
                                               { 0.4f, 0.5f, 0.5f, 0.0f, BiQuadFilter::Type::peak },
                                               { 0.6f, 0.7f, 0.2f, 0.0f, BiQuadFilter::Type::peak },
                                               { 0.8f, 0.4f, 0.7f, 0.5f, BiQuadFilter::Type::peak } } } };

    for (auto& bands : settings)
    {
        TestWidgetHost host;
        FennikEqualizerComponent display (host, 4);
        display.setSize (400, 200);

        for (size_t i = 0; i < 4; ++i)
        {
            auto stage = display.getStage (i);
            // Takes away the handle's size, so that it does not lie over the curve where the band
            // has its cutoff. setBand() fetches the stage again and keeps this.
            stage.handle.shape.size = {};
            display.setStage (i, stage);
            setBand (display, i, { bands[i].cutoff, bands[i].gain, bands[i].quality, bands[i].type });
            display.setBandColours (i, {});
        }

        const CurveReader curve (display);

        for (const float position : { 0.05f, 0.2f, 0.3f, 0.4f, 0.45f, 0.6f, 0.7f, 0.8f, 0.95f })
        {
            double level = 0.0;

            for (auto& band : bands)
            {
                BiQuadFilter filter;
                filter.prepare (16, 44100.0f);
                filter.setParameter (BiQuadFilter::type, (float) band.filter);
                filter.setParameterFrom0to1 (BiQuadFilter::cutoff, toCutoff (band.cutoff, samplePeriod));
                // The display's 0 to 1 becomes -1 to 1, with no gain in the middle: 0.8 gives 0.6,
                // 0.5 gives 0 and 0.2 gives -0.6.
                filter.setParameterFrom0to1 (BiQuadFilter::gain, 2.0f * band.gain - 1.0f);
                filter.setParameterFrom0to1 (BiQuadFilter::resonance, band.quality);
                // The bands work one after the other, so their gains multiply and their decibels
                // add up.
                level += gainInDb (filter, toCutoff (position, samplePeriod));
            }

            expectLevel (curve, position, level);
        }
    }
}

TEST_F (Displays, ShowAnEnvelopesWayThroughEachStage)
{
    const struct
    {
        float rate, level, slope;
    } stages[] { { 0.3f, 1.0f, 0.5f }, { 0.4f, 0.3f, -0.8f }, { 0.35f, 0.7f, 0.0f }, { 0.5f, 0.0f, -1.0f } };

    TestWidgetHost host;
    EnvelopeComponent display (host, std::size (stages));
    display.setSize (400, 200);
    display.setInterceptsMouseClicks (false, false);

    SampleEnvelope envelope;
    constexpr float sampleRate = 8000.0f, longest = 60.0f;
    envelope.prepare (16, sampleRate);
    envelope.setParameter (Envelope::stageCount, 4.0f);
    envelope.setParameter (Envelope::finalStage, 3.0f);
    // Stage 3 is the last of the four, counted from 0. The envelope thus gets through all of them
    // without a note-off.
    envelope.setParameter (Envelope::sustainStage, 3.0f);
    float length = 0.0f;

    for (size_t i = 0; i < std::size (stages); ++i)
    {
        const auto& [rate, level, slope] = stages[i];
        envelope.setParameter (Envelope::indexOf (i, Envelope::rate), rate);
        envelope.setParameter (Envelope::indexOf (i, Envelope::level), level);
        envelope.setParameter (Envelope::indexOf (i, Envelope::slope), slope);
        // The display gives each stage a width in proportion to its rate, not to its time, so the
        // sum of the rates is the full width, here 1.55.
        length += rate;

        auto stage = display.getStage (i);
        stage.values[EnvelopeComponent::horizontal].value = rate;
        stage.values[EnvelopeComponent::vertical].value = level;
        // Slopes run from -1 to 1 in the envelope and from 0 to 1 in the display: -0.8 becomes
        // 0.1.
        stage.values[EnvelopeComponent::slope].value = 0.5f + 0.5f * slope;
        display.setStage (i, stage);
    }

    const CurveReader curve (display);
    envelope.noteOn (0, 0, 0, 0, 0, 0.0f, 1.0f);
    float place = 0.0f;

    for (auto& stage : stages)
    {
        // A stage lasts 60 s times the fourth power of its rate: 0.5 gives 3.75 s, or 30000
        // samples, and 0.3 about 0.49 s.
        const auto numSamples = (int) (longest * std::pow (stage.rate, 4.0f) * sampleRate);

        for (int i = 0; i < numSamples; ++i)
        {
            const auto level = envelope.processSample (0.0f);

            // Compares about ten points of each stage, but every sample has to be processed to
            // move the envelope on. A stage needs at least ten samples, or the divisor would be 0.
            if (i % (numSamples / 10) == 0)
            {
                // Halfway through the second stage, this is (0.3 + 0.4 * 0.5) / 1.55 = 0.32 of the
                // width.
                const auto position = (place + stage.rate * (float) i / (float) numSamples) / length;
                EXPECT_TRUE (curve.passes (position, level)) << position << ": " << level;
            }
        }

        place += stage.rate;
    }
}

TEST_F (Displays, ShowWhatACompressorMakesOfALevel)
{
    const std::tuple<int, int, float> settings[] { { CompressorComponent::threshold, StereoCompressor::threshold, 0.6f },
                                                   { CompressorComponent::ratio, StereoCompressor::ratio, 0.4f },
                                                   { CompressorComponent::inputGain, StereoCompressor::inputGain, 0.6f },
                                                   { CompressorComponent::makeUpGain, StereoCompressor::makeUpGain, 0.55f },
                                                   { CompressorComponent::softKnee, StereoCompressor::softKnee, 0.1f } };
    CompressorComponent display;
    StereoCompressor compressor;
    display.setSize (200, 200);
    compressor.prepare (480, 48000.0f);

    for (auto [shown, played, value] : settings)
    {
        set (display, shown, value);
        compressor.setParameterFrom0to1 ((size_t) played, value);
    }

    const CurveReader curve (display);

    for (const float input : { 0.2f, 0.5f, 0.6f, 0.75f, 0.95f })
    {
        // The width covers 60 dB: an input of 0.5 is 1000 ^ -0.5 = 0.032, or -30 dB. The level is
        // held for a second, so the compressor has settled by the last sample, the only one that
        // is compared.
        std::vector<float> left (48000, std::pow (1000.0f, input - 1.0f)), right = left;
        float* const channels[] { left.data(), right.data() };
        compressor.reset();
        compressor.process (channels, channels, left.size());
        // Turns the output back into the same scale: 0.032 gives 1 - 1.5 / 3 = 0.5, so an
        // unchanged level would lie on the diagonal.
        EXPECT_TRUE (curve.passes (input, 1.0f + std::log10 (left.back()) / 3.0f)) << input << ": " << left.back();
    }
}

TEST_F (Displays, HoldASignalStillWithTheTrigger)
{
    OscilloscopeComponent scope;
    scope.setSize (202, 102); // 200 samples
    set (scope, OscilloscopeComponent::triggerOffset, 0.25f);
    int time = 0;

    // The time runs on from one push to the next, so blocks of different lengths still join to one
    // unbroken sine. It rises through zero at sample 30 and every 100 samples after that.
    const auto push = [&] (int number)
    {
        std::vector<float> samples ((size_t) number);
        std::generate (samples.begin(), samples.end(), [&] { return 0.8f * std::sin (0.0628319f * (float) (time++ - 30)); });
        scope.pushSamples (samples.data(), samples.size());
    };

    // Two cycles fill the width, hence 4 pi for each unit of position. riseAt is a place where the
    // wave goes up through zero.
    const auto expectWave = [&] (float riseAt)
    {
        const CurveReader curve (scope);

        for (const float position : { 0.0f, 0.2f, 0.5f, 0.8f, 0.98f })
            EXPECT_TRUE (curve.passes (position, 0.8f * std::sin (12.56637f * (position - riseAt)))) << position << ' ' << time;
    };

    // 100 samples are a cycle. Without the trigger, the newest ones are at the right edge.
    for (const int number : { 1000, 17, 5 })
    {
        push (number);
        // The left edge shows sample time - 200, so the rise at sample 30 lies at 230 - time, give
        // or take whole cycles. After 1000 samples this is 230, or 30 within a cycle, and 30 / 200
        // = 0.15. After 17 more it is 0.065.
        expectWave (std::fmod ((float) (230 - time % 100), 100.0f) / 200.0f);
    }

    set (scope, OscilloscopeComponent::trigger, 1.0f);

    for (const int number : { 3, 333, 50 })
    {
        push (number);
        // The rise has to stay at the trigger offset, however many samples came in.
        expectWave (0.25f);
    }

    // Ten samples for a pixel: the farthest one counts.
    set (scope, OscilloscopeComponent::trigger, 0.0f);
    set (scope, OscilloscopeComponent::zoom, 0.0f);
    // Only one sample in ten is not zero. An average over a pixel would show 0.05 instead of 0.5,
    // and picking single samples could miss the needles altogether.
    std::vector<float> needles (2000);

    for (size_t i = 0; i < needles.size(); i += 10)
        needles[i] = i < 1000 ? 0.5f : -0.5f;

    scope.pushSamples (needles.data(), needles.size());
    const CurveReader curve (scope);
    EXPECT_TRUE (curve.passes (0.25f, 0.5f) && curve.passes (0.75f, -0.5f));
}

TEST_F (Displays, TakeAllTheirColoursFromTheTint)
{
    const TestWidgetHost host;
    LFODisplayComponent lfo;
    SineDisplayComponent sine;
    CompressorComponent compressor;
    OscilloscopeComponent scope;
    FennikFilterComponent filter (host);
    set (lfo, LFODisplayComponent::rate, 0.0f); // slow enough for the dot
    set (scope, OscilloscopeComponent::triggerOffset, 0.5f);

    for (auto* display : std::initializer_list<GraphicDisplayComponent*> { &lfo, &sine, &compressor, &scope, &filter })
    {
        display->setTint (juce::Colours::red);
        display->setSize (100, 50);
        const auto picture = display->createComponentSnapshot (display->getLocalBounds());
        int numOthers = 0;

        // Red has no green in it at any brightness or opacity, so a visible pixel with green, such
        // as a white or grey one, did not come from the tint.
        for (int i = 0; i < 100 * 50; ++i)
            if (const auto colour = picture.getPixelAt (i % 100, i / 100); colour.getAlpha() > 0 && colour.getGreen() > 0)
                ++numOthers;

        EXPECT_EQ (numOthers, 0) << typeid (*display).name();
    }
}

TEST_F (Displays, DivideAGraphsAxis)
{
    // Markers stand a whole number of pixels apart. In a width of 101, 100 / 4 = 25 reaches the
    // last pixel. In 100, 99 / 4 is cut to 24, so the last marker is at 96. 200 parts would be
    // closer than a pixel, and 0 parts leave nothing to divide, so both give no markers.
    const struct
    {
        int width, count;
        std::vector<int> markers;
    } cases[] { { 101, 4, { 0, 25, 50, 75, 100 } }, { 100, 4, { 0, 24, 48, 72, 96 } }, { 100, 200, {} }, { 100, 0, {} } };

    for (auto& c : cases)
    {
        GraphComponent graph;
        auto style = graph.getStyle();
        // One pixel wide, so that a marker fills one column and is counted once below.
        style.lineWidth = 1.0f;
        graph.setStyle (style);
        graph.setSize (c.width, 20);
        graph.setAxes ({ false, { c.count, false, 8.0f }, {} }, {}, juce::Justification::top, juce::Justification::bottom);

        const auto picture = graph.createComponentSnapshot (graph.getLocalBounds());
        std::vector<int> markers;

        for (int x = 0; x < c.width; ++x)
            if (picture.getPixelAt (x, 4).getAlpha() > 128)
                markers.push_back (x);

        EXPECT_EQ (markers, c.markers) << c.width << ' ' << c.count;
    }
}
