/*
 * Lays out an echo window by cutting rectangles off a shrinking area. setNumColumns() fixes the
 * size; layoutFrame() takes the meters and the waveform off the edges and hands back the middle,
 * from which columns are cut and then filled from the top down. Dividing lines are added on the
 * way, so layoutFrame(), which clears them, has to come before the other layout calls.
 */
#include "EchoEditor.h"

namespace corvane
{

namespace
{

constexpr int sideWidth = 70, waveformHeight = 97;

} // namespace

EchoEditor::EchoEditor (CorvaneAudioProcessor& p, ThumbnailSource& output)
    : CorvaneAudioProcessorEditor (p),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left),
      thumbnail (output)
{
    addAndMakeVisible (thumbnail);
}

void EchoEditor::setNumColumns (int numColumns)
{
    const auto titleHeight = CorvaneAudioProcessorEditorTitlebar::preferredHeight;
    // Three columns make 140 + 420 = 560 pixels. A control in a group takes 85 * 3 / 2 = 127, so
    // four fit into the 510 of six rows.
    setSize (2 * sideWidth + numColumns * columnWidth, titleHeight + 2 * headingHeight + 6 * rowHeight + 1 + waveformHeight);
}

juce::Rectangle<int> EchoEditor::layoutFrame()
{
    constexpr auto margin = 10;

    clearLines();

    auto area = getContentBounds();
    inputMeters.setBounds (area.removeFromLeft (sideWidth).withTrimmedLeft (margin).withWidth (inputMeters.getWidth()));
    auto right = area.removeFromRight (sideWidth).withTrimmedRight (margin);
    outputMeters.setBounds (right.removeFromRight (outputMeters.getWidth()));

    // Both upright lines come before the waveform is cut off, so that they run down beside it too.
    addLine (area.withWidth (1));
    addLine (area.withX (area.getRight()).withWidth (1));
    thumbnail.setBounds (area.removeFromBottom (waveformHeight).withTrimmedLeft (1));
    addLine (area.removeFromBottom (1));

    return area;
}

juce::Rectangle<int> EchoEditor::takeColumns (int count, juce::Rectangle<int>& area)
{
    const auto columns = area.removeFromLeft (count * columnWidth);
    // The area now begins where the taken columns end, so the line stands on their right.
    addLine (area.withWidth (1));
    return columns;
}

void EchoEditor::layoutHeading (SectionLabel& heading, juce::Rectangle<int>& column)
{
    if (column.getY() > getContentBounds().getY())
        addLine (column.withHeight (1));

    heading.setBounds (column.removeFromTop (headingHeight));
}

void EchoEditor::layoutGroup (SectionLabel& heading, std::initializer_list<int> parameters, juce::Rectangle<int>& column)
{
    layoutHeading (heading, column);

    for (auto parameter : parameters)
    {
        if (parameter != *parameters.begin())
            addFaintLine (column.withHeight (1));

        layoutControl (parameter, column.removeFromTop (rowHeight * 3 / 2), 60);
        offsetLabelAndReadout (*getControlForParameter (parameter), 5, 0);
    }
}

void EchoEditor::layoutPair (int leftParameter, int rightParameter, juce::Rectangle<int>& area)
{
    auto row = area.removeFromTop (2 * rowHeight);
    // Taken before the loop, in which removeFromLeft() moves the row's left edge.
    const auto middle = row.getCentreX();

    for (auto parameter : { leftParameter, rightParameter })
    {
        layoutControl (parameter, row.removeFromLeft (columnWidth));
        offsetLabelAndReadout (*getControlForParameter (parameter), 10, 5);
    }

    addFaintLine (row.withX (middle).withWidth (1));
}

} // namespace corvane
