/*
 * Turns roots or raw coefficients into a second-order stage with a0 = 1 and evaluates its
 * response. Roots become polynomials in 1/z, and both response methods take 1/z, so no division by
 * z is needed.
 */
#include "effects/framework/dsp/BiquadCoefficients.h"

#include <utility>

namespace Dsp
{

namespace
{
    /** The coefficients of 1/z and 1/z^2 in the polynomial with these two roots, real or conjugate. */
    std::pair<double, double> polynomial (const RootPair& roots) noexcept
    {
        const auto [first, second] = roots;
        // Roots 0.5 + 0.5i and 0.5 - 0.5i give -1 and 0.5. The imaginary part of the product is
        // left out, being 0 for real or conjugate roots.
        return { -(first.real() + second.real()), first.real() * second.real() - first.imag() * second.imag() };
    }
}

BiquadCoefficients BiquadCoefficients::normalised (double a0, double a1, double a2, double b0, double b1, double b2) noexcept
{
    return { b0 / a0, b1 / a0, b2 / a0, a1 / a0, a2 / a0 };
}

BiquadCoefficients BiquadCoefficients::fromRoots (const SectionRoots& section) noexcept
{
    const auto [a1, a2] = polynomial (section.poles);
    const auto [b1, b2] = polynomial (section.zeros);
    return { 1.0, b1, b2, a1, a2 };
}

void BiquadCoefficients::applyScale (double gain) noexcept
{
    // Scaling the numerator alone changes the gain and keeps the poles.
    b0 *= gain;
    b1 *= gain;
    b2 *= gain;
}

Complex BiquadCoefficients::response (Complex z1) const noexcept
{
    const auto z2 = z1 * z1;
    return (b0 + b1 * z1 + b2 * z2) / (1.0 + a1 * z1 + a2 * z2);
}

double BiquadCoefficients::magnitude (Complex z1) const noexcept
{
    const auto z2 = z1 * z1;
    // std::norm is the squared magnitude, so one root of the quotient is enough.
    return std::sqrt (std::norm (b0 + b1 * z1 + b2 * z2) / std::norm (1.0 + a1 * z1 + a2 * z2));
}

} // namespace Dsp
