/*
 * Checks digital filter designs against the analogue theory they come from, without running sound
 * through them. A design is configured with order, sample rate, frequencies and gains, then judged
 * by the response of its cascade and the poles of its sections. The bilinear transform bends the
 * frequency axis, so fixed ratios from the theory are converted with a tangent first. The last
 * tests cover the single-stage cookbook formulas and the parameters that one design hands to
 * another.
 */
#include "effects/framework/dsp/Bessel.h"
#include "effects/framework/dsp/Butterworth.h"
#include "effects/framework/dsp/Chebyshev.h"
#include "effects/framework/dsp/Cookbook.h"
#include "effects/framework/dsp/Elliptic.h"
#include "effects/framework/dsp/FilterDesign.h"
#include "effects/framework/dsp/Legendre.h"

#include <gtest/gtest.h>

using namespace Dsp;

namespace
{
    constexpr double sampleRate = 48000.0;

    // The floor turns a gain of zero into -600 dB, so the minima, maxima and differences below
    // stay finite.
    double decibels (double gain) { return 20.0 * std::log10 (std::max (gain, 1.0e-30)); }

    template <class Design>
    double gainDb (const Design& design, double f) { return decibels (std::abs (design.getCascade().response (f / sampleRate))); }

    struct Range { double lowest, highest; };

    /** The extremes of a response between two frequencies. */
    template <class Design>
    Range rangeDb (const Design& design, double from, double to)
    {
        // Starts inside out, so the first gain measured replaces both ends.
        Range range { 1000.0, -1000.0 };

        for (int i = 0; i <= 20000; ++i)
        {
            const auto gain = gainDb (design, from + (to - from) * i / 20000.0);
            range = { std::min (range.lowest, gain), std::max (range.highest, gain) };
        }

        return range;
    }

    // A filter is stable if its poles lie inside the unit circle. The comparison is negated so
    // that a NaN pole fails too, and a design without sections counts as unstable.
    template <class Design>
    bool isStable (const Design& design)
    {
        for (const auto& section : design.poleZeroSections())
            if (! (std::abs (section.poles.first) < 1.0 && std::abs (section.poles.second) < 1.0))
                return false;

        return ! design.poleZeroSections().empty();
    }

    /** The frequency whose prewarped value is the cutoff's times a ratio. */
    double atRatio (double cutoff, double ratio)
    {
        // With a cutoff of 2000 Hz and a ratio of 2, the tangent 0.13165 becomes 0.26331, which
        // leads back to about 3934 Hz and not to 4000.
        return sampleRate / M_PI * std::atan (ratio * std::tan (M_PI * cutoff / sampleRate));
    }
}

TEST (ChebyshevDesigns, RippleUpToTheirEdges)
{
    for (int order = 1; order <= 9; ++order)
    {
        Chebyshev1::Design::LowPass<9> first;
        first.configure (order, sampleRate, 2000.0, 1.0);
        const auto pass = rangeDb (first, 0.0, 2000.0);
        EXPECT_NEAR (pass.lowest, -1.0, 1.0e-3) << order;
        EXPECT_NEAR (pass.highest, 0.0, 1.0e-3) << order;
        EXPECT_NEAR (gainDb (first, 2000.0), -1.0, 1.0e-6) << order;

        // This type has its ripple in the stop band, so the 2000 Hz given here are where the 40 dB
        // of attenuation are reached, not a -3 dB point.
        Chebyshev2::Design::HighPass<9> second;
        second.configure (order, sampleRate, 2000.0, 40.0);
        EXPECT_NEAR (rangeDb (second, 0.0, 2000.0).highest, -40.0, 1.0e-3) << order;
        EXPECT_NEAR (gainDb (second, 24000.0), 0.0, 1.0e-6) << order;

        EXPECT_TRUE (isStable (first) && isStable (second)) << order;
    }
}

