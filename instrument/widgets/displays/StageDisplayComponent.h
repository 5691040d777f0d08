#pragma once

#include "GraphicDisplayComponent.h"

#include "instrument/widgets/WidgetHost.h"
#include "platform/controls/FineDrag.h"

#include <array>

namespace fennik
{

/** A display whose curve can be grabbed. It has stages, each with a handle for two of its values and often another that bends the
    curve.

    A drag with Ctrl or Shift is fine, a click with Ctrl leads back to the defaults, and with Alt the curve itself is bent. A drag
    is one gesture to the listeners.
*/
class StageDisplayComponent : public GraphicDisplayComponent
{
public:
    enum ColourIds
    {
        handleTextColourId = 0x7000010b,
        valueTextColourId
    };

    enum Direction
    {
        horizontal,
        vertical,
        slope,
        kind, ///< can't be dragged
        numDirections
    };

    /** How a stage's place in a direction follows from its value. */
    enum class Behaviour
    {
        relative, ///< to the stage before
        absolute,
        slave, ///< stays with the stage before, whose value it moves
        limit  ///< relative, but within the reach of the stage before
    };

    struct StageValue
    {
        GlobalParameterId id = noParameter;
        float value = 0.0f;
        Behaviour behaviour = Behaviour::absolute;
        float offset = 0.0f, bounds = 1.0f; ///< the place for 0, and how far that for 1 lies from it
        bool hasGuide = false;
    };

    struct Handle
    {
        enum State
        {
            normal,
            clicked,
            hovered,
            disabled,
            numStates
        };

        struct Colours
        {
            juce::Colour line, start, end;
        };

        explicit Handle (const HandleShape& usualShape) : shape (usualShape) {}

        void setTint (juce::Colour);

        HandleShape shape;
        std::array<Colours, numStates> colours;
        juce::String text;
        juce::Point<float> centre;
    };

    struct Stage
    {
        std::array<StageValue, numDirections> values;
        Handle handle { HandleShape { { 15.0f, 15.0f }, 7.5f, 0.0f, 2.0f } };
        Handle slopeHandle { HandleShape { { 9.0f, 9.0f }, 0.0f, juce::MathConstants<float>::pi / 4.0f, 1.0f } };
    };

    struct Listener
    {
        virtual ~Listener() = default;

        virtual void displayGestureBegan (GlobalParameterId) = 0;
        virtual void displayValueChanged (GlobalParameterId, float value) = 0;
        virtual void displayGestureEnded (GlobalParameterId) = 0;
    };

    ~StageDisplayComponent() override;

    void addListener (Listener* listener) { listeners.add (listener); }

    std::size_t getNumStages() const noexcept { return stages.size(); }

    const Stage& getStage (std::size_t index) const { return stages[index]; }
    void setStage (std::size_t index, const Stage&);

    /** Whether handles show their values all the time, or while the mouse is at them. */
    void setShowValueTexts (bool always, bool underMouse);

    void setTint (juce::Colour) override;
    void setParameterValue (GlobalParameterId, float value) override;

    void paint (juce::Graphics&) override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

protected:
    StageDisplayComponent (const WidgetHost&, std::size_t numStages, std::initializer_list<float> initialValues);

    /** The stage whose part of the curve is at the point; -1 where there is none. */
    virtual int findSegment (juce::Point<float>) = 0;

    /** What a value is when the mouse has gone so far from where it was at its start. */
    virtual float getMovedValue (std::size_t stage, Direction, float start, juce::Point<float> way) const;

    /** Whether a value stays as it is, whatever the mouse does. */
    virtual bool isFixed (std::size_t stage, Direction direction) const { return stages[stage].values[direction].id == noParameter; }

    /** How many of the stages are there to be seen. */
    virtual std::size_t getNumUsedStages() const { return stages.size(); }

    /** The closest one at the point; -1 where there is none. */
    int findHandle (juce::Point<float>, Handle Stage::*) const;

    /** Moves a value and tells the listeners. */
    void changeValue (StageValue&, float newValue);

    const WidgetHost& host;
    std::vector<Stage> stages;
    juce::ListenerList<Listener> listeners;
    bool showsHandles = true;

private:
    /** A value that the mouse moves */
    struct Target
    {
        std::size_t stage;
        Direction direction;
        float start;

        bool operator== (const Target& other) const { return stage == other.stage && direction == other.direction; }
    };

    std::vector<Target> findTargets (const juce::MouseEvent&);
    void endDrag();
    bool isTouched (std::size_t stage, std::initializer_list<Direction>) const;

    bool isVisible (std::size_t stage, Handle Stage::*, std::initializer_list<Direction>) const;
    void paintHandle (juce::Graphics&, std::size_t stage, Handle Stage::*, std::initializer_list<Direction>) const;
    juce::Rectangle<float> paintValueTexts (juce::Graphics&, std::size_t stage, Handle Stage::*, std::initializer_list<Direction>,
                                            juce::Rectangle<float> taken) const;

    std::vector<Target> targets;
    corvane::FineDrag drag;
    bool isDragging = false, showsAllTexts = false, showsTextsUnderMouse = true;
};

} // namespace fennik
