#pragma once

/** JUCE's client finds them there. */
namespace Vst2
{
#include "pluginterfaces/vst2.x/aeffect.h"
#include "pluginterfaces/vst2.x/aeffectx.h"
} // namespace Vst2

#include <juce_events/juce_events.h>

#include <atomic>

namespace corvane
{

/** The host of an effect. With null, that of the newest: it is asked for an effect that doesn't know its own yet. */
std::atomic<Vst2::audioMasterCallback>& hostOf (Vst2::AEffect*);

/** What JUCE's client takes for the host. */
Vst2::VstIntPtr callHost (Vst2::AEffect*, Vst2::VstInt32 opcode, Vst2::VstInt32 index, Vst2::VstIntPtr value, void* data, float option);

/** Whether this thread is in one of our calls to a host. */
bool isInHost() noexcept;

/** Whether a thread that had the windows is in a call to the host for this effect. To be asked by one that has them. */
bool isHostBusyWith (const Vst2::AEffect*) noexcept;

/** While one lives, this thread answers a call of the host's. When it ends, the host hears what that has changed: values and latency always,
    names and programs unless the host has called from inside a call of ours.
*/
class AnswerToHost
{
public:
    AnswerToHost() noexcept;
    ~AnswerToHost();

private:
    const bool wasAnswering;
};

/** For an effect that goes. */
void forgetNotices (const Vst2::AEffect*);

/** With this, JUCE's client tells the host of new names, values and programs. JUCE leaves that to its message thread. In a host that has one
    lock for everything, the thread would wait for the lock, and the host's next call, which has the lock, for the thread. So what changes
    in an answer is told at its end.
*/
class NewsForHost : public juce::AsyncUpdater
{
public:
    void triggerAsyncUpdate();
};

} // namespace corvane
