/*
 * Builds the crossover's window on the common filter editor: a graph, controls for three bands,
 * and a row with a pair of meters for each. Selecting a band also picks the one whose output the
 * processor feeds to its second analyser.
 */
#include "VarnetEditor.h"

#include "CrossoverFilterCollection.h"
#include "effects/framework/dsp/BiquadFilter.h"

namespace corvane
{

using Varnet = CrossoverAudioProcessor;

static std::unique_ptr<MultipleFilterEditor> makeGraph (CrossoverAudioProcessor& p)
{
    const MultipleFilterEditor::Style style { PluginLookAndFeel::redColourId, false, BiquadFilter::bandPass };
    return std::make_unique<MultipleFilterEditor> (p, std::make_unique<CrossoverFilterCollection> (p), style);
}

CrossoverAudioProcessorEditor::CrossoverAudioProcessorEditor (CrossoverAudioProcessor& p)
    : FilterAudioProcessorEditor (p, makeGraph (p), { p.preAnalyser, p.postAnalyser, Varnet::analyserMode, { Varnet::outputGain },
                                                      { BandParameters::off, BandParameters::off, BandParameters::on } }),
      crossover (p)
{
    juce::StringArray slopes;

    // These stand for the orders 2, 4, 6, 8 and 10, at 6 dB an octave each.
    for (auto decibels : { 12, 24, 36, 48, 60 })
        slopes.add (juce::String (decibels) + "dB/Octave");

    for (int band = 0; band < Varnet::numBands; ++band)
    {
        // An odd order runs as the next even one.
        addBand (band * Varnet::numBandParameters + Varnet::slope, slopes, 2);
        outputMeters.emplace_back (*this, p.bandLevels[(size_t) band], 2, LevelMeters::ScaleSide::left);
    }

    setSize (1000, 600);
}

void CrossoverAudioProcessorEditor::layoutOutputMeters (juce::Rectangle<int> area)
{
    // Whole pixels: a height of 500 gives rows of 166 and leaves 2 at the bottom.
    const auto rowHeight = area.getHeight() / Varnet::numBands;

    for (auto& meters : outputMeters)
    {
        auto row = area.removeFromTop (rowHeight);

        // The line parts a row from the one above, so the first has none; it runs on to the
        // window's right edge.
        if (&meters != &outputMeters.front())
            addFaintLine (row.withHeight (1).withRight (getWidth()));

        meters.setBounds (row.removeFromRight (meters.getWidth()));
    }
}

void CrossoverAudioProcessorEditor::bandSelected (int band)
{
    // The last band that was looked at stays in the analyser.
    if (band >= 0)
        crossover.postAnalyserBand = band;
}

juce::AudioProcessorEditor* CrossoverAudioProcessor::createEditor()
{
    return new CrossoverAudioProcessorEditor (*this);
}

} // namespace corvane
