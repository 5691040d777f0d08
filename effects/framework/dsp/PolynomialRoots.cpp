/*
 * Finds the roots of a real polynomial one at a time, in complex arithmetic. Each root is sought
 * in what is left of the polynomial, divided out of it, and then refined on the full one before
 * the roots are sorted. The degree may not exceed maxDegree, and its coefficient must not be zero.
 */
#include "effects/framework/dsp/PolynomialRoots.h"

#include <algorithm>

namespace Dsp
{

namespace
{
    using Coefficients = std::array<Complex, PolynomialRoots::maxDegree + 1>;

    /** Moves x to a root; after many steps without an end the last estimate stands. */
    Complex laguerre (const Coefficients& a, int degree, Complex x) noexcept
    {
        constexpr int mostSteps = 80, stepsBeforeShortOne = 10;

        for (int step = 1; step <= mostSteps; ++step)
        {
            Complex value = a[(size_t) degree], slope = 0.0, halfCurve = 0.0;
            auto rounding = std::abs (value);

            for (int i = degree; --i >= 0;)
            {
                // Horner's scheme for the value, the slope and half the second derivative. The
                // order matters, as each line needs the next one's old result. For x^2 - 1 at x =
                // 2 they end as 3, 4 and 1.
                halfCurve = x * halfCurve + slope;
                slope = x * slope + value;
                value = x * value + a[(size_t) i];
                rounding = std::abs (value) + std::abs (x) * rounding;
            }

            // The value is now no larger than its own rounding error. Leaving here also keeps an
            // exact root from being a divisor below.
            if (std::abs (value) <= rounding * 2.3e-16)
                break;

            const auto n = (double) degree;
            const auto g = slope / value, h = g * g - 2.0 * halfCurve / value;
            const auto root = std::sqrt ((n - 1.0) * (n * h - g * g));
            // The larger divisor gives the shorter step, towards the nearer root.
            const auto divisor = std::abs (g + root) < std::abs (g - root) ? g - root : g + root;
            // With no slope and no curve, as for x^3 + 1 at 0, there is no direction to follow, so
            // x jumps by 1 + |x| at an angle that changes with the step.
            const auto move = std::abs (divisor) > 0.0 ? n / divisor : std::polar (1.0 + std::abs (x), (double) step);

            // A shorter step now and then breaks a cycle.
            const auto next = step % stepsBeforeShortOne == 0 ? x - 0.4 * move : x - move;

            if (next == x)
                break;

            x = next;
        }

        return x;
    }
}

PolynomialRoots::PolynomialRoots (const std::array<double, maxDegree + 1>& coefficients, int degree) noexcept
{
    Coefficients all, rest;
    std::copy (coefficients.begin(), coefficients.end(), all.begin());
    rest = all;

    for (int remaining = degree; remaining > 0; --remaining)
    {
        const auto root = laguerre (rest, remaining, 0.0);

        for (int i = remaining; --i >= 0;)
            rest[(size_t) i] += root * rest[(size_t) i + 1];

        // The division leaves its remainder at 0, and the shift drops it. With the root 1, x^2 -
        // 3x + 2 turns from 2, -3, 1 into 0, -2, 1 and then into x - 2.
        std::move (rest.begin() + 1, rest.begin() + remaining + 1, rest.begin());

        // The polynomial that is left has lost some accuracy.
        auto& found = roots[(size_t) (degree - remaining)] = laguerre (all, degree, root);

        // Rounding can leave a real root with a trace of an imaginary part.
        if (std::abs (found.imag()) < 1.0e-12 * std::abs (found.real()))
            found = found.real();
    }

    std::sort (roots.begin(), roots.begin() + degree, [] (Complex a, Complex b) { return a.imag() > b.imag(); });
}

} // namespace Dsp
