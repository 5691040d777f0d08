#include "CorvaneAudioProcessor.h"

#include "EffectParameter.h"
#include "platform/desktop/UserFolders.h"

#include <limits>
#include <xmmintrin.h>

namespace corvane
{

namespace
{

constexpr double enableFadeSeconds = 0.01;
constexpr float outputLimit = 1.1f;

/** Fainter than any input's own rounding: what is left of a tail below it would slow down the effects that come next. */
constexpr float faintestOutput = 1.0e-24f;

juce::File getSettingsFile (const juce::String& name)
{
    const auto folder = getUserConfigFolder().getChildFile ("Corvane").getChildFile (name);
    folder.createDirectory();
    return folder.getChildFile (name + ".settings");
}

bool isFinite (float sample) noexcept
{
    return std::abs (sample) <= std::numeric_limits<float>::max();
}

bool holdsOnlyNumbers (const float* samples, int count) noexcept
{
    // Anything that isn't finite times 0 isn't 0, and spoils the sum.
    float sum[8] = {};
    int i = 0;

    for (; i + 8 <= count; i += 8)
        for (int lane = 0; lane < 8; ++lane)
            sum[lane] += samples[i + lane] * 0.0f;

    for (; i < count; ++i)
        sum[0] += samples[i] * 0.0f;

    for (int lane = 1; lane < 8; ++lane)
        sum[0] += sum[lane];

    return sum[0] == 0.0f;
}

void silenceNonNumbers (float* samples, int count) noexcept
{
    if (! holdsOnlyNumbers (samples, count))
        for (int i = 0; i < count; ++i)
            samples[i] = isFinite (samples[i]) ? samples[i] : 0.0f;
}

void limitOutput (float* samples, int count) noexcept
{
    const auto limit = _mm_set1_ps (outputLimit), faintest = _mm_set1_ps (faintestOutput),
               largest = _mm_set1_ps (std::numeric_limits<float>::max()), sign = _mm_set1_ps (-0.0f);
    int i = 0;

    // By hand, as the compiler takes the order of the comparisons too seriously to use the processor's own minimum and maximum.
    for (; i + 4 <= count; i += 4)
    {
        const auto all = _mm_loadu_ps (samples + i);
        const auto magnitude = _mm_andnot_ps (sign, all);
        const auto sound = _mm_and_ps (all, _mm_and_ps (_mm_cmpge_ps (magnitude, faintest), _mm_cmple_ps (magnitude, largest)));
        _mm_storeu_ps (samples + i, _mm_max_ps (_mm_or_ps (sign, limit), _mm_min_ps (limit, sound)));
    }

    for (; i < count; ++i)
    {
        const auto isSound = isFinite (samples[i]) && std::abs (samples[i]) >= faintestOutput;
        samples[i] = isSound ? std::max (-outputLimit, std::min (outputLimit, samples[i])) : 0.0f;
    }
}

void measure (const juce::AudioBuffer<float>& buffer, int numChannels, std::array<LevelMeasurer, 2>& levels) noexcept
{
    for (int channel = 0; channel < std::min ({ numChannels, buffer.getNumChannels(), (int) levels.size() }); ++channel)
        levels[(size_t) channel].addLevel (gainToDb (buffer.getMagnitude (channel, 0, buffer.getNumSamples())));
}

} // namespace

CorvaneAudioProcessor::CorvaneAudioProcessor (const PluginInfo& pluginInfo)
    : CorvaneAudioProcessor (pluginInfo,
                             BusesProperties()
                                 .withInput ("Input", juce::AudioChannelSet::canonicalChannelSet (pluginInfo.numInputChannels))
                                 .withOutput ("Output", juce::AudioChannelSet::canonicalChannelSet (pluginInfo.numOutputChannels)))
{
}

CorvaneAudioProcessor::CorvaneAudioProcessor (const PluginInfo& pluginInfo, const BusesProperties& buses)
    : ValueTreeAudioProcessor (pluginInfo, buses),
      settings (getSettingsFile (info.name), juce::PropertiesFile::Options()),
      updateChecker (info)
{
    ScratchBufferList::getInstance().addUser();
}

CorvaneAudioProcessor::~CorvaneAudioProcessor()
{
    ScratchBufferList::getInstance().removeUser();
}

void CorvaneAudioProcessor::fillInPluginDescription (juce::PluginDescription& description) const
{
    description.name = info.name;
    description.descriptiveName = info.descriptiveName;
    description.pluginFormatName = "CorvaneInternal";
    description.category = info.isSynth ? "Synth" : "Effect";
    description.manufacturerName = info.manufacturerName;
    description.version = info.version;
    description.fileOrIdentifier = info.pluginID;
    description.isInstrument = info.isSynth;
    description.numInputChannels = info.numInputChannels;
    description.numOutputChannels = info.numOutputChannels;
}

bool CorvaneAudioProcessor::isBusesLayoutSupported (const BusesLayout& layout) const
{
    for (const auto isInput : { true, false })
    {
        const auto& buses = isInput ? layout.inputBuses : layout.outputBuses;

        for (int i = 0; i < buses.size(); ++i)
            if (buses.getReference (i) != getBus (isInput, i)->getDefaultLayout())
                return false;
    }

    return true;
}

//==============================================================================
juce::AudioProcessorParameterWithID* CorvaneAudioProcessor::declareParameter (const juce::String& id, const juce::String& name,
                                                                              const juce::String& label,
                                                                              const juce::NormalisableRange<float>& range,
                                                                              float defaultValue, ParameterTexts texts)
{
    const auto index = getParameters().size();
    parameterIDs.add (id);

    if (texts.toText == nullptr)
        texts.toText = getGenericToTextFunction (this, index);

    if (texts.toValue == nullptr)
        texts.toValue = getTextToGenericFunction (this, index);

    auto* parameter = parameters.createAndAddParameter (std::make_unique<EffectParameter> (
        id, name, label, range, defaultValue, std::move (texts.toText), std::move (texts.toValue)));

    values.push_back (parameters.getRawParameterValue (id));

    if (id == "enable")
        enableValue = values.back();

    return parameter;
}

//==============================================================================
void CorvaneAudioProcessor::prepareToPlay (double sampleRate, int maximumBlockSize)
{
    // Some hosts start an effect before they know their rate.
    prepare (sampleRate > 0.0 ? sampleRate : 44100.0, maximumBlockSize);
    suspendProcessing (false);
}

/** The plug-in client frees what it needs for a block after this. Some hosts still send one then, or are in the middle of
    it: that is waited for, and later blocks are silent.
*/
void CorvaneAudioProcessor::releaseResources()
{
    suspendProcessing (true);
}

void CorvaneAudioProcessor::processBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    isBypassedByHost = false;
    runBlock (buffer, midi);
}

