#include "BankLayout.h"

#include "SampleManager.h"
#include "instrument/dsp/FFT.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <cmath>
#include <map>

namespace fennik
{

namespace
{

// Far beyond any good bank
constexpr size_t mostLayers = 16, mostGrains = 1 << 12, mostComparisons = 1 << 14;
constexpr int mostNotesOfKey = 1 << 20;

// Sounds are compared as they would be at this rate, in grains of a tenth of a second.
constexpr auto usualRate = 22050.0;
constexpr int grainOrder = 11;

/** Power in each semitone, from the lowest frequency that a grain can tell. */
using Spectrum = std::array<float, 12 * (grainOrder - 1)>;

using Sound = std::array<Spectrum, 14>; ///< at some moments of a held note, ever further apart: beginnings are heard most closely

double getTime (size_t moment)    { return moment == 0 ? 0.0 : 0.05 * std::exp2 ((double) (moment - 1) / 2.0); }

/** What lies below each of many steps: power below frequencies, or audio before frames. */
using Sums = std::vector<double>;

double getSum (const Sums& sums, double place)
{
    const auto below = (size_t) place;
    return sums[below] + (place - (double) below) * (sums[below + 1] - sums[below]);
}

//==============================================================================
/** The audio of a bank's zones in short grains, each measured once. */
class GrainReader
{
public:
    GrainReader (juce::InputStream& stream, const std::vector<Zone>& all) : bank (stream), zones (all) {}

    /** As it sounds at a moment of a note that plays so many half octaves above the usual rate. */
    const Sums& read (int index, int halfOctaves, double time)
    {
        static const Sums silence ((size_t) grainSize / 2 + 1);
        const auto& zone = zones[(size_t) index];
        const auto loop = getLoop (zone);
        const auto step = std::exp2 (halfOctaves / 2.0);
        auto start = (juce::int64) (time * usualRate * step);

        // A short loop sounds the same wherever one listens.
        if (start >= loop.end && loop.getLength() > 0)
            start = loop.start + (loop.getLength() < grainSize ? 0 : (start - loop.start) % loop.getLength());

        if (start >= loop.end)
            return silence;

        // Zones of one sample for many velocities share them.
        const Place place { halfOctaves, zone.byteOffset + 2 * start, zone.byteOffset + 2 * loop.start, zone.byteOffset + 2 * loop.end };

        if (const auto grain = grains.find (place); grain != grains.end())
            return grain->second;

        return grains.size() == mostGrains ? silence : grains[place] = measure (zone.byteOffset, start, loop, step);
    }

    static constexpr juce::int64 grainSize = 1 << grainOrder;

private:
    /** Where a zone loops; empty at its end when it doesn't. */
    struct Part
    {
        juce::int64 getLength() const    { return end - start; }

        juce::int64 start, end;
    };

    using Place = std::tuple<int, juce::int64, juce::int64, juce::int64>; ///< the pitch, and bytes in the file

    static Part getLoop (const Zone& zone)
    {
        const auto length = zone.byteCount / 2;
        const auto& loop = zone.playback->loops.front();

        if (loop.isActive && loop.start >= 0.0 && loop.end <= (double) length)
            return { (juce::int64) loop.start, (juce::int64) loop.end };

        return { length, length };
    }

    Sums measure (juce::int64 byteOffset, juce::int64 start, const Part& loop, double step)
    {
        const auto width = std::max (1.0, step); // that each sample covers: what is too high for it must not fold back
        const auto numFrames = 2 + (juce::int64) (grainSize * step + width);
        const auto untilEnd = std::min (numFrames, loop.end - start), again = std::min (numFrames - untilEnd, loop.getLength());
        std::vector<float> frames ((size_t) numFrames), samples (2 * grainSize);
        decodeWords (bank, byteOffset + 2 * start, frames.data(), (size_t) untilEnd);
        decodeWords (bank, byteOffset + 2 * loop.start, frames.data() + untilEnd, (size_t) again);

        if (again > 0)
            for (auto i = untilEnd + again; i < numFrames; ++i)
                frames[(size_t) i] = frames[(size_t) (i - loop.getLength())];

        Sums sums { 0.0 };

        for (const auto frame : frames)
            sums.push_back (sums.back() + frame);

        for (size_t i = 0; i < (size_t) grainSize; ++i)
            samples[i] = (float) ((getSum (sums, (double) i * step + width) - getSum (sums, (double) i * step)) / width);

        return sumPowers (samples);
    }

