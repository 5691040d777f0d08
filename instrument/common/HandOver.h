#pragma once

#include <atomic>
#include <memory>
#include <utility>

namespace fennik
{

/** Passes things that were built elsewhere to the audio thread, and brings back those it no longer uses.

    Nobody waits: a builder offers, the audio thread takes at the start of a block, and what was in use until then travels
    back to be freed by collect(). One thread collects, the message thread. Whatever that thread finds with get() therefore
    stays alive until it collects again, even if the audio thread moves on in the meantime.
*/
template <typename Type>
class HandOver
{
public:
    HandOver() = default;
    HandOver (const HandOver&) = delete;
    HandOver& operator= (const HandOver&) = delete;

    ~HandOver()
    {
        collect();
        delete waiting.load();
        delete inUse.load();
    }

    /** Offers an object, or nothing, in place of an earlier offer that was not taken yet. Any thread but the audio thread. */
    void offer (std::unique_ptr<Type> object)
    {
        delete waiting.exchange (new Parcel { std::move (object), nullptr }, std::memory_order_acq_rel);
    }

    /** Frees what the audio thread has finished with. Message thread. */
    void collect()
    {
        for (auto* parcel = finished.exchange (nullptr, std::memory_order_acquire); parcel != nullptr;)
            delete std::exchange (parcel, parcel->next);
    }

    bool isWaiting() const noexcept    { return waiting.load (std::memory_order_relaxed) != nullptr; }

    /** Puts the waiting offer to use; false when there was none. Audio thread. */
    bool take() noexcept
    {
        if (! isWaiting())
            return false;

        // The waiting offer may have been replaced meanwhile, but never withdrawn.
        if (auto* previous = inUse.exchange (waiting.exchange (nullptr, std::memory_order_acquire), std::memory_order_acq_rel))
        {
            previous->next = finished.load (std::memory_order_relaxed);
            while (! finished.compare_exchange_weak (previous->next, previous, std::memory_order_release, std::memory_order_relaxed)) {}
        }

        return true;
    }

    /** The object in use, if any. Audio thread and message thread. */
    Type* get() const noexcept
    {
        auto* parcel = inUse.load (std::memory_order_acquire);
        return parcel != nullptr ? parcel->object.get() : nullptr;
    }

private:
    struct Parcel
    {
        std::unique_ptr<Type> object;
        Parcel* next;
    };

    std::atomic<Parcel*> waiting { nullptr }, inUse { nullptr }, finished { nullptr };
};

} // namespace fennik