void CorvaneAudioProcessor::processBlockBypassed (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    isBypassedByHost = true;
    runBlock (buffer, midi);
}

void CorvaneAudioProcessor::runBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    const juce::ScopedNoDenormals noDenormals;

    const auto numInputs = getTotalNumInputChannels();
    const auto numOutputs = std::min (getTotalNumOutputChannels(), buffer.getNumChannels());
    const auto numSamples = buffer.getNumSamples();

    for (int channel = 0; channel < numOutputs; ++channel)
    {
        if (channel >= numInputs)
            buffer.clear (channel, 0, numSamples);
        else
            silenceNonNumbers (buffer.getWritePointer (channel), numSamples);
    }

    auto isClean = true;

    for (int channel = numOutputs; channel < numInputs; ++channel)
        isClean = isClean && holdsOnlyNumbers (buffer.getReadPointer (channel), numSamples);

    if (isClean)
    {
        runHook (buffer, midi);
        return;
    }

    // Channels that are only read are the host's own memory, so they are cleaned in a copy.
    ScratchBuffer copy (buffer);

    for (int channel = numOutputs; channel < numInputs; ++channel)
        silenceNonNumbers (copy.buffer.getWritePointer (channel), numSamples);

    runHook (copy.buffer, midi);

    for (int channel = 0; channel < numOutputs; ++channel)
        buffer.copyFrom (channel, 0, copy.buffer, channel, 0, numSamples);
}

