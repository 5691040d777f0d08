/*
 * Lays out tags as pills in wrapped, scrolling lines and lets mouse and keyboard act on them
 * through one callback, onClick. The mouse reaches it by way of Pill::clicked(), the keyboard by
 * keyPressed(). Both share current, the index from which the arrows go on, and isKeyboardUsed,
 * which decides whether a ring is drawn around that pill. The list and its lighting are set from
 * outside with setTags() and setLitTags().
 */
#include "TagPills.h"

#include <algorithm>

namespace fennik
{

static constexpr int margin = 2, lineHeight = 18;

class TagPills::Pill : public juce::Button
{
public:
    Pill (const juce::String& tag, TagPills& owner)
        : Button (tag), area (owner), text (tag.replace ("_", " ") + juce::String::fromUTF8 (owner.sign == Sign::cross ? "  \xc3\x97" : ""))
    {
        setSize (font.getStringWidth (text) + 16, 16);
        // The keys are handled by TagPills as a whole, so a pill mustn't take the focus from it.
        setWantsKeyboardFocus (false);
    }

private:
    /** The second press of a double click would take the next tag, which has moved here. */
    void mouseDown (const juce::MouseEvent& event) override
    {
        if (area.sign != Sign::cross || event.getNumberOfClicks() == 1)
            Button::mouseDown (event);
    }

    void clicked (const juce::ModifierKeys& keys) override
    {
        // The index is looked up while the pill is still in the list; onClick comes last because
        // its receiver may bring about new tags.
        area.clicked (*this);
        area.onClick (getName(), keys);
    }

    void paintButton (juce::Graphics& g, bool isMouseOver, bool) override
    {
        const auto isLit = getToggleState();
        const auto bounds = getLocalBounds().toFloat();
        const auto highlight = isMouseOver ? 0.15f : 0.0f;

        g.setColour (findColour (isLit ? juce::TextButton::buttonOnColourId : juce::TextButton::buttonColourId).overlaidWith (juce::Colours::white.withAlpha (highlight)));
        g.fillRoundedRectangle (bounds, bounds.getHeight() / 2.0f);
        g.setColour (juce::Colours::white.withAlpha (0.1f));
        g.drawRoundedRectangle (bounds.reduced (0.5f), bounds.getHeight() / 2.0f, 0.5f);
        g.setColour (findColour (isLit ? juce::TextButton::textColourOnId : juce::TextButton::textColourOffId));
        g.setFont (font);
        g.drawText (text, getLocalBounds(), juce::Justification::centred, false);
    }

