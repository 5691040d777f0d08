#include "effects/framework/dsp/Legendre.h"

#include "effects/framework/dsp/PolynomialRoots.h"

namespace Dsp::Legendre
{

namespace
{
    using Polynomial = std::array<double, PolynomialRoots::maxDegree + 1>;

    /** Papoulis' polynomial L, by the powers of x = 2 w^2 - 1; the filter's power response is 1 / (1 + L). */
    Polynomial optimumL (int order) noexcept
    {
        // A sum of Legendre polynomials in x, weighted so that its square has the greatest integral's end
        Polynomial sum {}, previous {}, legendre { 1.0 };
        const int top = (order - 1) / 2;
        const bool isOdd = order & 1;

        for (int i = 0; i <= top; ++i)
        {
            if (isOdd || ((top - i) & 1) == 0)
                for (int j = 0; j <= i; ++j)
                    sum[(size_t) j] += (2 * i + 1) * legendre[(size_t) j];

            Polynomial next {};

            for (int j = 0; j <= i; ++j)
            {
                next[(size_t) j + 1] += (2 * i + 1) * legendre[(size_t) j] / (i + 1.0);
                next[(size_t) j] -= i * previous[(size_t) j] / (i + 1.0);
            }

            previous = legendre;
            legendre = next;
        }

        // Its square, which an even order multiplies by x + 1
        Polynomial square {};

        for (int i = 0; i <= top; ++i)
            for (int j = 0; j <= top; ++j)
            {
                square[(size_t) (i + j)] += sum[(size_t) i] * sum[(size_t) j];

                if (! isOdd)
                    square[(size_t) (i + j + 1)] += sum[(size_t) i] * sum[(size_t) j];
            }

        // The integral from x = -1, scaled to 1 at x = 1
        Polynomial integral {};
        double atStart = 0.0, atEnd = 0.0;

        for (int i = 1; i <= order; ++i)
        {
            integral[(size_t) i] = square[(size_t) i - 1] / i;
            atStart += i & 1 ? -integral[(size_t) i] : integral[(size_t) i];
            atEnd += integral[(size_t) i];
        }

        integral[0] = -atStart;

        for (auto& coefficient : integral)
            coefficient /= atEnd - atStart;

        return integral;
    }
}

void AnalogPrototype::design (PoleZeroSet& set, int numPoles)
{
    // 1 + L = 0; of the two s with s^2 = -w^2 the stable pole lies in the left half of the plane.
    auto characteristic = optimumL (numPoles);
    characteristic[0] += 1.0;

    const PolynomialRoots roots (characteristic, numPoles);
    const auto pole = [] (Complex x) { return -std::sqrt (-0.5 * (x + 1.0)); };

    for (int i = 0; i < numPoles / 2; ++i)
        set.addConjugatePairs (pole (roots[i]), infinity);

    if (numPoles & 1)
        set.addSingle (pole (roots[numPoles / 2]).real(), infinity);

    set.setNormal (0.0, 1.0);
}

} // namespace Dsp::Legendre
