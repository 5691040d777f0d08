#pragma once

#include <algorithm>
#include <cmath>

namespace corvane
{

/** A state-variable low-pass that runs at four times the sample rate, for two channels with one cutoff.

    While the input stands still, its four steps are one linear map of the state, so each sample takes one step with
    the map's fourth power.
*/
class StateVariableLowpass
{
public:
    void prepare (double newSampleRate) noexcept
    {
        stepRate = oversampling * newSampleRate;
        cutoffHz = 0.0f;
        states[0] = states[1] = {};
    }

    void setCutoff (float newCutoffHz) noexcept
    {
        if (newCutoffHz == cutoffHz)
            return;

        cutoffHz = newCutoffHz;
        const auto f = std::min (highestStableTuning, 2.0 * std::sin (pi * cutoffHz / stepRate));

        // Where four steps take the state (error, band) = (1, 0) and (0, 1); the error is the input minus the low-pass output.
        double error[] = { 1.0, 0.0 }, band[] = { 0.0, 1.0 };

        for (int step = 0; step < oversampling; ++step)
        {
            for (int i = 0; i < 2; ++i)
            {
                error[i] -= f * band[i];
                band[i] += f * (error[i] - damping * band[i]);
            }
        }

        lowFromError = (float) (1.0 - error[0]);
        lowFromBand = (float) -error[1];
        bandFromError = (float) band[0];
        bandFromBand = (float) band[1];
    }

    void process (const float* inputLeft, const float* inputRight, float* outputLeft, float* outputRight, int count) noexcept
    {
        auto left = states[0], right = states[1];

        for (int i = 0; i < count; ++i)
        {
            outputLeft[i] = step (left, inputLeft[i]);
            outputRight[i] = step (right, inputRight[i]);
        }

        states[0] = left;
        states[1] = right;
    }

private:
    struct State
    {
        float low = 0.0f, band = 0.0f;
    };

    /** The sums are ordered so that the next sample waits for as few operations as possible. */
    float step (State& state, float input) const noexcept
    {
        const auto [low, band] = state;
        state.low = (low + (lowFromError * input + antiDenormal)) + (lowFromBand * band - lowFromError * low);
        state.band = bandFromError * input + (bandFromBand * band - bandFromError * low);
        return state.low;
    }

    static constexpr int oversampling = 4;
    static constexpr double pi = 3.14159265358979323846, damping = 2.0;
    static constexpr double highestStableTuning = 0.8;   ///< the loop rings up from 0.828
    static constexpr float antiDenormal = 1.0e-25f;      ///< keeps what follows out of the denormal range when the input is silent

    double stepRate = 0.0;
    float cutoffHz = 0.0f;
    float lowFromError = 0.0f, lowFromBand = 0.0f, bandFromError = 0.0f, bandFromBand = 0.0f;
    State states[2];
};

} // namespace corvane
