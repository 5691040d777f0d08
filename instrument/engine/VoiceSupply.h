#pragma once

#include "instrument/engine/Voice.h"

#include <juce_core/juce_core.h>

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace fennik
{

/** The voices that have not played yet, on their way to the audio thread.

    To make one ready takes time and memory, and most never play. So the message thread makes some ready before notes need them. Only
    where it is late, as in a fast export, the audio thread has to help itself.
*/
class VoiceSupply
{
public:
    using Voices = std::vector<std::unique_ptr<Voice>>;

    /** Starts anew with all of these voices. Not while the audio thread runs. */
    void prepare (const Voices&, float sampleRate);

    /** Makes as many ready as the audio thread has asked for. Message thread. */
    void provide();

    /** How many more the next notes may need. Audio thread, as all that follows. */
    void askFor (int number) noexcept     { numWanted.store (number, std::memory_order_relaxed); }

    /** A voice that was made ready; null when none waits. */
    Voice* take() noexcept;

    /** Takes a voice or makes one ready; null when all are in use. */
    Voice* takeOrMake();

private:
    Voice* takeUntouched() noexcept;

    std::mutex preparation; ///< may not happen while voices are made ready
    const Voices* voices = nullptr;
    std::atomic<std::size_t> numTouched { 0 };

    std::atomic<int> numWanted { 0 };
    std::vector<Voice*> waiting;
    juce::AbstractFifo places { 1 };
};

} // namespace fennik
