#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

namespace corvane
{

/** Work on a thread of its own for which nobody has to wait, whatever the work itself waits for.

    At the end of this object the work is told to stop. Where it doesn't within a blink, because a name server or a disk gives no
    answer, it is left to itself; the plug-in's code then stays in memory for as long as the host lives.
*/
class Worker
{
public:
    /** What the work knows of the object that gave it. */
    class Owner
    {
    public:
        /** True as soon as the owner wants no more. */
        bool isGone() const noexcept { return hasLeft; }

        /** Calls this unless the owner is gone, who can't go meanwhile. Nowhere else may the work touch him, and here it may not wait. */
        template <class Function>
        void tell (Function&& function)
        {
            const std::lock_guard<std::mutex> guard (lock);

            if (! hasLeft)
                function();
        }

    private:
        friend class Worker;

        std::mutex lock;
        std::atomic<bool> hasLeft { false };
    };

    /** What it needs, the work has for itself or shares. */
    using Work = std::function<void (Owner&)>;

    /** The interruption wakes the work when it has to stop while it waits. It may take its time as well. */
    explicit Worker (Work, std::function<void()> interruption = {});
    ~Worker();

    Worker (const Worker&) = delete;
    Worker& operator= (const Worker&) = delete;

private:
    struct State;

    const std::shared_ptr<State> state;
    const std::function<void()> interrupt;
    std::thread thread;
};

} // namespace corvane
