/*
 * Takes a picture of a plug-in's window while the plug-in has sound to show. takePicture()
 * prepares the processor, opens the editor and constructs a Performance, whose constructor returns
 * only when its timer has played the last block. The blocks are played on the message thread, in
 * turn with the window's own updates.
 */
#include "PluginPicture.h"

namespace manuals
{

namespace
{

constexpr double sampleRate = 48000.0, seconds = 0.55, strikesPerSecond = 4.0;
constexpr int blockSize = 512;

/** Plays struck notes into an effect, or on an instrument, while its window is open. */
class Performance : private juce::Timer
{
public:
    explicit Performance (juce::AudioProcessor& p)
        : processor (p), buffer (juce::jmax (p.getTotalNumInputChannels(), p.getTotalNumOutputChannels()), blockSize)
    {
        startTimer (juce::roundToInt (1000.0 * blockSize / sampleRate));
        juce::MessageManager::getInstance()->runDispatchLoop();
    }

private:
    void timerCallback() override
    {
        for (int i = 0; i < blockSize; ++i)
        {
            const auto time = (double) position++ / sampleRate;
            const auto strike = std::exp (-6.0 * std::fmod (time, 1.0 / strikesPerSecond));
            const auto tone = std::sin (time * 110.0 * juce::MathConstants<double>::twoPi);
            const auto sample = (float) (strike * (0.5 * tone + 0.2 * random.nextDouble() - 0.1));

            for (int channel = 0; channel < buffer.getNumChannels(); ++channel)
                buffer.setSample (channel, i, sample);
        }

        juce::MidiBuffer midi;

        // The loop above has already moved the position on by a block, so this is true in the
        // first block only. The notes are held to the end.
        if (processor.acceptsMidi() && position == blockSize)
            for (const auto note : { 48, 60, 64, 67 })
                midi.addEvent (juce::MidiMessage::noteOn (1, note, 0.8f), 0);

        processor.processBlock (buffer, midi);

        if (position >= (int) (seconds * sampleRate))
        {
            stopTimer();
            juce::MessageManager::getInstance()->stopDispatchLoop();
        }
    }

    juce::AudioProcessor& processor;
    juce::AudioBuffer<float> buffer;
    // The fixed seed gives the same noise in each run.
    juce::Random random { 1 };
    int position = 0;
};

} // namespace

juce::Image takePicture (juce::AudioProcessor& processor)
{
    // The buses come first, because Performance takes the size of its buffer from the channel
    // counts.
    processor.enableAllBuses();
    processor.prepareToPlay (sampleRate, blockSize);

    const std::unique_ptr<juce::AudioProcessorEditor> editor (processor.createEditorIfNeeded());
    const Performance performance (processor);
    return editor->createComponentSnapshot (editor->getLocalBounds(), true, 2.0f);
}

} // namespace manuals
