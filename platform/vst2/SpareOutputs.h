#pragma once

#include <algorithm>
#include <vector>

namespace corvane
{

/** Gives each output memory of its own. Where nobody listens, hosts hand over nothing, or one place for several outputs: for the
    upper bands of a crossover on a stereo track, say. JUCE would then allocate during the audio call, and write beyond the end of
    that when a block is much longer than the host has announced.
*/
class SpareOutputs
{
public:
    /** Not during an audio call. */
    void prepare (int numOutputs, int blockSize)
    {
        channels.resize ((size_t) numOutputs);
        reserve (blockSize);
    }

    float** complete (float** outputs, int numSamples)
    {
        const auto end = outputs + channels.size();

        // A host hears the first two in any case. A place that others share may be shorter than the block.
        for (size_t i = 0; i < channels.size(); ++i)
        {
            const auto others = std::count (outputs, i < 2 ? outputs + i : end, outputs[i]);
            channels[i] = others > (i < 2 ? 0 : 1) ? nullptr : outputs[i];
        }

        if (std::find (channels.begin(), channels.end(), nullptr) == channels.end())
            return outputs;

        if (numSamples > length) // than announced
            reserve (numSamples);

        for (size_t i = 0; i < channels.size(); ++i)
            if (channels[i] == nullptr)
                channels[i] = samples.data() + i * (size_t) length;

        return channels.data();
    }

private:
    void reserve (int numSamples)
    {
        length = std::max (length, numSamples);
        samples.resize (channels.size() * (size_t) length);
    }

    std::vector<float*> channels;
    std::vector<float> samples;
    int length = 0;
};

} // namespace corvane
