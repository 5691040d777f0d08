#pragma once

#include "StageDisplayComponent.h"

#include "instrument/common/StoredNumbers.h"
#include "instrument/dsp/BiQuadFilter.h"
#include "instrument/dsp/CombFilter.h"
#include "instrument/dsp/Decimator.h"
#include "instrument/dsp/OnePole.h"
#include "instrument/dsp/StateVariableFilterOversample.h"

namespace fennik
{

/** What filters do to all the frequencies that their cutoffs can be set to. Each stage is a band: its values are cutoff, gain and
    resonance, and its kind is the filter's type.

    Levels are powers of 10: 1 is 20 dB.
*/
class FilterComponent : public StageDisplayComponent
{
protected:
    FilterComponent (const WidgetHost&, std::size_t numBands);

    /** Hands the stage's values to its filter. */
    virtual void updateBand (std::size_t band, float cutoff) = 0;

    /** Frequencies are parts of the sample rate. */
    virtual float getLevel (std::size_t band, float frequency) = 0;

    /** Keeps a curve close to the edges that it leaves, or what lies under it would hardly shade. */
    float limitLevel (float level) const { return juce::jlimit (style.lowest - 1.0f, style.highest + 1.0f, level); }

    void makeLevels (std::vector<float>&) override;
    void paintGuides (juce::Graphics&) override;
};

/** A voice's filter, or that of an effect. It has no handles: its whole curve is dragged. */
class FennikFilterComponent final : public FilterComponent
{
public:
    explicit FennikFilterComponent (const WidgetHost&);

private:
    void updateBand (std::size_t band, float cutoff) override;
    float getLevel (std::size_t band, float frequency) override;
    int findSegment (juce::Point<float>) override { return 0; }

    FilterType type = FilterType::lowPass6;
    int mode = 0;
    OnePole onePole;
    StateVariableFilterOversample filter12;
    StateVariableFilterOversample24 filter24;
    CombFilter comb;
    Decimator decimator;
};

/** An equaliser such as the voice's: a low shelf or cut, peaks, and a high shelf or cut. Behind their common curve lie their own ones. */
class FennikEqualizerComponent final : public FilterComponent
{
public:
    FennikEqualizerComponent (const WidgetHost&, std::size_t numBands);

    void setBandColours (std::size_t band, const Handle::Colours&);
    const Handle::Colours& getBandColours (std::size_t band) const { return bands[band].colours; }

    void setTint (juce::Colour) override;

private:
    void makeLevels (std::vector<float>&) override;
    void updateBand (std::size_t band, float cutoff) override;
    float getLevel (std::size_t band, float frequency) override;
    int findSegment (juce::Point<float>) override;
    void paintGuides (juce::Graphics&) override;

    struct Band
    {
        BiQuadFilter filter;
        juce::Path curve;
        Handle::Colours colours;
    };

    std::vector<Band> bands;
};

} // namespace fennik
