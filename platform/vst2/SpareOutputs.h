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
    /** To be called while the effect is stopped. */
    void prepare (int numOutputs, int blockSize)
    {
        channels.resize ((size_t) numOutputs);
        length = std::max (length, blockSize);
        samples.resize (channels.size() * (size_t) length);
    }

    float** complete (float** outputs, int numSamples)
    {
        for (size_t i = 0; i < channels.size(); ++i)
        {
            const auto isTaken = std::find (outputs, outputs + i, outputs[i]) != outputs + i;
            channels[i] = isTaken ? nullptr : outputs[i];
        }

        if (std::find (channels.begin(), channels.end(), nullptr) == channels.end())
            return outputs;

        if (numSamples > length) // than announced
            prepare ((int) channels.size(), numSamples);

        for (size_t i = 0; i < channels.size(); ++i)
            if (channels[i] == nullptr)
                channels[i] = samples.data() + i * (size_t) length;

        return channels.data();
    }

private:
    std::vector<float*> channels;
    std::vector<float> samples;
    int length = 0;
};

} // namespace corvane