TEST (EllipticDesigns, RippleInBothBandsWithASteepWayBetween)
{
    for (int order = 2; order <= 9; ++order)
    {
        Elliptic::Design::LowPass<9> design;
        design.configure (order, sampleRate, 2000.0, 0.5, 0.0);

        // 1 + 5 / e
        const auto stopBand = rangeDb (design, atRatio (2000.0, 2.8393972), 24000.0), passBand = rangeDb (design, 0.0, 2000.0);
        EXPECT_NEAR (passBand.lowest, -0.5, 1.0e-3) << order;
        EXPECT_NEAR (passBand.highest, 0.0, 1.0e-3) << order;
        // The ripples of the stop band rise to one common level and touch it first at the band's
        // edge, so the gain there has to equal the highest one beyond.
        EXPECT_NEAR (gainDb (design, atRatio (2000.0, 2.8393972)), stopBand.highest, 1.0e-3) << order;
        EXPECT_TRUE (isStable (design)) << order;

        Elliptic::DesignByWidth::BandStop<9> bandStop;
        // A centre of 6000 and a width of 3000 put the edges at 4500 and 7500 Hz, where the gain
        // has dropped by just the 0.5 dB of ripple.
        bandStop.configure (order, sampleRate, 6000.0, 3000.0, 0.5, 0.2);
        EXPECT_NEAR (gainDb (bandStop, 4500.0), -0.5, 1.0e-3) << order;
        EXPECT_NEAR (gainDb (bandStop, 7500.0), -0.5, 1.0e-3) << order;
        EXPECT_TRUE (isStable (bandStop)) << order;
    }

    // From the degree equation, K'(k1) / K(k1) = 5 K'(k) / K(k) with k = 1 / 1.5
    Elliptic::DesignByWidth::LowPass<5> design;
    design.configure (5, sampleRate, 2000.0, 0.5, 0.5);
    EXPECT_NEAR (rangeDb (design, atRatio (2000.0, 1.5), 24000.0).highest, -50.607, 1.0e-3);
}

TEST (LegendreDesigns, FallWithoutRipplesToMinusThreeDecibels)
{
    for (int order = 1; order <= 24; ++order)
    {
        Legendre::Design::LowPass<24> design;
        design.configure (order, sampleRate, 2000.0);
        EXPECT_NEAR (gainDb (design, 2000.0), -3.0103, 1.0e-3) << order;
        EXPECT_TRUE (isStable (design)) << order;

        // A ripple would show as a rise from one step to the next; the 1.0e-9 dB leave room for
        // rounding.
        for (int f = 0; f < 23000; f += 50)
            EXPECT_GE (gainDb (design, f), gainDb (design, f + 50) - 1.0e-9) << order << " " << f;
    }

    // |H|^2 = 1 / (1 + w^2 - 3 w^4 + 3 w^6)
    Legendre::Design::LowPass<3> third;
    third.configure (3, sampleRate, 2000.0);
    // With w = 2 the sum is 149, so the gain has to be -21.73 dB.
    EXPECT_NEAR (gainDb (third, atRatio (2000.0, 2.0)), -10.0 * std::log10 (1.0 + 4.0 - 48.0 + 192.0), 1.0e-3);

    // From the polynomial's exact coefficients
    Legendre::Design::LowPass<24> highest;
    highest.configure (24, sampleRate, 2000.0);
    EXPECT_NEAR (gainDb (highest, atRatio (2000.0, 1.1)), -67.2247, 1.0e-3);
}

TEST (BesselDesigns, DelayLowFrequenciesAlike)
{
    for (int order = 1; order <= 12; ++order)
    {
        Bessel::Design::LowPass<12> design;
        design.configure (order, sampleRate, 500.0);
        EXPECT_TRUE (isStable (design)) << order;

        const auto delaySeconds = [&] (double f)
        {
            // The delay is the phase lag over the angular frequency. This holds as long as the lag
            // stays below half a turn, where arg would wrap; at 250 Hz, the highest frequency
            // asked for, it is about 0.5 radians.
            return -std::arg (design.getCascade().response (f / sampleRate)) / (2.0 * M_PI * f);
        };

        // For this design 500 Hz sets the delay at low frequencies, 1 / (2 pi 500) or about 0.318
        // ms, and not the -3 dB point.
        EXPECT_NEAR (delaySeconds (5.0) * 2.0 * M_PI * 500.0, 1.0, 0.002) << order;

        // The delay gets flatter with the order. For order 1 it is atan (0.5) / 0.5 = 0.927 of the
        // low one, hence the wide tolerance.
        EXPECT_NEAR (delaySeconds (250.0) / delaySeconds (5.0), 1.0, order > 2 ? 0.002 : 0.1) << order;

        Bessel::ScaledDesign::HighPass<12> scaled;
        scaled.configure (order, sampleRate, 500.0);
        EXPECT_NEAR (gainDb (scaled, 500.0), -3.0, order == 1 ? 1.0 : 0.5) << order;
    }
}

