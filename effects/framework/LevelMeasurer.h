#pragma once

#include <atomic>
#include <cstdint>

namespace corvane
{

/** Holds a peak level in decibels that the audio thread feeds and a meter reads: a new peak stands for 50 ms, then
    falls by 48 dB a second.
*/
class LevelMeasurer
{
public:
    LevelMeasurer() noexcept;
    LevelMeasurer (float decayPerMs, float minimum, float maximum) noexcept;
    virtual ~LevelMeasurer() = default;

    virtual void addLevel (float level) noexcept;

    /** May lie below the minimum after a long silence. */
    virtual float getLevel() const noexcept;

protected:
    /** Peak and time change hands as one word, so that a reader never sees one without the other. */
    struct Peak
    {
        float level;
        std::uint32_t timeMs;
    };

    float clamped (float level) const noexcept;
    static float millisecondsFallen (const Peak&, std::uint32_t now) noexcept;

    std::atomic<Peak> peak;
    const float decayPerMs, minimum, maximum;
};

/** Holds the level farthest from 0 dB on either side and lets it return there; meters use it for gain changes. */
class BipolarLevelMeasurer : public LevelMeasurer
{
public:
    BipolarLevelMeasurer() noexcept;

    void addLevel (float level) noexcept override;
    float getLevel() const noexcept override;

private:
    static constexpr float centre = 0.0f;
};

} // namespace corvane
