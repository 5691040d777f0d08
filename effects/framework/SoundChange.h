#pragma once

#include "LinearRamp.h"

#include <array>

namespace corvane
{

/** Lets one whole sound follow another in an effect that rings on. Two engines take turns: the old one gets no more input and
    rings out, the new one starts empty. A single engine would play what the old sound has built up at the levels of the new one.

    An engine has restart(), which empties it without allocating. What is set after that and before its next sample holds at once.
*/
template <typename Engine>
class SoundChange
{
public:
    /** Calls `prepareEngine` with each engine. An old sound fades out within the given time. */
    template <typename Function>
    void prepare (double sampleRate, double ringingSeconds, Function&& prepareEngine)
    {
        for (auto& engine : engines)
            prepareEngine (engine);

        newShare.reset (sampleRate, fadeSeconds);
        newShare.jumpTo (1.0f);
        slowFall = (float) (1.0 / (ringingSeconds * sampleRate));
        quickFall = (float) (1.0 / (fadeSeconds * sampleRate));
        ringing = 0.0f;
        hasStarted = false;
    }

    /** The engine that takes the present settings, by the effect's getNumValueChanges(). Null for a moment while many values
        move, or while the sound before the last one still has to end.
    */
    Engine* getEngineToSet (unsigned numValueChanges) noexcept
    {
        if (numValueChanges % 2 != 0)
            return nullptr;

        if (numValueChanges != sound && hasStarted)
        {
            if (ringing > 0.0f)
            {
                fall = quickFall;
                return nullptr;
            }

            current = 1 - current;
            engines[current].restart();
            newShare.jumpTo (0.0f);
            newShare.setTarget (1.0f);
            ringing = 1.0f;
            fall = slowFall;
        }

        sound = numValueChanges;
        return &engines[current];
    }

    /** Works in place. Calls `render (engine, left, right, control, count)` for each stretch of the block and each engine that
        sounds in it. The control signal, if there is one, stands still for an old sound: the new one may take it anywhere.
    */
    template <typename Render>
    void process (float* left, float* right, const float* control, int numSamples, Render&& render) noexcept
    {
        const auto controlAt = [=] (int sample) { return control != nullptr ? control + sample : nullptr; };
        int start = 0;

        for (int count = 0; ringing > 0.0f && start < numSamples; start += count)
        {
            count = std::min (chunkSize, numSamples - start);
            processBoth ({ left + start, right + start }, controlAt (start), count, render);
        }

        if (start < numSamples)
            render (engines[current], left + start, right + start, controlAt (start), numSamples - start);

        if (ringing == 0.0f)
            lastControl = control != nullptr ? control[numSamples - 1] : 0.0f;

        hasStarted = true;
    }

private:
    static constexpr int chunkSize = 64;
    static constexpr double fadeSeconds = 0.01;

    template <typename Render>
    void processBoth (std::array<float*, 2> sides, const float* control, int count, Render& render) noexcept
    {
        float old[2][chunkSize], shares[chunkSize], stillControl[chunkSize];
        std::fill_n (stillControl, count, lastControl);
        newShare.fill (shares, count);

        for (size_t side = 0; side < 2; ++side)
        {
            for (int i = 0; i < count; ++i)
            {
                const auto input = sides[side][i];
                sides[side][i] = shares[i] * input;
                old[side][i] = input - sides[side][i];
            }
        }

        render (engines[1 - current], old[0], old[1], stillControl, count);
        render (engines[current], sides[0], sides[1], control, count);

        for (int i = 0; i < count; ++i)
        {
            ringing = std::max (0.0f, ringing - fall);
            const auto gain = ringing * ringing * ringing;
            sides[0][i] += gain * old[0][i];
            sides[1][i] += gain * old[1][i];
        }
    }

    std::array<Engine, 2> engines;
    size_t current = 0;
    unsigned sound = 0;          ///< the number of value changes that the current engine stands for
    bool hasStarted = false;
    float lastControl = 0.0f;    ///< of the last sound that was alone
    LinearRamp newShare { 1.0f }; ///< of the input
    float ringing = 0.0f;        ///< from 1 down to 0, while the old sound is heard
    float fall = 0.0f, slowFall = 0.0f, quickFall = 0.0f; ///< of that, for each sample
};

} // namespace corvane
