#include "effects/framework/dsp/Elliptic.h"

namespace Dsp::Elliptic
{

namespace
{
    /** Jacobi's elliptic functions of one modulus, in units of the quarter period K, by Landen's transformation. */
    class JacobiFunctions
    {
    public:
        explicit JacobiFunctions (double modulus) noexcept
        {
            moduli[0] = modulus;

            for (size_t i = 1; i < moduli.size(); ++i)
            {
                const auto k = moduli[i - 1], ratio = k / (1.0 + std::sqrt (1.0 - k * k));
                moduli[i] = ratio * ratio;
            }
        }

        Complex cd (Complex u) const noexcept
        {
            auto w = std::cos (0.5 * pi * u);

            for (size_t i = moduli.size(); --i > 0;)
                w = (1.0 + moduli[i]) * w / (1.0 + moduli[i] * w * w);

            return w;
        }

        Complex sn (Complex u) const noexcept { return cd (1.0 - u); }

        /** The v at which sn (iv) = ix. */
        double inverseSnOnImaginaryAxis (double x) const noexcept
        {
            for (size_t i = 1; i < moduli.size(); ++i)
                x = 2.0 * x / ((1.0 + moduli[i]) * (1.0 + std::sqrt (1.0 + moduli[i - 1] * moduli[i - 1] * x * x)));

            return 2.0 / pi * std::asinh (x);
        }

    private:
        std::array<double, 8> moduli; ///< fall so fast that the last one is 0 in effect
    };
}

void AnalogPrototype::design (PoleZeroSet& set, int numPoles, double rippleDb, double rolloff)
{
    AnalogPrototypeByWidth::design (set, numPoles, rippleDb, 5.0 * std::exp (rolloff - 1.0));
}

void AnalogPrototypeByWidth::design (PoleZeroSet& set, int numPoles, double rippleDb, double transitionWidth)
{
    const auto modulus = 1.0 / (1.0 + transitionWidth);
    const JacobiFunctions jacobi (modulus);
    const auto place = [=] (int pair) { return (2 * pair + 1) / (double) numPoles; };

    // The order and the edges settle how deep the stop band is.
    auto depthModulus = std::pow (modulus, numPoles);

    for (int i = 0; i < numPoles / 2; ++i)
        depthModulus *= std::pow (jacobi.sn (place (i)).real(), 4.0);

    const auto ripple = std::sqrt (std::pow (10.0, rippleDb / 10.0) - 1.0);
    const Complex shift (0.0, JacobiFunctions (depthModulus).inverseSnOnImaginaryAxis (1.0 / ripple) / numPoles);
    const Complex j (0.0, 1.0);

    for (int i = 0; i < numPoles / 2; ++i)
        set.addConjugatePairs (j * jacobi.cd (place (i) - shift), j / (modulus * jacobi.cd (place (i))));

    if (numPoles & 1)
        set.addSingle ((j * jacobi.sn (shift)).real(), infinity);

    set.setNormal (0.0, numPoles & 1 ? 1.0 : std::pow (10.0, -rippleDb / 20.0));
}

} // namespace Dsp::Elliptic
