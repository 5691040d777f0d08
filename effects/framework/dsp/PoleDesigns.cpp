/*
 * Carries the poles and zeros of an analogue prototype into the z-plane as a low-pass, high-pass,
 * band-pass or band-stop. Each transform bends its frequencies with a tangent first, so that the
 * bilinear transform puts the edges where they were asked for, then maps section by section and
 * moves the frequency at which the gain is set. The limiting functions at the end keep frequencies
 * and bands within the range where those tangents are usable.
 */
#include "effects/framework/dsp/PoleDesigns.h"

namespace Dsp
{

namespace
{
    // Infinite roots must be caught before the arithmetic, which would make NaNs of them.
    bool isInfinite (Complex root) noexcept { return std::isinf (root.real()); }

    /** (1 + s) / (1 - s) */
    Complex bilinear (Complex s) noexcept { return (1.0 + s) * std::conj (1.0 - s) / std::norm (1.0 - s); }

    template <typename Map>
    void mapSections (PoleZeroSet& digital, const PoleZeroSet& analog, Map&& map)
    {
        digital.reset();

        for (const auto& section : analog.sections)
        {
            const auto& [poles, zeros] = section;

            // The second root of a single section is just a filler 0. Mapped by the low-pass, it
            // would become a real root at z = 1.
            if (section.hasSinglePole())
                digital.addSingle (map (poles.first), map (zeros.first));
            else
                digital.addPair ({ map (poles.first), map (poles.second) }, { map (zeros.first), map (zeros.second) });
        }
    }

    /** `map` gives the root's image above the centre first, so that each pole meets the zero on its own side. */
    template <typename Map>
    void mapBandSections (PoleZeroSet& digital, const PoleZeroSet& analog, Map&& map)
    {
        digital.reset();

        for (const auto& section : analog.sections)
        {
            const auto poles = map (section.poles.first), zeros = map (section.zeros.first);

            if (section.hasSinglePole())
            {
                // A real root has two images, which together fill one second-order section.
                digital.addPair (poles, zeros);
            }
            else
            {
                // Only the first root of a pair was mapped. The images of the second are the
                // conjugates of these, so the prototype's pairs have to be conjugate.
                digital.addConjugatePairs (poles.first, zeros.first);
                digital.addConjugatePairs (poles.second, zeros.second);
            }
        }
    }

    /** The edges of a band with the bilinear transform's bend taken out. */
    struct WarpedBand
    {
        explicit WarpedBand (double center, double width) noexcept
            : lower (std::tan (pi * (center - 0.5 * width))), upper (std::tan (pi * (center + 0.5 * width)))
        {
        }

        double centerSquared() const noexcept { return lower * upper; }

        /** The images of a root: s^2 - root * width * s + centre^2 = 0, the farther from 0 first. */
        RootPair images (Complex root) const noexcept
        {
            const auto half = 0.5 * (upper - lower) * root;
            const auto distance = std::sqrt (half * half - centerSquared());
            // Takes the sign that adds up, since a difference of nearly equal numbers would lose
            // digits. The other root follows from the product of both, which is the centre
            // squared. A root at 0 gives plus and minus i times the centre.
            const auto outer = std::real (std::conj (half) * distance) < 0.0 ? half - distance : half + distance;
            return { bilinear (outer), bilinear (centerSquared() / outer) };
        }

        double lower, upper;
    };
}

void digitalLowPassTransform (double cutoff, PoleZeroSet& digital, const PoleZeroSet& analog)
{
    // A cutoff of 0.25 gives tan (pi / 4) = 1, and the prototype's edge at s = i then maps to z =
    // i, a quarter of the sample rate.
    const auto warped = std::tan (pi * cutoff);

    mapSections (digital, analog, [=] (Complex s) { return isInfinite (s) ? -1.0 : bilinear (s * warped); });
    digital.setNormal (analog.normalW, analog.normalGain);
}

void digitalHighPassTransform (double cutoff, PoleZeroSet& digital, const PoleZeroSet& analog)
{
    const auto warped = std::tan (pi * cutoff);

    mapSections (digital, analog, [=] (Complex s) { return isInfinite (s) ? 1.0 : bilinear (warped / s); });
    // Inverting s swaps the ends of the spectrum, so a gain set at DC now holds at pi.
    digital.setNormal (pi - analog.normalW, analog.normalGain);
}

void digitalBandPassTransform (double center, double width, PoleZeroSet& digital, const PoleZeroSet& analog)
{
    const WarpedBand band (center, width);

    mapBandSections (digital, analog, [&] (Complex s) { return isInfinite (s) ? RootPair { -1.0, 1.0 } : band.images (s); });

    const auto centerW = 2.0 * std::atan (std::sqrt (band.centerSquared())), outerW = center < 0.25 ? pi : 0.0;
    // A prototype set at DC has its gain at the band's centre. Otherwise it is set at the end of
    // the spectrum farther from the band.
    digital.setNormal (analog.normalW == 0.0 ? centerW : outerW, analog.normalGain);
}

void digitalBandStopTransform (double center, double width, PoleZeroSet& digital, const PoleZeroSet& analog)
{
    const WarpedBand band (center, width);

    // The inversion sends infinite zeros to 0, whose images lie on the unit circle at the centre
    // and make the notch.
    mapBandSections (digital, analog, [&] (Complex s) { return band.images (isInfinite (s) ? 0.0 : 1.0 / s); });
    digital.setNormal (center < 0.25 ? pi : 0.0, analog.normalGain);
}

// std::max and std::min give their first argument for a NaN.

double limitedFrequency (double frequencyHz, double sampleRate) noexcept
{
    // The constant has to stay the first argument of std::max, so that a NaN ends up as the lowest
    // frequency.
    return std::min (highestFrequency * sampleRate, std::max (lowestFrequencyHz, frequencyHz));
}

Band limitedBand (double centerHz, double widthHz, double sampleRate) noexcept
{
    constexpr auto narrowest = 1.001;
    const auto lowest = lowestFrequencyHz, highest = highestFrequency * sampleRate;

    const auto upper = std::min (highest, std::max (lowest * narrowest, centerHz + 0.5 * widthHz));
    // The upper edge comes first because the lower one must stay below it by the factor. With 1000
    // Hz, no width and both limits far off, the edges are 1000 and about 999 Hz. The centre is
    // then taken anew from the edges, so it shifts when one of them is limited.
    const auto lower = std::min (upper / narrowest, std::max (lowest, centerHz - 0.5 * widthHz));
    return { 0.5 * (lower + upper) / sampleRate, (upper - lower) / sampleRate };
}

} // namespace Dsp
