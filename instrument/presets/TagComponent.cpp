/*
 * Puts the tags of a TagManager on pills, below a title that can fold them away. Clicks on pills
 * go to the manager or open a menu for removing the tag, and the manager's change message then
 * brings pills and lighting up to date. Nothing about the choice is stored here.
 */
#include "TagComponent.h"

namespace fennik
{

static constexpr int headerHeight = 12;

TagComponent::TagComponent (TagManager& manager) : tagManager (manager)
{
    pills.onClick = [this] (auto& tag, auto& keys) { tagClicked (tag, keys); };
    addAndMakeVisible (pills);
    tagManager.addChangeListener (this);
    // Fills the pills with what the manager knows already, as no message may come for it.
    changeListenerCallback (nullptr);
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

    if (tagManager.getAllTags().isEmpty() && isOpen)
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
    // Called by hand, as folding changes the pills' visibility but not the size of this component.
    resized();
    repaint();

    // It may give the room to others.
    if (auto* parent = getParentComponent())
        parent->resized();
}

void TagComponent::resized()
{
    pills.setBounds (getLocalBounds().withTrimmedTop (hasHeader ? headerHeight : 0));
    // Without a header isOpen doesn't count, so pills that were folded away come back when the
    // header is hidden.
    pills.setVisible (isOpen || ! hasHeader);
}

//==============================================================================
void TagComponent::tagClicked (const juce::String& tag, const juce::ModifierKeys& keys)
{
    // A click for the popup menu leaves the choice alone, even where removal is disabled.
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
        // The menu outlives this call, and the component may be deleted while it is open; then
        // self is null.
        menu.addItem (TRANS ("Remove tag"), [self = SafePointer (this), tag] { if (self != nullptr) self->offerRemoval (tag); });
        menu.setLookAndFeel (&getLookAndFeel());
        menu.showMenuAsync (juce::PopupMenu::Options().withMousePosition());
    }
}

void TagComponent::offerRemoval (const juce::String& tag)
{
    const auto remove = [self = SafePointer (this), tag] (int answer)
    {
        // Cancel answers 0. The component may have gone while the box was open, so it is checked
        // before the manager is reached through it.
        if (self != nullptr && answer != 0)
            self->tagManager.removeTagFromAllItems (tag);
    };

    juce::AlertWindow::showOkCancelBox (juce::MessageBoxIconType::QuestionIcon, TRANS ("Are you sure you want to remove this tag?"),
                                        TRANS ("This will remove the tag from all items in the library"), TRANS ("OK"), TRANS ("Cancel"), this,
                                        juce::ModalCallbackFunction::create (remove));
}

void TagComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    pills.setTags (tagManager.getAllTags());
    // Comes after setTags(), as newly made pills start unlit.
    pills.setLitTags (tagManager.getSelectedTags());
    repaint();
}

} // namespace fennik
