#pragma once

#include "effects/framework/dsp/Butterworth.h"
#include "effects/framework/dsp/StereoSection.h"

namespace Dsp
{

/** Runs a design, for example a Butterworth::Design::BandPass<10>, on one or two channels. Its values are: sample rate,
    order, cutoff or centre in Hz and, for a band, its width in Hz. New ones apply at once.
*/
template <class Design>
class FilterDesign : public Filter
{
public:
    FilterKind kind() const noexcept override   { return Design::kind; }
    int paramCount() const noexcept override    { return Design::isBand ? 4 : 3; }

    std::string name() const override
    {
        static constexpr const char* shapes[] { " Low Pass", " High Pass", " Band Pass", " Band Stop" };
        return Design::familyName() + shapes[(int) Design::kind];
    }

    ParamDescriptor paramDescriptor (int index) const noexcept override
    {
        const ParamDescriptor descriptors[] { sampleRateDescriptor, orderDescriptor (Design::maxOrder),
                                              Design::isBand ? centerFrequencyDescriptor : cutoffFrequencyDescriptor,
                                              bandwidthHzDescriptor };
        return descriptors[index];
    }

    std::vector<SectionRoots> poleZeroSections() const override { return design.poleZeroSections(); }

    Complex frequencyResponse (double normalisedFrequency) const noexcept override
    {
        return design.getCascade().response (normalisedFrequency);
    }

    void clearState() noexcept override
    {
        for (auto& section : sections)
            section.clear();
    }

    void process (float* left, float* right, int numSamples) noexcept override
    {
        forEachRun (left, right, numSamples, [this] (Frame* frames, int count) { processSections (frames, count); });
    }

protected:
    void applyParams (const ParamValues& values) noexcept override
    {
        configure (design, values);
        glideSectionsTo (design, 0);
    }

    static void configure (Design& target, const ParamValues& values) noexcept
    {
        const auto order = (int) std::floor (std::min ((double) Design::maxOrder, std::max (1.0, values[1])) + 0.5);

        if constexpr (Design::isBand)
            target.configure (order, values[0], values[2], values[3]);
        else
            target.configure (order, values[0], values[2]);
    }

    /** Sections that the design has no stage for let everything pass. */
    void glideSectionsTo (const Design& target, int numSamples) noexcept
    {
        const auto& stages = target.getCascade().stages;

        for (size_t i = 0; i < sections.size(); ++i)
            sections[i].glideTo (i < stages.size() ? stages[i] : BiquadCoefficients {}, numSamples);
    }

    void processSections (Frame* frames, int count) noexcept
    {
        const auto section = [this] (int i) -> StereoSection& { return sections[(size_t) i]; };
        StereoSection::processSeries ((int) sections.size(), section, frames, count);
    }

    Design design;

private:
    std::vector<StereoSection> sections { (size_t) Design::maxStages };
};

/** Moves to new values in a straight line over a fixed number of samples, or cross-fades where they are far away. What is set
    before the first sample, after `clearState` or with a new sample rate applies at once.
*/
template <class Design>
class SmoothedFilterDesign : public FilterDesign<Design>
{
public:
    explicit SmoothedFilterDesign (int glideSamples) : glideLength (glideSamples) {}

    void clearState() noexcept override
    {
        current = this->getParams();
        remaining = stepRemaining = 0;
        hasRun = false;
        this->glideSectionsTo (this->design, 0);
        FilterDesign<Design>::clearState();
    }

    void process (float* left, float* right, int numSamples) noexcept override
    {
        hasRun = true;

        forEachRun (left, right, numSamples, [this] (Frame* frames, int count)
        {
            while (remaining > 0 && count > 0)
            {
                if (stepRemaining == 0)
                    startStep();

                const int now = std::min (count, stepRemaining);
                this->processSections (frames, now);
                frames += now;
                count -= now;
                stepRemaining -= now;
                remaining -= now;
            }

            this->processSections (frames, count);
        });
    }

protected:
    void applyParams (const ParamValues& values) noexcept override
    {
        FilterDesign<Design>::configure (this->design, values);

        if (! hasRun || values[0] != current[0])
        {
            clearState();
            return;
        }

        for (size_t i = 0; i < current.size(); ++i)
            current[i] -= perSample[i] * stepRemaining;

        remaining = glideLength;
        stepRemaining = 0;
    }

private:
    /** Designs the filter that is due a few samples from now; up to there the sections glide. A change of the order has no
        designs in between, and a frequency that jumps by more than an octave would let out all that it sweeps over: both
        take one long step.
    */
    void startStep() noexcept
    {
        constexpr int samplesPerDesign = 64;
        const auto& target = this->getParams();

        const auto [lower, upper] = std::minmax (current[2], target[2]);
        const bool isOneStep = current[1] != target[1] || upper > 2.0 * lower;

        stepRemaining = isOneStep ? remaining : std::min (remaining, samplesPerDesign);

        for (size_t i = 0; i < current.size(); ++i)
        {
            perSample[i] = (target[i] - current[i]) / remaining;
            current[i] = stepRemaining == remaining ? target[i] : current[i] + perSample[i] * stepRemaining;
        }

        FilterDesign<Design>::configure (stepDesign, current);
        this->glideSectionsTo (stepDesign, stepRemaining);
    }

    Design stepDesign;
    ParamValues current {}, perSample {}; ///< `current` is what the step under way ends with
    const int glideLength;
    int remaining = 0, stepRemaining = 0;
    bool hasRun = false;
};

} // namespace Dsp
