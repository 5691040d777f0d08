/*
 * Builds the window of a filter effect around a MultipleFilterEditor: meters at both sides, two
 * spectra behind the graph, a row of band buttons and the popups with the controls. Presses in the
 * graph, the buttons and the popups' crosses lead to selectBand, which sets the selection in
 * filterEditor; the popups follow that selection, and no copy of it is kept here. Changes of the
 * bands come back through onBandsChanged to followBands. Bands are added one by one with addBand,
 * and their index in bands is their index in the graph.
 */
#include "FilterAudioProcessorEditor.h"

#include "BandMark.h"

namespace corvane
{

namespace
{

constexpr int stripWidth = 70, stripMargin = 10, levelScaleWidth = 40;
constexpr int buttonSize = 16, buttonGap = 5;
// The difference leaves 153 - 128 = 25 pixels free below a popup.
constexpr int popupHeight = 128, popupDistance = 153; ///< from a popup's top to the graph's bottom

// The order matters: showAnalysers and lookAndFeelChanged take child 0 as the spectrum before the
// filter and child 1 as the one after it.
std::vector<std::unique_ptr<Spectroscope>> makeScopes (BufferGenerator& before, BufferGenerator& after)
{
    std::vector<std::unique_ptr<Spectroscope>> scopes;
    scopes.push_back (std::make_unique<Spectroscope> (before));
    scopes.push_back (std::make_unique<Spectroscope> (after));
    return scopes;
}

/** The mark of a band, bright while the band is on. */
class BandEnableButton : public juce::Button
{
public:
    BandEnableButton (const MultipleFilterEditor& editor, int bandIndex)
        : Button ({}), filterEditor (editor), band (bandIndex)
    {
        setWantsKeyboardFocus (false);
    }

private:
    void paintButton (juce::Graphics& g, bool isMouseOver, bool) override
    {
        const auto colour = filterEditor.getBandColour (band);
        drawBandMark (g, *this, band, isMouseOver ? colour.brighter (0.4f) : colour,
                      filterEditor.getBand (band).state == BandParameters::on, getLocalBounds().toFloat());
    }

    const MultipleFilterEditor& filterEditor;
    const int band;
};

/** The window's ground with the grid on it, kept as one picture: drawing the spectra on it costs little then. */
class Backdrop : public juce::Component
{
public:
    Backdrop()
    {
        grid.setScale (ResponseCurves::scale);
        grid.setStyle ({ FrequencyGainGrid::getFineFrequencies(), 0.5f });
        addAndMakeVisible (grid);

        setOpaque (true);
        setBufferedToImage (true);
        setInterceptsMouseClicks (false, false);
    }

    /** Leaves the lines at both sides free. At the usual sizes of the window, its edges lie between two pixels: a picture that
        doesn't costs twice as much to draw.
    */
    void setGraphBounds (juce::Rectangle<int> graph)
    {
        constexpr int step = 4;
        // Both edges become multiples of 4 inside the side lines. A graph from 70 to 630 gives 72
        // to 628, which leaves the lines at 70 and 629 uncovered.
        setBounds (graph.withLeft (graph.getX() / step * step + step).withRight ((graph.getRight() - 1) / step * step));
        // The grid keeps the bounds of the whole graph, here from x = -2 in the example, so its
        // lines still match the curves in front.
        grid.setBounds (graph - getPosition());
    }

private:
    void paint (juce::Graphics& g) override
    {
        // The gradient runs over the whole parent, not just this part of it, so that the colours
        // don't start anew at the backdrop's edge.
        fillVerticalGradient (g, findColour (PluginLookAndFeel::backgroundTopColourId),
                              findColour (PluginLookAndFeel::backgroundBottomColourId),
                              getLocalArea (getParentComponent(), getParentComponent()->getLocalBounds()));
    }