TEST (ShelfDesigns, ReachTheirGainOnTheirSideOnly)
{
    for (int order : { 1, 2, 3, 4, 5, 8, 24 })
        for (double gain : { -24.0, -3.0, 0.0, 12.0 })
        {
            Butterworth::Design::LowShelf<24> low;
            Butterworth::Design::HighShelf<24> high;
            Butterworth::Design::BandShelf<24> band;
            Chebyshev1::Design::LowShelf<24> first;
            Chebyshev2::Design::HighShelf<24> second;
            Bessel::Design::LowShelf<24> bessel;

            low.configure (order, sampleRate, 1000.0, gain);
            high.configure (order, sampleRate, 1000.0, gain);
            band.configure (order, sampleRate, 3000.0, 2000.0, gain);
            first.configure (order, sampleRate, 1000.0, gain, 0.5);
            second.configure (order, sampleRate, 1000.0, gain, 0.5);
            bessel.configure (order, sampleRate, 1000.0, gain);

            // The Chebyshev shelves may miss their level by this much at the end where they
            // ripple. With a gain of 0 dB it becomes 0, so a shelf that does nothing has to be
            // flat.
            const auto ripple = std::min (0.5, std::abs (gain));

            // At its cutoff a Butterworth low shelf has half its decibels, such as -12 of -24. The
            // band shelf is measured at sqrt (2000 * 4000) = 2828 Hz, but its true middle is the
            // mean of the warped edges, hence the 0.3 dB.
            struct Case { double measured, expected, tolerance; } cases[] {
                { gainDb (low, 1.0), gain, 0.001 },
                { gainDb (low, 1000.0), gain / 2.0, 0.001 },
                { gainDb (low, 24000.0), 0.0, 0.001 },
                { gainDb (high, 1.0), 0.0, 0.001 },
                { gainDb (high, 24000.0), gain, 0.001 },
                { gainDb (band, 1.0), 0.0, 0.001 },
                { gainDb (band, std::sqrt (2000.0 * 4000.0)), gain, 0.3 },
                { gainDb (band, 24000.0), 0.0, 0.001 },
                { gainDb (first, 1.0), gain, ripple + 0.001 },
                { gainDb (first, 24000.0), 0.0, 0.001 },
                { gainDb (second, 1.0), 0.0, ripple + 0.001 },
                { gainDb (second, 24000.0), gain, 0.001 },
                { gainDb (bessel, 1.0), gain, 0.002 },
                { gainDb (bessel, 24000.0), 0.0, 0.001 } };

            for (const auto& c : cases)
                EXPECT_NEAR (c.measured, c.expected, c.tolerance) << order << " " << gain << " case " << &c - cases;

            EXPECT_TRUE (isStable (low) && isStable (high) && isStable (band)) << order << " " << gain;
            EXPECT_TRUE (isStable (first) && isStable (second) && isStable (bessel)) << order << " " << gain;
        }
}

TEST (ButterworthBandStop, TakesOutItsBand)
{
    for (int order = 1; order <= 5; ++order)
        for (double center : { 3000.0, 15000.0 })
        {
            Butterworth::Design::BandStop<5> design;
            design.configure (order, sampleRate, center, 1000.0);
            EXPECT_NEAR (gainDb (design, center - 500.0), -3.0103, 1.0e-3) << order;
            EXPECT_NEAR (gainDb (design, center + 500.0), -3.0103, 1.0e-3) << order;
            EXPECT_NEAR (gainDb (design, 1.0), 0.0, 1.0e-3) << order;
            EXPECT_NEAR (gainDb (design, 24000.0), 0.0, 1.0e-3) << order;
            // The deepest point lies at the geometric mean of the warped edges, about 2960 Hz for
            // a band from 2500 to 3500, so the centre itself is not fully silenced. At 3000 Hz the
            // rejection is still about 22 dB per order.
            EXPECT_LT (gainDb (design, center), -20.0 * order) << order;
        }
}

