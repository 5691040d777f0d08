#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>
#include <memory>
#include <vector>

namespace fennik
{

/** Tags as a button each, in as many lines as they need. With the keyboard, the arrows go from one to the next, and Return clicks;
    where a click takes the tag away, it is Delete.
*/
class TagPills : public juce::Component
{
public:
    enum class Sign
    {
        none,
        cross ///< a click takes the tag away
    };

    explicit TagPills (Sign);
    ~TagPills() override;

    void setTags (const juce::StringArray&);
    void setLitTags (const juce::StringArray&);

    /** Changes the tags later, not at once. */
    std::function<void (const juce::String& tag, const juce::ModifierKeys&)> onClick;

    void resized() override;
    void paintOverChildren (juce::Graphics&) override;
    bool keyPressed (const juce::KeyPress&) override;
    void focusGained (FocusChangeType) override;
    void focusLost (FocusChangeType) override    { repaint(); }

private:
    class Pill;

    void clicked (const Pill&);
    int findNeighbour (const juce::KeyPress&) const;
    void moveTo (int index);

    const Sign sign;
    juce::Viewport view;
    juce::Component content;
    std::vector<std::unique_ptr<Pill>> pills;
    int current = 0;
    bool isKeyboardUsed = false;
};

} // namespace fennik
