/*
 * Runs a job on its own thread and, when the Worker is destroyed, waits up to 50 ms for its end.
 * The destructor marks the owner as gone, starts the interruption through a second Worker, then
 * joins the thread or detaches it. The thread shares the State, so lock and condition stay valid
 * after a detach.
 */
#include "Worker.h"

#include <dlfcn.h>

#include <condition_variable>

namespace corvane
{

struct Worker::State
{
    Owner owner;
    std::mutex lock;
    std::condition_variable end;
    bool hasEnded = false;
};

/** A thread that is still in the plug-in's code would end the host when that is unloaded. */
static void keepCodeInMemory()
{
    Dl_info code;

    if (dladdr (reinterpret_cast<void*> (&keepCodeInMemory), &code) != 0)
        dlopen (code.dli_fname, RTLD_LAZY | RTLD_NOLOAD | RTLD_NODELETE);
}

Worker::Worker (Work givenWork, std::function<void()> interruption)
    : state (std::make_shared<State>()), interrupt (std::move (interruption)),
      thread ([shared = state, work = std::move (givenWork)]() mutable
      {
          work (shared->owner);
          // Comes before hasEnded, so that what the job captured is destroyed by the time the
          // destructor sees the end.
          work = nullptr; // with all that it held

          const std::lock_guard<std::mutex> guard (shared->lock);
          shared->hasEnded = true;
          shared->end.notify_all();
      })
{
}

Worker::~Worker()
{
    constexpr std::chrono::milliseconds blink (50);

    {
        // Waits for a tell() that is under way; later ones find hasLeft set.
        const std::lock_guard<std::mutex> guard (state->owner.lock);
        state->owner.hasLeft = true;
    }

    std::unique_ptr<Worker> interrupter;
    std::unique_lock<std::mutex> guard (state->lock);

    if (interrupt != nullptr && ! state->hasEnded)
        interrupter = std::make_unique<Worker> ([wake = interrupt] (Owner&) { wake(); });

    if (state->end.wait_for (guard, blink, [this] { return state->hasEnded; }))
    {
        guard.unlock();
        thread.join();
        return;
    }

    keepCodeInMemory();
    thread.detach();
}

} // namespace corvane
