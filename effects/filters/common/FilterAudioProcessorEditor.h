#pragma once

#include "ControlPopup.h"
#include "MultipleFilterEditor.h"
#include "effects/editor/LevelMeters.h"
#include "effects/editor/ScopeContainer.h"

namespace corvane
{

/** The window of an effect that is made of bands: their graph between level meters, with spectra behind it.

    Each band has a button above the graph and a popup with its controls, which stands by the band's handle while the band is
    selected. Another popup holds what concerns all bands. One of them shows at a time.

    An effect's constructor adds its bands in their order and ends with setSize().
*/
class FilterAudioProcessorEditor : public CorvaneAudioProcessorEditor
{
protected:
    struct Effect
    {
        BufferGenerator &preAnalyser, &postAnalyser;
        int analyserMode;                    ///< a parameter
        std::vector<int> gains;              ///< parameters that concern all bands
        std::array<int, 3> statesAfterClick; ///< what a band's button makes of removed, on and off
    };

    FilterAudioProcessorEditor (CorvaneAudioProcessor&, std::unique_ptr<MultipleFilterEditor>, const Effect&);

    /** The list holds what a band has besides frequency, gain and Q. It stands in the band's menu, too. */
    void addBand (int listParameter, const juce::StringArray& items, int valuesPerItem = 1);

    /** Also -1, for none. */
    virtual void bandSelected (int band) {}

    /** Some band's parameters have changed. */
    virtual void bandsChanged() {}

    virtual void addMenuItems (juce::PopupMenu&, int band) {}
    virtual void layoutOutputMeters (juce::Rectangle<int>) = 0;

    void resized() override;
    void lookAndFeelChanged() override;

    const std::unique_ptr<MultipleFilterEditor> filterEditor;

private:
    struct Band
    {
        std::unique_ptr<juce::Button> button;
        std::unique_ptr<ControlPopup> popup;
        ParameterComboBox* list;
    };

    // Of the popups: they stay under the hand, and go to their band's handle when it has done.
    void mouseUp (const juce::MouseEvent&) override { placeBandPopup(); }
    void mouseExit (const juce::MouseEvent&) override;

    void followBands();
    void placeBandPopup();
    void selectBand (int band);
    void showBandPopup();
    void clickBand (int band);
    void showBandMenu (int band);
    void showAnalysers();

    const std::array<int, 3> statesAfterClick;
    LevelMeters inputMeters;
    const std::unique_ptr<juce::Component> backdrop;
    ScopeContainer scopeContainer;
    FrequencyGainGrid levelScale;
    IconButton globalButton;
    ControlPopup globalPopup;
    std::vector<Band> bands;
    const BoundParameter analyserMode;
};

} // namespace corvane
