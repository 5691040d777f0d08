#pragma once

#include "effects/framework/dsp/StereoFrames.h"

namespace corvane
{

/** Takes the steady part out of a feedback path, where it would add up for ever. Hearing begins a hundred times above
    its 0.2 Hz, and no frequency comes out louder than it went in.
*/
class DcBlocker
{
public:
    void prepare (double sampleRate) noexcept
    {
        speed = (float) (6.283185 * 0.2 / sampleRate);
        level = Dsp::Frame {};
    }

    Dsp::Frame process (Dsp::Frame input) noexcept
    {
        const auto difference = input - level;
        level += speed * difference;
        return (1.0f - speed) * difference;
    }

private:
    float speed = 0.0f;
    Dsp::Frame level {};
};

} // namespace corvane
