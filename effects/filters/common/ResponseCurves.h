#pragma once

#include "FilterCollection.h"
#include "MagnitudeResponseCurve.h"
#include "effects/editor/SpectrumScale.h"

namespace corvane
{

/** The responses of an effect's bands, and of those that are on together, as curves on a graph. */
class ResponseCurves
{
public:
    static constexpr SpectrumScale scale { 20.0f, 20000.0f, -30.0f, 30.0f };

    explicit ResponseCurves (const FilterCollectionBase&);

    /** In pixels. */
    void setSize (int width, int height);

    /** Computes the curves of bands that were designed again since the last call. */
    void update();

    const MagnitudeResponseCurve& getBand (int band) const { return bands[(size_t) band].curve; }
    const MagnitudeResponseCurve& getTotal() const { return total; }

    float getX (double frequency) const { return (float) width * scale.getX ((float) frequency); }
    float getY (double gain) const;

    /** Where the band's curve passes its frequency. */
    juce::Point<float> getCentre (int band) const;

private:
    struct Band
    {
        BandParameters design;
        std::vector<double> gains; ///< in each column
        MagnitudeResponseCurve curve;
    };

    double getGain (int band, double frequency) const;
    std::vector<double> computeGains (int band) const;
    std::vector<juce::Point<float>> makeLine (const std::vector<double>& gains, const std::vector<int>& sources) const;

    const FilterCollectionBase& filters;
    std::vector<Band> bands;
    MagnitudeResponseCurve total;
    int width = 0, height = 0;
};

} // namespace corvane
