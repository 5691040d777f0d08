#pragma once

namespace corvane
{

/** Knows which threads are in our code for the windows' sake.

    While an editor is open, that is a thread of the host's, which may wait for a call that the host makes on another one. So that
    call doesn't wait for this thread, only for the moment in which it is not in our code.
*/
class WindowThread
{
public:
    /** While one lives, its thread is in our code, or outside: asleep, or in a call to the host. They may stand in each other. */
    class Stay
    {
    public:
        explicit Stay (bool isInside) : wasInside (move (isInside)) {}
        ~Stay() { move (wasInside); }

    private:
        const bool wasInside;
    };

    /** Returns where the calling thread was. On its way in it waits for who keeps it out. */
    static bool move (bool toInside);
};

/** Keeps all others out of what belongs to the message thread, while a host's call is answered on another one. */
class HostCallLock
{
public:
    HostCallLock();
    ~HostCallLock();

    /** Whether this thread may touch what belongs to the message thread. */
    static bool mayTouchWindows();

private:
    const bool isNeeded;
};

} // namespace corvane
