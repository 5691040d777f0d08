#pragma once

#include "BandParameters.h"
#include "ParameterChangeBroadcaster.h"
#include "effects/framework/dsp/FilterBase.h"

namespace corvane
{

/** A set of filter bands that follows an effect's parameters, for drawing and editing their responses. It belongs to the
    message thread and has filters of its own; the sound goes through the processor's.
*/
class FilterCollectionBase
{
public:
    struct Listener
    {
        virtual ~Listener() = default;
        virtual void filtersChanged() = 0;
    };

    virtual ~FilterCollectionBase() = default;

    virtual double getSampleRate() const = 0;

    /** Tells no listener. */
    virtual void setSampleRate (double) = 0;

    /** Designs the bands again whose settings changed. Call it before using their filters. */
    virtual void updateFilters() = 0;

    virtual int getNumFilters() const = 0;

    /** The updated bands in order: all of them, or those that are on. */
    virtual std::vector<const FilterBase*> getFilters (bool onlyEnabled) = 0;

    virtual bool isBandEnabled (int band) const = 0;

    virtual BandParameterMap getBandParameterMap (int band) const = 0;

    void addListener (Listener* listener)       { listeners.add (listener); }
    void removeListener (Listener* listener)    { listeners.remove (listener); }

protected:
    juce::ListenerList<Listener> listeners;
};

/** Implements the collection for a filter type; an effect says which parameters feed a band and how it is designed. */
template <typename Filter, int numBands>
class FilterCollection : public FilterCollectionBase,
                         private ParameterChangeBroadcaster::Listener
{
public:
    FilterCollection (CorvaneAudioProcessor& p, const juce::StringArray& parameterIDs)
        : owner (p), broadcaster (p, parameterIDs)
    {
        broadcaster.addListener (this);
    }

    double getSampleRate() const override           { return sampleRate; }
    void setSampleRate (double newRate) override    { sampleRate = newRate; isDirty = true; }
    int getNumFilters() const override              { return numBands; }
    bool isBandEnabled (int band) const override    { return bands[(size_t) band].designed.state == BandParameters::on; }

    void updateFilters() override
    {
        if (! std::exchange (isDirty, false))
            return;

        for (int i = 0; i < numBands; ++i)
        {
            auto& band = bands[(size_t) i];
            const auto wanted = getBandParameters (i);

            const auto staysRemoved = wanted.state == BandParameters::removed && band.designed.state == BandParameters::removed;

            if (staysRemoved || wanted == band.designed)
                continue;

            designFilter (band.filter, wanted);
            band.designed = wanted;
        }
    }

    std::vector<const FilterBase*> getFilters (bool onlyEnabled) override
    {
        updateFilters();
        std::vector<const FilterBase*> result;

        for (int i = 0; i < numBands; ++i)
            if (! onlyEnabled || isBandEnabled (i))
                result.push_back (&bands[(size_t) i].filter);

        return result;
    }

protected:
    virtual void designFilter (Filter&, const BandParameters&) = 0;

    BandParameters getBandParameters (int band) const
    {
        const auto map = getBandParameterMap (band);

        const auto value = [this] (int index, float fallback)
        {
            return index < 0 ? fallback : owner.parameters.getRawParameterValue (owner.getParameterIDForIndex (index))->load();
        };

        return { sampleRate, value (map.frequency, 1000.0f), value (map.q, 1.0f), value (map.gain, 1.0f),
                 juce::roundToInt (value (map.shape, 0.0f)), juce::roundToInt (value (map.slope, 1.0f)),
                 juce::roundToInt (value (map.state, BandParameters::on)) };
    }

    struct Band
    {
        BandParameters designed;
        Filter filter;
    };

    std::array<Band, numBands> bands;

private:
    void parametersChanged() override
    {
        isDirty = true;
        listeners.call (&FilterCollectionBase::Listener::filtersChanged);
    }

    CorvaneAudioProcessor& owner;
    ParameterChangeBroadcaster broadcaster;
    bool isDirty = true;
    double sampleRate = 44100.0;
};

} // namespace corvane
