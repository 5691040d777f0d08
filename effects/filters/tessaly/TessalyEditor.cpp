/*
 * Builds the equaliser's window on the common filter editor: the constructor hands it a graph, the
 * analysers and controls for eight bands, and the overridden callbacks add the output meters, the
 * solo entry and the enabling of the gain controls.
 */
#include "TessalyEditor.h"

namespace corvane
{

using Tessaly = EqualiserAudioProcessor;

EqualiserAudioProcessorEditor::EqualiserAudioProcessorEditor (EqualiserAudioProcessor& p)
    : FilterAudioProcessorEditor (p, std::make_unique<EQMultipleFilterEditor> (p),
                                  { p.preAnalyser, p.postAnalyser, Tessaly::analyserMode,
                                    { Tessaly::outputGain, Tessaly::soloGain },
                                    { BandParameters::on, BandParameters::removed, BandParameters::removed } }),
      outputMeters (*this, p.outputLevels, p.getMainBusNumOutputChannels(), LevelMeters::ScaleSide::left)
{
    for (int band = 0; band < Equaliser::numBands; ++band)
        addBand (band * Tessaly::numBandParameters + Tessaly::shape, { FilterShapeNames, std::size (FilterShapeNames) });

    // Comes after the loop, when there are gain controls to enable or disable for the shapes that
    // the bands start with.
    bandsChanged();
    setSize (1000, 600);
}

void EqualiserAudioProcessorEditor::layoutOutputMeters (juce::Rectangle<int> area)
{
    outputMeters.setBounds (area.removeFromRight (outputMeters.getWidth()));
}

void EqualiserAudioProcessorEditor::bandsChanged()
{
    for (int band = 0; band < Equaliser::numBands; ++band)
    {
        const auto shape = filterEditor->getBand (band).shape;
        const auto isShelf = shape == BiquadFilter::lowShelf || shape == BiquadFilter::highShelf;

        // Only the shelves and peakNotch leave the gain controls enabled.
        for (auto* control : getControlsForParameter (band * Tessaly::numBandParameters + Tessaly::gain))
            control->setEnabled (isShelf || shape == BiquadFilter::peakNotch);
    }
}

void EqualiserAudioProcessorEditor::addMenuItems (juce::PopupMenu& menu, int band)
{
    // Holds because the constructor made the graph an EQMultipleFilterEditor.
    auto& graph = static_cast<EQMultipleFilterEditor&> (*filterEditor);
    // The menu may outlast the window, so the entry keeps a pointer that turns null when the graph
    // is deleted.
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
