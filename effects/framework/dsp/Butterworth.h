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
    static void design (PoleZeroSet&, int numPoles, double gainDb);
};

struct Design : DesignFamily<AnalogPrototype, AnalogShelfPrototype>
{
    /** An odd order counts as the next even one. Skirts fall by 6 dB an octave for each order. */
    template <int maxOrder>
    class BandPass : public PoleDesign<AnalogPrototype, maxOrder, FilterKind::bandPass>
    {
        using Base = PoleDesign<AnalogPrototype, maxOrder, FilterKind::bandPass>;

    public:
        void configure (int order, double sampleRate, double centerHz, double widthHz)
        {
            Base::configure (order + (order & 1), sampleRate, centerHz, widthHz);
        }
    };
};

} // namespace Dsp::Butterworth
