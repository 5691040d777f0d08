#pragma once

#include <set>
#include <string>

namespace host
{

/** Notes what its own thread does while it lives that can make audio late: taking or giving back memory, waiting for
    another thread, opening, reading or writing files and sockets.

    It can follow the threads that its own one waits for, in whatever way it waits: another thread that is about to take
    memory, sleep or open a file is held back, and if that keeps the watched thread from getting done, it is one of them.
    Only one watch at a time may follow others.

    It sees the calls of everything that the program loads, for this program's own functions stand in front of the
    system's. A build with sanitizers sees nothing, because they do the same.
*/
class RealtimeWatch
{
public:
    /** Adds one line for each kind of fault and place, e.g. "malloc < Zindle.so+0x2f1a0 < Zindle.so+0x31bb4". A build with
        debug information knows the places: addr2line -Cfie Zindle.so 0x2f1a0
    */
    explicit RealtimeWatch (std::set<std::string>& faults, bool followsWorkers = false);
    ~RealtimeWatch();

    /** Looks away: the plug-in has called its host. */
    class Pause
    {
    public:
        Pause() noexcept;
        ~Pause();

    private:
        const int previous;
    };

    static bool canSee() noexcept;

private:
    std::set<std::string>& faults;
    const bool followsWorkers;
};

} // namespace host
