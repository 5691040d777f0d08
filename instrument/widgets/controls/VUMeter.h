#pragma once

#include "PSlider.h"
#include "WidgetUpdater.h"

namespace fennik
{

/** A bar that shows a level and falls back slowly: by its property "leak" every 20 ms, or at once without one. It lies or stands
    with the slider's bar styles and starts at the property "center".
*/
class VUMeter : public PSlider
{
public:
    VUMeter (const WidgetHost&, GlobalParameterId);
    ~VUMeter() override;

    /** The bar's colours, from the low to the high end. */
    void setGradient (const juce::ColourGradient&);

    /** Follows the slider's value. The updater calls this every 20 ms. */
    void update();

    void paint (juce::Graphics&) override;
    void lookAndFeelChanged() override;

private:
    juce::Rectangle<float> getBar (float from, float to) const;

    float level = 0.0f;
    juce::ColourGradient gradient;
    juce::SharedResourcePointer<WidgetUpdater<VUMeter>> updater;
};

} // namespace fennik
