/*
 * Holds one filter at a time in a variant and gives its different kinds the same few controls.
 * setType() replaces the object, so settings and state of the old one are gone and the parameters
 * have to be set again. process() works in place on a batch of jobs and runs the resonant filters
 * among them together.
 */
#include "instrument/engine/VoiceFilter.h"

#include "instrument/engine/ValueConverters.h"
#include "instrument/model/ParameterIndices.h"

namespace fennik
{

namespace Parameter = SoundParameter;

namespace
{

constexpr std::size_t stepSize = 16;

// The controls of all filters, where they have them
static_assert ((int) OnePole::cutoff == 0 && (int) CombFilter::tuning == 0 && (int) Decimator::step == 0);
// setParameter() addresses these filters with the cutoff and resonance indices too, so it counts
// on the same places, 0 and 1.
static_assert ((int) CombFilter::feedback == 1 && (int) Decimator::levels == 1);
constexpr auto cutoff = StateVariableFilterOversample::cutoff, resonance = StateVariableFilterOversample::resonance;

} // namespace

AudioObject* VoiceFilter::getFilter()
{
    struct
    {
        AudioObject* operator() (AudioObject& object) const { return &object; }
        AudioObject* operator() (std::monostate) const { return nullptr; }
    } getObject;

    return std::visit (getObject, filter);
}

void VoiceFilter::setType (Type newType, float* combLine)
{
    type = newType;

    switch (type)
    {
        case Type::lowPass6:
        case Type::highPass6:
            filter.emplace<OnePole>().setParameter (OnePole::mode, type == Type::highPass6 ? 1.0f : 0.0f);
            break;

        case Type::comb:
            // Without a delay line there is no filter object: settings are ignored and process()
            // leaves the samples as they are.
            if (combLine != nullptr)
                filter.emplace<CombFilter> (combLine);
            else
                filter.emplace<std::monostate>();
            break;

        case Type::decimator: filter.emplace<Decimator>(); break;

        case Type::lowPass12:
        case Type::bandPass12:
        case Type::highPass12:
        case Type::notch12:
        case Type::lowPass24:
        case Type::bandPass24:
        case Type::highPass24:
        case Type::notch24:
        {
            // The mode is the distance from the first type of the same slope, so lowPass12 and
            // lowPass24 both give 0. The types of each slope must therefore stay in the order of
            // the filter's modes.
            const auto is24 = type >= Type::lowPass24;
            auto& resonant = is24 ? filter.emplace<StateVariableFilterOversample24>() : filter.emplace<StateVariableFilterOversample>();
            resonant.setParameter (StateVariableFilterOversample::mode, (float) type - (float) (is24 ? Type::lowPass24 : Type::lowPass12));
            break;
        }

        case Type::count: break;
    }

    if (auto* object = getFilter())
        object->prepare (stepSize, sampleRate);
}

void VoiceFilter::setParameter (int parameterOfFilter1, float value)
{
    auto* object = getFilter();

    if (object == nullptr)
        return;

    switch (parameterOfFilter1)
    {
        case Parameter::filter1Cutoff: object->setParameterFrom0to1 (cutoff, toCutoff (value, 1.0f / sampleRate)); break;

        case Parameter::filter1Resonance:
            // The one-pole types have no second control. This comparison relies on them coming
            // before the other types.
            if (type > Type::highPass6)
                object->setParameterFrom0to1 (resonance, value);
            break;

        case Parameter::filter1Fm:
            if (isResonant())
                object->setParameterFrom0to1 (StateVariableFilterOversample::drive, value);
            break;

        default: break;
    }
}

void VoiceFilter::start()
{
    if (auto* object = getFilter())
        object->noteOn (0, 0, 0, -1, -1, 0.0f, 0.0f);
}

void VoiceFilter::process (const Job* jobs, std::size_t numJobs)
{
    // There is room for mostJobs entries and no check, so numJobs must not be larger.
    StateVariableFilterOversample::Job resonant[mostJobs];
    std::size_t numResonant = 0;

    for (std::size_t i = 0; i < numJobs; ++i)
    {
        auto& job = jobs[i];
        auto* object = job.filter->getFilter();

        // The cast is unchecked: isResonant() may be true only while a state variable filter is
        // held.
        if (job.filter->isResonant())
            resonant[numResonant++] = { static_cast<StateVariableFilterOversample*> (object), job.samples, job.samples };
        else if (object != nullptr)
            object->processChannel16 (job.samples, job.samples);
    }

    // The resonant jobs run after all others, whatever their place in the list, so no job may
    // depend on the result of another.
    StateVariableFilterOversample::processSideBySide (resonant, numResonant, stepSize);
}

} // namespace fennik
