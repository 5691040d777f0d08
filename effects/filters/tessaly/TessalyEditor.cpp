#include "TessalyEditor.h"

namespace corvane
{

using Tessaly = EqualiserAudioProcessor;

EqualiserAudioProcessorEditor::EqualiserAudioProcessorEditor (EqualiserAudioProcessor& p)
    : FilterAudioProcessorEditor (p, std::make_unique<EQMultipleFilterEditor> (p), { p.preAnalyser, p.postAnalyser, Tessaly::analyserMode },
                                  { BandParameters::on, BandParameters::removed, BandParameters::removed }),
      inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left)
{
    for (int band = 0; band < Equaliser::numBands; ++band)
        addBand (band * Tessaly::numBandParameters + Tessaly::shape, { FilterShapeNames, std::size (FilterShapeNames) });

    globalPopup.addKnob (Tessaly::outputGain);
    globalPopup.addKnob (Tessaly::soloGain);
    globalPopup.addList (Tessaly::analyserMode, { AnalyserModeNames, std::size (AnalyserModeNames) });
    globalPopup.setSize (288, 128);

    bandsChanged();
    setSize (1000, 600);
}

void EqualiserAudioProcessorEditor::layoutMeters (juce::Rectangle<int> inputSide, juce::Rectangle<int> outputSide)
{
    inputMeters.setBounds (inputSide.removeFromLeft (inputMeters.getWidth()));
    outputMeters.setBounds (outputSide.removeFromRight (outputMeters.getWidth()));
}

void EqualiserAudioProcessorEditor::bandsChanged()
{
    for (int band = 0; band < Equaliser::numBands; ++band)
    {
        const auto shape = filterEditor->getBand (band).shape;
        const auto hasGain = shape == BiquadFilter::lowShelf || shape == BiquadFilter::peakNotch || shape == BiquadFilter::highShelf;

        for (auto* control : getControlsForParameter (band * Tessaly::numBandParameters + Tessaly::gain))
            control->setEnabled (hasGain);
    }
}

void EqualiserAudioProcessorEditor::addMenuItems (juce::PopupMenu& menu, int band)
{
    auto& graph = static_cast<EQMultipleFilterEditor&> (*filterEditor);
    menu.addItem ("Solo", true, graph.isSoloed (band), [editor = juce::Component::SafePointer (&graph), band]
    {
        if (editor != nullptr)
            editor->toggleSolo (band);
    });
}

juce::AudioProcessorEditor* EqualiserAudioProcessor::createEditor()
{
    return new EqualiserAudioProcessorEditor (*this);
}

} // namespace corvane
