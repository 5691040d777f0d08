#pragma once

#include "instrument/common/ParameterFifo.h"
#include "instrument/model/ParameterDescriptor.h"
#include "instrument/shell/SharedText.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace fennik
{

/** One of the host's parameters. It looks like the parameter that it drives.

    Hosts read and write on any thread, while the documents belong to the message thread: everything that both need is here. A
    value from the host goes to the engine, which reports it to the documents. Until then the slot answers with it: a value that
    the slot already has never gets here, so it must not answer with an older one for a moment.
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
    float getPendingValue() const noexcept { return pending.load().value; }
    void forgetPendingValue() noexcept { pending = HostValue(); }

    /** What the engine reports from now on is no older than the host's value with this number. */
    void engineHas (uint32_t number) noexcept { heardNumber = number; }

    /** Whether the documents should take a value that the engine reports. Not if it is older than the slot's own, for the user
        would see the knob jump back. */
    bool acceptsFeedback() noexcept;

    /** The documents have the value that was accepted last. */
    void feedbackHasArrived() noexcept { pending.compare_exchange_strong (answered, HostValue()); }

    //==============================================================================
    /** What the host has set last, while the documents lack it. Its number, which a float can hold, tells it from an equal value
        before; 0 when there is none. */
    struct HostValue
    {
        float value = -1.0f;
        uint32_t number = 0;
    };

    /** Audio thread: the value for the engine. */
    HostValue takeHostValue() noexcept
    {
        const HostValue last = pending;
        takenNumber = last.number;
        return last;
    }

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
    static_assert (std::atomic<HostValue>::is_always_lock_free);

    const ParameterDescriptor& getDescriptor() const noexcept { return bipolar ? bipolarDescriptor : descriptor; }

    const int slotIndex;
    const ParameterDescriptor descriptor, bipolarDescriptor; // macros may go both ways
    ParameterFifo& engineQueue;

    std::atomic<float> documentValue { 0.0f };
    std::atomic<HostValue> pending { HostValue() };
    std::atomic<uint32_t> numHostChanges { 0 }, pendingSince { 0 }, takenNumber { 0 };
    std::atomic<bool> bipolar { false };

    // The message thread's
    uint32_t heardNumber = 0;
    HostValue answered; ///< by the accepted feedback

    SharedText name;
};

} // namespace fennik
