/*
 * Runs an effect's audio between two guards: the input is rid of NaNs, infinities and absurd
 * levels, the effect's own hook renders, and the output is limited. Both host callbacks set the
 * bypass flag and meet in runBlock(), which chooses between mono, rendering in place and rendering
 * in a copy; each path ends in runHook(). That prepares the effect again if its output held
 * anything but numbers. The enable steps called by the hook share wetGain and dryGain, so
 * updateEnableGains() comes before the crossfade. Parameters are declared beforehand, and their
 * order gives the index of their IDs and values.
 */
#include "CorvaneAudioProcessor.h"

#include "EffectParameter.h"
#include "platform/desktop/UserFolders.h"
#include "platform/files/PlainFile.h"

#include <algorithm>
#include <limits>
#include <xmmintrin.h>

namespace corvane
{

namespace
{

// At 44100 Hz this makes a fade of 441 samples.
constexpr double enableFadeSeconds = 0.01;
// About 0.8 dB above full scale: slight overshoots pass unchanged, louder samples are clipped.
constexpr float outputLimit = 1.1f;

/** 60 dB too loud. What lies beyond was never meant as sound, and would overflow in filters or ring in a reverb for minutes. */
constexpr float loudestInput = 1000.0f;

/** Fainter than any input's own rounding: what is left of a tail below it would slow down the effects that come next. */
constexpr float faintestOutput = 1.0e-24f;

/** No file where something else stands in its place: settings then last as long as the effect. */
juce::File getSettingsFile (const juce::String& name)
{
    const auto folder = getUserConfigFolder().getChildFile ("Corvane").getChildFile (name);
    folder.createDirectory();

    // An effect named "Echo" gets Corvane/Echo/Echo.settings inside the user's config folder.
    const auto file = folder.getChildFile (name + ".settings");
    return isPlainFile (file) || ! file.exists() ? file : juce::File();
}

/** Some hosts start an effect before they know their rate. */
double findRate (double hostRate) noexcept { return hostRate > 0.0 ? hostRate : 44100.0; }

bool isFinite (float sample) noexcept
{
    // NaN fails every comparison, so the result is false for it as well as for both infinities.
    return std::abs (sample) <= std::numeric_limits<float>::max();
}

bool holdsOnlySound (const float* samples, int count) noexcept
{
    // Eight separate counters and no early exit let the compiler work on eight samples at a time.
    // NaN fails the comparison below and so counts like an overload.
    int numOthers[8] = {};
    int i = 0;

    for (; i + 8 <= count; i += 8)
        for (int lane = 0; lane < 8; ++lane)
            numOthers[lane] += std::abs (samples[i + lane]) <= loudestInput ? 0 : 1;

    for (; i < count; ++i)
        numOthers[0] += std::abs (samples[i]) <= loudestInput ? 0 : 1;

    return std::all_of (std::begin (numOthers), std::end (numOthers), [] (int number) { return number == 0; });
}

void leaveOnlySound (float* samples, int count) noexcept
{
    // Scanning first means that ordinary blocks are only read. In the others 5000 becomes 1000,
    // while NaN and the infinities become 0.
    if (! holdsOnlySound (samples, count))
        for (int i = 0; i < count; ++i)
            samples[i] = isFinite (samples[i]) ? std::clamp (samples[i], -loudestInput, loudestInput) : 0.0f;
}

/** False if there was anything else than numbers, which becomes silence. */
bool limitOutput (float* samples, int count) noexcept
{
    // -0.0f has nothing but the sign bit set, so it serves as a mask: and-not strips a sample's
    // sign, and or-ing it onto the limit gives -1.1.
    const auto limit = _mm_set1_ps (outputLimit), faintest = _mm_set1_ps (faintestOutput),
               largest = _mm_set1_ps (std::numeric_limits<float>::max()), sign = _mm_set1_ps (-0.0f);
    // A number equals itself, which sets all bits: each lane starts as "only numbers so far".
    auto numbers = _mm_cmpeq_ps (limit, limit);
    int i = 0;

    // By hand, as the compiler takes the order of the comparisons too seriously to use the processor's own minimum and maximum.
    for (; i + 4 <= count; i += 4)
    {
        const auto all = _mm_loadu_ps (samples + i);
        const auto magnitude = _mm_andnot_ps (sign, all);
        const auto finite = _mm_cmple_ps (magnitude, largest);
        // The masks keep a sample's bits or zero them all, so NaN, infinities and anything fainter
        // than faintestOutput are 0 before the limits apply. After them, 3 has become 1.1 and -3
        // has become -1.1.
        const auto sound = _mm_and_ps (all, _mm_and_ps (_mm_cmpge_ps (magnitude, faintest), finite));
        _mm_storeu_ps (samples + i, _mm_max_ps (_mm_or_ps (sign, limit), _mm_min_ps (limit, sound)));
        numbers = _mm_and_ps (numbers, finite);
    }

    // One bit for each lane. A lane that met a non-number in any round has lost its bit, and the
    // result is no longer 0xf.
    auto hasOnlyNumbers = _mm_movemask_ps (numbers) == 0xf;

    // Up to three samples are left over and follow the same rules: of 10 samples, eight went
    // through the loop above and two come here.
    for (; i < count; ++i)
    {
        const auto isNumber = isFinite (samples[i]), isSound = isNumber && std::abs (samples[i]) >= faintestOutput;
        samples[i] = isSound ? std::max (-outputLimit, std::min (outputLimit, samples[i])) : 0.0f;
        hasOnlyNumbers = hasOnlyNumbers && isNumber;
    }

    return hasOnlyNumbers;
}

void measure (const juce::AudioBuffer<float>& buffer, int numChannels, std::array<LevelMeasurer, 2>& levels) noexcept
{
    // The smallest of the three counts ends the loop, so neither a missing channel nor a third
    // measurer is touched. Silence is measured as -100 dB, the floor of gainToDb().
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

// The base has to come first, because settings and updateChecker are built from info. The other
// constructor delegates to this one, so addUser() runs once for each processor, matching the one
// removeUser() in the destructor.
CorvaneAudioProcessor::CorvaneAudioProcessor (const PluginInfo& pluginInfo, const BusesProperties& buses)
    : ValueTreeAudioProcessor (pluginInfo, buses),
      settings (getSettingsFile (info.name)),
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
    const BusesLayout mono { { juce::AudioChannelSet::mono() }, { juce::AudioChannelSet::mono() } };

    // Mono is an extra for effects with two channels each way, which get their two sides from
    // runMonoBlock(). A second input bus rules it out.
    if (layout == mono && info.numInputChannels == 2 && info.numOutputChannels == 2 && getBusCount (true) == 1)
        return true;

    for (const auto isInput : { true, false })
    {
        const auto& buses = isInput ? layout.inputBuses : layout.outputBuses;

        // Any other layout has to equal the default of each bus, so mono in with stereo out is
        // refused for a stereo effect.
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
    // Taken before the parameter is added, so the first one gets 0. The same number then finds its
    // entry in parameterIDs and values, which grow by one with each call.
    const auto index = getParameters().size();
    parameterIDs.add (id);

    if (texts.toText == nullptr)
        texts.toText = getGenericToTextFunction (this, index);

    if (texts.toValue == nullptr)
        texts.toValue = getTextToGenericFunction (this, index);

    // The plain pointer is kept for the callback and the return value. Ownership goes to
    // parameters when the parameter is added below.
    auto* parameter = new EffectParameter (id, name, label, range, defaultValue, std::move (texts.toText), std::move (texts.toValue));
    parameter->setByUser = [this, parameter] (float value) { changeByUser (*parameter, value); };
    parameters.createAndAddParameter (std::unique_ptr<EffectParameter> (parameter));

    // This looks the parameter up by its ID, so it has to be added first. The pointer leads to the
    // live value, which getValue() reads without a lock.
    values.push_back (parameters.getRawParameterValue (id));

    // isEnabled() dereferences this pointer, so an effect that calls it must have declared a
    // parameter with exactly this ID.
    if (id == "enable")
        enableValue = values.back();

    return parameter;
}

//==============================================================================
void CorvaneAudioProcessor::prepareToPlay (double sampleRate, int maximumBlockSize)
{
    prepare (findRate (sampleRate), maximumBlockSize);
}

void CorvaneAudioProcessor::processBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    isBypassedByHost = false;
    runBlock (buffer, midi);
}

void CorvaneAudioProcessor::processBlockBypassed (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    // The block still takes the usual path, so that an effect whose hook asks isEnabled() fades
    // out instead of breaking off.
    isBypassedByHost = true;
    runBlock (buffer, midi);
}

void CorvaneAudioProcessor::runBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    const juce::ScopedNoDenormals noDenormals;

