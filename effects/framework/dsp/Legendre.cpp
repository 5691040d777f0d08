#include "effects/framework/dsp/Legendre.h"

#include "effects/framework/dsp/PolynomialRoots.h"

namespace Dsp::Legendre
{

namespace
{
    using Polynomial = std::array<double, PolynomialRoots::maxDegree + 1>;

    /** Papoulis' polynomial L, by the powers of the squared frequency; the filter's power response is 1 / (1 + L). */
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

        // The integral from -1 to x = 2 w^2 - 1, scaled to 1 at w = 1
        Polynomial powerOfX { 1.0 }, integral {};
        double total = 0.0;

        for (int i = 0; i < order; ++i)
        {
            Polynomial next {};

            for (int j = 0; j <= i; ++j)
            {
                next[(size_t) j + 1] += 2.0 * powerOfX[(size_t) j];
                next[(size_t) j] -= powerOfX[(size_t) j];
            }

            powerOfX = next;

            for (int j = 1; j <= i + 1; ++j)
                integral[(size_t) j] += square[(size_t) i] * powerOfX[(size_t) j] / (i + 1.0);
        }

        for (auto coefficient : integral)
            total += coefficient;

        for (auto& coefficient : integral)
            coefficient /= total;

        return integral;
    }
}

void AnalogPrototype::design (PoleZeroSet& set, int numPoles)
{
    // 1 + L (-s^2) = 0, solved for s^2; the stable poles are the square roots in the left half of the plane.
    auto characteristic = optimumL (numPoles);
    characteristic[0] = 1.0;

    for (size_t i = 1; i < characteristic.size(); i += 2)
        characteristic[i] = -characteristic[i];

    const PolynomialRoots squares (characteristic, numPoles);

    for (int i = 0; i < numPoles / 2; ++i)
        set.addConjugatePairs (-std::sqrt (squares[i]), infinity);

    if (numPoles & 1)
        set.addSingle (-std::sqrt (squares[numPoles / 2].real()), infinity);

    set.setNormal (0.0, 1.0);
}

} // namespace Dsp::Legendre
