#pragma once

#include "BandMouse.h"
#include "ResponseCurves.h"
#include "effects/editor/InteractionTimer.h"

namespace corvane
{

/** The graph in which an effect's bands are seen and shaped: a response curve and a handle for each.

    Dragging a handle moves the band's frequency and gain, with a modifier key or with the wheel its Q. With a total curve,
    a press on that adds a band there. Between curves and handles, the mouse belongs to what lies behind the graph.
*/
class MultipleFilterEditor : public juce::Component,
                             private juce::Timer
{
public:
    struct Style
    {
        int firstBandColourId; ///< of PluginLookAndFeel; the other bands take the ones after it
        bool hasTotalCurve = false;
        int filledShape = -1;  ///< bands of this shape are filled down to the bottom, others to 0 dB
    };

    MultipleFilterEditor (CorvaneAudioProcessor&, std::unique_ptr<FilterCollectionBase>, Style);

    /** The band that lies in front, or -1. */
    void selectBand (int band);
    int getSelectedBand() const noexcept { return selectedBand; }

    int getNumBands() const { return filters->getNumFilters(); }
    const BandParameters& getBand (int band) const { return filters->getDesign (band); }
    BandParameterMap getBandParameterMap (int band) const { return filters->getBandParameterMap (band); }
    virtual void setBandState (int band, int state);
    juce::Colour getBandColour (int band) const { return findColour (style.firstBandColourId + band); }

    /** The centre of a band's handle, which always lies inside the graph and clear of its corner. */
    juce::Point<float> getHandlePosition (int band) const;

    /** The band whose handle is there, or -1. */
    int findBand (juce::Point<float>) const;
    std::optional<juce::Point<float>> findOnTotalCurve (juce::Point<float>) const;

    /** By how much a handle rises for each decibel of its band's gain. */
    virtual float getHandleRise (const BandParameters&) const { return 1.0f; }

    virtual void bandDoubleClicked (int band) {}

    /** Designs and draws again what has changed. */
    void update();

    /** Brings out what the mouse is at. */
    void showMouse();

    /** Keeps the top left corner free of handles, for something that lies in front of the graph. */
    void setCorner (juce::Point<int> size)    { corner = size.toFloat(); }

    std::function<void()> onBandsChanged;          ///< a band's parameters have changed, whoever did it
    std::function<void (int band)> onBandPressed;
    std::function<void (int band)> onBandMenu;

protected:
    float getX (double frequency) const { return curves.getX (frequency); }

    /** Draws on the curves and behind the handles. */
    virtual void paintOverlay (juce::Graphics&) {}

private:
    void paint (juce::Graphics&) override;
    void paintCurves (juce::Graphics&, juce::Rectangle<int> column);
    void paintHandles (juce::Graphics&);
    void resized() override;
    void timerCallback() override    { update(); }
    bool hitTest (int x, int y) override;

    const std::unique_ptr<FilterCollectionBase> filters;
    ResponseCurves curves;
    const Style style;
    juce::Point<float> corner;
    CorvaneAudioProcessor& processor;
    BandMouse mouse;
    std::vector<InteractionTimer> emphasis; ///< of each band
    InteractionTimer totalEmphasis;
    int selectedBand = -1;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (MultipleFilterEditor)
};

} // namespace corvane
