#pragma once

#include "effects/framework/dsp/BiquadCoefficients.h"

#include <array>

namespace Dsp
{

/** Finds the roots of a polynomial by Laguerre's method, without allocating. */
class PolynomialRoots
{
public:
    static constexpr int maxDegree = highestOrder;

    /** The coefficient of x^i stands at i. The roots come with the largest imaginary part first, so that the one at i and
        the one as far from the end are conjugate, and a lone real root stands in the middle.
    */
    PolynomialRoots (const std::array<double, maxDegree + 1>& coefficients, int degree) noexcept;

    Complex operator[] (int index) const noexcept { return roots[(size_t) index]; }

private:
    std::array<Complex, maxDegree> roots;
};

} // namespace Dsp
