#pragma once

#include "platform/FastMath.h"

#include <cmath>

namespace corvane
{

/** What a compressor or a downward expander makes of a steady level. Levels are in octaves of amplitude: 6.02 dB each. */
struct GainCurve
{
    enum class Mode { compressor, expander };

    struct Settings
    {
        Mode mode;
        float thresholdDb, ratio;
        float kneeDb;       ///< half the knee's width: how far it reaches to either side of the threshold
        bool infiniteRatio; ///< limits or gates, whatever the ratio
    };

    GainCurve() = default;
    GainCurve (float thresholdOctaves, float kneeOctaves, float gainSlope, float side) noexcept
        : threshold (thresholdOctaves), knee (kneeOctaves), slope (gainSlope), direction (side) {}

    explicit GainCurve (const Settings& s) noexcept
    {
        constexpr auto dbPerOctave = 6.02059991f;
        const auto steepness = s.infiniteRatio ? 1.0f : 1.0f - 1.0f / s.ratio;

        threshold = s.thresholdDb / dbPerOctave;
        knee = s.kneeDb / dbPerOctave;

        // An expander's output falls by 1 to 100 dB for each dB of input
        slope = s.mode == Mode::expander ? 1.0f - std::pow (100.0f, steepness) : -steepness;
        direction = s.mode == Mode::expander ? -1.0f : 1.0f;
    }

    /** The gain for a linear amplitude above 0. */
    float getGain (float level) const noexcept
    {
        const auto past = (fastLog2 (level) - threshold) * direction;
        const auto inKnee = std::min (std::max (past + knee, 0.0f), knee + knee);
        const auto excess = inKnee * inKnee * (0.25f / std::max (knee, 1.0e-9f)) + std::max (past - knee, 0.0f);
        return fastExp2 (slope * excess);
    }

    float threshold = 0.0f;
    float knee = 0.0f;       ///< half its width; 0 is a hard corner
    float slope = 0.0f;      ///< of the gain beyond the knee: 0 or less
    float direction = 1.0f;  ///< where the gain falls: 1 above the threshold, -1 below it
};

} // namespace corvane
