#include "VarnetEditor.h"

#include "CrossoverFilterCollection.h"
#include "effects/framework/dsp/BiquadFilter.h"

namespace corvane
{

using Varnet = CrossoverAudioProcessor;

CrossoverAudioProcessorEditor::CrossoverAudioProcessorEditor (CrossoverAudioProcessor& p)
    : FilterAudioProcessorEditor (p, std::make_unique<MultipleFilterEditor> (p, std::make_unique<CrossoverFilterCollection> (p),
                                                                             MultipleFilterEditor::Style { PluginLookAndFeel::redColourId, false, BiquadFilter::bandPass }),
                                  { p.preAnalyser, p.postAnalyser, Varnet::analyserMode },
                                  { BandParameters::off, BandParameters::off, BandParameters::on }),
      crossover (p), inputMeters (*this, p.inputLevels, p.getMainBusNumInputChannels(), LevelMeters::ScaleSide::right)
{
    juce::StringArray slopes;

    for (auto decibels : { 12, 24, 36, 48, 60 })
        slopes.add (juce::String (decibels) + "dB/Octave");

    for (int band = 0; band < Varnet::numBands; ++band)
    {
        // Odd orders run as the next even one.
        addBand (band * Varnet::numBandParameters + Varnet::slope, slopes, 2);

        const auto getLevel = [&p, band] (int side) { return [&level = p.bandLevels[(size_t) (2 * band + side)]] { return level.getLevel(); }; };
        outputMeters.emplace_back (*this, std::vector<std::function<float()>> { getLevel (0), getLevel (1) }, LevelMeters::ScaleSide::left);
    }

    globalPopup.addKnob (Varnet::outputGain);
    globalPopup.addList (Varnet::analyserMode, { AnalyserModeNames, std::size (AnalyserModeNames) });
    globalPopup.setSize (200, 128);

    setSize (1000, 600);
}

void CrossoverAudioProcessorEditor::layoutMeters (juce::Rectangle<int> inputSide, juce::Rectangle<int> outputSide)
{
    inputMeters.setBounds (inputSide.removeFromLeft (inputMeters.getWidth()));

    const auto rowHeight = outputSide.getHeight() / Varnet::numBands;

    for (auto& meters : outputMeters)
    {
        auto row = outputSide.removeFromTop (rowHeight);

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
