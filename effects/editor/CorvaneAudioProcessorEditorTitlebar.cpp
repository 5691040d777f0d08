/*
 * Runs the bar at the top of an effect's window: name, version, menu, undo and redo, program
 * selector, enable button, A/B buttons and logo. Clicks go straight to the processor, and
 * updateButtons() reads undo, redo and slot back from it, so the buttons hold no state of their
 * own. The menu opens asynchronously and its choice arrives in perform(). Choosing a scheme only
 * writes a setting; the window listens to the settings and changes the look. resized() also stores
 * the logo's area, which paint() needs.
 */
#include "CorvaneAudioProcessorEditorTitlebar.h"

#include "platform/desktop/DesktopOpener.h"

namespace corvane
{

namespace
{

const PluginIconSet& getIcons()
{
    return PluginLookAndFeelInstances::getInstance()->icons;
}

juce::File getManual (const CorvaneAudioProcessor& processor)
{
    // In a plug-in, currentExecutableFile is the plug-in's own binary rather than the host, so the
    // manual is looked for beside it.
    return juce::File::getSpecialLocation (juce::File::currentExecutableFile).getSiblingFile (processor.info.manualFileName);
}

int findParameter (const CorvaneAudioProcessor& processor, const juce::String& id)
{
    for (int i = 0; i < processor.getParameters().size(); ++i)
        if (processor.getParameterIDForIndex (i) == id)
            return i;

    // This also reaches enableButton as its index when the effect has no parameter called
    // "enable".
    return -1;
}

} // namespace

CorvaneAudioProcessorEditorTitlebar::CorvaneAudioProcessorEditorTitlebar (CorvaneAudioProcessor& p)
    : processor (p), titleLabel ({}, p.info.name), menuButton (IconButton::Style::plain, getIcons().menu),
      undoButton (IconButton::Style::plain, getIcons().undo), redoButton (IconButton::Style::plain, getIcons().redo),
      programSelector (p), enableButton (getIcons().power, p, findParameter (p, "enable")),
      aButton (IconButton::Style::dimmed, getLetterPath ('A'), 3), bButton (IconButton::Style::dimmed, getLetterPath ('B'), 3),
      versionNumber (p)
{
    titleLabel.setFont (juce::Font (21.0f));
    // Lets a long name shrink when resized() has less room for it than it asks for.
    titleLabel.setMinimumHorizontalScale (0.1f);

    menuButton.onClick = [this] { showMenu(); };
    undoButton.onClick = [this] { processor.undo(); };
    redoButton.onClick = [this] { processor.redo(); };
    aButton.onClick = [this] { processor.setABState (0); };
    bButton.onClick = [this] { processor.setABState (1); };

    for (auto* child : std::initializer_list<juce::Component*> { &titleLabel, &menuButton, &undoButton, &redoButton,
                                                                 &programSelector, &enableButton, &aButton, &bButton, &versionNumber })
        addAndMakeVisible (child);

    processor.undoManager.addChangeListener (this);
    processor.parameters.state.addListener (this);
    updateButtons();
}

CorvaneAudioProcessorEditorTitlebar::~CorvaneAudioProcessorEditorTitlebar()
{
    // Both lists hold plain pointers and belong to the processor, which outlives this bar.
    processor.parameters.state.removeListener (this);
    processor.undoManager.removeChangeListener (this);
}

void CorvaneAudioProcessorEditorTitlebar::updateButtons()
{
    undoButton.setEnabled (processor.undoManager.canUndo());
    redoButton.setEnabled (processor.undoManager.canRedo());

    // A missing property converts to 0, which shows A as chosen.
    const auto slot = (int) processor.parameters.state[ids::state];
    // A notification would count as a click and make onClick set the slot again.
    aButton.setToggleState (slot == 0, juce::dontSendNotification);
    bButton.setToggleState (slot == 1, juce::dontSendNotification);
}

void CorvaneAudioProcessorEditorTitlebar::valueTreePropertyChanged (juce::ValueTree&, const juce::Identifier& property)
{
    // The listener also hears of properties in child trees, so other names are passed over.
    if (property == ids::state)
        updateButtons();
}

//==============================================================================
void CorvaneAudioProcessorEditorTitlebar::resized()
{
    auto area = getLocalBounds();
    // A width of 601 gives 200 at either side and 201 in the middle, as the selector takes what
    // the division leaves.
    const auto third = getWidth() / 3;
    auto left = area.removeFromLeft (third), right = area.removeFromRight (third);
    programSelector.setBounds (area);

    const auto placeButton = [] (juce::Component& button, juce::Rectangle<int> cell, int size)
    {
        button.setBounds (cell.withSizeKeepingCentre (juce::jmin (size, cell.getWidth()), size));
    };

    placeButton (menuButton, left.removeFromLeft (33), 19);
    // Cells are cut from the outside inwards, so redo comes first to stand to the right of undo.
    placeButton (redoButton, left.removeFromRight (40), 17);
    placeButton (undoButton, left.removeFromRight (40), 17);

    const auto titleWidth = juce::roundToInt (titleLabel.getFont().getStringWidthFloat (titleLabel.getText())) + 12;
    titleLabel.setBounds (left.removeFromLeft (titleWidth));

    constexpr auto versionWidth = 55, freeBesideUndo = 10;
    // The version may reach 10 pixels into undo's cell, where a 17 pixel button centred in 40
    // leaves 11 free. It therefore shows from 45 remaining pixels on and is hidden below that.
    versionNumber.setVisible (left.getWidth() + freeBesideUndo >= versionWidth);
    versionNumber.setBounds (left.withWidth (versionWidth).reduced (0, 8));

    for (auto* button : { (juce::Component*) &enableButton, (juce::Component*) &aButton, (juce::Component*) &bButton })
        placeButton (*button, right.removeFromLeft (40), 17);

    // With a third of 200, the three buttons leave 80, so the area is 80 wide instead of 109 and
    // the logo shrinks with it.
    logoArea = right.removeFromRight (109);
}

void CorvaneAudioProcessorEditorTitlebar::paint (juce::Graphics& g)
{
    g.setColour (findColour (PluginLookAndFeel::lineColourId));
    g.fillRect (getLocalBounds().removeFromBottom (1));

    g.setColour (findColour (PluginLookAndFeel::faintLineColourId));
    g.fillRect (programSelector.getBounds().withWidth (1));
    g.fillRect (programSelector.getBounds().withLeft (programSelector.getRight()).withWidth (1));

    // Under a look-and-feel of another type there is no logo to draw.
    if (const auto* look = dynamic_cast<PluginLookAndFeel*> (&getLookAndFeel()))
        if (const auto* logo = look->getLogoDrawable())
            logo->drawWithin (g, logoArea.withSizeKeepingCentre (juce::jmin (91, logoArea.getWidth()), 24).toFloat(),
                              juce::RectanglePlacement::centred, 1.0f);
}

//==============================================================================
void CorvaneAudioProcessorEditorTitlebar::showMenu()
{
    const auto scheme = processor.settings.getIntValue ("colourScheme");

    juce::PopupMenu schemes;
    schemes.addItem (lightScheme, "Light", true, scheme == 1);
    schemes.addItem (darkScheme, "Dark", true, scheme == 0);

    juce::PopupMenu menu;
    menu.addSubMenu ("Colour Scheme", schemes);
    menu.addSeparator();
    menu.addItem (help, "Help...", getManual (processor).existsAsFile());
    menu.addItem (about, "About...");
    // A menu opens in its own window and doesn't inherit the bar's look, so it is passed on here.
    menu.setLookAndFeel (&getLookAndFeel());

    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (menuButton),
                        [safeThis = SafePointer<CorvaneAudioProcessorEditorTitlebar> (this)] (int item)
                        {
                            // The window may have been closed while the menu was open.
                            if (safeThis != nullptr)
                                safeThis->perform (item);
                        });
}

void CorvaneAudioProcessorEditorTitlebar::perform (int menuItem)
{
    switch (menuItem)
    {
        case about:
            // Kept as a member so that the box outlives this call; opening it again replaces the
            // earlier one.
            aboutBox = std::make_unique<PluginAboutBox> (processor.info, *this);
            aboutBox->open (false);
            break;

        case darkScheme:
        case lightScheme:   processor.settings.setValue ("colourScheme", menuItem == lightScheme ? 1 : 0); break;
        case help:          openDocument (getManual (processor)); break;
        // Closing the menu without a choice gives 0 and ends here.
        default:            break;
    }
}

} // namespace corvane
