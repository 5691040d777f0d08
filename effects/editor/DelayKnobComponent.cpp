/*
 * Edits a delay time with one rotary knob in two modes. While sync is off, the knob sets the time
 * parameter directly. While it is on, the knob's position stands for seconds between half the
 * shortest note and twice the longest, and applyKnob splits these seconds into the nearest note
 * and a factor. Changes of the bound parameters come back through update, which sets the controls
 * silently, so that showing a value doesn't write it again. A timer asks for the length of a whole
 * note, on which the range and the places of the note buttons depend.
 */
#include "DelayKnobComponent.h"

namespace corvane
{

constexpr double longestSeconds = 5.0;
constexpr double noteSkew = 0.5; // gives the short notes more room

DelayKnobComponent::DelayKnobComponent (CorvaneAudioProcessor& processor, const Parameters& parameters,
                                        std::function<double()> wholeNoteSeconds)
    : getWholeNoteSeconds (std::move (wholeNoteSeconds)), wholeNote (getWholeNoteSeconds()),
      sync (processor, parameters.sync, [this] { update(); }), note (processor, parameters.note, [this] { update(); }),
      noteOffset (processor, parameters.noteOffset, [this] { update(); }),
      time (processor, parameters.time, [this] { update(); }),
      timeLabel ({}), timeReadout (processor, parameters.time), noteOffsetReadout (processor, parameters.noteOffset)
{
    knob.setRange (0.0, 1.0);
    knob.onValueChange = [this] { applyKnob(); };
    knob.onDragEnd = [this]
    {
        // applyKnob writes to time in one mode and to note and noteOffset in the other, so the end
        // of a drag covers all three.
        for (auto* parameter : { &note, &noteOffset, &time })
            parameter->endGesture();
    };

    // The ids start at 1, as a ComboBox keeps 0 for no selection. The rest of the code uses the
    // index, 0 to 3, which equals the value of the note parameter.
    noteBox.addItemList ({ "1/2", "1/4", "1/8", "1/16" }, 1);
    noteBox.setJustificationType (juce::Justification::centred);
    noteBox.setWantsKeyboardFocus (false);
    noteBox.onChange = [this] { chooseNote (noteBox.getSelectedItemIndex()); };

    for (auto* child : std::initializer_list<juce::Component*> { &knob, &timeLabel, &timeReadout, &noteOffsetReadout, &noteBox })
        addAndMakeVisible (child);

    // With a source of -1 the pointer stays null, and whatever uses the box later has to check for
    // that.
    if (parameters.source >= 0)
    {
        sourceBox = std::make_unique<ParameterComboBox> (processor, parameters.source,
                                                         juce::StringArray { "Off", "Left", "Right", "L + R", "L - R" });
        addAndMakeVisible (*sourceBox);
    }

    for (auto* box : { &noteBox, (juce::ComboBox*) sourceBox.get() })
        if (box != nullptr)
            box->setColour (juce::ComboBox::outlineColourId, juce::Colours::transparentWhite);

    const auto& icons = PluginLookAndFeelInstances::getInstance()->icons;
    const juce::Path* const notes[] { &icons.halfNote, &icons.quarterNote, &icons.eighthNote, &icons.sixteenthNote };

    for (int i = 0; i < numNotes; ++i)
    {
        auto& button = noteButtons[(size_t) i];
        button = std::make_unique<IconButton> (IconButton::Style::plain, *notes[i], 0);
        button->onClick = [this, i] { chooseNote (i); };
        // Added hidden: update decides whether the buttons show. It also dereferences all of them,
        // so it must not run before this loop is done.
        addChildComponent (*button);
    }

    update();
    startTimerHz (10);
}

void DelayKnobComponent::timerCallback()
{
    if (std::exchange (wholeNote, getWholeNoteSeconds()) == wholeNote)
        return;

    // Another tempo moves both ends of the range. The knob then needs a new position for the same
    // note, and the buttons around it need new places.
    update();
    resized();
}

juce::Range<double> DelayKnobComponent::getNoteRange() const
{
    return { juce::jmin (longestSeconds, 0.5 * getNoteSeconds (numNotes - 1)),
             juce::jmin (longestSeconds, 2.0 * getNoteSeconds (0)) };
}

// The position before the skew, linear in seconds. A whole note of length 0 makes the range empty,
// and the check avoids dividing by that.
double DelayKnobComponent::getKnobPosition (double seconds) const
{
    const auto range = getNoteRange();
    return range.isEmpty() ? 0.0 : juce::jlimit (0.0, 1.0, (seconds - range.getStart()) / range.getLength());
}

double DelayKnobComponent::getShownSeconds() const
{
    return juce::jmin (longestSeconds, getNoteSeconds (juce::roundToInt (note.get())) * noteOffset.get());
}

void DelayKnobComponent::update()
{
    const auto isSynced = sync.get() != 0.0f;

    for (auto* child : std::initializer_list<juce::Component*> { &timeLabel, &noteBox, &noteOffsetReadout })
        child->setVisible (isSynced);

    for (auto& button : noteButtons)
        button->setVisible (isSynced);

    timeReadout.setVisible (! isSynced);

    const auto chosenNote = juce::roundToInt (note.get());
    const auto seconds = getShownSeconds();

    // A delay that has a shortest time keeps to it for notes, too.
    const auto heardMs = std::max (seconds * 1000.0, (double) time.range.start);

    // Without dontSendNotification this would call chooseNote, which resets the factor to 1 and so
    // undoes any stretching by the knob.
    noteBox.setSelectedItemIndex (chosenNote, juce::dontSendNotification);
    timeLabel.setText (juce::String (heardMs, 1) + " ms", juce::dontSendNotification);

    const auto getDefault = [] (const BoundParameter& p) { return p.range.convertFrom0to1 (p.parameter->getDefaultValue()); };
    const auto defaultSeconds = getNoteSeconds (juce::roundToInt (getDefault (note))) * getDefault (noteOffset);
    // The slider takes its return value in its own terms, 0 to 1, so the default note and factor
    // go through the same conversion as the current ones.
    knob.setDoubleClickReturnValue (true, isSynced ? getKnobPosition (defaultSeconds) : time.parameter->getDefaultValue());
    // The skew applies to seconds only. In the other mode the knob holds the parameter's
    // normalised value and turns evenly with it.
    knob.setSkewFactor (isSynced ? noteSkew : 1.0);
    knob.setValue (isSynced ? getKnobPosition (seconds) : time.getNormalised(), juce::dontSendNotification);
}

void DelayKnobComponent::applyKnob()
{
    if (sync.get() == 0.0f)
    {
        time.setNormalisedWithinGesture ((float) knob.getValue());
        return;
    }

    // A click on the knob returns the value that it has, but for its last digits. Several notes may stand for that.
    constexpr auto noMovement = 1.0e-6;

    // A quarter stretched by 2 lasts as long as a plain half. Without this return, a mere click
    // would replace the one by the other.
    if (std::abs (knob.getValue() - getKnobPosition (getShownSeconds())) < noMovement)
        return;

    const auto range = getNoteRange();
    const auto seconds = range.getStart() + knob.getValue() * range.getLength();
    const auto getFactor = [&] (int i) { return seconds / getNoteSeconds (i); };
    // Picks the note whose factor is closest to 1. With a whole note of 2 s, 0.75 s is 0.75 of a
    // half but 1.5 of a quarter, so the half wins; 0.6 s is 0.6 of a half and 1.2 of a quarter, so
    // the quarter does. On a tie the longer note stays.
    auto nearest = 0;

    for (int i = 1; i < numNotes; ++i)
        if (std::abs (1.0 - getFactor (i)) < std::abs (1.0 - getFactor (nearest)))
            nearest = i;

    note.setWithinGesture ((float) nearest);
    noteOffset.setWithinGesture ((float) getFactor (nearest));
}

// Choosing a note by name means the plain note, so any factor left from turning the knob is
// dropped.
void DelayKnobComponent::chooseNote (int index)
{
    note.setValueWithGesture ((float) index);
    noteOffset.setValueWithGesture (1.0f);
}

//==============================================================================
void DelayKnobComponent::resized()
{
    auto area = getLocalBounds().reduced (4);
    auto bottom = area.removeFromBottom (juce::jmin (20, area.getHeight()));
    timeLabel.setBounds (bottom);
    timeReadout.setBounds (bottom);

    auto top = area.removeFromTop (20);

    // The space is taken off even without a box, so that the readout stays in the middle between
    // two equal margins.
    if (sourceBox != nullptr)
        sourceBox->setBounds (top.removeFromLeft (50));
    else
        top.removeFromLeft (50);

    noteBox.setBounds (top.removeFromRight (50));
    noteOffsetReadout.setBounds (top);

    // Room for the notes, which stand around the knob where it points for each of them
    constexpr auto noteSize = 12, ring = 5;
    // Leaves the ring and half a note free on each side: an area of 100 by 80 gives a knob of 80 -
    // 2 * (5 + 6) = 58. A tiny area gives 0 rather than a negative size.
    const auto side = juce::jmax (0, juce::jmin (area.getWidth(), area.getHeight()) - 2 * (ring + noteSize / 2));
    knob.setBounds (area.withSizeKeepingCentre (side, side));

    const auto rotary = knob.getRotaryParameters();
    const auto centre = knob.getBounds().toFloat().getCentre();

    for (int i = 0; i < numNotes; ++i)
    {
        // Repeats what the slider does with its skew factor; if the two differed, the knob
        // wouldn't point at the notes. With a whole note of 2 s, a quarter lies at 0.226 of the
        // range and, after the square root, at 0.475 of the turn.
        const auto proportion = std::pow (getKnobPosition (getNoteSeconds (i)), noteSkew);
        const auto angle = rotary.startAngleRadians + (float) proportion * (rotary.endAngleRadians - rotary.startAngleRadians);
        const auto place = centre.getPointOnCircumference ((float) side * 0.5f + ring, angle);
        noteButtons[(size_t) i]->setBounds (juce::Rectangle<int> (noteSize, noteSize).withCentre (place.roundToInt()));
    }
}

} // namespace corvane
