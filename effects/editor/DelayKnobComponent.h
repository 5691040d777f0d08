#pragma once

#include "platform/controls/FineSlider.h"
#include "IconButton.h"
#include "ParamLabel.h"
#include "ParamReadout.h"
#include "ParameterComboBox.h"

#include <array>

namespace corvane
{

/** A delay time on one knob: free in milliseconds or, while the delay follows the tempo, a note stretched by a factor. */
class DelayKnobComponent : public juce::Component,
                           private juce::Timer
{
public:
    struct Parameters
    {
        int sync, note, noteOffset, time;
        int source = -1; ///< the input that is delayed; -1 if there is no choice
    };

    DelayKnobComponent (CorvaneAudioProcessor&, const Parameters&, std::function<double()> getWholeNoteSeconds);

private:
    /** A half, a quarter, an eighth and a sixteenth, as the note parameter counts them. */
    static constexpr int numNotes = 4;

    /** The times at both ends of the knob while it follows the tempo. */
    juce::Range<double> getNoteRange() const;
    double getNoteSeconds (int index) const     { return std::ldexp (0.5, -index) * wholeNote; }
    double getKnobPosition (double seconds) const;
    double getShownSeconds() const; ///< while it follows the tempo

    void resized() override;
    void timerCallback() override;

    void update();
    void applyKnob();
    void chooseNote (int index);

    const std::function<double()> getWholeNoteSeconds;
    double wholeNote;

    BoundParameter sync, note, noteOffset, time;
    FineSlider knob { juce::Slider::RotaryHorizontalVerticalDrag };
    ParamLabel timeLabel;
    ParamReadout timeReadout, noteOffsetReadout;
    juce::ComboBox noteBox;
    std::unique_ptr<ParameterComboBox> sourceBox;
    std::array<std::unique_ptr<IconButton>, numNotes> noteButtons;
};

} // namespace corvane