TEST (Cookbook, HasItsGainsAtTheEndsAndTheCentre)
{
    constexpr double q = 3.0, f = 0.1;

    for (const auto& [design, tolerance] : { std::pair (Cookbook::exactly (f), 1.0e-9), std::pair (Cookbook::roughly (f), 0.02) })
    {
        const auto gentle = Cookbook::qForSlope (0.5, 12.0), octave = design.qForBandwidth (1.0);

        // 12 dB is a factor of 3.98107, and a shelf has half of it, 6 dB or 1.99526, at its
        // centre. The 1.0e-5 added below makes up for the rounding of these numbers.
        struct Case { BiquadCoefficients stage; double atZero, atCentre, atHalf; } cases[] {
            { design.lowPass (q), 1.0, q, 0.0 },
            { design.highPass (q), 0.0, q, 1.0 },
            { design.bandPass1 (q), 0.0, q, 0.0 },
            { design.bandPass2 (q), 0.0, 1.0, 0.0 },
            { design.bandStop (q), 1.0, 0.0, 1.0 },
            { design.allPass (q), 1.0, 1.0, 1.0 },
            { design.peak (12.0, octave), 1.0, 3.98107, 1.0 },
            { design.lowShelf (12.0, gentle), 3.98107, 1.99526, 1.0 },
            { design.highShelf (12.0, gentle), 1.0, 1.99526, 3.98107 } };

        for (const auto& c : cases)
        {
            EXPECT_NEAR (c.stage.magnitude (inverseZ (0.0)), c.atZero, tolerance + 1.0e-5) << &c - cases;
            // Gains are highest around the centre and change quickly there, so the same error in
            // the coefficients shows more and gets five times the room.
            EXPECT_NEAR (c.stage.magnitude (inverseZ (f)), c.atCentre, 5.0 * tolerance + 1.0e-5) << &c - cases;
            EXPECT_NEAR (c.stage.magnitude (inverseZ (0.5)), c.atHalf, tolerance + 1.0e-5) << &c - cases;
        }
    }
}

TEST (FilterParameters, HaveTheirRangesAndTexts)
{
    struct Case { ParamDescriptor descriptor; double control, native; const char* text; };

    // Cutoff and resonance fit a logarithmic scale: 469.468 is sqrt (10 * 22040). Gain is linear,
    // -24 + 0.375 * 48 = -6, and for the order 1 + 0.5 * 3 = 2.5 becomes 3.
    for (const auto& c : { Case { cutoffFrequencyDescriptor, 0.5, 469.468, "469 Hz" },
                           Case { cutoffFrequencyDescriptor, 1.0, 22040.0, "22040 Hz" },
                           Case { resonanceDescriptor, 0.5, 1.0, "1.000" }, Case { resonanceDescriptor, 1.0, 16.0, "16.000" },
                           Case { gainDescriptor, 0.375, -6.0, "-6.00 dB" }, Case { gainDescriptor, 1.0, 24.0, "24.0 dB" },
                           Case { orderDescriptor (4), 0.5, 3.0, "3" }, Case { rippleDescriptor, 0.0, 0.001, "0.001 dB" } })
    {
        EXPECT_NEAR (c.descriptor.toNative (c.control), c.native, 0.001);
        EXPECT_NEAR (c.descriptor.toNative (c.descriptor.toControl (c.native)), c.native, 1.0e-9);
        EXPECT_EQ (c.descriptor.toText (c.native), c.text);
    }

    EXPECT_EQ (sampleRateDescriptor.clamp (300000.0), 192000.0);
    EXPECT_EQ (sampleRateDescriptor.clamp (5000.0), 11025.0);
}

TEST (FilterParameters, PassFromOneDesignToAnother)
{
    FilterDesign<Butterworth::Design::BandPass<10>> band;
    FilterDesign<Butterworth::Design::HighPass<4>> cut;

    band.setParams ({ 96000.0, 9.0, 500.0, 300.0 });
    cut.copyParamsFrom (band);
    // Order 9 is limited to the 4 this design allows, and the bandwidth is dropped for want of a
    // counterpart.
    EXPECT_EQ (cut.getParams(), (ParamValues { 96000.0, 4.0, 500.0 }));
    EXPECT_EQ (cut.name(), "Butterworth High Pass");

    // A high pass has no bandwidth, so this call must leave its other values alone.
    cut.setParamByKind (ParamKind::bandwidthHz, 100.0);
    cut.setParamByKind (ParamKind::frequency, 700.0);
    EXPECT_EQ (cut.getParams(), (ParamValues { 96000.0, 4.0, 700.0 }));
    EXPECT_NEAR (std::abs (cut.frequencyResponse (700.0 / 96000.0)), std::sqrt (0.5), 1.0e-9);

    band.copyParamsFrom (cut);
    // The bandwidth, which the high pass can't supply, comes out as 1720 and not as the 300 set
    // above: copying does not keep the target's old value.
    EXPECT_EQ (band.getParams(), (ParamValues { 96000.0, 4.0, 700.0, 1720.0 }));
}
