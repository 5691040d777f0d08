#pragma once

#include "effects/framework/CorvaneAudioProcessor.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace corvane
{

/** The effect's version, or the newest one as soon as it is known. Then a click shows where to get it. */
class VersionNumberComponent : public juce::Component,
                               private UpdateChecker::Callback
{
public:
    explicit VersionNumberComponent (CorvaneAudioProcessor&);

private:
    bool isNewerKnown() const { return latestVersion > currentVersion; }

    void paint (juce::Graphics&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void versionInfoReceived (int currentVersion, int latestVersion) override;

    CorvaneAudioProcessor& processor;
    int currentVersion, latestVersion = 0;
    std::unique_ptr<juce::Component> newVersionBox;
};

} // namespace corvane
