/*
 * Builds the about box and animates three emblems in it. The constructor fills in text and links,
 * sets the size and then places the particles, which need that size. While the box is visible a
 * timer moves the particles and repaints; paint() draws the window, the logo and the emblems, and
 * the child components come on top. A particle that has faded out or drifted too far starts
 * afresh.
 */
#include "PluginAboutBox.h"

#include "PluginLookAndFeel.h"
#include "TextFont.h"
#include "platform/desktop/DesktopOpener.h"

namespace corvane
{

namespace
{

constexpr float faintest = 0.02f, brightest = 0.15f;
constexpr float smallest = 0.1f, largest = 2.0f;
constexpr float outside = 150.0f;

// The date is the day on which this source file was compiled.
juce::String buildAboutText (const PluginInfo& info)
{
    return info.name + " Version " + info.version + " (Built: " + __DATE__ + ") (64-bit)\n\n"
           "Free software under the GNU General Public License, version 3.\n\n"
           "It stands on JUCE, FreeType, libpng, libjpeg, zlib and libcurl, and is set in Open Sans, Roboto Mono, "
           "Titillium Web and Barlow Condensed. Thanks to all who make them.\n\n"
           + juce::String::fromUTF8 (CREDITS_TEXT);
}

} // namespace

// Starts a particle at its faintest with a step that can't be negative, so it fades in. At 600 by
// 450, x begins within 0 to 240 and y within 180 to 360, each moving at most 2 pixels a frame. The
// scale's step lies between -0.05 and 0.02, so more of them shrink than grow.
void PluginAboutBox::Particle::appear (juce::Random& random, int width, int height)
{
    const auto upTo = [&] (float limit) { return random.nextFloat() * limit; };

    x     = { upTo (0.4f) * (float) width,             upTo (4.0f) - 2.0f };
    y     = { (upTo (0.4f) + 0.4f) * (float) height,   upTo (4.0f) - 2.0f };
    scale = { upTo (1.5f),                             upTo (0.07f) - 0.05f };
    angle = { upTo (1.0f),                             upTo (0.5f) - 0.25f };
    alpha = { faintest,                                upTo (0.015f) };
}

// One frame of the animation. With an alpha step of 0.01, a particle climbs from 0.02 past 0.15 in
// about 14 frames, then falls at the same rate until it is under 0.02 and appears anew.
void PluginAboutBox::Particle::move (juce::Random& random, int width, int height)
{
    for (auto* moving : { &x, &y, &scale, &angle, &alpha })
        moving->value += moving->step;

    // The sign is set, not flipped: a particle that is still beyond the limit a frame later keeps
    // heading back instead of trembling there.
    if (scale.value < smallest)
        scale.step = std::abs (scale.step);
    else if (scale.value > largest)
        scale.step = -std::abs (scale.step);

    if (alpha.value > brightest)
        alpha.step = -std::abs (alpha.step);

    // At 600 by 450 this reaches from -150 to 750 across and from -150 to 600 down, so particles
    // may leave the window for a while before they restart.
    const auto space = juce::Rectangle<int> (width, height).toFloat().expanded (outside);

    if (alpha.value < faintest || ! space.contains (x.value, y.value))
        appear (random, width, height);
}

//==============================================================================
PluginAboutBox::PluginAboutBox (const PluginInfo& info, juce::Component& openedBy)
    : FloatingWindow ("About " + info.name, openedBy),
      closeButton ("Close", findColour (PluginLookAndFeel::textColourId).withMultipliedAlpha (0.5f),
                   juce::Colours::red.withAlpha (0.8f), juce::Colours::red.withAlpha (0.9f)),
      websiteLink ("Website", {}), forumLink ("User forum", {})
{
    juce::Path cross;
    cross.addLineSegment ({ 0.0f, 0.0f, 10.0f, 10.0f }, 1.0f);
    cross.addLineSegment ({ 10.0f, 0.0f, 0.0f, 10.0f }, 1.0f);
    closeButton.setShape (cross, true, true, false);
    // The box closes when it loses the keyboard. A child that took the focus would therefore close
    // it, so none of the children wants it.
    closeButton.setWantsKeyboardFocus (false);
    closeButton.onClick = [this] { close(); };
    addAndMakeVisible (closeButton);

    const auto textColour = findColour (PluginLookAndFeel::textColourId);
    aboutText.setMultiLine (true);
    aboutText.setReadOnly (true);
    aboutText.setCaretVisible (false);
    aboutText.setWantsKeyboardFocus (false);
    // Colour and font apply to text that is added later, so both have to be set before setText().
    aboutText.setColour (juce::TextEditor::textColourId, textColour);
    aboutText.setFont (getTextFont());
    aboutText.setText (buildAboutText (info), false);
    addAndMakeVisible (aboutText);

    addLink (websiteLink, MAKER_PAGE_URL);
    addLink (forumLink, USER_FORUM_URL);

    // Lays out the children through resized() and gives the particles the size from which their
    // places are worked out.
    setSize (600, 450);

    for (auto& particle : particles)
        particle.appear (random, getWidth(), getHeight());
}

void PluginAboutBox::addLink (juce::HyperlinkButton& link, const juce::String& address)
{
    link.setColour (juce::HyperlinkButton::textColourId, findColour (PluginLookAndFeel::accentColourId));
    link.setFont (getTextFont(), false, juce::Justification::centredLeft);
    link.setWantsKeyboardFocus (false);
    // The button's own URL is empty, so opening the page is left to this callback, which keeps a
    // copy of the address.
    link.onClick = [address] { openWebPage (address); };
    addChildComponent (link);
    link.setVisible (address.isNotEmpty());
}

// At a height of 450 the text ends at 390 and the links start at 393 and 415. Their widths are
// fitted last, because setBounds() would overwrite them.
void PluginAboutBox::resized()
{
    closeButton.setTopRightPosition (getWidth() - 8, 8);
    aboutText.setBounds (25, 120, getWidth() - 50, getHeight() - 180);
    websiteLink.setBounds (28, getHeight() - 57, 200, 22);
    forumLink.setBounds (28, getHeight() - 35, 200, 22);
    websiteLink.changeWidthToFitText();
    forumLink.changeWidthToFitText();
}

void PluginAboutBox::visibilityChanged()
{
    // The timer runs only while the box is visible, at about 33 frames a second.
    if (isVisible())
        startTimer (30);
    else
        stopTimer();
}

void PluginAboutBox::timerCallback()
{
    for (auto& particle : particles)
        particle.move (random, getWidth(), getHeight());

    repaint();
}

void PluginAboutBox::paint (juce::Graphics& g)
{
    FloatingWindow::paint (g);

    // Under another look and feel there is no logo to ask for, and the rest is still drawn.
    if (const auto* look = dynamic_cast<PluginLookAndFeel*> (&getLookAndFeel()))
        if (const auto* logo = look->getLogoDrawable())
            logo->drawWithin (g, { 30.0f, 30.0f, (float) getWidth() - 60.0f, 60.0f },
                              juce::RectanglePlacement::xLeft | juce::RectanglePlacement::yMid, 1.0f);

    const auto& emblem = PluginLookAndFeelInstances::getInstance()->icons.emblem;
    const auto colour = findColour (PluginLookAndFeel::textColourId);

    for (auto& particle : particles)
    {
        g.setColour (colour.withAlpha (particle.alpha.value));
        // The order matters: scaling after the translation would move the particle as well. The
        // pivot scales along with the emblem, so at a scale of 0.5 it lies at (x + 70, y - 30).
        g.fillPath (emblem, juce::AffineTransform::rotation (particle.angle.value, 140.0f, -60.0f)
                                .scaled (particle.scale.value)
                                .translated (particle.x.value, particle.y.value));
    }
}

} // namespace corvane
