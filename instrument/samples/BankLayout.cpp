#include "BankLayout.h"

#include "SampleManager.h"

namespace fennik
{

namespace
{

constexpr juce::int64 framesHeard = 1 << 17; // some three seconds

// Far beyond any good bank
constexpr juce::int64 mostFramesMeasured = 1 << 26, mostNotesLaidOut = 1 << 27;

double getEnergy (const std::vector<float>& samples, double start, double end)
{
    double energy = 0.0;

    for (auto i = (size_t) start; i < (size_t) end; ++i)
        energy += samples[i] * samples[i];

    return energy;
}

/** How much sound a held key gives in its first seconds. What is loud counts, and what goes on. */
double measureEnergy (juce::InputStream& bank, const Zone& zone)
{
    std::vector<float> samples ((size_t) std::min (framesHeard, zone.byteCount / 2));
    const auto length = (double) samples.size();

    if (! decodeWords (bank, zone.byteOffset, samples.data(), samples.size()))
        return 0.0;

    auto energy = getEnergy (samples, 0.0, length);

    for (auto& loop : zone.playback->loops)
        if (loop.isActive && loop.start >= 0.0 && loop.end <= length)
            energy = getEnergy (samples, 0.0, loop.end)
                   + getEnergy (samples, loop.start, loop.end) * ((double) framesHeard - loop.end) / (loop.end - loop.start);

    return energy * zone.playback->gain * zone.playback->gain;
}

class BankLayout
{
public:
    BankLayout (juce::InputStream& stream, const std::vector<Zone>& all) : bank (stream), zones (all), energies (all.size(), unknown) {}

    void add (int index)
    {
        const auto& zone = zones[(size_t) index];
        numNotes += (zone.highKey - zone.lowKey + 1) * (zone.highVelocity - zone.lowVelocity + 1);

        if (numNotes > mostNotesLaidOut)
            return;

        for (int key = zone.lowKey; key <= std::min (zone.highKey, 127); ++key)
            for (int velocity = zone.lowVelocity; velocity <= std::min (zone.highVelocity, 127); ++velocity)
                if (auto& heard = notes[(size_t) key][(size_t) velocity]; heard == KeyMap::nothing || isBetter (index, heard))
                    heard = index;
    }

    KeyMap makeMap() const
    {
        KeyMap map;

        for (int key = 0; key < 128; ++key)
            for (int low = 0, next = 0; low < 128; low = next)
            {
                const auto& heard = notes[(size_t) key];

                while (next < 128 && heard[(size_t) next] == heard[(size_t) low])
                    ++next;

                if (heard[(size_t) low] != KeyMap::nothing)
                    map.add (key, key, low, next - 1, heard[(size_t) low]);
            }

        return map;
    }

private:
    static constexpr double unknown = -1.0;

    bool isBetter (int a, int b)    { return zones[(size_t) a].preset == zones[(size_t) b].preset && getEnergyOf (a) > getEnergyOf (b); }

    double getEnergyOf (int index)
    {
        auto& energy = energies[(size_t) index];

        if (energy == unknown)
        {
            numFrames += std::min (framesHeard, zones[(size_t) index].byteCount / 2);
            energy = numFrames <= mostFramesMeasured ? measureEnergy (bank, zones[(size_t) index]) : 0.0;
        }

        return energy;
    }

    juce::InputStream& bank;
    const std::vector<Zone>& zones;
    std::vector<double> energies;
    juce::int64 numFrames = 0, numNotes = 0; ///< so far
    std::vector<std::vector<int>> notes { 128, std::vector<int> (128, KeyMap::nothing) }; ///< what each key plays at each velocity
};

} // namespace

KeyMap layOutBank (juce::InputStream& bank, const std::vector<Zone>& zones, const std::vector<bool>& isMissing)
{
    BankLayout layout (bank, zones);

    for (auto i = (int) zones.size(); --i >= 0;)
        if (! isMissing[(size_t) i])
            layout.add (i);

    return layout.makeMap();
}

} // namespace fennik
