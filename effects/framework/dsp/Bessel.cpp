/*
 * Designs analog Bessel filters by finding the roots of reverse Bessel polynomials and handing
 * them to a PoleZeroSet. The two low-pass prototypes differ only in a factor on their poles; the
 * shelf takes its zeros from the same polynomial with a raised constant.
 */
#include "effects/framework/dsp/Bessel.h"

#include "effects/framework/dsp/PolynomialRoots.h"

namespace Dsp::Bessel
{

namespace
{
    /** The roots of the reverse Bessel polynomial, whose constant may be raised by a factor. */
    PolynomialRoots besselRoots (int degree, double constantFactor = 1.0) noexcept
    {
        std::array<double, PolynomialRoots::maxDegree + 1> coefficients {};
        coefficients[(size_t) degree] = 1.0;

        // Works down from the leading 1, each coefficient from the one above: degree 2 gives 1,
        // then 3, then 3, which is s^2 + 3s + 3.
        for (int i = degree; i > 0; --i)
            coefficients[(size_t) i - 1] = coefficients[(size_t) i] * i * (2 * degree - i + 1) / (2.0 * (degree - i + 1));

        coefficients[0] *= constantFactor;
        return { coefficients, degree };
    }

    void addPoles (PoleZeroSet& set, int numPoles, double scale)
    {
        const auto poles = besselRoots (numPoles);

        for (int i = 0; i < numPoles / 2; ++i)
            set.addConjugatePairs (scale * poles[i], infinity);

        // An odd degree leaves one real root, expected in the middle of the list.
        if (numPoles & 1)
            set.addSingle (scale * poles[numPoles / 2].real(), infinity);

        set.setNormal (0.0, 1.0);
    }
}

void AnalogPrototype::design (PoleZeroSet& set, int numPoles)
{
    addPoles (set, numPoles, 1.0);
}

void ScaledAnalogPrototype::design (PoleZeroSet& set, int numPoles)
{
    // For two poles the factor is 1 / sqrt (3 * 0.693), about 0.69.
    addPoles (set, numPoles, 1.0 / std::sqrt ((2 * numPoles - 1) * std::log (2.0)));
}

void AnalogShelfPrototype::design (PoleZeroSet& set, int numPoles, double gainDb)
{
    // At s = 0 the quotient is the raised constant over the plain one, so 20 dB gives 10; far
    // above, the equal leading terms give 1.
    const auto poles = besselRoots (numPoles), zeros = besselRoots (numPoles, std::pow (10.0, gainDb / 20.0));

    for (int i = 0; i < numPoles / 2; ++i)
        set.addPair ({ poles[i], poles[numPoles - 1 - i] }, { zeros[i], zeros[numPoles - 1 - i] });

    if (numPoles & 1)
        set.addSingle (poles[numPoles / 2].real(), zeros[numPoles / 2].real());

    set.setNormal (pi, 1.0);
}

} // namespace Dsp::Bessel