    Sums sumPowers (std::vector<float>& samples) const
    {
        for (size_t i = 0; i < (size_t) grainSize; ++i)
            samples[i] *= 0.5f - 0.5f * std::cos (juce::MathConstants<float>::twoPi * (float) i / (float) grainSize);

        fft->forwardInPlace (samples.data());
        Sums sums ((size_t) grainSize / 2 + 1);

        for (size_t bin = 1; bin < sums.size(); ++bin)
            sums[bin] = sums[bin - 1] + samples[2 * bin] * samples[2 * bin] + samples[2 * bin + 1] * samples[2 * bin + 1];

        return sums;
    }

    juce::InputStream& bank;
    const std::vector<Zone>& zones;
    std::map<Place, Sums> grains;
    const std::unique_ptr<Ostrake::FFT> fft = Ostrake::FFT::create (grainOrder);
};

/** 0 for sounds of one colour that come and go alike, however loud they are, and up to 1 for others. */
double getDifference (const Sound& a, const Sound& b)
{
    double product = 0.0, squaresA = 0.0, squaresB = 0.0;

    for (size_t moment = 0; moment < a.size(); ++moment)
        for (size_t band = 0; band < a[moment].size(); ++band)
        {
            const auto getLoudness = [&] (const Sound& sound) { return std::sqrt (std::sqrt (sound[moment][band])); };
            const auto loudnessA = getLoudness (a), loudnessB = getLoudness (b);
            product += loudnessA * loudnessB;
            squaresA += loudnessA * loudnessA;
            squaresB += loudnessB * loudnessB;
        }

    return product > 0.0 ? 1.0 - product * product / (squaresA * squaresB) : 1.0;
}

//==============================================================================
class BankLayout
{
public:
    BankLayout (juce::InputStream& bank, const std::vector<Zone>& all) : zones (all), grains (bank, all) {}

    void addKey (KeyMap& map, int key, const std::vector<bool>& isMissing)
    {
        const auto layers = getLayers (key, isMissing);

        for (size_t low = 0, next = 0; low < layers.size(); low = next)
        {
            while (next < layers.size() && layers[next] == layers[low])
                ++next;

            if (! layers[low].empty())
                map.add (key, key, (int) low, (int) next - 1, getHeard (layers[low], key));
        }
    }

private:
    using Layers = std::vector<int>; ///< the zones of one preset that cover a note, the last one first

    std::array<Layers, 128> getLayers (int key, const std::vector<bool>& isMissing) const
    {
        std::array<Layers, 128> layers;
        int numNotes = 0;

        for (auto i = (int) zones.size(); --i >= 0 && numNotes < mostNotesOfKey;)
        {
            const auto& zone = zones[(size_t) i];

            if (isMissing[(size_t) i] || key < zone.lowKey || key > zone.highKey)
                continue;

            for (int velocity = zone.lowVelocity; velocity <= std::min (zone.highVelocity, 127); ++velocity, ++numNotes)
            {
                auto& here = layers[(size_t) velocity];

                if (here.empty() || (here.size() < mostLayers && zones[(size_t) here.front()].preset == zone.preset))
                    here.push_back (i);
            }
        }

        return layers;
    }

