#pragma once

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

namespace corvane
{

/** Keeps a host's audio calls away from what it changes beside them. They never wait: while something changes, and while the effect is
    switched off, they are turned away. Who wants to change something waits for the call that is under way.
*/
class AudioGate
{
public:
    class AudioCall
    {
    public:
        explicit AudioCall (AudioGate& g) noexcept : gate (g)
        {
            ++gate.numCalls;
            isLetIn = gate.numChanges == 0 && ! gate.isOff;
        }

        ~AudioCall() { --gate.numCalls; }

        bool isLetIn;

    private:
        AudioGate& gate;
    };

    /** Hosts may begin another one from inside our calls to them. */
    class Change
    {
    public:
        explicit Change (AudioGate& g) : gate (g), guard (g.lock)
        {
            ++gate.numChanges;

            while (gate.numCalls > 0)
                std::this_thread::sleep_for (std::chrono::microseconds (20));
        }

        ~Change() { --gate.numChanges; }

    private:
        AudioGate& gate;
        const std::lock_guard<std::recursive_mutex> guard;
    };

    /** Some hosts never switch an effect on, and send audio all the same. */
    void setOff (bool shouldBeOff) noexcept    { isOff = shouldBeOff; }

private:
    std::recursive_mutex lock;
    std::atomic<int> numCalls { 0 }, numChanges { 0 };
    std::atomic<bool> isOff { false };
};

} // namespace corvane
