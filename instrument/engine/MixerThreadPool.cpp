/*
 * Shares out the tasks of a job through one atomic counter, from which the caller and the woken
 * workers claim them until none is left. run() fills in the job, publishes it through unclaimed,
 * wakes helpers through wakeUps and then claims tasks itself. A second counter, unfinished, tells
 * it when the last claimed task has ended. The job's fields have no lock, so one run() must return
 * before the next begins.
 */
#include "instrument/engine/MixerThreadPool.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <algorithm>
#include <climits>

#include <linux/futex.h>
#include <pthread.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace fennik
{

namespace
{

// A futex sleeps and wakes without the mutex that the standard's condition variables need.
static_assert (sizeof (std::atomic<std::uint32_t>) == sizeof (std::uint32_t));

void sleepWhile (std::atomic<std::uint32_t>& word, std::uint32_t value) noexcept
{
    // The kernel compares the word with the value before it sleeps, so a change just before the
    // call isn't missed. It may also return early, so callers look at their condition again.
    syscall (SYS_futex, &word, FUTEX_WAIT_PRIVATE, value, nullptr, nullptr, 0);
}

void wake (std::atomic<std::uint32_t>& word, int numThreads) noexcept
{
    syscall (SYS_futex, &word, FUTEX_WAKE_PRIVATE, numThreads, nullptr, nullptr, 0);
}

/** 0 outside the realtime classes. */
int getRealtimePriority() noexcept
{
    int policy = 0;
    sched_param parameters {};
    pthread_getschedparam (pthread_self(), &policy, &parameters);
    return policy == SCHED_FIFO || policy == SCHED_RR ? parameters.sched_priority : 0;
}

/** Rather a little work in vain than a sleep, as long as a voice may take. */
constexpr int spinsBeforeSleep = 2000;

} // namespace

MixerThreadPool::MixerThreadPool (int numThreads)
{
    for (int i = 0; i < numThreads; ++i)
        threads.emplace_back ([this] { work(); });
}

MixerThreadPool::~MixerThreadPool()
{
    // Comes before the new count: a worker that has seen the count also sees the flag, and one
    // that holds the old count doesn't fall asleep.
    shouldExit = true;
    ++wakeUps;
    wake (wakeUps, INT_MAX);

    for (auto& thread : threads)
        thread.join();
}

void MixerThreadPool::run (int numTasks, int mostHelpers, Function newFunction, const void* newContext) noexcept
{
    // The caller takes tasks too, so 4 tasks need no more than 3 helpers.
    const auto numHelpers = std::min ({ mostHelpers, numTasks - 1, (int) threads.size() });

    if (numHelpers <= 0)
    {
        for (int i = 0; i < numTasks; ++i)
            newFunction (newContext, i);

        return;
    }

    function = newFunction;
    context = newContext;
    priorityOfWorkers.store (std::max (0, getRealtimePriority() - 1), std::memory_order_relaxed);
    unfinished.store ((std::uint32_t) numTasks, std::memory_order_relaxed);

    const auto nextJob = (unclaimed.load (std::memory_order_relaxed) >> 32) + 1;
    // The release shows function, context and unfinished to every thread that claims a task of
    // this job.
    unclaimed.store (nextJob << 32 | (std::uint32_t) numTasks, std::memory_order_release);

    wakeUps.fetch_add (1, std::memory_order_release);
    wake (wakeUps, numHelpers);

    workOnJob();

    for (int spins = 0; auto left = unfinished.load (std::memory_order_acquire); ++spins)
        if (spins >= spinsBeforeSleep)
            sleepWhile (unfinished, left);
}

bool MixerThreadPool::claimTask (int& index) noexcept
{
    auto state = unclaimed.load (std::memory_order_acquire);

    while ((std::uint32_t) state != 0)
    {
        // On failure, state holds the newest value for the next try. Indices count down: 3 tasks
        // are claimed as 2, 1, 0.
        if (unclaimed.compare_exchange_weak (state, state - 1, std::memory_order_acq_rel, std::memory_order_acquire))
        {
            index = (int) (std::uint32_t) state - 1;
            return true;
        }
    }

    return false;
}

bool MixerThreadPool::workOnJob() noexcept
{
    bool finishedIt = false;

    for (int index; claimTask (index);)
    {
        function (context, index);
        finishedIt = unfinished.fetch_sub (1, std::memory_order_acq_rel) == 1;
    }

    return finishedIt;
}

void MixerThreadPool::work()
{
    pthread_setname_np (pthread_self(), "fennik voices");
    const juce::ScopedNoDenormals noDenormals;
    int priority = 0;

    while (! shouldExit)
    {
        // Read before looking for work: a job announced after this changes the word, and the sleep
        // below returns at once.
        const auto seen = wakeUps.load (std::memory_order_acquire);
        followPriority (priority);

        if (workOnJob())
            wake (unfinished, 1);

        if (! shouldExit)
            sleepWhile (wakeUps, seen);
    }
}

void MixerThreadPool::followPriority (int& current) noexcept
{
    const auto wanted = priorityOfWorkers.load (std::memory_order_relaxed);

    if (wanted == current)
        return;

    sched_param parameters {};
    parameters.sched_priority = wanted;
    pthread_setschedparam (pthread_self(), wanted > 0 ? SCHED_FIFO : SCHED_OTHER, &parameters);
    current = wanted;
}

} // namespace fennik
