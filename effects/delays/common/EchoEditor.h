#pragma once

#include "OutputThumbnail.h"
#include "effects/editor/CorvaneAudioProcessorEditor.h"
#include "effects/editor/LevelMeters.h"
#include "effects/editor/SectionLabel.h"

namespace corvane
{

/** The window of a delay whose controls stand in columns under headings, between the meters and above a live waveform of
    the output.
*/
class EchoEditor : public CorvaneAudioProcessorEditor
{
protected:
    static constexpr int headingHeight = 36, rowHeight = 85, columnWidth = 140;

    EchoEditor (CorvaneAudioProcessor&, ThumbnailSource&);

    /** Sets the size to hold so many columns. The last thing that a constructor does. */
    void setNumColumns (int);

    /** Places what all these windows have and returns the room for the columns. */
    juce::Rectangle<int> layoutFrame();

    juce::Rectangle<int> takeColumns (int count, juce::Rectangle<int>& area);

    // Each of these takes what it places off the top.

    void layoutHeading (SectionLabel&, juce::Rectangle<int>& column);
    void layoutGroup (SectionLabel&, std::initializer_list<int> parameters, juce::Rectangle<int>& column);
    void layoutPair (int leftParameter, int rightParameter, juce::Rectangle<int>& area);

private:
    LevelMeters inputMeters, outputMeters;
    OutputThumbnail thumbnail;
};

} // namespace corvane
