#pragma once

#include "instrument/dsp/NanReporter.h"
#include "instrument/shell/AudioProcessor2.h"
#include "instrument/shell/InstrumentLog.h"

namespace fennik
{

/** Fennik, as the host creates it. */
class AurikAudioProcessor : public AudioProcessor2
{
public:
    AurikAudioProcessor();

    const juce::String getName() const override;
    bool hasEditor() const override { return true; }
    juce::AudioProcessorEditor* createEditor() override;

    //==============================================================================
    // The one program is the instrument, whatever the index.

    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram (int) override {}
    const juce::String getProgramName (int index) override;
    void changeProgramName (int index, const juce::String&) override;

    void getStateInformation (juce::MemoryBlock&) override;
    void setStateInformation (const void* data, int size) override;

private:
    const juce::SharedResourcePointer<InstrumentLog> log;
    const juce::SharedResourcePointer<NanLog> badNumbers; ///< writes to the log
};

} // namespace fennik
