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

/** The nearest frequency at which a filter is sound. */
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
template <class Prototype, int maxOrder_, FilterKind kind_>
class PoleDesign
{
    static_assert (maxOrder_ > 0 && maxOrder_ <= highestOrder);

public:
    static constexpr auto kind = kind_;
    static constexpr int maxOrder = maxOrder_;
    static constexpr bool isBand = kind == FilterKind::bandPass || kind == FilterKind::bandStop;
    static constexpr int maxStages = isBand ? maxOrder + (maxOrder & 1) : (maxOrder + 1) / 2;

    static std::string familyName() { return Prototype::familyName; }

    /** Takes the cutoff, or the centre and the width, in Hz, and then the family's own values. */
    template <typename... Values>
    void configure (int order, double sampleRate, Values... values)
    {
        if constexpr (isBand)
            configureBand (order, sampleRate, values...);
        else
            configureCut (order, sampleRate, values...);

        cascade.setFromPoleZeroSet (digital);
    }

    const SectionCascade& getCascade() const noexcept                   { return cascade; }
    const std::vector<SectionRoots>& poleZeroSections() const noexcept  { return digital.sections; }

private:
    template <typename... Values>
    void configureCut (int order, double sampleRate, double cutoffHz, Values... values)
    {
        constexpr auto transform = kind == FilterKind::lowPass ? digitalLowPassTransform : digitalHighPassTransform;

        designPrototype (order, values...);
        transform (limitedFrequency (cutoffHz, sampleRate) / sampleRate, digital, analog);
    }

    template <typename... Values>
    void configureBand (int order, double sampleRate, double centerHz, double widthHz, Values... values)
    {
        constexpr auto transform = kind == FilterKind::bandPass ? digitalBandPassTransform : digitalBandStopTransform;
        const auto band = limitedBand (centerHz, widthHz, sampleRate);

        designPrototype (order, values...);
        transform (band.center, band.width, digital, analog);
    }

    template <typename... Values>
    void designPrototype (int order, Values... values)
    {
        const auto numPoles = std::clamp (order, 1, maxOrder + (maxOrder & 1));
        const std::array<double, 4> wanted { (double) numPoles, (double) values... };

        if (wanted != designed)
        {
            designed = wanted;
            analog.reset();
            Prototype::design (analog, numPoles, values...);
        }
    }

    PoleZeroSet analog { maxOrder + 1 }, digital { 2 * maxStages };
    SectionCascade cascade { maxStages };
    std::array<double, 4> designed {}; ///< the order and the values that the prototype stands for
};

/** The designs of a family by their shapes. */
template <class Prototype, class ShelfPrototype = void>
struct DesignFamily
{
    template <int maxOrder> using LowPass = PoleDesign<Prototype, maxOrder, FilterKind::lowPass>;
    template <int maxOrder> using HighPass = PoleDesign<Prototype, maxOrder, FilterKind::highPass>;
    template <int maxOrder> using BandPass = PoleDesign<Prototype, maxOrder, FilterKind::bandPass>;
    template <int maxOrder> using BandStop = PoleDesign<Prototype, maxOrder, FilterKind::bandStop>;

    template <int maxOrder> using LowShelf = PoleDesign<ShelfPrototype, maxOrder, FilterKind::lowPass>;
    template <int maxOrder> using HighShelf = PoleDesign<ShelfPrototype, maxOrder, FilterKind::highPass>;
    template <int maxOrder> using BandShelf = PoleDesign<ShelfPrototype, maxOrder, FilterKind::bandPass>;
};

} // namespace Dsp
