#pragma once

#include "effects/framework/LinearRamp.h"
#include "GivingWay.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <memory>
#include <mutex>
#include <vector>

namespace corvane
{

/** Lets one whole sound follow another in an effect that rings on. Two engines take turns: the old one gets no more input and
    rings out as long as there is room for it, the new one starts empty. A single engine would play what the old sound has built up
    at the levels of the new one.

    A new sound that has nothing but late echoes would leave a hole. Until the first of them comes, but for a second at most, the old
    sound goes on.

    An engine has prepare (sampleRate), restart(), which empties it without allocating, and getDryGain(). What is set after either of
    the first two and before its next sample holds at once.
*/
template <typename Engine>
class SoundChange
{
public:
    /** Lets an engine work in place on a stretch of sound. */
    using Render = void (*) (Engine&, float* left, float* right, const float* control, int numSamples);

    /** An old sound fades out within the given time. */
    SoundChange (double secondsToRing, Render function) : ringingSeconds (secondsToRing), render (function) {}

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
                side.assign ((size_t) std::ceil (fadeSeconds * rate) + 1, 0.0f);
        }

        givingWay.prepare (rate);
        newShare.reset (rate, fadeSeconds);
        newShare.jumpTo (1.0f);
        slowFall = (float) (1.0 / (ringingSeconds * rate));
        quickFall = (float) (1.0 / (fadeSeconds * rate));
        oldShare.reset (rate, fadeSeconds);
        restGain.reset (rate, fadeSeconds);
        ringing = 0.0f;
        waitingLeft = endingLeft = 0;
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

            endRinging();
            restGain.jumpTo (waitingLeft > 0 ? getOwnDryGain() : 0.0f);
            restGain.setTarget (0.0f);
            beginWaiting();
            givingWay.begin();
            std::swap (current, other);
            current->restart();
            newShare.jumpTo (0.0f);
            newShare.setTarget (1.0f);
            ringing = 1.0f;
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

        for (int count = 0; ringing > 0.0f && start < numSamples; start += count)
        {
            count = std::min (chunkSize, numSamples - start);
            processBoth ({ left + start, right + start }, controlAt (start), count);
        }

        if (start < numSamples)
            render (*current, left + start, right + start, controlAt (start), numSamples - start);

        givingWay.listen (left, right, numSamples);
        lastControl = control != nullptr ? control[numSamples - 1] : 0.0f;
        hasStarted = true;
    }

