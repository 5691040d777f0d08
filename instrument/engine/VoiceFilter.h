#pragma once

#include "instrument/common/StoredNumbers.h"
#include "instrument/dsp/CombFilter.h"
#include "instrument/dsp/Decimator.h"
#include "instrument/dsp/OnePole.h"
#include "instrument/dsp/StateVariableFilterOversample.h"

#include <variant>

namespace fennik
{

/** A filter of a voice, of the chosen type. It works in steps of 16 samples. */
class VoiceFilter
{
public:
    using Type = FilterType;

    explicit VoiceFilter (float newSampleRate) : sampleRate (newSampleRate) { setType (Type::lowPass6, nullptr); }

    /** Puts a new filter in the place of another one. It still has to get its parameters. A comb needs a line of
        CombFilter::lineLength samples; without one it lets everything pass. */
    void setType (Type, float* combLine);
    Type getType() const noexcept    { return type; }

    /** Takes a parameter by the index that it has in the first filter. */
    void setParameter (int parameterOfFilter1, float value);

    void start();

    /** A filter with the 16 samples that it replaces. */
    struct Job
    {
        VoiceFilter* filter;
        float* samples;
    };

    /** Up to mostJobs filters, which work side by side where that saves time. */
    static constexpr std::size_t mostJobs = 16;
    static void process (const Job* jobs, std::size_t numJobs);

private:
    bool isResonant() const noexcept { return type >= Type::lowPass12 && type <= Type::notch24; }
    AudioObject* getFilter();

    Type type = Type::lowPass6;
    std::variant<std::monostate, OnePole, StateVariableFilterOversample, StateVariableFilterOversample24, CombFilter, Decimator> filter;
    const float sampleRate;
};

} // namespace fennik
