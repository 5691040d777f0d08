/*
 * Supplies an effect without sound or editor, so that controls can be tested against real
 * parameters. A test passes the parameters to the constructor, which declares them in turn, and
 * reads them back by their index.
 */
#pragma once

#include "effects/framework/CorvaneAudioProcessor.h"

/** An effect that does nothing, with the parameters that a test declares. */
class TestProcessor : public corvane::CorvaneAudioProcessor
{
public:
    struct Parameter
    {
        juce::String id;
        juce::NormalisableRange<float> range;
        float defaultValue;
    };

    explicit TestProcessor (std::vector<Parameter> parametersToDeclare)
        : CorvaneAudioProcessor ({ "Test", "Test", "Corvane", "1.0.25", "Test", "Larkspan", "Test Manual.pdf", false, false, 2, 2, 0, 0, {}, {} }),
          declared (std::move (parametersToDeclare))
    {
        /* Goes through the member, as the argument has been moved from. The order of the list
           gives the indices that tests use, and the id serves as the name too. */
        for (auto& parameter : declared)
            declareParameter (parameter.id, parameter.id, "", parameter.range, parameter.defaultValue);

        parameters.state = juce::ValueTree ("PROGRAM");
    }

    void prepare (double, int) override {}
    void processBlock (RenderContext&) override {}
    juce::AudioProcessorEditor* createEditor() override { return nullptr; }

    float get (int index) const { return getValue (index); }

private:
    const std::vector<Parameter> declared;
};
