/*
 * Shows a version number at the bottom left and, once versionInfoReceived reports a later version
 * than the current one, an update icon at the bottom right. From then on the text brightens or
 * darkens under the mouse, and a click opens a box with the new version and its download address.
 * Until a report comes, latestVersion is 0, so jmax picks the version from the processor's info.
 */
#include "VersionNumberComponent.h"

#include "NewVersionComponent.h"
#include "PluginLookAndFeel.h"

namespace corvane
{

VersionNumberComponent::VersionNumberComponent (CorvaneAudioProcessor& p)
    : UpdateChecker::Callback (p.updateChecker), processor (p), currentVersion (versionStringToNumber (p.info.version))
{
    setRepaintsOnMouseActivity (true);
}

void VersionNumberComponent::versionInfoReceived (int current, int latest)
{
    currentVersion = current;
    latestVersion = latest;
    repaint();
}

void VersionNumberComponent::paint (juce::Graphics& g)
{
    auto colour = findColour (PluginLookAndFeel::textColourId);

    if (isNewerKnown() && isMouseOverOrDragging())
        colour = colour.contrasting (isMouseButtonDown() ? 0.4f : 0.2f);

    auto area = getLocalBounds();
    g.setColour (colour);
    g.setFont (12.0f);
    g.drawText ("v" + versionNumberToString (juce::jmax (currentVersion, latestVersion)), area, juce::Justification::bottomLeft);

    if (isNewerKnown())
    {
        const auto& icon = PluginLookAndFeelInstances::getInstance()->icons.update;
        g.fillPath (icon, juce::RectanglePlacement (juce::RectanglePlacement::xRight | juce::RectanglePlacement::yBottom)
                              .getTransformToFit (icon.getBounds(), area.removeFromBottom (16).toFloat()));
    }
}

void VersionNumberComponent::mouseUp (const juce::MouseEvent& event)
{
    // A press that turned into a drag doesn't count as a click.
    if (! isNewerKnown() || event.mouseWasDraggedSinceMouseDown())
        return;

    // The box is anchored at the middle of this component's lower edge, in the editor's
    // coordinates.
    if (auto* window = findParentComponentOfClass<juce::AudioProcessorEditor>())
        newVersionBox = std::make_unique<NewVersionComponent> (
            versionNumberToString (latestVersion), processor.updateChecker.downloadUrl.toString (true), *window,
            window->getLocalPoint (this, juce::Point<int> (getWidth() / 2, getHeight())));
}

} // namespace corvane
