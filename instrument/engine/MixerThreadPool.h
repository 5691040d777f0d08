#pragma once

#include <atomic>
#include <cstdint>
#include <thread>
#include <vector>

namespace fennik
{

/** Runs the tasks of one thread, the audio thread, on several processors.

    The audio thread works along and waits for nobody but those who are in the middle of a task. The workers take its scheduling
    class, one step below its priority, so that they never keep it from its own work. They sleep between the jobs.
*/
class MixerThreadPool
{
public:
    /** Besides the thread that calls run(). */
    explicit MixerThreadPool (int numThreads);

    /** Waits for the threads to end. */
    ~MixerThreadPool();

    /** Calls task (0), task (1) and so on up to numTasks, in any order and at the same time, and returns when all are done. Wakes
        no more helpers than it is told to. */
    template <typename Task>
    void run (int numTasks, int mostHelpers, const Task& task) noexcept
    {
        run (numTasks, mostHelpers, [] (const void* object, int index) { (*static_cast<const Task*> (object)) (index); }, &task);
    }

private:
    using Function = void (*) (const void* object, int index);

    void run (int numTasks, int mostHelpers, Function, const void* taskContext) noexcept;
    void work();

    /** Answers whether this thread did the last of the job's tasks. */
    bool workOnJob() noexcept;
    bool claimTask (int& index) noexcept;
    void followPriority (int& current) noexcept;

    std::atomic<bool> shouldExit { false };

    // A job is written before it is announced, and stays until its last task is done.
    Function function = nullptr;
    const void* context = nullptr;

    /** The number of the job in the upper half, how many of its tasks are still to be claimed in the lower half: a thread that
        comes late can't take a task of the next job for one of the last. */
    std::atomic<std::uint64_t> unclaimed { 0 };
    std::atomic<std::uint32_t> unfinished { 0 };

    std::atomic<std::uint32_t> wakeUps { 0 };
    std::atomic<int> priorityOfWorkers { 0 };

    std::vector<std::thread> threads;
};

} // namespace fennik
