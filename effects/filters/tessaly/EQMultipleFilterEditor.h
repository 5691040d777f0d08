#pragma once

#include "TessalyProcessor.h"
#include "effects/filters/common/MultipleFilterEditor.h"

namespace corvane
{

/** The equaliser's graph. A double click on a handle solos its band, and the graph shows what is heard then. */
class EQMultipleFilterEditor : public MultipleFilterEditor
{
public:
    explicit EQMultipleFilterEditor (EqualiserAudioProcessor&);

    bool isSoloed (int band) const { return band == juce::roundToInt (soloBand.get()); }

    /** Or ends its solo. */
    void toggleSolo (int band);

    void setBandState (int band, int state) override;

private:
    void bandDoubleClicked (int band) override { toggleSolo (band); }
    void paintOverlay (juce::Graphics&) override;
    float getHandleRise (const BandParameters&) const override;

    const EqualiserAudioProcessor& processor;
    const BoundParameter soloBand;
};

} // namespace corvane
