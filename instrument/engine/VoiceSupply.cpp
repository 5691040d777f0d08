/*
 * Hands out voices, none of them twice between two calls of prepare(). A shared counter picks the
 * next untouched voice; provide() makes it ready and queues it, take() reads the queue, and
 * takeOrMake() falls back on the counter when the queue is empty.
 */
#include "instrument/engine/VoiceSupply.h"

namespace fennik
{

void VoiceSupply::prepare (const Voices& newVoices, float sampleRate)
{
    const std::scoped_lock lock (preparation);

    for (auto& voice : newVoices)
        voice->prepare (sampleRate);

    voices = &newVoices;
    numTouched = 0;
    numWanted = 0;
    // An AbstractFifo keeps one place free, so 8 voices need 9.
    waiting.resize (newVoices.size() + 1);
    places.setTotalSize ((int) waiting.size());
}

void VoiceSupply::provide()
{
    const std::scoped_lock lock (preparation);

    while (places.getNumReady() < numWanted.load (std::memory_order_relaxed))
    {
        auto* voice = takeUntouched();

        if (voice == nullptr)
            return;

        voice->makeReady();
        places.write (1).forEach ([&] (int place) { waiting[(std::size_t) place] = voice; });
    }
}

Voice* VoiceSupply::take() noexcept
{
    Voice* voice = nullptr;
    places.read (1).forEach ([&] (int place) { voice = waiting[(std::size_t) place]; });
    return voice;
}

Voice* VoiceSupply::takeOrMake()
{
    if (auto* voice = take())
        return voice;

    auto* voice = takeUntouched();

    if (voice != nullptr)
        voice->makeReady();

    return voice;
}

/** Both threads may ask, and never get the same. */
Voice* VoiceSupply::takeUntouched() noexcept
{
    if (voices == nullptr || numTouched >= voices->size())
        return nullptr;

    // The other thread may have taken the last voice since the check above, so the number is
    // checked again.
    const auto number = numTouched.fetch_add (1, std::memory_order_relaxed);
    return number < voices->size() ? (*voices)[number].get() : nullptr;
}

} // namespace fennik
