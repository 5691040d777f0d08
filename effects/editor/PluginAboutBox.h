#pragma once

#include "FloatingWindow.h"
#include "effects/framework/PluginInfo.h"

#include <array>

namespace corvane
{

/** What the effect is, who made it and on what it stands, under drifting emblems. It closes when the user turns to
    something else.
*/
class PluginAboutBox : public FloatingWindow,
                       private juce::Timer
{
public:
    PluginAboutBox (const PluginInfo&, juce::Component& opener);

private:
    /** One of the emblems. Its values move by a fixed step each frame. */
    struct Particle
    {
        struct Moving
        {
            float value = 0.0f, step = 0.0f;
        };

        Moving x, y, scale, angle, alpha;

        void appear (juce::Random&, int width, int height);
        void move (juce::Random&, int width, int height);
    };

    void paint (juce::Graphics&) override;
    void resized() override;
    void visibilityChanged() override;
    void mouseDoubleClick (const juce::MouseEvent&) override    { close(); }
    void focusLost (FocusChangeType) override                   { close(); }
    void timerCallback() override;

    void addLink (juce::HyperlinkButton&, const juce::String& address);

    juce::ShapeButton closeButton;
    juce::HyperlinkButton websiteLink, forumLink;
    juce::TextEditor aboutText;
    juce::Random random;
    std::array<Particle, 3> particles;
};

} // namespace corvane