    TagPills& area;
    const juce::String text;
    const juce::Font font { 12.0f };
};

//==============================================================================
TagPills::TagPills (Sign signToShow) : sign (signToShow)
{
    view.setScrollBarThickness (10);
    view.setViewedComponent (&content, false);
    view.setWantsKeyboardFocus (false);
    addAndMakeVisible (view);
    setWantsKeyboardFocus (true);
}

TagPills::~TagPills() = default;

void TagPills::setTags (const juce::StringArray& tags)
{
    const auto isSame = std::equal (pills.begin(), pills.end(), tags.begin(), tags.end(), [] (auto& pill, auto& tag) { return pill->getName() == tag; });

    // Keeping the pills spares their lighting, which new ones would lose.
    if (isSame)
        return;

    pills.clear();

    for (auto& tag : tags)
        content.addAndMakeVisible (*pills.emplace_back (std::make_unique<Pill> (tag, *this)));

    // Keeps the index valid for a shorter list: with current at 4 and three tags left it becomes
    // 2, and with none it is 0.
    current = juce::jlimit (0, std::max (0, tags.size() - 1), current);
    resized();
    repaint();
}

void TagPills::setLitTags (const juce::StringArray& tags)
{
    for (auto& pill : pills)
        pill->setToggleState (tags.contains (pill->getName()), juce::dontSendNotification);
}

void TagPills::resized()
{
    const auto width = getWidth() - view.getScrollBarThickness();
    int x = margin, y = margin;

    for (auto& pill : pills)
    {
        if (x > margin && x + pill->getWidth() > width)
        {
            x = margin;
            y += lineHeight;
        }

        pill->setTopLeftPosition (x, y);
        x += pill->getWidth() + margin;
    }

    content.setSize (width, y + lineHeight);
    view.setBounds (getLocalBounds());
}

//==============================================================================
/** Keys go on from here, but none is the pill's before the user has taken to the keyboard. */
void TagPills::clicked (const Pill& pill)
{
    current = (int) (std::find_if (pills.begin(), pills.end(), [&] (auto& candidate) { return candidate.get() == &pill; }) - pills.begin());
    isKeyboardUsed = false;
    repaint();
}

void TagPills::focusGained (FocusChangeType cause)
{
    // Focus that comes by a click or from code shows no ring until a key moves it.
    isKeyboardUsed = cause == focusChangedByTabKey;
    repaint();
}

void TagPills::paintOverChildren (juce::Graphics& g)
{
    if (! isKeyboardUsed || ! hasKeyboardFocus (false) || pills.empty())
        return;

    g.reduceClipRegion (view.getBounds());
    // The conversion takes in how far the content is scrolled, and the clipping hides a ring whose
    // pill is out of view.
    const auto bounds = getLocalArea (&content, pills[(size_t) current]->getBounds()).toFloat().expanded (1.0f);
    g.setColour (juce::Colours::white);
    g.drawRoundedRectangle (bounds, bounds.getHeight() / 2.0f, 1.5f);
}

/** -1 for other keys. */
int TagPills::findNeighbour (const juce::KeyPress& key) const
{
    // Needs at least one pill, which keyPressed() makes sure of.
    const auto last = (int) pills.size() - 1;

    if (key.isKeyCode (juce::KeyPress::leftKey))
        return std::max (0, current - 1);

    if (key.isKeyCode (juce::KeyPress::rightKey))
        return std::min (last, current + 1);

    const auto isUp = key.isKeyCode (juce::KeyPress::upKey);

    if (! isUp && ! key.isKeyCode (juce::KeyPress::downKey))
        return -1;

    // The nearest in the next line
    const auto from = pills[(size_t) current]->getBounds().getCentre().translated (0, isUp ? -lineHeight : lineHeight);
    auto nearest = current;

    for (int i = 0; i <= last; ++i)
        if (const auto centre = pills[(size_t) i]->getBounds().getCentre(); centre.y == from.y)
            if (nearest == current || std::abs (centre.x - from.x) < std::abs (pills[(size_t) nearest]->getBounds().getCentreX() - from.x))
                nearest = i;

    return nearest;
}

void TagPills::moveTo (int index)
{
    current = index;
    isKeyboardUsed = true;
    const auto line = pills[(size_t) current]->getBounds().expanded (margin);
    // Scrolls no further than needed to show the whole line. For a pill at y = 38 the line spans
    // 36 to 56; in a view 40 high the position must lie between 16 and 36, so 0 becomes 16.
    view.setViewPosition (0, juce::jlimit (std::max (0, line.getBottom() - view.getHeight()), line.getY(), view.getViewPositionY()));
    repaint();
}

bool TagPills::keyPressed (const juce::KeyPress& key)
{
    if (pills.empty())
        return false;

    const auto isClick = sign == Sign::cross ? key.isKeyCode (juce::KeyPress::deleteKey) || key.isKeyCode (juce::KeyPress::backspaceKey)
                                             : key.isKeyCode (juce::KeyPress::returnKey);

    // Before the keyboard has been used to move, Return or Delete is not taken here and goes on to
    // the parents.
    if (isClick && isKeyboardUsed)
    {
        onClick (pills[(size_t) current]->getName(), key.getModifiers());
        return true;
    }

    const auto neighbour = findNeighbour (key);

    if (neighbour >= 0)
        moveTo (neighbour);

    return neighbour >= 0;
}

} // namespace fennik