    if (isMono())
    {
        runMonoBlock (buffer, midi);
        return;
    }

    const auto numInputs = getTotalNumInputChannels();
    const auto numOutputs = std::min (getTotalNumOutputChannels(), buffer.getNumChannels());
    const auto numSamples = buffer.getNumSamples();

    for (int channel = 0; channel < numOutputs; ++channel)
    {
        // Outputs without an input may arrive with anything in them. With no inputs and two
        // outputs, the hook starts from two silent channels.
        if (channel >= numInputs)
            buffer.clear (channel, 0, numSamples);
        else
            leaveOnlySound (buffer.getWritePointer (channel), numSamples);
    }

    auto isClean = true;

    // With four inputs and two outputs, channels 2 and 3 are checked here without being written
    // to. After the first bad one, && skips the other scans.
    for (int channel = numOutputs; channel < numInputs; ++channel)
        isClean = isClean && holdsOnlySound (buffer.getReadPointer (channel), numSamples);

    if (isClean)
    {
        runHook (buffer, midi);
        return;
    }

    // Channels that are only read are the host's own memory, so they are cleaned in a copy.
    ScratchBuffer copy (buffer);

    for (int channel = numOutputs; channel < numInputs; ++channel)
        leaveOnlySound (copy.buffer.getWritePointer (channel), numSamples);

