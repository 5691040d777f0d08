#pragma once

#include "StageDisplayComponent.h"

namespace fennik
{

/** An envelope: a chain of stages whose values are rate, level and bend. Lines show where it is held and what repeats.

    The wheel zooms. A double click on the curve adds a stage there, and one on a handle removes the stage: the rest sounds as
    before. An envelope that takes no clicks is a picture of the whole curve, without handles.
*/
class EnvelopeComponent final : public StageDisplayComponent
{
public:
    enum Values
    {
        stageCount,
        sustainLoopActive,
        sustainLoopStart,
        sustain,
        releaseLoopActive,
        releaseLoopStart,
        zoom ///< the part of the envelope that is in sight
    };

    enum ColourIds
    {
        sustainLineColourId = 0x7000000d,
        sustainStartColourId,
        sustainEndColourId,
        releaseLineColourId,
        releaseStartColourId,
        releaseEndColourId
    };

    struct Options
    {
        bool isLengthVariable = false; ///< the stage count says how many stages there are
        bool isLengthEditable = false;
        bool endsInSilence = false; ///< whatever the level of the last stage
        std::size_t fewestStages = 1;
    };

    EnvelopeComponent (const WidgetHost&, std::size_t numStages);

    void setOptions (const Options&);

    void setTint (juce::Colour) override;

    void mouseDown (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    /** What a stage is like, by direction */
    using Shape = std::array<float, 3>;

    std::size_t getNumUsedStages() const override;
    bool isFixed (std::size_t stage, Direction) const override;
    void valueChanged (std::size_t place) override;
    int findSegment (juce::Point<float>) override;
    float getMovedValue (std::size_t stage, Direction, float start, juce::Point<float> way) const override;

    float getExtent (Direction) const;
    std::vector<float> placeStages (Direction) const;
    void makeCurve (juce::Path&) override;
    void paintGuides (juce::Graphics&) override;
    void paintPart (juce::Graphics&, float left, float right, ColourIds firstColour) const;

    int getStageNumber (Values) const; ///< -1 without a parameter
    void setStageNumber (Values, int);
    void changeSetting (Values, float newValue);

    void addStage (juce::Point<float>);
    void removeStage (std::size_t);
    std::vector<Shape> getShapes() const;
    void setShapes (std::vector<Shape>);
    void moveMarkers (int changedStage, int way);

    juce::Viewport* getView() const;

    Options options;
    juce::Point<float> scale; ///< pixels for a value of 1
    std::vector<juce::Point<float>> corners; ///< the start, and the end of each stage
};

} // namespace fennik
