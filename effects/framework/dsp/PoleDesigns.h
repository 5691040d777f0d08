#pragma once

#include "effects/framework/dsp/Filter.h"
#include "effects/framework/dsp/SectionCascade.h"

#include <algorithm>

namespace Dsp
{

/** Map the roots of a prototype, whose band ends at 1 rad/s, into the z-plane. Frequencies and widths are in cycles per
    sample; the band transforms make two sections of each.
*/
void digitalLowPassTransform (double cutoff, PoleZeroSet& digital, const PoleZeroSet& analog);
void digitalHighPassTransform (double cutoff, PoleZeroSet& digital, const PoleZeroSet& analog);
void digitalBandPassTransform (double center, double width, PoleZeroSet& digital, const PoleZeroSet& analog);
void digitalBandStopTransform (double center, double width, PoleZeroSet& digital, const PoleZeroSet& analog);

/** The nearest frequency at which a filter is sound: from 10 Hz to 0.49 of the sample rate. */
double limitedFrequency (double frequencyHz, double sampleRate) noexcept;

/** A band in cycles per sample. */
struct Band
{
    double center, width;
};

/** The nearest band whose edges are sound frequencies, at least a thousandth apart. */
Band limitedBand (double centerHz, double widthHz, double sampleRate) noexcept;

/** A prototype, its image in the z-plane and the stages that result. `Prototype::design` is called with the order and the
    family's own values, such as a ripple in dB, and only when one of these changes.
*/
template <class Prototype, int maxOrder_, bool isBand_>
class PoleDesignCore
{
public:
    static constexpr int maxOrder = maxOrder_;
    static constexpr bool isBand = isBand_;
    static constexpr int maxStages = isBand ? maxOrder + (maxOrder & 1) : (maxOrder + 1) / 2;

    static std::string familyName() { return Prototype::familyName; }

    const SectionCascade& getCascade() const noexcept                   { return cascade; }
    const std::vector<SectionRoots>& poleZeroSections() const noexcept  { return digital.sections; }

protected:
    template <typename... Values>
    void designPrototype (int order, Values... values)
    {
        const std::array<double, 4> wanted { (double) order, (double) values... };

        if (wanted != designed)
        {
            designed = wanted;
            analog.reset();
            Prototype::design (analog, std::clamp (order, 1, maxOrder + (maxOrder & 1)), values...);
        }
    }

    PoleZeroSet analog { maxOrder + 1 }, digital { 2 * maxStages };
    SectionCascade cascade { maxStages };

private:
    std::array<double, 4> designed {};
};

template <class Prototype, int maxOrder>
class LowPassDesign : public PoleDesignCore<Prototype, maxOrder, false>
{
public:
    static constexpr auto kind = FilterKind::lowPass;

    template <typename... Values>
    void configure (int order, double sampleRate, double cutoffHz, Values... values)
    {
        this->designPrototype (order, values...);
        digitalLowPassTransform (limitedFrequency (cutoffHz, sampleRate) / sampleRate, this->digital, this->analog);
        this->cascade.setFromPoleZeroSet (this->digital);
    }
};

template <class Prototype, int maxOrder>
class HighPassDesign : public PoleDesignCore<Prototype, maxOrder, false>
{
public:
    static constexpr auto kind = FilterKind::highPass;

    template <typename... Values>
    void configure (int order, double sampleRate, double cutoffHz, Values... values)
    {
        this->designPrototype (order, values...);
        digitalHighPassTransform (limitedFrequency (cutoffHz, sampleRate) / sampleRate, this->digital, this->analog);
        this->cascade.setFromPoleZeroSet (this->digital);
    }
};

template <class Prototype, int maxOrder>
class BandPassDesign : public PoleDesignCore<Prototype, maxOrder, true>
{
public:
    static constexpr auto kind = FilterKind::bandPass;

    template <typename... Values>
    void configure (int order, double sampleRate, double centerHz, double widthHz, Values... values)
    {
        const auto band = limitedBand (centerHz, widthHz, sampleRate);
        this->designPrototype (order, values...);
        digitalBandPassTransform (band.center, band.width, this->digital, this->analog);
        this->cascade.setFromPoleZeroSet (this->digital);
    }
};

template <class Prototype, int maxOrder>
class BandStopDesign : public PoleDesignCore<Prototype, maxOrder, true>
{
public:
    template <typename... Values>
    void configure (int order, double sampleRate, double centerHz, double widthHz, Values... values)
    {
        const auto band = limitedBand (centerHz, widthHz, sampleRate);
        this->designPrototype (order, values...);
        digitalBandStopTransform (band.center, band.width, this->digital, this->analog);
        this->cascade.setFromPoleZeroSet (this->digital);
    }
};

/** The prototype is a shelf, which the band transform sets on both sides of the centre. */
template <class Prototype, int maxOrder>
class BandShelfDesign : public PoleDesignCore<Prototype, maxOrder, true>
{
public:
    template <typename... Values>
    void configure (int order, double sampleRate, double centerHz, double widthHz, Values... values)
    {
        const auto band = limitedBand (centerHz, widthHz, sampleRate);
        this->designPrototype (order, values...);
        digitalBandPassTransform (band.center, band.width, this->digital, this->analog);
        this->digital.setNormal (band.center < 0.25 ? pi : 0.0, 1.0);
        this->cascade.setFromPoleZeroSet (this->digital);
    }
};

} // namespace Dsp