void CorvaneAudioProcessor::runHook (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    RenderContext context { buffer, midi, getTotalNumInputChannels(), getTotalNumOutputChannels(),
                            buffer.getNumChannels(), buffer.getNumSamples() };
    processBlock (context);

    for (int channel = 0; channel < std::min (context.numOutputChannels, context.numChannels); ++channel)
        limitOutput (buffer.getWritePointer (channel), context.numSamples);
}

//==============================================================================
void CorvaneAudioProcessor::measureInputLevels (const RenderContext& context) noexcept
{
    measure (context.buffer, context.numInputChannels, inputLevels);
}

void CorvaneAudioProcessor::measureOutputLevels (const RenderContext& context) noexcept
{
    measure (context.buffer, context.numOutputChannels, outputLevels);
}

bool CorvaneAudioProcessor::isEnabled() const noexcept
{
    return ! isBypassedByHost && enableValue->load (std::memory_order_relaxed) != 0.0f;
}

void CorvaneAudioProcessor::resetEnableGains (double sampleRate) noexcept
{
    wetGain.reset (sampleRate, enableFadeSeconds);
    dryGain.reset (sampleRate, enableFadeSeconds);
}

void CorvaneAudioProcessor::updateEnableGains (bool enabled) noexcept
{
    wetGain.setTarget (enabled ? 1.0f : 0.0f);

    // An effect that starts switched off passes its input at once, and fades from it when it is switched on.
    if (! enabled && ! wetGain.isRamping())
        dryGain.jumpTo (1.0f);
    else
        dryGain.setTarget (enabled ? 0.0f : 1.0f);
}

void CorvaneAudioProcessor::crossfade (RenderContext& context, const juce::AudioBuffer<float>& processed) noexcept
{
    const auto numChannels = std::min (context.numOutputChannels, context.numChannels);
    applySmoothedGain (dryGain, context.buffer, numChannels);

    const auto numFading = std::min (wetGain.samplesLeft(), context.numSamples);
    const auto start = wetGain.getCurrent();
    const auto end = wetGain.advance (numFading);
    const auto step = (end - start) / (float) std::max (1, numFading);

    for (int channel = 0; channel < numChannels; ++channel)
    {
        auto* output = context.buffer.getWritePointer (channel);
        const auto* wet = processed.getReadPointer (channel);

        for (int i = 0; i < numFading; ++i)
            output[i] += wet[i] * (start + (float) i * step);

        for (int i = numFading; i < context.numSamples; ++i)
            output[i] += wet[i] * end;
    }
}

void applySmoothedGain (LinearRamp& gain, juce::AudioBuffer<float>& buffer, int numChannels) noexcept
{
    const auto channels = numChannels < 0 ? buffer.getNumChannels() : std::min (numChannels, buffer.getNumChannels());
    const auto numSamples = buffer.getNumSamples();
    const auto numRamping = std::min (gain.samplesLeft(), numSamples);
    const auto start = gain.getCurrent();
    const auto end = gain.advance (numRamping);
    const auto step = (end - start) / (float) std::max (1, numRamping);

    for (int channel = 0; channel < channels; ++channel)
    {
        auto* samples = buffer.getWritePointer (channel);

        for (int i = 0; i < numRamping; ++i)
            samples[i] *= start + (float) i * step;

        buffer.applyGain (channel, numRamping, numSamples - numRamping, end);
    }
}

} // namespace corvane
