#pragma once

#include "effects/framework/dsp/PoleDesigns.h"

namespace Dsp::Butterworth
{

struct AnalogPrototype
{
    static constexpr auto familyName = "Butterworth";
    static void design (PoleZeroSet&, int numPoles);
};

struct AnalogShelfPrototype
{
    static constexpr auto familyName = "Butterworth";
    static void design (PoleZeroSet&, int numPoles, double gainDb);
};

/** `configure` takes the order, the sample rate, the cutoff or the centre and the width in Hz, and a shelf's gain in dB. */
namespace Design
{
    template <int maxOrder> using LowPass = LowPassDesign<AnalogPrototype, maxOrder>;
    template <int maxOrder> using HighPass = HighPassDesign<AnalogPrototype, maxOrder>;
    template <int maxOrder> using BandStop = BandStopDesign<AnalogPrototype, maxOrder>;
    template <int maxOrder> using LowShelf = LowPassDesign<AnalogShelfPrototype, maxOrder>;
    template <int maxOrder> using HighShelf = HighPassDesign<AnalogShelfPrototype, maxOrder>;
    template <int maxOrder> using BandShelf = BandShelfDesign<AnalogShelfPrototype, maxOrder>;

    /** An odd order counts as the next even one. Skirts fall by 6 dB an octave for each order. */
    template <int maxOrder>
    class BandPass : public BandPassDesign<AnalogPrototype, maxOrder>
    {
    public:
        void configure (int order, double sampleRate, double centerHz, double widthHz)
        {
            BandPassDesign<AnalogPrototype, maxOrder>::configure (order + (order & 1), sampleRate, centerHz, widthHz);
        }
    };
}

} // namespace Dsp::Butterworth
