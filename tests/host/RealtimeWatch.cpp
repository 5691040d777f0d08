#include "RealtimeWatch.h"

#include <array>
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
#include <semaphore.h>
#include <sys/socket.h>
#include <time.h>
#include <unistd.h>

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
    const char* what;
    std::array<void*, 24> calls;
    int numCalls;
};

// Only the watched thread touches these. A full list keeps its first entries.
thread_local bool isWatching = false;
thread_local std::array<Fault, 64> noted;
thread_local size_t numNoted = 0;

#if CAN_SEE
void note (const char* what) noexcept
{
    if (! isWatching || numNoted == noted.size())
        return;

    isWatching = false;
    auto& fault = noted[numNoted++];
    fault.what = what;
    fault.numCalls = backtrace (fault.calls.data(), (int) fault.calls.size());
    isWatching = true;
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

        if (wasOutside && ! isOutside)
            break;

        if (! isOutside)
            continue;

        const auto* slash = std::strrchr (place.dli_fname, '/');
        char offset[32];
        std::snprintf (offset, sizeof (offset), "+0x%zx", (size_t) (static_cast<char*> (fault.calls[(size_t) i]) - static_cast<char*> (place.dli_fbase)));
        text += std::string (" < ") + (slash != nullptr ? slash + 1 : place.dli_fname) + offset;
    }

    return text;
}

} // namespace

RealtimeWatch::RealtimeWatch (std::set<std::string>& f) : faults (f)
{
    // The first backtrace of a program loads a library.
    static const auto isReady = [] { void* call; return backtrace (&call, 1); }();
    static_cast<void> (isReady);

    numNoted = 0;
    isWatching = true;
}

RealtimeWatch::~RealtimeWatch()
{
    isWatching = false;

    for (size_t i = 0; i < numNoted; ++i)
        faults.insert (describe (noted[i]));
}

RealtimeWatch::Pause::Pause() noexcept : wasWatching (isWatching) { isWatching = false; }
RealtimeWatch::Pause::~Pause() { isWatching = wasWatching; }

bool RealtimeWatch::canSee() noexcept { return CAN_SEE; }

} // namespace host

#if CAN_SEE

namespace
{

/** Notes a call and finds the system's own function behind ours. */
template <typename Function>
Function* passOn (Function*, const char* name, void*& systemFunction) noexcept
{
    host::note (name);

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
    if (memory != nullptr)
        host::note ("free");

    __libc_free (memory);
}

// Waiting: a lock that is free at once is none
EXPORTED int pthread_mutex_lock (pthread_mutex_t* mutex) noexcept
{
    static void* systemFunction = nullptr;

    if (host::isWatching)
        if (const auto result = pthread_mutex_trylock (mutex); result != EBUSY)
            return result;

    return passOn (pthread_mutex_lock, "pthread_mutex_lock", systemFunction) (mutex);
}

#define WATCHED(Result, name, parameters, arguments) \
    EXPORTED Result name parameters                  \
    {                                                \
        static void* systemFunction = nullptr;       \
        return passOn (name, #name, systemFunction) arguments; \
    }

WATCHED (int, pthread_cond_wait, (pthread_cond_t* condition, pthread_mutex_t* mutex), (condition, mutex))
WATCHED (int, pthread_cond_timedwait, (pthread_cond_t* condition, pthread_mutex_t* mutex, const timespec* end), (condition, mutex, end))
WATCHED (int, pthread_cond_clockwait, (pthread_cond_t* condition, pthread_mutex_t* mutex, clockid_t clock, const timespec* end),
         (condition, mutex, clock, end))
WATCHED (int, sem_wait, (sem_t* semaphore), (semaphore))
WATCHED (int, nanosleep, (const timespec* time, timespec* rest), (time, rest))
WATCHED (int, clock_nanosleep, (clockid_t clock, int flags, const timespec* time, timespec* rest), (clock, flags, time, rest))
WATCHED (int, usleep, (useconds_t microseconds), (microseconds))
WATCHED (int, poll, (pollfd* files, nfds_t count, int timeout), (files, count, timeout))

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
        return passOn (name, #name, systemFunction) (path, flags, mode); \
    }

WATCHED_OPEN (open)
WATCHED_OPEN (open64)

#endif
