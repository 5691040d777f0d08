#pragma once

#include "GraphicDisplayComponent.h"

#include "instrument/dsp/SineOsc.h"
#include "instrument/dsp/Wavetable.h"

namespace fennik
{

/** A cycle of an oscillator. A line shows where in it notes begin, broken while they begin anywhere. */
class OscillatorDisplayComponent : public GraphicDisplayComponent
{
public:
    void setTint (juce::Colour) override;

protected:
    OscillatorDisplayComponent (std::initializer_list<float> initialValues, std::size_t placeOfStartPhase);

    /** How many cycles are heard in one of the oscillator's own, when it is synced to them. */
    static float getNumSyncedCycles (float sync) { return std::exp2 (5.0f * sync); }

private:
    void paintGuides (juce::Graphics&) final;

    const std::size_t startPhase;
};

class SineDisplayComponent final : public OscillatorDisplayComponent
{
public:
    enum Values
    {
        asymmetry,
        shape,
        saturation,
        sync,
        startPhase
    };

    SineDisplayComponent();

private:
    void makeLevels (std::vector<float>&) override;

    SineOsc oscillator;
};

class WaveDisplayComponent : public OscillatorDisplayComponent
{
public:
    enum Values
    {
        sync,
        startPhase
    };

    explicit WaveDisplayComponent (const Wavetable& waveToShow) : OscillatorDisplayComponent ({ 0.0f, 0.0f }, startPhase), wave (waveToShow) {}

private:
    void makeLevels (std::vector<float>&) override;

    const Wavetable& wave;
};

struct TriangleDisplayComponent final : WaveDisplayComponent
{
    TriangleDisplayComponent() : WaveDisplayComponent (Wavetable::getTriangle()) {}
};

struct SawDownDisplayComponent final : WaveDisplayComponent
{
    SawDownDisplayComponent() : WaveDisplayComponent (Wavetable::getSaw()) {}
};

class PulseDisplayComponent final : public OscillatorDisplayComponent
{
public:
    enum Values
    {
        width,
        sync,
        startPhase
    };

    PulseDisplayComponent() : OscillatorDisplayComponent ({ 1.0f, 0.0f, 0.0f }, startPhase) {}

private:
    void makeLevels (std::vector<float>&) override;
};

} // namespace fennik