    FrequencyGainGrid grid;
};

} // namespace

//==============================================================================
FilterAudioProcessorEditor::FilterAudioProcessorEditor (CorvaneAudioProcessor& p, std::unique_ptr<MultipleFilterEditor> graph,
                                                        const Effect& facts)
    : CorvaneAudioProcessorEditor (p), filterEditor (std::move (graph)), statesAfterClick (facts.statesAfterClick),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      backdrop (std::make_unique<Backdrop>()), scopeContainer (makeScopes (facts.preAnalyser, facts.postAnalyser)),
      globalButton (IconButton::Style::plain, PluginLookAndFeelInstances::getInstance()->icons.gear, 0),
      globalPopup (*this, p, [this] { selectBand (-1); }), analyserMode (p, facts.analyserMode, [this] { showAnalysers(); })
{
    // The spectra and the scale at the right share these levels. The grid on the backdrop has the
    // scale of the response curves instead.
    const SpectrumScale levels { 20.0f, 20000.0f, -60.0f, 0.0f };
    scopeContainer.setScale (levels);
    levelScale.setScale (levels);
    levelScale.setStyle ({ {}, 0.0f, FrequencyGainGrid::LevelLabels::right, FrequencyGainGrid::FrequencyLabels::none });

    // Children added later lie in front: the spectra cover the grid, the curves cover the spectra,
    // and the popup covers them all.
    addAndMakeVisible (*backdrop);
    addAndMakeVisible (scopeContainer);
    addAndMakeVisible (*filterEditor);
    addAndMakeVisible (levelScale);
    addAndMakeVisible (globalButton);
    addChildComponent (globalPopup);

    for (auto gain : facts.gains)
        globalPopup.addKnob (gain);

    globalPopup.addList (facts.analyserMode, { AnalyserModeNames, std::size (AnalyserModeNames) });
    // Each gain knob adds 88 pixels to the 112 that the list has: two gains make 288.
    globalPopup.setSize (112 + 88 * (int) facts.gains.size(), popupHeight);

    globalButton.onClick = [this]
    {
        globalPopup.setVisible (! globalPopup.isVisible());
        // Hides the selected band's popup while the global one is open and brings it back when
        // that closes, as the selection stays.
        showBandPopup();
    };

    filterEditor->onBandPressed = [this] (int band) { selectBand (band); };
    filterEditor->onBandMenu = [this] (int band) { showBandMenu (band); };
    filterEditor->onBandsChanged = [this] { followBands(); };

    showAnalysers();
}

// Adds the button and popup of the next band. Call it in the order of the graph's bands, since the
// number of bands so far is the index that picks the parameters.
void FilterAudioProcessorEditor::addBand (int listParameter, const juce::StringArray& items, int valuesPerItem)
{
    const auto index = (int) bands.size();
    const auto parameters = filterEditor->getBandParameterMap (index);

    auto button = std::make_unique<BandEnableButton> (*filterEditor, index);
    button->onClick = [this, index] { clickBand (index); };
    addAndMakeVisible (*button);

    auto popup = std::make_unique<ControlPopup> (*this, processor, [this] { selectBand (-1); });
    // True includes the popup's children, so mouseExit also hears when the mouse leaves one of the
    // controls.
    popup->addMouseListener (this, true);
    addChildComponent (*popup);

    for (auto parameter : { parameters.frequency, parameters.gain, parameters.q })
        popup->addKnob (parameter);

    auto& list = popup->addList (listParameter, items, valuesPerItem);
    popup->setSize (348, popupHeight);

    for (auto parameter : { parameters.frequency, parameters.gain, parameters.q, listParameter })
    {
        auto* label = getLabelForControl (getControlForParameter (parameter));
        // Keeps the last word: a label such as "Band 3 Gain" becomes "Gain". A text without a
        // space stays whole.
        label->setText (label->getText().fromLastOccurrenceOf (" ", false, false), juce::dontSendNotification);
    }

    bands.push_back ({ std::move (button), std::move (popup), &list });
    // Runs after push_back, so that the new popup gets its accent colour too.
    lookAndFeelChanged();
}

void FilterAudioProcessorEditor::lookAndFeelChanged()
{
    auto &before = *scopeContainer.getChildComponent (0), &after = *scopeContainer.getChildComponent (1);
    const auto colourAfter = findColour (PluginLookAndFeel::accentColourId);

    before.setColour (Spectroscope::lineColourId, findColour (PluginLookAndFeel::violetColourId).withAlpha (0.5f));
    before.setColour (Spectroscope::fillColourId, juce::Colours::transparentBlack);
    after.setColour (Spectroscope::lineColourId, colourAfter.withAlpha (0.5f));
    after.setColour (Spectroscope::fillColourId, colourAfter.withAlpha (0.08f));

    for (size_t i = 0; i < bands.size(); ++i)
        bands[i].popup->setAccent (filterEditor->getBandColour ((int) i));
}

void FilterAudioProcessorEditor::showAnalysers()
{
    // The values follow AnalyserModeNames, where 0 is "Off" and matches neither test below.
    enum { before = 1, after, both };

    const auto mode = juce::roundToInt (analyserMode.get());
    // Hiding a Spectroscope also stops it, through its visibilityChanged.
    scopeContainer.getChildComponent (0)->setVisible (mode == before || mode == both);
    scopeContainer.getChildComponent (1)->setVisible (mode == after || mode == both);
}

//==============================================================================
void FilterAudioProcessorEditor::resized()
{
    CorvaneAudioProcessorEditor::resized();
    // The lines are added again below at each layout, so those of the last one must go first.
    clearLines();

    auto area = getContentBounds();
    // The strip takes its full 70 pixels from the area, however wide the meters are; they keep
    // their own width, 10 pixels from the edge.
    inputMeters.setBounds (area.removeFromLeft (stripWidth).withTrimmedLeft (stripMargin).withWidth (inputMeters.getWidth()));
    layoutOutputMeters (area.removeFromRight (stripWidth).withTrimmedRight (stripMargin));

    addLine (area.withWidth (1));
    addLine (area.withLeft (area.getRight() - 1));

    static_cast<Backdrop&> (*backdrop).setGraphBounds (area);
    filterEditor->setBounds (area);

    // The spectra end above the frequency labels, while the graph and the backdrop reach down to
    // the bottom.
    const auto spectra = area.withTrimmedBottom (FrequencyGainGrid::labelHeight);
    scopeContainer.setBounds (spectra);
    levelScale.setBounds (spectra.withLeft (spectra.getRight() - levelScaleWidth));

    auto buttons = area.reduced (9).withHeight (buttonSize);
    globalButton.setBounds (buttons.removeFromLeft (buttonSize));

    for (auto& band : bands)
    {
        buttons.removeFromLeft (buttonGap);
        band.button->setBounds (buttons.removeFromLeft (buttonSize));
    }

    // What is left of the row starts where the buttons end. With three bands that is x = 9 + 16 +
    // 3 * 21 = 88 and y = 9 + 16 = 25, relative to the graph.
    filterEditor->setCorner (buttons.getBottomLeft() - area.getTopLeft());

    // Centred in the part of the graph that the level scale leaves free.
    globalPopup.setTopLeftPosition (area.getX() + (area.getWidth() - levelScaleWidth - globalPopup.getWidth()) / 2,
                                    area.getBottom() - popupDistance);
    placeBandPopup();
}

// Moves the selected band's popup near its handle without covering it, and does nothing if no band
// is selected.
void FilterAudioProcessorEditor::placeBandPopup()
{
    const auto selected = filterEditor->getSelectedBand();

    if (selected < 0)
        return;

    constexpr auto edgeDistance = 15, topDistance = 35, roomForHandle = 24;

    auto& popup = *bands[(size_t) selected].popup;
    const auto graph = filterEditor->getBounds();
    const auto handle = graph.getPosition() + filterEditor->getHandlePosition (selected).roundToInt();
    const auto bottomPlace = graph.getBottom() - popupDistance;

    // In a graph from 70 to 630, a popup 348 wide may start between 85 and 267: a handle at 100
    // would ask for -74 and gets 85. The limits are in order only while the graph is at least 378
    // wide. The popup goes to the bottom if the handle is at least 25 pixels above that place,
    // else to the top.
    popup.setTopLeftPosition (juce::jlimit (graph.getX() + edgeDistance, graph.getRight() - edgeDistance - popup.getWidth(),
                                            handle.x - popup.getWidth() / 2),
                              handle.y < bottomPlace - roomForHandle ? bottomPlace : graph.getY() + topDistance);
}

// Brings buttons, popup and selection in line with the bands after a change. bandsChanged comes
// first and runs even when no band is selected.
void FilterAudioProcessorEditor::followBands()
{
    bandsChanged();

    for (auto& band : bands)
        band.button->repaint();

    const auto selected = filterEditor->getSelectedBand();

    if (selected < 0)
        return;

    const auto& popup = *bands[(size_t) selected].popup;

    if (filterEditor->getBand (selected).state == BandParameters::removed)
        selectBand (-1);
    else if (! popup.isMouseOver (true) && ! popup.isMouseButtonDown (true))
        placeBandPopup();
}

// Catches up on the move that followBands held back while the mouse was on the popup.
void FilterAudioProcessorEditor::mouseExit (const juce::MouseEvent&)
{
    followBands();
}

//==============================================================================
void FilterAudioProcessorEditor::selectBand (int band)
{
    // Closed first, because showBandPopup shows no band's popup while the global one is visible. A
    // band of -1 selects none.
    globalPopup.setVisible (false);
    filterEditor->selectBand (band);
    showBandPopup();
    bandSelected (band);
}

void FilterAudioProcessorEditor::showBandPopup()
{
    // Placed before it is shown, so it doesn't appear at its old place for a moment.
    placeBandPopup();

    for (int i = 0; i < (int) bands.size(); ++i)
        bands[(size_t) i].popup->setVisible (i == filterEditor->getSelectedBand() && ! globalPopup.isVisible());
}

void FilterAudioProcessorEditor::clickBand (int band)
{
    // The table is indexed by the present state, in the order removed, on, off. A band that the
    // click doesn't turn on loses its popup.
    const auto state = statesAfterClick[(size_t) filterEditor->getBand (band).state];
    filterEditor->setBandState (band, state);
    selectBand (state == BandParameters::on ? band : -1);
}

void FilterAudioProcessorEditor::showBandMenu (int band)
{
    // The menu answers later, when the window may be gone. The wrapper then drops the action,
    // which also keeps the references to this and to the list from being used after their end.
    const auto whileOpen = [this] (auto action)
    {
        return [safe = juce::Component::SafePointer<FilterAudioProcessorEditor> (this), action]
        {
            if (safe != nullptr)
                action();
        };
    };

    const auto addStateItem = [&] (juce::PopupMenu& menu, const juce::String& text, int state)
    {
        menu.addItem (text, whileOpen ([this, band, state] { filterEditor->setBandState (band, state); }));
    };

    juce::PopupMenu menu, choices;
    const auto isOn = filterEditor->getBand (band).state == BandParameters::on;
    addStateItem (menu, isOn ? "Disable" : "Enable", isOn ? BandParameters::off : BandParameters::on);

    auto& list = *bands[(size_t) band].list;

    for (int i = 0; i < list.getNumItems(); ++i)
        choices.addItem (list.getItemText (i), true, i == list.getSelectedItemIndex(),
                         whileOpen ([&list, i] { list.setSelectedItemIndex (i); }));

    // Reuses the shortened label that addBand gave the list.
    menu.addSubMenu (getLabelForControl (&list)->getText(), choices);
    addMenuItems (menu, band);
    menu.addSeparator();
    addStateItem (menu, "Remove", BandParameters::removed);

    menu.setLookAndFeel (&getLookAndFeel());
    menu.showMenuAsync (juce::PopupMenu::Options()
                            .withTargetComponent (*filterEditor).withMousePosition().withDeletionCheck (*this));
}

} // namespace corvane
