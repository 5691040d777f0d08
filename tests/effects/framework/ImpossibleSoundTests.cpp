/*
 * Sends samples that no real signal has through the framework and looks at what an effect hears
 * and what comes out. Sum keeps a running total, so a sample that gets through unlimited stays
 * visible in it. Its process() enters through the JUCE base class, so that the framework's checks
 * run before the effect's own processBlock().
 */
#include "tests/effects/editor/TestProcessor.h"

#include <gtest/gtest.h>

namespace
{

/** Adds up what comes in. */
class Sum : public TestProcessor
{
public:
    Sum() : TestProcessor ({}) { enableAllBuses(); }

    void prepare (double, int) override { sum = 0.0f; }

    void processBlock (RenderContext& context) override
    {
        auto* samples = context.buffer.getWritePointer (0);

        for (int i = 0; i < context.numSamples; ++i)
            samples[i] = sum += samples[i];
    }

    std::vector<float> process (std::vector<float> left)
    {
        auto right = left;
        float* channels[] = { left.data(), right.data() };
        juce::AudioBuffer<float> buffer (channels, 2, (int) left.size());
        juce::MidiBuffer midi;
        // The override above hides the overload with a MidiBuffer, hence the cast. The buffer
        // refers to left without copying it, so left holds the output afterwards.
        static_cast<juce::AudioProcessor&> (*this).processBlock (buffer, midi);
        return left;
    }

    float sum = 0.0f;
};

} // namespace

TEST (ImpossibleSound, IsLimitedBeforeAnEffectHearsIt)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;
    const auto infinity = std::numeric_limits<float>::infinity();

    // Finite values are held within -1000 and 1000, while infinity and NaN, made here by infinity
    // - infinity, become silence.
    const std::pair<float, float> heard[] { { 3.0e38f, 1000.0f }, { -3.0e38f, -1000.0f }, { 999.0f, 999.0f }, { infinity, 0.0f }, { infinity - infinity, 0.0f } };

    for (const auto& [sample, expected] : heard)
        for (size_t position : { 0u, 7u, 8u }) // in both halves of the check
        {
            Sum effect;
            std::vector<float> block (9);
            block[position] = sample;
            effect.process (block);
            EXPECT_EQ (effect.sum, expected) << sample << " at " << position;
        }
}

TEST (ImpossibleSound, AMemoryThatNoLongerHoldsANumberIsCleared)
{
    const juce::ScopedJuceInitialiser_GUI juceIsRunning;

    for (size_t length : { 2u, 4u }) // a whole vector of samples, and less
    {
        Sum effect;
        effect.sum = std::numeric_limits<float>::quiet_NaN();
        EXPECT_EQ (effect.process (std::vector<float> (length, 0.25f)), std::vector<float> (length, 0.0f));
        // After construction only prepare() sets the total to zero, so 0.25 and 0.5 show that the
        // effect was prepared again.
        EXPECT_EQ (effect.process ({ 0.25f, 0.25f }), (std::vector<float> { 0.25f, 0.5f }));
    }
}
