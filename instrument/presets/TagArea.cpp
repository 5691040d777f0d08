/*
 * Shows the tags of a TagManager as rounded buttons, wrapped into lines within a scrolling
 * viewport. A click changes nothing here but goes to the manager, whose change message comes back
 * to changeListenerCallback(). That relights the buttons when the tags are the same, and otherwise
 * builds new ones. The manager has to outlive the area, since the buttons and the destructor use
 * it.
 */
#include "TagArea.h"

namespace fennik
{

class TagArea::TagButton : public juce::Button
{
public:
    // The name keeps the tag as the manager knows it, while the text is for the eye: "deep_bass"
    // is drawn as "deep bass".
    TagButton (const juce::String& tag, TagManager& tagManager) : Button (tag), text (tag.replace ("_", " "))
    {
        setSize (font.getStringWidth (text) + 16, 16);

        onClick = [this, &tagManager]
        {
            if (juce::ModifierKeys::currentModifiers.isCtrlDown())
                tagManager.selectOnlyTag (getName());
            else
                tagManager.toggleTag (getName());
        };
    }

private:
    void paintButton (juce::Graphics& g, bool isMouseOver, bool) override
    {
        const auto isChosen = getToggleState();
        const auto area = getLocalBounds().toFloat();
        const auto highlight = isMouseOver ? 0.15f : 0.0f;

        g.setColour (findColour (isChosen ? juce::TextButton::buttonOnColourId : juce::TextButton::buttonColourId).overlaidWith (juce::Colours::white.withAlpha (highlight)));
        g.fillRoundedRectangle (area, area.getHeight() / 2.0f);
        g.setColour (juce::Colours::white.withAlpha (0.1f));
        g.drawRoundedRectangle (area.reduced (0.5f), area.getHeight() / 2.0f, 0.5f);
        g.setColour (findColour (isChosen ? juce::TextButton::textColourOnId : juce::TextButton::textColourOffId));
        g.setFont (font);
        g.drawText (text, getLocalBounds(), juce::Justification::centred, false);
    }

    const juce::String text;
    const juce::Font font { 12.0f };
};

TagArea::TagArea (TagManager& manager) : tagManager (manager)
{
    view.setScrollBarThickness (10);
    view.setViewedComponent (&content, false);
    addAndMakeVisible (view);
    tagManager.addChangeListener (this);
    rebuildButtons();
}

TagArea::~TagArea()    { tagManager.removeChangeListener (this); }

void TagArea::paint (juce::Graphics& g)
{
    g.fillAll (findColour (juce::ListBox::backgroundColourId));

    if (buttons.empty())
    {
        g.setColour (findColour (juce::ListBox::textColourId));
        g.setFont (14.0f);
        g.drawText ("No tags assigned", getLocalBounds(), juce::Justification::centred);
    }
}

void TagArea::resized()
{
    constexpr int margin = 2, lineHeight = 18;
    const auto width = getWidth() - view.getScrollBarThickness();
    int x = margin, y = margin;

    for (auto& button : buttons)
    {
        // The first button of a line stays there even if it is too wide, so no line is left empty.
        // With a width of 100 and buttons of 50, the second would end at 54 + 50 = 104 and moves
        // to x = 2, y = 20.
        if (x > margin && x + button->getWidth() > width)
        {
            x = margin;
            y += lineHeight;
        }

        button->setTopLeftPosition (x, y);
        x += button->getWidth() + margin;
    }

    content.setSize (width, y + lineHeight);
    view.setBounds (getLocalBounds());
}

void TagArea::rebuildButtons()
{
    buttons.clear();

    for (auto& tag : tagManager.getAllTags())
        content.addAndMakeVisible (*buttons.emplace_back (std::make_unique<TagButton> (tag, tagManager)));

    showSelection();
    // New buttons have no position yet, and the area's own size hasn't changed to bring this
    // about.
    resized();
    repaint();
}

void TagArea::showSelection()
{
    for (auto& button : buttons)
        button->setToggleState (tagManager.getSelectedTags().contains (button->getName()), juce::dontSendNotification);
}

void TagArea::changeListenerCallback (juce::ChangeBroadcaster*)
{
    const auto& tags = tagManager.getAllTags();
    // With both ends given, lists of different lengths are unequal too, so a tag added at the end
    // is noticed.
    const auto isSame = std::equal (buttons.begin(), buttons.end(), tags.begin(), tags.end(), [] (auto& button, auto& tag) { return button->getName() == tag; });

    if (isSame)
        showSelection();
    else
        rebuildButtons();
}

} // namespace fennik
