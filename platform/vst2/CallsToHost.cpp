#include "CallsToHost.h"

#include "HostCallLock.h"

#include <algorithm>
#include <array>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <vector>

namespace corvane
{

namespace
{

thread_local bool isThisThreadInHost = false;

/** Whether this thread answers a call of the host's, and whether it will have something to tell afterwards. */
thread_local bool isAnswering = false, hasNotices = false;

/** The effects for which threads with the windows call the host. They have the windows when they change this. */
std::array<const Vst2::AEffect*, 16> effectsInHost {};

class CallToHost
{
public:
    explicit CallToHost (const Vst2::AEffect* effect)
    {
        if (effect != nullptr && WindowThread::isInside())
            place = std::find (effectsInHost.begin(), effectsInHost.end(), nullptr);

        if (place != effectsInHost.end())
            *place = effect;

        isOutside.emplace();
    }

    ~CallToHost()
    {
        isOutside.reset();

        if (place != effectsInHost.end())
            *place = nullptr;
    }

private:
    decltype (effectsInHost)::iterator place = effectsInHost.end();
    std::optional<WindowThread::Leave> isOutside;
    const juce::ScopedValueSetter<bool> isCalling { isThisThreadInHost, true }, isOutsideOfAnswer { isAnswering, false };
};

/** A change that the host is to hear of. JUCE keeps a parameter locked while it tells of its gestures and values. The host would then be
    called under that lock, and whoever changes the same parameter on another thread would keep this one from coming back.
*/
struct Notice
{
    std::thread::id teller;
    Vst2::AEffect* effect;
    Vst2::VstInt32 opcode, index;
    float value;
};

/** They stay when the process ends, as threads may still be at work. */
struct Notices
{
    std::mutex lock;
    std::vector<Notice> list;
};

auto& notices = *new Notices;

constexpr bool isNotice (Vst2::VstInt32 opcode) noexcept
{
    return opcode == Vst2::audioMasterAutomate || opcode == Vst2::audioMasterBeginEdit || opcode == Vst2::audioMasterEndEdit
           || opcode == Vst2::audioMasterUpdateDisplay || opcode == Vst2::audioMasterIOChanged;
}

/** The next one that this thread has to tell. */
std::optional<Notice> takeNotice()
{
    const auto isOwn = [] (auto& notice) { return notice.teller == std::this_thread::get_id(); };
    const std::lock_guard<std::mutex> guard (notices.lock);
    const auto place = std::find_if (notices.list.begin(), notices.list.end(), isOwn);

    if (place == notices.list.end())
        return {};

    const auto notice = *place;
    notices.list.erase (place);
    return notice;
}

} // namespace

std::atomic<Vst2::audioMasterCallback>& hostOf (Vst2::AEffect* effect)
{
    static std::atomic<Vst2::audioMasterCallback> newest { nullptr };

    // The end of the effect's record belongs to nobody else. The entry point has something there, too.
    return effect != nullptr ? *reinterpret_cast<std::atomic<Vst2::audioMasterCallback>*> (effect->future + sizeof (void*)) : newest;
}

Vst2::VstIntPtr callHost (Vst2::AEffect* effect, Vst2::VstInt32 opcode, Vst2::VstInt32 index, Vst2::VstIntPtr value, void* data, float option)
{
    if (isNotice (opcode) && isAnswering)
    {
        // What the host changes from inside a call of ours is no news to it. One that selects each program to read its name would be told
        // of each, and begin again.
        if (opcode == Vst2::audioMasterUpdateDisplay && isThisThreadInHost)
            return 1;

        const auto teller = std::this_thread::get_id();
        const auto isSameNews = [=] (auto& other) { return other.teller == teller && other.effect == effect && other.opcode == opcode; };
        const std::lock_guard<std::mutex> guard (notices.lock);

        if (opcode != Vst2::audioMasterUpdateDisplay || std::none_of (notices.list.begin(), notices.list.end(), isSameNews))
            notices.list.push_back ({ teller, effect, opcode, index, option });

        hasNotices = true;
        return 1;
    }

    const auto ownHost = hostOf (effect).load();
    const auto host = ownHost != nullptr ? ownHost : hostOf (nullptr).load();
    const auto asksForAudio = opcode == Vst2::audioMasterGetTime || opcode == Vst2::audioMasterGetCurrentProcessLevel
                           || opcode == Vst2::audioMasterProcessEvents;

    if (asksForAudio)
        return host (effect, opcode, index, value, data, option);

    const CallToHost isCalling (effect);

    // Ardour looks up the song's tempo when a gesture begins, and crashes on a thread that has never asked for the time.
    if (opcode == Vst2::audioMasterBeginEdit)
        host (effect, Vst2::audioMasterGetTime, 0, Vst2::kVstPpqPosValid | Vst2::kVstTempoValid, nullptr, 0.0f);

    return host (effect, opcode, index, value, data, option);
}

bool isInHost() noexcept { return isThisThreadInHost; }

bool isHostBusyWith (const Vst2::AEffect* effect) noexcept
{
    return std::find (effectsInHost.begin(), effectsInHost.end(), effect) != effectsInHost.end();
}

//==============================================================================
AnswerToHost::AnswerToHost() noexcept : wasAnswering (std::exchange (isAnswering, true)) {}

/** Each thread tells its own: the host may be about to remove what others have changed, and takes gestures from its windows' thread alone. */
AnswerToHost::~AnswerToHost()
{
    isAnswering = wasAnswering;

    if (isAnswering || ! std::exchange (hasNotices, false))
        return;

    // Comes first: nobody removes the effect between the notice's leaving the list and the call.
    const WindowThread::Stay isInside;

    while (const auto notice = takeNotice())
        callHost (notice->effect, notice->opcode, notice->index, 0, nullptr, notice->value);
}

void forgetNotices (const Vst2::AEffect* effect)
{
    const std::lock_guard<std::mutex> guard (notices.lock);
    auto& list = notices.list;
    list.erase (std::remove_if (list.begin(), list.end(), [=] (auto& notice) { return notice.effect == effect; }), list.end());
}

//==============================================================================
void NewsForHost::triggerAsyncUpdate()
{
    // What already waits for the message thread is somebody else's news. It would be lost with what the host itself changes from inside a call.
    const auto isLeftToMessageThread = isThisThreadInHost && isUpdatePending();

    if (isAnswering && ! isLeftToMessageThread)
        handleAsyncUpdate();
    else
        AsyncUpdater::triggerAsyncUpdate();
}

} // namespace corvane
