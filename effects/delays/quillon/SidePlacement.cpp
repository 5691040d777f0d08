/*
 * Mixes each stereo frame through four gains, from either input side to either output side. A call
 * of set folds pan, spread, flip and gain into targets for them, and process moves towards these
 * frame by frame. Once the ramps have ended, it goes on with constant gains.
 */
#include "SidePlacement.h"

namespace corvane
{

void SidePlacement::prepare (double sampleRate) noexcept
{
    for (auto& gain : gains)
        gain.reset (sampleRate, 0.01);
}

void SidePlacement::set (const Settings& s) noexcept
{
    // Pan turns one side down and gives the other one what is lost.
    const auto toLeft = std::max (0.0f, -s.pan), toRight = std::max (0.0f, s.pan);
    // Indexed by input side. A pan of -0.5 gives left = L + 0.5 R and right = 0.5 R.
    const float pannedLeft[] { 1.0f - toRight, toLeft }, pannedRight[] { toRight, 1.0f - toLeft };

    // Spread keeps a part of each side and adds a part of the other; above 1 both get quieter.
    const auto scale = s.gain / std::max (2.0f, 1.0f + s.spread);
    // Spread 0 gives 0.5 and 0.5, 1 gives 1 and 0, and 2 gives 1 and -1/3, each times the gain.
    const auto own = scale * (1.0f + s.spread), other = scale * (1.0f - s.spread);

    for (size_t from : { 0, 1 })
    {
        const auto left = own * pannedLeft[from] + other * pannedRight[from];
        const auto right = own * pannedRight[from] + other * pannedLeft[from];

        gains[from].setTarget (s.isFlipped ? right : left);
        gains[from + 2].setTarget (s.isFlipped ? left : right);
    }
}

void SidePlacement::process (float* frames, int count) noexcept
{
    const auto mix = [] (float* frame, const std::array<float, 4>& g)
    {
        const auto left = frame[0], right = frame[1];
        frame[0] = g[0] * left + g[1] * right;
        frame[1] = g[2] * left + g[3] * right;
    };

    // Counts up to the end of the longest ramp, so no gain still moves in the second loop.
    const auto numMoving = std::min (count, getFramesLeft());

    for (int i = 0; i < numMoving; ++i)
        mix (frames + 2 * i, { gains[0].next(), gains[1].next(), gains[2].next(), gains[3].next() });

    const std::array<float, 4> steady { gains[0].getCurrent(), gains[1].getCurrent(), gains[2].getCurrent(), gains[3].getCurrent() };

    for (int i = numMoving; i < count; ++i)
        mix (frames + 2 * i, steady);
}

int SidePlacement::getFramesLeft() const noexcept
{
    int framesLeft = 0;

    for (const auto& gain : gains)
        framesLeft = std::max (framesLeft, gain.samplesLeft());

    return framesLeft;
}

} // namespace corvane