private:
    static constexpr int chunkSize = 64;
    static constexpr double fadeSeconds = 0.01;

    /** Where nothing was heard there is nothing to bridge a hole with. */
    void beginWaiting() noexcept
    {
        constexpr auto silence = 1.0e-4f, part = 0.1f;
        enough = part * givingWay.getLoudness();
        waitingLeft = enough > part * silence ? (int) rate : 0;
        haveBegun = {};
        oldShare.jumpTo (waitingLeft > 0 ? 1.0f : 0.0f);
    }

    /** For how many of these samples of the new sound the old one goes on: until both sides have begun. */
    int wait (std::array<const float*, 2> newSides, int count) noexcept
    {
        int i = 0;

        for (; i < count && waitingLeft > 0; ++i)
        {
            for (size_t side = 0; side < 2; ++side)
                haveBegun[side] = haveBegun[side] || std::abs (newSides[side][i]) > enough;

            waitingLeft = haveBegun[0] && haveBegun[1] ? 0 : waitingLeft - 1;
        }

        return i;
    }

    /** What the old sound has of the input beyond what the new one has. */
    float getOwnDryGain() const noexcept { return std::max (0.0f, other->getDryGain() - current->getDryGain()); }

    /** Ramps without corners, which resonances would answer */
    static void roundOff (float* shares, int count) noexcept
    {
        for (int i = 0; i < count; ++i)
            shares[i] *= shares[i] * (3.0f - 2.0f * shares[i]);
    }

    void processBoth (std::array<float*, 2> sides, const float* control, int count) noexcept
    {
        float old[2][chunkSize], dry[2][chunkSize], rest[2][chunkSize], shares[chunkSize], oldShares[chunkSize], restGains[chunkSize];
        newShare.fill (shares, count);
        restGain.fill (restGains, count);
        roundOff (shares, count);

        for (size_t side = 0; side < 2; ++side)
        {
            for (int i = 0; i < count; ++i)
            {
                const auto input = sides[side][i];
                sides[side][i] = shares[i] * input;
                old[side][i] = input - sides[side][i];
                dry[side][i] = sides[side][i];
                rest[side][i] = restGains[i] * input;
            }
        }

        render (*current, sides[0], sides[1], control, count);

        const auto numWaiting = wait ({ sides[0], sides[1] }, count);
        oldShare.fill (oldShares, numWaiting);

        if (numWaiting < count)
        {
            oldShare.setTarget (0.0f);
            oldShare.fill (oldShares + numWaiting, count - numWaiting);
        }

        roundOff (oldShares, count);

        // The old sound goes on, but for what the new one has of the input itself.
        for (size_t side = 0; side < 2; ++side)
        {
            for (int i = 0; i < count; ++i)
            {
                dry[side][i] *= oldShares[i];
                old[side][i] += dry[side][i];
            }
        }

        const auto dryGain = other->getDryGain() - getOwnDryGain();
        renderStill (old[0], old[1], count);

        for (size_t side = 0; side < 2; ++side)
            for (int i = 0; i < count; ++i)
                old[side][i] -= dryGain * dry[side][i];

        fade (old[0] + numWaiting, old[1] + numWaiting, count - numWaiting, slowFall);
        givingWay.process ({ old[0], old[1] }, { sides[0], sides[1] }, count);

        const auto numEnding = std::min (count, endingLeft);

        for (size_t side = 0; side < 2; ++side)
        {
            for (int i = 0; i < count; ++i)
                sides[side][i] += old[side][i] + rest[side][i];

            for (int i = 0; i < numEnding; ++i)
                sides[side][i] += ending[side][ending[side].size() - (size_t) (endingLeft - i)];
        }

        endingLeft -= numEnding;
    }

    void renderStill (float* left, float* right, int count) noexcept
    {
        float stillControl[chunkSize];
        std::fill_n (stillControl, count, ringingControl);
        render (*other, left, right, stillControl, count);
    }

    void fade (float* left, float* right, int count, float fall) noexcept
    {
        for (int i = 0; i < count; ++i)
        {
            ringing = std::max (0.0f, ringing - fall);
            const auto gain = ringing * ringing * ringing;
            left[i] *= gain;
            right[i] *= gain;
        }
    }

    /** Works out how the sound before the last one fades away, as its engine is needed at once. */
    void endRinging() noexcept
    {
        const auto length = (int) ending[0].size();
        endingLeft = ringing > 0.0f ? length : 0;

        for (int start = 0; start < endingLeft; start += chunkSize)
        {
            const auto count = std::min (chunkSize, endingLeft - start);
            float* const sides[] { ending[0].data() + start, ending[1].data() + start };

            for (auto* side : sides)
                std::fill_n (side, count, 0.0f);

            renderStill (sides[0], sides[1], count);
            fade (sides[0], sides[1], count, quickFall);

            for (auto* side : sides)
                std::for_each (side, side + count, [gain = givingWay.getGain()] (float& sample) { sample *= gain; });
        }
    }

    const double ringingSeconds;
    const Render render;

    std::unique_ptr<Engine> current = std::make_unique<Engine>(), other;
    std::atomic<bool> hasStarted { false }, hasOther { false };
    std::mutex otherIsMade;      ///< or given up
    double rate = 0.0;

    unsigned sound = 0;          ///< the number of value changes that the current engine stands for
    LinearRamp newShare { 1.0f }; ///< of the input
    LinearRamp oldShare;          ///< of the same input
    LinearRamp restGain;          ///< of the input, where the sound before the old one still had some
    int waitingLeft = 0;         ///< samples until the old sound ends in any case
    float enough = 0.0f;         ///< how loud the new one has to be for that before
    std::array<bool, 2> haveBegun {}; ///< the new one's sides
    float ringing = 0.0f;        ///< from 1 down to 0, while the old sound is heard
    float slowFall = 0.0f, quickFall = 0.0f; ///< of that, for each sample
    GivingWay givingWay;
    float lastControl = 0.0f, ringingControl = 0.0f;

    std::array<std::vector<float>, 2> ending; ///< of the sound before the old one
    int endingLeft = 0;
};

} // namespace corvane