    runHook (copy.buffer, midi);

    // Only the outputs go back, so the channels that are only read stay as the host left them.
    for (int channel = 0; channel < numOutputs; ++channel)
        buffer.copyFrom (channel, 0, copy.buffer, channel, 0, numSamples);
}

/** Effects are written for two sides. In mono both get the same, and the left one is heard. */
void CorvaneAudioProcessor::runMonoBlock (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    const auto numSamples = buffer.getNumSamples();
    ScratchBuffer sides (2, numSamples);
    // Cleaned before it is copied, so that one pass serves both sides.
    leaveOnlySound (buffer.getWritePointer (0), numSamples);

    for (int side = 0; side < 2; ++side)
        sides.buffer.copyFrom (side, 0, buffer, 0, 0, numSamples);

    runHook (sides.buffer, midi);
    buffer.copyFrom (0, 0, sides.buffer, 0, 0, numSamples);
}

void CorvaneAudioProcessor::runHook (juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    // In mono the buses count one channel each way, but the buffer from runMonoBlock() has two,
    // and the effect has to be told so.
    RenderContext context { buffer, midi, isMono() ? 2 : getTotalNumInputChannels(), isMono() ? 2 : getTotalNumOutputChannels(),
                            buffer.getNumChannels(), buffer.getNumSamples() };
    processBlock (context);

    auto hasOnlyNumbers = true;

    // limitOutput() stands to the left of &&, so that it still runs on the remaining channels
    // after one that held non-numbers.
    for (int channel = 0; channel < std::min (context.numOutputChannels, context.numChannels); ++channel)
        hasOnlyNumbers = limitOutput (buffer.getWritePointer (channel), context.numSamples) && hasOnlyNumbers;

    // Whatever isn't a number would stay in a filter's memory for ever. At the rate that it had, an effect starts without allocating.
    if (! hasOnlyNumbers)
        prepare (findRate (getSampleRate()), getBlockSize());
}

//==============================================================================
void CorvaneAudioProcessor::measureInputLevels (const RenderContext& context) noexcept
{
    measure (context.buffer, context.numInputChannels, inputLevels);
}

// A hook calls this before runHook() limits the output, so the peaks may lie above outputLimit.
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
    // The new target comes first, as the test below depends on it: an effect just switched off has
    // a ramping wetGain, and dryGain fades in beside it. Only when wetGain already rests at 0 does
    // dryGain jump.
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
    // The untouched signal is scaled before the processed one is added, because both end up in the
    // same buffer.
    applySmoothedGain (dryGain, context.buffer, numChannels);

    const auto numFading = std::min (wetGain.samplesLeft(), context.numSamples);
    const auto start = wetGain.getCurrent();
    const auto end = wetGain.advance (numFading);
    // With 100 samples left of a ramp from 0.5 to 1, the step is 0.005; in a block of 512 the
    // other 412 samples take the end gain. The max() prevents a division by zero when no ramp is
    // left.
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

void CorvaneAudioProcessor::mixSidesIfMono (RenderContext& context) const noexcept
{
    if (! isMono())
        return;

    auto* const* sides = context.buffer.getArrayOfWritePointers();

    // Sides of 0.8 and 0.2 both become 0.5, and a sound on one side alone comes out at half its
    // level. This needs the two channels that runMonoBlock() provides.
    for (int i = 0; i < context.numSamples; ++i)
        sides[0][i] = sides[1][i] = 0.5f * (sides[0][i] + sides[1][i]);
}

void applySmoothedGain (LinearRamp& gain, juce::AudioBuffer<float>& buffer, int numChannels) noexcept
{
    const auto channels = numChannels < 0 ? buffer.getNumChannels() : std::min (numChannels, buffer.getNumChannels());
    const auto numSamples = buffer.getNumSamples();
    const auto numRamping = std::min (gain.samplesLeft(), numSamples);
    const auto start = gain.getCurrent();
    // The ramp moves on once, before the loop over the channels, so that they all get the same
    // gains and the next block continues from there.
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
