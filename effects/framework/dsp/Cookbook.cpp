/*
 * Computes the coefficients of single second-order stages from the sine and cosine of one angle,
 * which exactly and roughly obtain at different cost. The cuts, bands, all-pass and peak hand a
 * numerator to resonant, which adds the denominator they share. lowShelf builds both halves
 * itself, and highShelf is derived from it.
 */
#include "effects/framework/dsp/Cookbook.h"

namespace Dsp
{

namespace
{
    /** Two parabolas, exact at the multiples of a quarter turn; x lies in -pi..pi. */
    double parabolicSine (double x) noexcept
    {
        const auto y = 4.0 / pi * x - 4.0 / (pi * pi) * x * std::abs (x);
        // Pulls the plain parabola towards the sine between its exact points: at pi / 6, y is
        // 0.5556 and the result 0.5000.
        return y + 0.225 * (y * std::abs (y) - y);
    }

    /** The shelves and the peak reach their gain as the square of this amplitude. */
    double amplitudeOf (double gainDb) noexcept { return std::pow (10.0, gainDb / 40.0); }
}

Cookbook Cookbook::exactly (double normalisedFrequency) noexcept
{
    const auto angle = 2.0 * pi * normalisedFrequency;
    return { std::sin (angle), std::cos (angle) };
}

Cookbook Cookbook::roughly (double normalisedFrequency) noexcept
{
    const auto angle = 2.0 * pi * normalisedFrequency;
    // Subtracting the angle keeps the argument within a quarter turn of 0; adding it would leave
    // the range of parabolicSine above a frequency of 0.25.
    return { parabolicSine (angle), parabolicSine (0.5 * pi - angle) };
}

BiquadCoefficients Cookbook::resonant (double q, double b0, double b1, double b2) const noexcept
{
    const auto alpha = sine / (2.0 * q);
    return BiquadCoefficients::normalised (1.0 + alpha, -2.0 * cosine, 1.0 - alpha, b0, b1, b2);
}

BiquadCoefficients Cookbook::lowPass (double q) const noexcept
{
    return resonant (q, 0.5 * (1.0 - cosine), 1.0 - cosine, 0.5 * (1.0 - cosine));
}

BiquadCoefficients Cookbook::highPass (double q) const noexcept
{
    return resonant (q, 0.5 * (1.0 + cosine), -1.0 - cosine, 0.5 * (1.0 + cosine));
}

BiquadCoefficients Cookbook::bandPass1 (double q) const noexcept    { return resonant (q, 0.5 * sine, 0.0, -0.5 * sine); }
BiquadCoefficients Cookbook::bandPass2 (double q) const noexcept    { return resonant (q, 0.5 * sine / q, 0.0, -0.5 * sine / q); }
BiquadCoefficients Cookbook::bandStop (double q) const noexcept     { return resonant (q, 1.0, -2.0 * cosine, 1.0); }

BiquadCoefficients Cookbook::allPass (double q) const noexcept
{
    // The numerator is the denominator in reverse order, so only the phase changes.
    return resonant (q, 1.0 - 0.5 * sine / q, -2.0 * cosine, 1.0 + 0.5 * sine / q);
}

BiquadCoefficients Cookbook::peak (double gainDb, double q) const noexcept
{
    // Scaling q divides the denominator's width by the amplitude while the numerator's is
    // multiplied by it, so the centre gets the amplitude squared: 6 dB gives 1.41 and a gain of 2.
    const auto amplitude = amplitudeOf (gainDb), width = 0.5 * sine / q;
    return resonant (q * amplitude, 1.0 + width * amplitude, -2.0 * cosine, 1.0 - width * amplitude);
}

BiquadCoefficients Cookbook::lowShelf (double gainDb, double q) const noexcept
{
    const auto a = amplitudeOf (gainDb), sum = a + 1.0, difference = a - 1.0, corner = std::sqrt (a) * sine / q;

    // At 0 Hz the two sums have the ratio a * a, the full gain; at half the sample rate they are
    // equal, so the gain there is 1.
    return BiquadCoefficients::normalised (sum + difference * cosine + corner,
                                           -2.0 * (difference + sum * cosine),
                                           sum + difference * cosine - corner,
                                           a * (sum - difference * cosine + corner),
                                           a * 2.0 * (difference - sum * cosine),
                                           a * (sum - difference * cosine - corner));
}

BiquadCoefficients Cookbook::highShelf (double gainDb, double q) const noexcept
{
    // The mirror image: the angle is half a turn less the angle.
    auto c = Cookbook (sine, -cosine).lowShelf (gainDb, q);
    // Turning the sign of the odd terms swaps 0 Hz with half the sample rate, which moves the
    // shelf to the top.
    c.a1 = -c.a1;
    c.b1 = -c.b1;
    return c;
}

double Cookbook::qForBandwidth (double octaves) const noexcept
{
    // The angle over its sine makes up for the warping of the bilinear transform: one octave needs
    // a q of 1.41 at low frequencies but 0.87 at 0.25.
    return 0.5 / std::sinh (0.5 * std::log (2.0) * octaves * std::atan2 (sine, cosine) / sine);
}

double Cookbook::qForSlope (double slope, double gainDb) noexcept
{
    const auto amplitude = amplitudeOf (gainDb);
    // A slope of 1 cancels the gain's term and leaves 0.71 for any gain.
    return 1.0 / std::sqrt ((amplitude + 1.0 / amplitude) * (1.0 / slope - 1.0) + 2.0);
}

} // namespace Dsp