    int getHeard (const Layers& layers, int key)
    {
        if (layers.size() == 1)
            return layers.front();

        // Keys that lie close together hear the same.
        constexpr int keysAtOnce = 6;
        const auto [known, isNew] = choices.try_emplace ({ layers, key / keysAtOnce }, layers.front());

        if (isNew && (numCompared += layers.size()) <= mostComparisons)
            known->second = chooseHeard (layers, key / keysAtOnce * keysAtOnce + keysAtOnce / 2);

        return known->second;
    }

    int chooseHeard (const Layers& layers, int key)
    {
        std::vector<Sound> sounds;
        Sound together {};

        for (const auto layer : layers)
            sounds.push_back (play (layer, key, together));

        // The last zone has the note unless another one comes clearly nearer.
        constexpr auto clearly = 0.8;
        auto heard = layers.front();
        auto least = clearly * getDifference (sounds.front(), together);

        for (size_t i = 1; i < layers.size(); ++i)
            if (const auto difference = getDifference (sounds[i], together); difference < least)
            {
                least = difference;
                heard = layers[i];
            }

        return heard;
    }

    /** What our voices play of a zone; adds what the bank's own would. */
    Sound play (int index, int key, Sound& together)
    {
        const auto& zone = zones[(size_t) index];
        const auto semitones = juce::jlimit (-120.0, 120.0, (double) key - zone.playback->rootNote);
        const auto height = juce::jlimit (-60.0, 48.0, semitones + 12.0 * std::log2 (std::max (0.001, zone.sampleRate / usualRate)));
        const auto halfOctaves = (int) std::lround (height / 6.0);
        const auto ratio = std::exp2 ((6.0 * halfOctaves - height) / 12.0);
        const auto power = zone.playback->gain * zone.playback->gain * (zone.rightByteOffset.has_value() ? 2.0f : 1.0f);
        Sound sound {};

        for (size_t moment = 0; moment < sound.size(); ++moment)
        {
            const auto& grain = grains.read (index, halfOctaves, getTime (moment));
            const auto middle = getTime (moment) + 0.5 * GrainReader::grainSize / usualRate;
            const auto gain = zone.voice.getGain (key, middle);
            const auto cutoff = zone.voice.getCutoff (key, middle);

            const auto getPowerBelow = [&] (size_t semitone)
            {
                return getSum (grain, std::min (edges[semitone] * ratio, (double) grain.size() - 1.001));
            };

            auto below = getPowerBelow (lowest);

            for (size_t i = lowest; i < Spectrum().size(); ++i)
            {
                const auto sum = getPowerBelow (i + 1);
                const auto filtered = cutoff < BankVoice::openFilter ? zone.voice.getFilteredPower ((double) i + lowestNote - cutoff) : 1.0f;
                sound[moment][i] = (float) std::max (0.0, sum - below);
                together[moment][i] += power * gain * gain * filtered * sound[moment][i];
                below = sum;
            }
        }

        return sound;
    }

    /** The steps of the transform at which semitones begin. */
    static std::vector<double> makeEdges()
    {
        std::vector<double> result;

        for (size_t i = 0; i <= Spectrum().size(); ++i)
            result.push_back (std::exp2 ((double) i / 12.0));

        return result;
    }

    static constexpr size_t lowest = 24;       ///< semitone that counts: 43 Hz
    static constexpr double lowestNote = 4.77; ///< the MIDI note of a spectrum's first semitone

    const std::vector<double> edges = makeEdges();
    const std::vector<Zone>& zones;
    GrainReader grains;
    std::map<std::pair<Layers, int>, int> choices;
    size_t numCompared = 0;
};

} // namespace

KeyMap layOutBank (juce::InputStream& bank, const std::vector<Zone>& zones, const std::vector<bool>& isMissing)
{
    BankLayout layout (bank, zones);
    KeyMap map;

    for (int key = 0; key < 128; ++key)
        layout.addKey (map, key, isMissing);

    return map;
}

} // namespace fennik
