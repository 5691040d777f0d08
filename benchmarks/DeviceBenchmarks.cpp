// What a second of 48 kHz costs in each of the instrument's devices, as a ratio to the reference loop.

#include "Cost.h"
#include "instrument/dsp/BiQuadFilter.h"
#include "instrument/dsp/BurstNoise.h"
#include "instrument/dsp/Chorus.h"
#include "instrument/dsp/CombFilter.h"
#include "instrument/dsp/Decimator.h"
#include "instrument/dsp/Drive3rdOrder.h"
#include "instrument/dsp/DriveFuzz.h"
#include "instrument/dsp/DriveTube.h"
#include "instrument/dsp/Envelope.h"
#include "instrument/dsp/Gain.h"
#include "instrument/dsp/MultiLFO.h"
#include "instrument/dsp/NonlinearReverb.h"
#include "instrument/dsp/OnePole.h"
#include "instrument/dsp/Phaser.h"
#include "instrument/dsp/ShortModDelay.h"
#include "instrument/dsp/SineOsc.h"
#include "instrument/dsp/StateVariableFilterOversample.h"
#include "instrument/dsp/StereoAmp.h"
#include "instrument/dsp/StereoCompressor.h"
#include "instrument/dsp/TankLargeHall.h"
#include "instrument/dsp/TankPlate.h"
#include "instrument/dsp/WaveOscillator.h"
#include "instrument/samples/SampleOscillator.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <memory>
#include <random>
#include <string>
#include <vector>

using namespace fennik;

namespace
{

// Devices of a voice work on 16 samples at a time, as in processChannel16(). The block size has to
// be a multiple of it: 512 gives 32 steps, and a remainder would make the last step run past the
// end of the channel.
constexpr std::size_t stepSize = 16;
using Settings = std::initializer_list<std::pair<std::size_t, float>>;
using Channel = std::array<float, benchmarkBlockSize>;

/** Noise in some channels, and as many for what comes out. */
struct Buffers
{
    // The generator starts from its default seed, so every run of the program gets the same noise.
    // The channels continue one sequence and therefore differ from each other.
    Buffers()
    {
        std::minstd_rand generator;
        std::uniform_real_distribution<float> sample (-0.25f, 0.25f);

        for (auto& channel : in)
            std::generate (channel.begin(), channel.end(), [&] { return sample (generator); });
    }

