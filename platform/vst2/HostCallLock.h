#pragma once

namespace corvane
{

/** Keeps apart the threads that are in our code for the windows' sake: one at a time.

    While an editor is open, that is a thread of the host's, which may wait for a call that the host makes on another one. So that
    call doesn't wait for this thread, only for the moment in which it is not in our code.
*/
class WindowThread
{
public:
    /** While one lives, its thread is in our code. */
    class Stay
    {
    public:
        Stay() : before (hold (held() | windows)) {}
        ~Stay() { hold (before); }

    private:
        const int before;
    };

    /** While one lives, its thread is in a call to the host. They may stand in each other. */
    class Leave
    {
    public:
        Leave() : before (leave()) {}
        ~Leave() { comeBack (before); }

    private:
        const int before;
    };

    /** While one lives, no other thread makes JUCE's message thread, ends it or takes its place. To be had before the windows: whoever
        waits for the message thread's end must let it finish what it does there. Nobody has it while outside.
    */
    class Change
    {
    public:
        Change() : before (hold (held() | messageThread)) {}
        ~Change() { hold (before); }

    private:
        const int before;
    };

    /** For the message thread itself, whose loop is JUCE's. */
    static void move (bool toInside)    { hold (toInside ? windows : nothing); }

    static bool isInside() noexcept     { return (held() & windows) != 0; }

private:
    friend class HostCallLock;

    static constexpr int nothing = 0, windows = 1, messageThread = 2;

    static int held() noexcept;

    /** They return what the calling thread had. */
    static int hold (int wanted);
    static int leave();
    static void comeBack (int before);
};

/** Keeps all others out of what belongs to the message thread, while a host's call is answered on another one: also while that asks
    the host something.
*/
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
