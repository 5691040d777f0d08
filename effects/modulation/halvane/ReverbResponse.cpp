/*
 * Renders how the reverb fades once a noise is cut off, and takes spectra from successive
 * stretches of that tail. ReverbProbe owns an engine of its own, separate from the one that plays;
 * render() feeds it half a second of noise, then silence while it collects the answer. The samples
 * are then split into equal stretches, with one spectrum for each.
 */
#include "ReverbResponse.h"

#include <juce_dsp/juce_dsp.h>

#include <random>

namespace corvane
{

namespace
{

/** Feeds a reverb a hundredth of a second at a time. */
class ReverbProbe
{
public:
    static constexpr int chunksPerSecond = 100;
    using Chunk = std::array<float, ReverbResponse::sampleRate / chunksPerSecond>;

    explicit ReverbProbe (const PlateReverbEngine::Settings& settings)
    {
        // Comes before prepare(), so that the engine starts at these settings instead of gliding
        // to them.
        engine.set (settings);
        engine.prepare (ReverbResponse::sampleRate);
    }

    void feedNoise()
    {
        for (auto& side : sides)
            for (auto& sample : side)
                sample = noise (generator);

        process();
    }

    void feedSilence()
    {
        // process() left its output here, so the buffers are cleared each time, or the reverb
        // would be fed its own sound.
        sides = {};
        process();
    }

    /** The mean of both sides. */
    const Chunk& getAnswer() const noexcept { return answer; }

    float getPeak() const noexcept
    {
        const auto [lowest, highest] = std::minmax_element (answer.begin(), answer.end());
        return std::max (-*lowest, *highest);
    }

private:
    void process()
    {
        float* const channels[] = { sides[0].data(), sides[1].data() };
        engine.process (channels, channels, (int) answer.size());

        for (size_t i = 0; i < answer.size(); ++i)
            answer[i] = 0.5f * (sides[0][i] + sides[1][i]);
    }

    PlateReverbEngine engine;
    std::array<Chunk, 2> sides;
    Chunk answer;
    // Has the default seed, so each probe plays the same noise and renderings can be compared.
    std::mt19937 generator;
    std::normal_distribution<float> noise;
};

/** From the mean power of as many frames as there are, one after the other. */
std::array<float, ReverbResponse::numBins> findSpectrum (const juce::dsp::FFT& fft, const float* samples, int numSamples)
{
    const auto frameSize = fft.getSize(), numFrames = numSamples / frameSize;
    std::array<float, ReverbResponse::numBins> spectrum {};
    std::vector<float> frame;

    for (int i = 0; i < numFrames; ++i, samples += frameSize)
    {
        frame.assign (samples, samples + frameSize);
        // The transform works in place and needs room for twice the frame.
        frame.resize ((size_t) frameSize * 2);
        fft.performFrequencyOnlyForwardTransform (frame.data(), true);

        for (size_t bin = 0; bin < spectrum.size(); ++bin)
            spectrum[bin] += frame[bin] * frame[bin];
    }

    for (auto& value : spectrum)
        value = std::sqrt (value / (float) numFrames) / (float) ReverbResponse::numBins;

    return spectrum;
}

} // namespace

std::shared_ptr<const ReverbResponse> ReverbResponse::render (const PlateReverbEngine::Settings& settings,
                                                              const std::atomic<bool>& shouldStop)
{
    constexpr auto longestSeconds = 20, secondsPerStep = 5;
    const auto audibleLevel = juce::Decibels::decibelsToGain (-50.0f), faintestLevel = juce::Decibels::decibelsToGain (-90.0f);

    ReverbProbe probe (settings);

    for (int i = 0; i < ReverbProbe::chunksPerSecond / 2; ++i)
        probe.feedNoise();

    auto response = std::make_shared<ReverbResponse>();
    auto& [samples, seconds, audibleSeconds, spectra] = *response;
    auto isAudible = true;

    // The peak is looked at only after 0, 5, 10 and 15 seconds, so the length is a multiple of 5
    // and at most 20; it is 0 if the noise left nothing above -90 dB.
    while (seconds < longestSeconds && (seconds % secondsPerStep > 0 || probe.getPeak() >= faintestLevel))
    {
        // After a stop no more samples are added, though seconds may still count on.
        for (int i = 0; i < ReverbProbe::chunksPerSecond && ! shouldStop; ++i)
        {
            probe.feedSilence();
            samples.insert (samples.end(), probe.getAnswer().begin(), probe.getAnswer().end());
        }

        ++seconds;
        // Counts a second that began audible: if the peak is first found under -50 dB at the end
        // of the third one, the result is 3.
        audibleSeconds += isAudible ? 1 : 0;
        isAudible = isAudible && probe.getPeak() >= audibleLevel;
    }

    const juce::dsp::FFT fft (11);
    const auto stretch = (int) samples.size() / numSpectra;

    // Without samples stretch is 0 and spectra stays empty.
    for (int i = 0; i < numSpectra && stretch > 0 && ! shouldStop; ++i)
        spectra.push_back (findSpectrum (fft, samples.data() + i * stretch, stretch));

    return response;
}

} // namespace corvane