    // sideBySide() gives each filter a channel of its own, so eight is also the greatest number of
    // filters it can take.
    std::array<Channel, 8> in, out;
};

/** Does a block's work. */
using Work = std::function<void (Buffers&)>;

// Shared ownership lets the device live in a lambda that std::function can copy; a unique_ptr
// couldn't be captured there. The settings have to be used up here, since an initializer_list
// doesn't own its values and they are gone once the caller's expression ends.
template <class Device>
std::shared_ptr<Device> make (std::size_t blockSize, Settings settings)
{
    auto device = std::make_shared<Device>();
    device->prepare (blockSize, (float) benchmarkSampleRate);

    for (auto [index, value] : settings)
        device->setParameter (index, value);

    // Comes after the settings, so that the note starts with them. Effects get the note too, as
    // every device goes through here.
    device->noteOn (0, 0, 60, 0, -1, 0.0f, 1.0f);
    return device;
}

/** A device of a voice on one channel. */
template <class Device>
Work inSteps (Settings settings)
{
    // The device is made along with the lambda, outside the timed part, and keeps its state from
    // one block to the next.
    return [device = make<Device> (stepSize, settings)] (Buffers& buffers)
    {
        for (std::size_t i = 0; i < benchmarkBlockSize; i += stepSize)
            device->processChannel16 (&buffers.in[0][i], &buffers.out[0][i]);
    };
}

/** A device with two inputs and two outputs, in blocks of this size. */
template <class Device>
Work stereo (std::size_t blockSize, Settings settings)
{
    // The block size has to divide 512, or the last call would run over the end: 16 makes 32
    // calls, 512 a single one.
    return [device = make<Device> (blockSize, settings), blockSize] (Buffers& buffers)
    {
        for (std::size_t i = 0; i < benchmarkBlockSize; i += blockSize)
        {
            const float* const in[] { &buffers.in[0][i], &buffers.in[1][i] };
            float* const out[] { &buffers.out[0][i], &buffers.out[1][i] };
            device->process (in, out, blockSize);
        }
    };
}

/** A modulator of a voice, which advances once in each step. */
template <class Device>
Work oncePerStep (Settings settings)
{
    return [device = make<Device> (stepSize, settings)] (Buffers& buffers)
    {
        // Only the first sample of each step is written, 32 values in a block. They are stored so
        // that the results are used for something.
        for (std::size_t i = 0; i < benchmarkBlockSize; i += stepSize)
            buffers.out[0][i] = device->processSample (0.0f);
    };
}

/** An oscillator whose pitch moves in every step, as under a vibrato. */
template <class Oscillator>
Work gliding (Settings settings)
{
    return [device = make<Oscillator> (stepSize, settings)] (Buffers& buffers)
    {
        for (std::size_t i = 0; i < benchmarkBlockSize; i += stepSize)
        {
            // The pitch climbs from 60 to 60.496 within a block and falls back to 60 at the start
            // of the next, so it differs from the step before in every step. Setting it is part of
            // the cost.
            device->setParameter (OscillatorBase::pitch, 60.0f + 0.001f * (float) i);
            device->processChannel16 (&buffers.in[0][i], &buffers.out[0][i]);
        }
    };
}

/** Both channels of a looped second of noise */
Work stereoSample (float speed)
{
    auto data = std::make_shared<SampleData> (2, benchmarkSampleRate);
    std::minstd_rand generator;
    std::uniform_real_distribution<float> frame (-0.25f, 0.25f);

    for (int channel = 0; channel < 2; ++channel)
        std::generate_n (data->getWritePointer (channel), benchmarkSampleRate, [&] { return frame (generator); });

    const std::shared_ptr<Sample> sample = Ostrake::Reference<Sample> (new Sample ({}, data));
    // The loop covers the whole second. Without it the sample would run out in the first round,
    // and the fastest of the later ones would be that of a silent oscillator.
    sample->loops = { { true, 0, 0.0, (double) benchmarkSampleRate } };

    auto oscillator = make<SampleOscillator> (stepSize, {});
    // make() has already started the note, so the sample and its speed reach an oscillator that is
    // playing.
    oscillator->setSample (sample.get(), SampleOscillator::bothChannels);
    // The increment counts frames of the sample for each frame of output: 2 is an octave up,
    // 1.0595 a semitone, the twelfth root of 2. At 1 and 2 the position stays on whole frames if
    // it starts on one.
    oscillator->setParameter (SampleOscillator::frameIncrement, speed);

    // The oscillator was given a plain pointer, so the lambda holds the sample as well to keep it
    // alive as long.
    return [oscillator, sample] (Buffers& buffers)
    {
        for (std::size_t i = 0; i < benchmarkBlockSize; i += stepSize)
        {
            float* const out[] { &buffers.out[0][i], &buffers.out[1][i] };
            // An oscillator has no input to read, hence the null pointer.
            oscillator->process (nullptr, out, stepSize);
        }
    };
}

/** An effect that has had nothing to do for long. */
template <class Effect>
Work asleep()
{
    // Channel() fills the array with zeros. The effect may still be awake in the first rounds, but
    // only the fastest round counts.
    return [device = make<Effect> (benchmarkBlockSize, {}), silence = Channel()] (Buffers& buffers)
    {
        // Both inputs can share the one silent channel because they are only read.
        const float* const in[] { silence.data(), silence.data() };
        float* const out[] { buffers.out[0].data(), buffers.out[1].data() };
        device->process (in, out, benchmarkBlockSize);
    };
}

// Runs independent filters together in one call, each with its own input and output. Dividing the
// cost by their number gives that of one filter, to compare with the row that runs it alone: a
// goal of 1.0 for eight is 0.125 for each, against 0.8.
template <class Filter>
Work sideBySide (std::size_t number, Settings settings)
{
    std::vector<std::shared_ptr<Filter>> filters;

    for (std::size_t i = 0; i < number; ++i)
        filters.push_back (make<Filter> (stepSize, settings));

    return [filters] (Buffers& buffers)
    {
        for (std::size_t i = 0; i < benchmarkBlockSize; i += stepSize)
        {
            // The pointers move on with each step, so the list is built again every time. Its
            // allocations are part of what is measured.
            std::vector<StateVariableFilterOversample::Job> jobs;

            for (std::size_t f = 0; f < filters.size(); ++f)
                jobs.push_back ({ filters[f].get(), &buffers.in[f][i], &buffers.out[f][i] });

            StateVariableFilterOversample::processSideBySide (jobs.data(), jobs.size(), stepSize);
        }
    };
}

Work equaliser()
{
    // processFourInSeries() takes a pointer to the first of four neighbours, so the bands have to
    // lie in one array. make() would give four separate devices, which is why they are prepared by
    // hand here.
    auto bands = std::make_shared<std::array<BiQuadFilter, 4>>();

    for (auto& band : *bands)
    {
        band.prepare (stepSize, (float) benchmarkSampleRate);
        // The same type and gain as in the row of the single biquad, so that the two can be
        // compared: the goal is 0.35 for four against 0.2 for one.
        band.setParameter (BiQuadFilter::type, 2.0f);
        band.setParameter (BiQuadFilter::gain, 0.5f);
    }

    return [bands] (Buffers& buffers)
    {
        for (std::size_t i = 0; i < benchmarkBlockSize; i += stepSize)
            BiQuadFilter::processFourInSeries (bands->data(), &buffers.in[0][i], &buffers.out[0][i], stepSize);
    };
}

// A line of the table, with the recipe for its device rather than the device itself.
struct Row
{
    const char* device;
    const char* settings;
    double goal;
    // Called only when the row's turn comes, so rows that are left out build nothing and one
    // device at a time takes up memory.
    std::function<Work()> make;
};

using Filter12 = StateVariableFilterOversample;
using Filter24 = StateVariableFilterOversample24;

// Parameters that a row doesn't name stay as the device sets them itself. The braces with the
// settings stand inside the lambdas, so the values live while make() reads them.
const Row rows[] {
    { "12 dB filter", "low-pass", 0.8, [] { return inSteps<Filter12> ({ { Filter12::cutoff, 0.02f } }); } },
    { "12 dB filter", "eight side by side", 1.0, [] { return sideBySide<Filter12> (8, { { Filter12::cutoff, 0.02f } }); } },
    { "24 dB filter", "low-pass", 1.0, [] { return inSteps<Filter24> ({ { Filter24::cutoff, 0.02f } }); } },
    { "24 dB filter", "eight side by side", 1.6, [] { return sideBySide<Filter24> (8, { { Filter24::cutoff, 0.02f } }); } },
    { "24 dB filter", "eight high-pass, driven", 3.0,
      [] { return sideBySide<Filter24> (8, { { Filter24::cutoff, 0.02f }, { Filter24::mode, 2.0f }, { Filter24::drive, 0.5f } }); } },
    { "One-pole filter", "", 0.15, [] { return inSteps<OnePole> ({ { OnePole::cutoff, 0.02f } }); } },
    { "Comb filter", "", 0.3, [] { return inSteps<CombFilter> ({ { CombFilter::tuning, 0.02f }, { CombFilter::feedback, 0.9f } }); } },
    { "Biquad filter", "peak", 0.2, [] { return inSteps<BiQuadFilter> ({ { BiQuadFilter::type, 2.0f }, { BiQuadFilter::gain, 0.5f } }); } },
    { "Biquad filter", "four in series", 0.35, equaliser },
    { "Envelope", "", 0.01, [] { return oncePerStep<Envelope> ({}); } },
    { "Amplitude envelope", "in a long decay", 0.05, [] { return inSteps<SampleEnvelope> ({ { Envelope::indexOf (1, Envelope::rate), 1.0f } }); } },
    { "LFO", "sine", 0.02, [] { return oncePerStep<MultiLFO> ({ { MultiLFO::indexOf (0, MultiLFO::shape), 1.0f } }); } },
    { "Drive", "tube", 0.3, [] { return inSteps<DriveTube> ({ { DriveTube::gain, 4.0f } }); } },
    { "Drive", "fuzz", 0.15, [] { return inSteps<DriveFuzz> ({ { DriveFuzz::k, 0.2f } }); } },
    { "Drive", "3rd order", 0.05, [] { return inSteps<Drive3rdOrder> ({ { Drive3rdOrder::k, 2.0f } }); } },
    { "Decimator", "", 0.1, [] { return inSteps<Decimator> ({ { Decimator::step, 0.3f }, { Decimator::levels, 64.0f } }); } },
    { "Mix", "", 0.05, [] { return inSteps<Mix> ({}); } },
    { "Stereo amplifier", "", 0.1, [] { return stereo<StereoAmp> (stepSize, { { StereoAmp::pan, 0.5f } }); } },
    { "Saw", "", 0.06, [] { return inSteps<WaveOscillator> ({ { WaveOscillator::pitch, 60.0f } }); } },
    { "Saw", "gliding", 0.15, [] { return gliding<WaveOscillator> ({}); } },
    { "Saw", "gliding, synchronised", 0.2, [] { return gliding<WaveOscillator> ({ { WaveOscillator::syncOffset, 7.0f } }); } },
    { "Saw", "frequency modulated", 0.12, [] { return inSteps<WaveOscillator> ({ { WaveOscillator::modulationDepth, 0.1f } }); } },
    { "Pulse", "", 0.12, [] { return inSteps<PulseOscillator> ({ { PulseOscillator::pitch, 60.0f }, { PulseOscillator::pulseWidth, 1.0f } }); } },
    { "Sine", "", 0.15, [] { return inSteps<SineOsc> ({ { SineOsc::pitch, 60.0f }, { SineOsc::syncOffset, 0.0f } }); } },
    { "Sine", "shaped", 0.2, [] { return inSteps<SineOsc> ({ { SineOsc::pitch, 60.0f }, { SineOsc::shape, 1.0f }, { SineOsc::saturation, 0.5f } }); } },
    { "Sample", "at its own pitch", 0.2, [] { return stereoSample (1.0f); } },
    { "Sample", "a semitone up", 0.4, [] { return stereoSample (1.0595f); } },
    { "Sample", "an octave up", 0.2, [] { return stereoSample (2.0f); } },
    { "White noise", "", 0.1, [] { return inSteps<WhiteBurstNoise> ({ { WhiteBurstNoise::densityPitch, 140.0f } }); } },
    { "Pink noise", "", 0.15, [] { return inSteps<PinkBurstNoise> ({ { PinkBurstNoise::densityPitch, 140.0f } }); } },
    { "Phaser", "two stages", 1.0, [] { return stereo<Phaser> (benchmarkBlockSize, { { Phaser::wetLevel, 0.5f } }); } },
    { "Phaser", "twelve stages", 1.5, [] { return stereo<Phaser> (benchmarkBlockSize, { { Phaser::wetLevel, 0.5f }, { Phaser::stageCount, 5.0f } }); } },
    { "Chorus", "one voice", 0.6, [] { return stereo<Chorus> (benchmarkBlockSize, { { Chorus::wetLevel, 0.5f } }); } },
    { "Chorus", "three voices", 1.2, [] { return stereo<Chorus> (benchmarkBlockSize, { { Chorus::wetLevel, 0.5f }, { Chorus::voices, 2.0f } }); } },
    { "Short delay", "", 0.8, [] { return stereo<ShortModDelay> (benchmarkBlockSize, { { ShortModDelay::wetLevel, 0.5f }, { ShortModDelay::time, 0.1f } }); } },
    { "Compressor", "", 0.6, [] { return stereo<StereoCompressor> (benchmarkBlockSize, { { StereoCompressor::ratio, 4.0f } }); } },
    { "Hall", "", 1.2, [] { return stereo<TankLargeHall> (benchmarkBlockSize, {}); } },
    { "Hall", "asleep", 0.05, [] { return asleep<TankLargeHall>(); } },
    { "Plate", "", 1.2, [] { return stereo<TankPlate> (benchmarkBlockSize, {}); } },
    { "Nonlinear reverb", "", 1.2, [] { return stereo<NonlinearReverb> (benchmarkBlockSize, {}); } },
};

} // namespace

int main (int count, char** words)
{
    Buffers buffers;
    std::printf ("%-22s%-28s%8s%8s\n", "Device", "Settings", "cost", "goal");

    for (auto& row : rows)
    {
        // One argument narrows the table to the devices whose names contain it, in the same case:
        // "filter" picks the 12 dB, 24 dB, one-pole, comb and biquad rows, "Hall" the two of the
        // hall. Further arguments are ignored.
        if (count > 1 && std::string (row.device).find (words[1]) == std::string::npos)
            continue;

        // Built before the measurement and freed at the end of the turn, so neither counts.
        const auto work = row.make();
        // The position isn't needed: every call gets the same 512 samples of noise, and only the
        // device's state moves on.
        const auto cost = costOfASecond ([&] (int) { work (buffers); });
        // Three decimals, because some goals are as low as 0.01.
        std::printf ("%-22s%-28s%8.3f%8.3f%s\n", row.device, row.settings, cost, row.goal, cost > row.goal ? "  too slow" : "");
    }

    std::printf ("\nA cost of 1 is that of eight biquads in series on two channels; one voice has it to live on.\n");
}
