/*
 * Puts functions of its own in front of the C library's for memory, locks, sleeping, files and
 * sockets, to note calls that can make audio late. What note() does depends on the thread's
 * attention: a watched thread writes to its own list, a followed one is held back first and writes
 * to a shared list if the watch proves to wait for it. A RealtimeWatch sets the attention of the
 * thread that makes it, so it must be destroyed there too. Its destructor turns the lists into
 * text.
 */
#include "RealtimeWatch.h"

#include <array>
#include <atomic>
#include <cerrno>
#include <cstdarg>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <poll.h>
#include <pthread.h>
#include <sched.h>
#include <semaphore.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>
#include <utility>

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define CAN_SEE 0
#else
#define CAN_SEE 1
#endif

namespace host
{

namespace
{

struct Fault
{
    // Kept as a pointer, not copied: the callers pass string literals.
    const char* what;
    std::array<void*, 24> calls;
    int numCalls;
};

/** A full list keeps its first entries. */
struct FaultList
{
    // Fixed room, because entries are added in the middle of malloc and must not ask for memory
    // themselves.
    std::array<Fault, 64> faults;
    size_t size = 0;

    void add (const char* what) noexcept
    {
        if (size == faults.size())
            return;

        auto& fault = faults[size++];
        fault.what = what;
        fault.numCalls = backtrace (fault.calls.data(), (int) fault.calls.size());
    }
};

/** What becomes of a call that makes its thread late. */
enum class Attention { followed, watched, away };

// Threads start as followed. One is watched from a watch's constructor to its destructor, and away
// while this code itself works or a Pause lives, so that such calls go unnoted.
thread_local Attention attention = Attention::followed;
thread_local FaultList noted; ///< of the watched thread

// What the threads share that a watched one may be waiting for.
std::atomic<unsigned> followingWatch { 0 }; ///< the number of the watch that follows them; 0: none does
std::atomic_flag workersAreNoting = ATOMIC_FLAG_INIT;
FaultList notedByWorkers;

class WorkersLock
{
public:
    WorkersLock() noexcept
    {
        while (workersAreNoting.test_and_set())
            sched_yield();
    }

