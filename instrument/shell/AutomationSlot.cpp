/*
 * Stands between a host that reads and writes on its own threads and the documents behind the
 * window. A value from the host is kept as pending under a new number and queued for the engine;
 * reads answer with it until the documents have caught up, then with the documents' value. Names
 * of units, steps, texts and defaults come from the descriptor of the parameter that the slot
 * drives.
 */
#include "instrument/shell/AutomationSlot.h"

#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/AutomationTarget.h"
#include "instrument/model/DisplayKind.h"

namespace fennik
{

namespace
{

const ParameterDescriptor& getTargetDescriptor (int slot)
{
    const AutomationTarget target = getAutomationTarget (slot);
    return AurikParameterManager::getDescriptor (target.type, target.index);
}

ParameterDescriptor withTwoDirections (ParameterDescriptor descriptor)
{
    descriptor.displayKind = DisplayKind::wholeBipolarPercent;
    descriptor.defaultValue = 0.5f;
    return descriptor;
}

} // namespace

AutomationSlot::AutomationSlot (int slot, ParameterFifo& changesForEngine)
    : slotIndex (slot), descriptor (getTargetDescriptor (slot)), bipolarDescriptor (withTwoDirections (descriptor)),
      engineQueue (changesForEngine)
{
}

bool AutomationSlot::acceptsFeedback() noexcept
{
    // What the engine has taken, it reports within a block or two. Otherwise a queue was full and has lost it.
    constexpr uint32_t longestWayMs = 500;

    // Kept for feedbackHasArrived, which clears the pending value only if the host has not set
    // another one since.
    answered = pending;
    return answered.number == 0 || answered.number == heardNumber
           || (answered.number == takenNumber && juce::Time::getMillisecondCounter() - pendingSince >= longestWayMs);
}

//==============================================================================
float AutomationSlot::getValue() const
{
    const HostValue last = pending;
    return last.number != 0 ? last.value : documentValue.load();
}

void AutomationSlot::setValue (float value)
{
    if (! std::isfinite (value))
        return;

    value = juce::jlimit (0.0f, 1.0f, value);
    // The time goes first, so that whoever sees the new number does not measure its age from the
    // change before.
    pendingSince = juce::Time::getMillisecondCounter();
    // Numbers run from 1 to 0xffffff and start over, which leaves 0 to mean that nothing is
    // pending: a count of 0 gives 1, and a count of 0xffffff gives 1 again.
    pending = HostValue { value, 1 + numHostChanges++ % 0xffffff };
    engineQueue.push ({ slotIndex, value });
}

float AutomationSlot::getDefaultValue() const
{
    return getDescriptor().getNormalisedDefault();
}

juce::String AutomationSlot::getName (int maximumLength) const
{
    return name.get().substring (0, maximumLength);
}

juce::String AutomationSlot::getLabel() const
{
    return juce::String::fromUTF8 (descriptor.unit);
}

int AutomationSlot::getNumSteps() const
{
    return descriptor.isStepped() ? (int) descriptor.numSteps : AudioProcessorParameter::getNumSteps();
}

juce::String AutomationSlot::getText (float value, int) const
{
    return AurikParameterManager::getValueText (getDescriptor(), value);
}

float AutomationSlot::getValueForText (const juce::String& text) const
{
    const auto typed = text.toStdString();
    return AurikParameterManager::canRead (getDescriptor(), typed) ? AurikParameterManager::getValueFromText (getDescriptor(), typed) : getValue();
}

} // namespace fennik
