#pragma once

#include "instrument/common/ParameterFifo.h"
#include "instrument/model/ParameterDescriptor.h"
#include "instrument/shell/SharedText.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace fennik
{

/** One of the host's parameters. It looks like the parameter that it drives.

    Hosts read and write on any thread, while the documents belong to the message thread: everything that both need is here. A
    value from the host goes to the engine, which reports it to the documents. Until then the slot answers with it.
*/
class AutomationSlot : public juce::AudioProcessorParameter
{
public:
    AutomationSlot (int slot, ParameterFifo& changesForEngine);

    //==============================================================================
    // For the controller, on the message thread

    void setName (const juce::String& newName) { name.set (newName); }
    void setBipolar (bool isBipolar) noexcept { bipolar = isBipolar; }
    void setDocumentValue (float value) noexcept { documentValue = value; }

    /** The value that the documents still lack, or a negative one. */
    float getPendingValue() const noexcept { return pendingValue; }
    void forgetPendingValue() noexcept { pendingValue = nothing; }

    /** Whether the documents should take a value that the engine reports. Not if it is older than the slot's own, for the user
        would see the knob jump back. */
    bool acceptsFeedback (float reported) noexcept;

    //==============================================================================
    float getValue() const override;
    void setValue (float) override;
    float getDefaultValue() const override;
    juce::String getName (int maximumLength) const override;
    juce::String getLabel() const override;
    int getNumSteps() const override;
    juce::String getText (float value, int maximumLength) const override;
    float getValueForText (const juce::String&) const override;

private:
    static constexpr float nothing = -1.0f;

    const ParameterDescriptor& getDescriptor() const noexcept { return bipolar ? bipolarDescriptor : descriptor; }

    const int slotIndex;
    const ParameterDescriptor descriptor, bipolarDescriptor; // macros may go both ways
    ParameterFifo& engineQueue;

    std::atomic<float> documentValue { 0.0f }, pendingValue { nothing };
    std::atomic<juce::uint32> pendingSince { 0 };
    std::atomic<bool> bipolar { false };

    SharedText name;
};

} // namespace fennik
