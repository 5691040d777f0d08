#pragma once

#include "effects/framework/LinearRamp.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace corvane
{

/** Lets one whole sound follow another in an effect that rings on. Two engines take turns: the new one starts empty and gets all
    input from now on, the old one's echoes fade away within a second. A single engine would play what the old sound has built up at
    the levels of the new one.

    An engine has prepare (sampleRate) and restart(), which empties it without allocating. What is set after either of them and
    before its next sample holds at once.
*/
template <typename Engine>
class SoundChange
{
public:
    /** Lets an engine work in place on a stretch of sound. */
    using Render = void (*) (Engine&, float* left, float* right, const float* control, int numSamples);

    explicit SoundChange (Render function) : render (function) {}

    /** Never while a block runs. At the rate that it had it doesn't allocate. */
    void prepare (double sampleRate)
    {
        current->prepare (sampleRate);

        if (sampleRate != rate)
        {
            const std::lock_guard<std::mutex> lock (otherIsMade);
            rate = sampleRate;
            hasOther = false;
            other.reset();

            for (auto& side : ending)
                side.resize ((size_t) (fadeSeconds * rate));
        }

        newShare.reset (rate, fadeSeconds);
        newShare.jumpTo (1.0f);
        ringing.reset (rate, ringingSeconds);
        ringing.jumpTo (0.0f);
        hasStarted = false;
    }

    /** Makes the second engine when it is first needed: call this before a new sound is announced, and not from a block. */
    void makeReady()
    {
        const std::lock_guard<std::mutex> lock (otherIsMade);

        if (! hasStarted || hasOther)
            return;

        other = std::make_unique<Engine>();
        other->prepare (rate);
        hasOther = true;
    }

    /** The engine that takes the present settings, by the effect's getNumValueChanges(). Null for a moment while many values
        move, or while the sound before this one still begins.
    */
    Engine* getEngineToSet (unsigned numValueChanges) noexcept
    {
        if (numValueChanges % 2 != 0)
            return nullptr;

        if (numValueChanges != sound && hasStarted && hasOther)
        {
            if (newShare.isRamping())
                return nullptr;

            renderEnding();
            std::swap (current, other);
            current->restart();
            newShare.jumpTo (0.0f);
            newShare.setTarget (1.0f);
            ringing.jumpTo (1.0f);
            ringing.setTarget (0.0f);
            ringingControl = lastControl;
        }

        sound = numValueChanges;
        return current.get();
    }

    /** Works in place. The control signal, if there is one, stands still for an old sound: the new one may take it anywhere. */
    void process (float* left, float* right, const float* control, int numSamples) noexcept
    {
        if (numSamples == 0)
            return;

        const auto controlAt = [=] (int sample) { return control != nullptr ? control + sample : nullptr; };
        int start = 0;

        for (int count = 0; ringing.isRamping() && start < numSamples; start += count)
        {
            count = std::min (chunkSize, numSamples - start);
            processBoth ({ left + start, right + start }, controlAt (start), count);
        }

        if (start < numSamples)
            render (*current, left + start, right + start, controlAt (start), numSamples - start);

        lastControl = control != nullptr ? control[numSamples - 1] : 0.0f;
        hasStarted = true;
    }

private:
    static constexpr int chunkSize = 64;
    static constexpr double fadeSeconds = 0.01, ringingSeconds = 1.0;

    void processBoth (std::array<float*, 2> sides, const float* control, int count) noexcept
    {
        float old[2][chunkSize], shares[chunkSize];
        const auto numEnding = std::min (count, newShare.samplesLeft());
        const auto endingStart = ending[0].size() - (size_t) newShare.samplesLeft();
        newShare.fill (shares, count);

        // Without corners, which resonances would answer
        for (int i = 0; i < count; ++i)
            shares[i] *= shares[i] * (3.0f - 2.0f * shares[i]);

        for (size_t side = 0; side < 2; ++side)
        {
            for (int i = 0; i < count; ++i)
            {
                const auto input = sides[side][i];
                sides[side][i] = shares[i] * input;
                old[side][i] = input - sides[side][i];
            }
        }

        renderOld (old[0], old[1], count);
        render (*current, sides[0], sides[1], control, count);

        for (size_t side = 0; side < 2; ++side)
        {
            for (int i = 0; i < count; ++i)
                sides[side][i] += old[side][i];

            for (int i = 0; i < numEnding; ++i)
                sides[side][i] += (1.0f - shares[i]) * ending[side][endingStart + (size_t) i];
        }
    }

    void renderOld (float* left, float* right, int count) noexcept
    {
        float stillControl[chunkSize];
        std::fill_n (stillControl, count, ringingControl);
        render (*other, left, right, stillControl, count);

        for (int i = 0; i < count; ++i)
        {
            const auto level = ringing.next(), gain = level * level * level;
            left[i] *= gain;
            right[i] *= gain;
        }
    }

    /** Works out what the old sound would play next, for it to fade out with: its engine is needed at once. */
    void renderEnding() noexcept
    {
        for (auto& side : ending)
            std::fill (side.begin(), side.end(), 0.0f);

        const auto length = ringing.isRamping() ? (int) ending[0].size() : 0;

        for (int start = 0; start < length; start += chunkSize)
            renderOld (ending[0].data() + start, ending[1].data() + start, std::min (chunkSize, length - start));
    }

    const Render render;

    std::unique_ptr<Engine> current = std::make_unique<Engine>(), other;
    std::atomic<bool> hasStarted { false }, hasOther { false };
    std::mutex otherIsMade;       ///< or given up
    double rate = 0.0;

    unsigned sound = 0;           ///< the number of value changes that the current engine stands for
    LinearRamp newShare { 1.0f }; ///< of the input
    LinearRamp ringing;           ///< from 1 to 0, while the old sound is heard
    float lastControl = 0.0f, ringingControl = 0.0f;
    std::array<std::vector<float>, 2> ending; ///< of the sound before the old one, for as long as the new one's share grows
};

} // namespace corvane
