#pragma once

namespace corvane
{

/** Takes the steady part out of a feedback path, where it would add up for ever. Hearing begins far above its 1 Hz. */
class DcBlocker
{
public:
    void prepare (double sampleRate) noexcept
    {
        speed = 6.283185 / sampleRate;
        level = 0.0;
    }

    float process (float input) noexcept
    {
        const auto output = input - (float) level;
        level += speed * output;
        return output;
    }

private:
    double speed = 0.0, level = 0.0;
};

} // namespace corvane
