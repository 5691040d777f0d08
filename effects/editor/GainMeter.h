#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>

namespace corvane
{

/** A bar that follows a level, upright when it is taller than wide. */
class GainMeter : public juce::Component
{
public:
    enum ColourIds
    {
        redColourId = 0x4000020,
        amberColourId,
        greenColourId
    };

    enum class Mode
    {
        level,          ///< grows with the level
        gainReduction,  ///< hangs from the top of the range
        bipolar         ///< grows from the middle to either side
    };

    /** Asks `getLevel` for a value within `range` about 33 times a second. */
    GainMeter (std::function<float()> getLevel, const juce::NormalisableRange<float>& range, Mode mode = Mode::level);
    ~GainMeter() override;

    void setRange (const juce::NormalisableRange<float>&);

    const juce::NormalisableRange<float>& getRange() const noexcept  { return range; }
    Mode getMode() const noexcept                                    { return mode; }

    /** Where the bar's edge stands for a level from 0 to 1, in pixels along the meter. */
    int getLevelPosition (float normalisedLevel) const;

    void paint (juce::Graphics&) override;

private:
    /** Polls all meters of the process. */
    class MeterUpdater;

    bool isVertical() const noexcept  { return getHeight() > getWidth(); }
    void updateLevel();
    juce::Rectangle<float> getBar() const;
    juce::ColourGradient makeGradient (float alpha) const;

    const std::function<float()> getLevel;
    juce::NormalisableRange<float> range;
    const Mode mode;
    float level = 0.0f;
    juce::SharedResourcePointer<MeterUpdater> updater;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (GainMeter)
};

} // namespace corvane
