#pragma once

#include "LevelMeasurer.h"
#include "LinearRamp.h"
#include "ParameterText.h"
#include "ScratchBuffer.h"
#include "SettingsFile.h"
#include "UpdateChecker.h"
#include "ValueTreeAudioProcessor.h"

namespace corvane
{

/** The base of every effect's processor.

    An effect's constructor hands over its PluginInfo, declares its parameters in index order and ends with
    initialisePrograms(). Its block hook runs these steps, with its own signal path in the render function:

        measureInputLevels (context);
        (read the parameters)
        updateEnableGains (isEnabled());
        renderWithEnable (context, [this] (RenderContext& c) { render (c); });
        measureOutputLevels (context);
*/
class CorvaneAudioProcessor : public ValueTreeAudioProcessor
{
public:
    /** What a block hook gets. Channels from numOutputChannels up belong to the host: read them, never write them. */
    struct RenderContext
    {
        juce::AudioBuffer<float>& buffer;
        juce::MidiBuffer& midi;
        int numInputChannels, numOutputChannels, numChannels, numSamples;
    };

    /** One input and one output bus with the record's channel counts. */
    explicit CorvaneAudioProcessor (const PluginInfo&);
    CorvaneAudioProcessor (const PluginInfo&, const BusesProperties&);
    ~CorvaneAudioProcessor() override;

    //==============================================================================
    // What an effect implements

    /** May come again at any time, also before any block and with new rates; ends with every ramp at its target. */
    virtual void prepare (double sampleRate, int maximumBlockSize) = 0;

    /** Runs on the audio thread. A block may be longer than announced. */
    virtual void processBlock (RenderContext&) = 0;

    /** Effects that ring on report how long, or hosts cut the last echo. */
    double getTailLengthSeconds() const override    { return 0.0; }

    //==============================================================================
    const juce::String getName() const override     { return info.name; }
    bool acceptsMidi() const override               { return info.isSynth; }
    bool producesMidi() const override              { return info.producesMidi; }
    juce::String getParameterIDForIndex (int index) const final { return parameterIDs[index]; }
    juce::String getParameterID (int index) override { return getParameterIDForIndex (index); }
    void fillInPluginDescription (juce::PluginDescription&) const override;

    void prepareToPlay (double sampleRate, int maximumBlockSize) final;
    void releaseResources() final                   {}
    void processBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&) final;
    void processBlockBypassed (juce::AudioBuffer<float>&, juce::MidiBuffer&) final;

    bool hasEditor() const override                 { return true; }

    /** One channel in and one out, which a host may ask for. */
    bool isMono() const noexcept                    { return getTotalNumInputChannels() == 1 && getTotalNumOutputChannels() == 1; }

    //==============================================================================
    SettingsFile settings;
    UpdateChecker updateChecker;

    /** Peaks of the first two channels, for the editor's meters. */
    std::array<LevelMeasurer, 2> inputLevels, outputLevels;

protected:
    /** Declares the next parameter. Programs and songs know it by its ID, so that misspelt ones stay. */
    juce::AudioProcessorParameterWithID* declareParameter (const juce::String& id, const juce::String& name, const juce::String& label,
                                                           const juce::NormalisableRange<float>& range, float defaultValue,
                                                           ParameterTexts = {});

    /** The plain value of parameter `index` at this moment; for any thread. */
    float getValue (int index) const noexcept { return values[(size_t) index]->load (std::memory_order_relaxed); }

    bool isBusesLayoutSupported (const BusesLayout&) const override;

    //==============================================================================
    // The steps of a block

    void measureInputLevels (const RenderContext&) noexcept;
    void measureOutputLevels (const RenderContext&) noexcept;

    /** The effect's parameter "enable" is on and the host doesn't bypass the effect. */
    bool isEnabled() const noexcept;

    /** The host's own bypass. Effects that report a latency delay the sound in it, too. */
    bool isBypassed() const noexcept { return isBypassedByHost; }

    /** Each effect's prepare() calls this. */
    void resetEnableGains (double sampleRate) noexcept;
    void updateEnableGains (bool isEnabled) noexcept;

    /** Calls the render function exactly once: in place while the effect is on, on a copy while it is off or fading. */
    template <typename Render>
    void renderWithEnable (RenderContext& context, Render&& render)
    {
        if (! wetGain.isRamping() && wetGain.getTarget() == 1.0f)
        {
            render (context);
            return;
        }

        if (! wetGain.isRamping() && ! processWhileBypassed)
            return;

        ScratchBuffer copy (context.buffer);
        RenderContext copied { copy.buffer, context.midi, context.numInputChannels, context.numOutputChannels,
                               context.numChannels, context.numSamples };
        render (copied);

        if (wetGain.isRamping())
            crossfade (context, copy.buffer);
    }

    /** For effects that send sounds to one side, after rendering: a mono track, which hears the left side, then loses none.
        Both sides get their mean, so that what they have in common keeps its level.
    */
    void mixSidesIfMono (RenderContext&) const noexcept;

    /** The enable crossfade: gains of the processed and of the untouched signal. */
    LinearRamp wetGain, dryGain;

    /** Keeps the effect's memory running while it is off. */
    bool processWhileBypassed = true;

private:
    void runBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&);
    void runMonoBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&);
    void runHook (juce::AudioBuffer<float>&, juce::MidiBuffer&);
    void crossfade (RenderContext&, const juce::AudioBuffer<float>& processed) noexcept;

    juce::StringArray parameterIDs;
    std::vector<std::atomic<float>*> values;
    std::atomic<float>* enableValue = nullptr;
    bool isBypassedByHost = false;
};

/** Multiplies the buffer's first channels (-1: all) by the ramp and moves the ramp on by the buffer's length. */
void applySmoothedGain (LinearRamp& gain, juce::AudioBuffer<float>& buffer, int numChannels = -1) noexcept;

/** 20 log10 of the gain, with a floor of -100 dB. */
inline float gainToDb (float gain) noexcept { return juce::Decibels::gainToDecibels (gain, -100.0f); }

/** 10 ^ (db / 20); 0 at and below the floor. */
inline float dbToGain (float db, float minusInfinityDb = -100.0f) noexcept
{
    return juce::Decibels::decibelsToGain (db, minusInfinityDb);
}

} // namespace corvane