    ~WorkersLock() { workersAreNoting.clear(); }
};

#if CAN_SEE
// Once a thread has proved to hold up a watch, this stays true for the rest of its life, so its
// later faults are noted without another half second of waiting.
thread_local bool isWaitedFor = false;

/** Stays here until the watch ends, or has lasted for so long that it must be waiting for this thread. */
bool keepsWatchFromEnding() noexcept
{
    constexpr timespec moment { 0, 100'000 };
    constexpr int longestAudioCallMs = 500;
    // Numbers differ from watch to watch, so the end is noticed even if the next watch has begun
    // between two looks.
    const auto watch = followingWatch.load();
    timespec start, now;
    clock_gettime (CLOCK_MONOTONIC, &start);

    if (watch == 0)
        return false; // it has just ended

    // The nanoseconds may go backwards across a second: from 1.9 s to 2.4 s gives 1000 - 500 = 500
    // ms, which ends the loop.
    do
    {
        syscall (SYS_nanosleep, &moment, nullptr);
        clock_gettime (CLOCK_MONOTONIC, &now);

        if (followingWatch != watch)
            return false;
    } while ((now.tv_sec - start.tv_sec) * 1000 + (now.tv_nsec - start.tv_nsec) / 1'000'000 < longestAudioCallMs);

    return true;
}

// Called before the real function runs, so a followed thread is held back without yet having taken
// memory or opened the file. It may stay here for half a second.
void note (const char* what) noexcept
{
    if (attention == Attention::away || (attention == Attention::followed && followingWatch == 0))
        return;

    // Noting may itself call replaced functions; without this they would come back here without
    // end.
    const auto previous = std::exchange (attention, Attention::away);

    if (previous == Attention::watched)
    {
        noted.add (what);
    }
    else if (isWaitedFor = isWaitedFor || keepsWatchFromEnding(); isWaitedFor)
    {
        // Taken after the wait, so threads held back at the same time do not keep each other out.
        const WorkersLock lock;
        notedByWorkers.add (what);
    }

    attention = previous;
}

/** A worker that waits for work does nothing wrong. */
void noteWait (const char* what) noexcept
{
    if (attention == Attention::watched)
        note (what);
}
#endif

/** The calls from the fault outwards until they come from this program. */
std::string describe (const Fault& fault)
{
    Dl_info here {}, place {};
    dladdr (reinterpret_cast<void*> (&describe), &here);
    std::string text = fault.what;
    bool isOutside = false;

    for (int i = 0; i < fault.numCalls; ++i)
    {
        const auto wasOutside = isOutside;
        isOutside = dladdr (fault.calls[(size_t) i], &place) != 0 && place.dli_fbase != here.dli_fbase;

        // Leading frames of our own are skipped, and the first one after outside frames ends the
        // text: own, own, A, B, own gives A and B.
        if (wasOutside && ! isOutside)
            break;

        if (! isOutside)
            continue;

        const auto* slash = std::strrchr (place.dli_fname, '/');
        char offset[32];
        // Offsets from the load address do not depend on where a library was loaded, so equal
        // faults give equal lines, which the set merges.
        std::snprintf (offset, sizeof (offset), "+0x%zx", (size_t) (static_cast<char*> (fault.calls[(size_t) i]) - static_cast<char*> (place.dli_fbase)));
        text += std::string (" < ") + (slash != nullptr ? slash + 1 : place.dli_fname) + offset;
    }

    return text;
}

} // namespace

// The set is held by reference and filled in the destructor, so it must outlive the watch.
RealtimeWatch::RealtimeWatch (std::set<std::string>& f, bool follows) : faults (f), followsWorkers (follows)
{
    // The first backtrace of a program loads a library.
    static const auto isReady = [] { void* call; return backtrace (&call, 1); }();
    static_cast<void> (isReady);

    // The destructor leaves this thread's list as it is, so an earlier watch's entries are dropped
    // here.
    noted.size = 0;

    if (followsWorkers)
    {
        static std::atomic<unsigned> numWatches { 0 };
        followingWatch = ++numWatches;
    }

    // Last, so that the preparations above are not noted.
    attention = Attention::watched;
}

RealtimeWatch::~RealtimeWatch()
{
    // First, since building the texts takes memory.
    attention = Attention::away;

    if (followsWorkers)
    {
        // Lets go of threads still held back before the shared list is read: they see the changed
        // number and stop waiting.
        followingWatch = 0;
        const WorkersLock lock;

        for (size_t i = 0; i < notedByWorkers.size; ++i)
            faults.insert (describe (notedByWorkers.faults[i]) + " in another thread");

        notedByWorkers.size = 0;
    }

    for (size_t i = 0; i < noted.size; ++i)
        faults.insert (describe (noted.faults[i]));

    attention = Attention::followed;
}

// Restores the earlier attention instead of assuming watched, so pauses can nest, and one outside
// a watch leaves its thread followed.
RealtimeWatch::Pause::Pause() noexcept : previous (static_cast<int> (std::exchange (attention, Attention::away))) {}
RealtimeWatch::Pause::~Pause() { attention = static_cast<Attention> (previous); }

bool RealtimeWatch::canSee() noexcept { return CAN_SEE; }

} // namespace host

#if CAN_SEE

namespace
{

/** Finds the system's own function behind ours. */
template <typename Function>
Function* passOn (Function*, const char* name, void*& systemFunction) noexcept
{
    // Two threads may both look it up. A guarded static would lock here.
    if (systemFunction == nullptr)
        systemFunction = dlsym (RTLD_NEXT, name);

    return reinterpret_cast<Function*> (systemFunction);
}

} // namespace

#define EXPORTED extern "C" __attribute__ ((visibility ("default")))

// Memory. The C library keeps second names for these, which need no looking up: that would allocate.
extern "C"
{
void* __libc_malloc (size_t);
void* __libc_calloc (size_t, size_t);
void* __libc_realloc (void*, size_t);
void* __libc_memalign (size_t, size_t);
void __libc_free (void*);
}

EXPORTED void* malloc (size_t size) noexcept
{
    host::note ("malloc");
    return __libc_malloc (size);
}

EXPORTED void* calloc (size_t count, size_t size) noexcept
{
    host::note ("calloc");
    return __libc_calloc (count, size);
}

EXPORTED void* realloc (void* memory, size_t size) noexcept
{
    host::note ("realloc");
    return __libc_realloc (memory, size);
}

EXPORTED void* memalign (size_t alignment, size_t size) noexcept
{
    host::note ("memalign");
    return __libc_memalign (alignment, size);
}

EXPORTED void* aligned_alloc (size_t alignment, size_t size) noexcept { return memalign (alignment, size); }

EXPORTED int posix_memalign (void** memory, size_t alignment, size_t size) noexcept
{
    *memory = memalign (alignment, size);
    return *memory != nullptr ? 0 : ENOMEM;
}

EXPORTED void free (void* memory) noexcept
{
    // Freeing null does nothing, so it is no fault.
    if (memory != nullptr)
        host::note ("free");

    __libc_free (memory);
}

// Waiting: a lock that is free at once is none
EXPORTED int pthread_mutex_lock (pthread_mutex_t* mutex) noexcept
{
    static void* systemFunction = nullptr;

    // A successful try already holds the lock and must return, or the thread would lock twice.
    // EBUSY means that the mutex is held: that is noted, then waited for. Locks of other threads
    // are not noted.
    if (host::attention == host::Attention::watched)
    {
        if (const auto result = pthread_mutex_trylock (mutex); result != EBUSY)
            return result;

        host::note ("pthread_mutex_lock");
    }

    return passOn (pthread_mutex_lock, "pthread_mutex_lock", systemFunction) (mutex);
}

// The parameter called note replaces the word in host::note, so sem_wait, declared with
// WATCHED_WAITING, calls host::noteWait ("sem_wait"). Parentheses keep the commas of a parameter
// list within one macro argument.
#define WATCHED_BY(note, Result, name, parameters, arguments) \
    EXPORTED Result name parameters                           \
    {                                                         \
        static void* systemFunction = nullptr;                \
        host::note (#name);                                   \
        return passOn (name, #name, systemFunction) arguments; \
    }

#define WATCHED(Result, name, parameters, arguments)         WATCHED_BY (note, Result, name, parameters, arguments)
// For calls in which idle workers sit: they count in the watched thread alone. WATCHED also holds
// back followed threads.
#define WATCHED_WAITING(Result, name, parameters, arguments) WATCHED_BY (noteWait, Result, name, parameters, arguments)

WATCHED_WAITING (int, pthread_cond_wait, (pthread_cond_t* condition, pthread_mutex_t* mutex), (condition, mutex))
WATCHED_WAITING (int, pthread_cond_timedwait, (pthread_cond_t* condition, pthread_mutex_t* mutex, const timespec* end), (condition, mutex, end))
WATCHED_WAITING (int, pthread_cond_clockwait, (pthread_cond_t* condition, pthread_mutex_t* mutex, clockid_t clock, const timespec* end),
         (condition, mutex, clock, end))
WATCHED_WAITING (int, sem_wait, (sem_t* semaphore), (semaphore))
WATCHED (int, nanosleep, (const timespec* time, timespec* rest), (time, rest))
WATCHED (int, clock_nanosleep, (clockid_t clock, int flags, const timespec* time, timespec* rest), (clock, flags, time, rest))
WATCHED (int, usleep, (useconds_t microseconds), (microseconds))
WATCHED_WAITING (int, poll, (pollfd* files, nfds_t count, int timeout), (files, count, timeout))

// Files and sockets
WATCHED (FILE*, fopen, (const char* path, const char* mode), (path, mode))
WATCHED (FILE*, fopen64, (const char* path, const char* mode), (path, mode))
WATCHED (int, access, (const char* path, int mode), (path, mode))
WATCHED (ssize_t, read, (int file, void* data, size_t size), (file, data, size))
WATCHED (ssize_t, write, (int file, const void* data, size_t size), (file, data, size))
WATCHED (ssize_t, send, (int socket, const void* data, size_t size, int flags), (socket, data, size, flags))
WATCHED (ssize_t, recv, (int socket, void* data, size_t size, int flags), (socket, data, size, flags))

#define WATCHED_OPEN(name)                                      \
    EXPORTED int name (const char* path, int flags, ...)        \
    {                                                           \
        static void* systemFunction = nullptr;                  \
        va_list rest;                                           \
        va_start (rest, flags);                                 \
        const auto mode = va_arg (rest, mode_t);                \
        va_end (rest);                                          \
        host::note (#name);                                     \
        return passOn (name, #name, systemFunction) (path, flags, mode); \
    }

WATCHED_OPEN (open)
WATCHED_OPEN (open64)

#endif
