#include "TagComponent.h"

namespace fennik
{

static constexpr int headerHeight = 12;

class TagComponent::TagButton : public juce::Button
{
public:
    TagButton (const juce::String& tag, TagComponent& owner) : Button (tag), area (owner), text (tag.replace ("_", " "))
    {
        setSize (font.getStringWidth (text) + 16, 16);
        setWantsKeyboardFocus (false);
    }

private:
    void clicked (const juce::ModifierKeys& keys) override    { area.tagClicked (getName(), keys); }

    void paintButton (juce::Graphics& g, bool isMouseOver, bool) override
    {
        const auto isChosen = getToggleState();
        const auto bounds = getLocalBounds().toFloat();
        const auto highlight = isMouseOver ? 0.15f : 0.0f;

        g.setColour (findColour (isChosen ? juce::TextButton::buttonOnColourId : juce::TextButton::buttonColourId).overlaidWith (juce::Colours::white.withAlpha (highlight)));
        g.fillRoundedRectangle (bounds, bounds.getHeight() / 2.0f);
        g.setColour (juce::Colours::white.withAlpha (0.1f));
        g.drawRoundedRectangle (bounds.reduced (0.5f), bounds.getHeight() / 2.0f, 0.5f);
        g.setColour (findColour (isChosen ? juce::TextButton::textColourOnId : juce::TextButton::textColourOffId));
        g.setFont (font);
        g.drawText (text, getLocalBounds(), juce::Justification::centred, false);
    }

    TagComponent& area;
    const juce::String text;
    const juce::Font font { 12.0f };
};

TagComponent::TagComponent (TagManager& manager) : tagManager (manager)
{
    view.setScrollBarThickness (10);
    view.setViewedComponent (&content, false);
    addAndMakeVisible (view);
    tagManager.addChangeListener (this);
    rebuildButtons();
}

TagComponent::~TagComponent()    { tagManager.removeChangeListener (this); }

void TagComponent::setHeaderShown (bool isShown)
{
    hasHeader = isShown;
    resized();
    repaint();
}

void TagComponent::paint (juce::Graphics& g)
{
    auto area = getLocalBounds();
    const auto colour = findColour (juce::ListBox::textColourId);
    g.fillAll (findColour (juce::ListBox::backgroundColourId));

    if (hasHeader)
    {
        getLookAndFeel().drawTreeviewPlusMinusBox (g, { 2.0f, 2.0f, 9.0f, 9.0f }, findColour (juce::ListBox::backgroundColourId), isOpen, false);
        g.setColour (colour);
        g.setFont (11.0f);
        g.drawText (TRANS ("Tags"), area.removeFromTop (headerHeight).withTrimmedLeft (headerHeight + 2), juce::Justification::centredLeft);
    }

    if (buttons.empty() && isOpen)
    {
        g.setColour (colour);
        g.setFont (14.0f);
        g.drawText ("No tags assigned", area.reduced (2), juce::Justification::centred);
    }
}

void TagComponent::mouseDown (const juce::MouseEvent& event)
{
    if (! hasHeader || event.y >= headerHeight)
        return;

    isOpen = ! isOpen;
    resized();
    repaint();

    // It may give the room to others.
    if (auto* parent = getParentComponent())
        parent->resized();
}

void TagComponent::resized()
{
    constexpr int margin = 2, lineHeight = 18;
    const auto width = getWidth() - view.getScrollBarThickness();
    int x = margin, y = margin;

    for (auto& button : buttons)
    {
        if (x > margin && x + button->getWidth() > width)
        {
            x = margin;
            y += lineHeight;
        }

        button->setTopLeftPosition (x, y);
        x += button->getWidth() + margin;
    }

    content.setSize (width, y + lineHeight);
    view.setBounds (getLocalBounds().withTrimmedTop (hasHeader ? headerHeight : 0));
    view.setVisible (isOpen || ! hasHeader);
}

//==============================================================================
void TagComponent::tagClicked (const juce::String& tag, const juce::ModifierKeys& keys)
{
    if (! keys.isPopupMenu())
    {
        if (keys.isCtrlDown())
            tagManager.selectTag (tag, true);
        else
            tagManager.toggleTag (tag);
    }
    else if (canRemoveTags)
    {
        juce::PopupMenu menu;
        menu.addItem (TRANS ("Remove tag"), [self = SafePointer (this), tag] { if (self != nullptr) self->offerRemoval (tag); });
        menu.setLookAndFeel (&getLookAndFeel());
        menu.showMenuAsync (juce::PopupMenu::Options().withMousePosition());
    }
}

void TagComponent::offerRemoval (const juce::String& tag)
{
    const auto remove = [self = SafePointer (this), tag] (int answer)
    {
        if (self != nullptr && answer != 0)
            self->tagManager.removeTagFromAllItems (tag);
    };

    juce::AlertWindow::showOkCancelBox (juce::MessageBoxIconType::QuestionIcon, TRANS ("Are you sure you want to remove this tag?"),
                                        TRANS ("This will remove the tag from all items in the library"), TRANS ("OK"), TRANS ("Cancel"), this,
                                        juce::ModalCallbackFunction::create (remove));
}

void TagComponent::rebuildButtons()
{
    buttons.clear();

    for (auto& tag : tagManager.getAllTags())
        content.addAndMakeVisible (*buttons.emplace_back (std::make_unique<TagButton> (tag, *this)));

    showSelection();
    resized();
    repaint();
}

void TagComponent::showSelection()
{
    for (auto& button : buttons)
        button->setToggleState (tagManager.getSelectedTags().contains (button->getName()), juce::dontSendNotification);
}

void TagComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    const auto& tags = tagManager.getAllTags();
    const auto isSame = std::equal (buttons.begin(), buttons.end(), tags.begin(), tags.end(), [] (auto& button, auto& tag) { return button->getName() == tag; });

    if (isSame)
        showSelection();
    else
        rebuildButtons();
}

} // namespace fennik
