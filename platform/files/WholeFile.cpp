#include "WholeFile.h"

#include <atomic>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace corvane
{

namespace
{

namespace fs = std::filesystem;

/** Where the last link points to, whether there is a file yet or not. */
fs::path followLinks (const fs::path& path)
{
    constexpr int mostLinks = 40; // as many as the system itself follows
    std::error_code failure;
    auto target = path;

    for (int i = 0; i < mostLinks; ++i)
    {
        if (! fs::is_symlink (fs::symlink_status (target, failure)))
            return target;

        target = target.parent_path() / fs::read_symlink (target, failure);
    }

    return path;
}

/** An open file of its own, whatever others write there at the same time. */
int createIn (const fs::path& folder, fs::path& path)
{
    static std::atomic<unsigned> number { 0 };

    for (;;)
    {
        path = folder / (".new-" + std::to_string (getpid()) + "-" + std::to_string (++number));
        const auto file = open (path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);

        if (file >= 0 || errno != EEXIST)
            return file;
    }
}

bool writeAll (int file, const char* data, size_t size)
{
    for (size_t written = 0; written < size;)
    {
        const auto count = write (file, data + written, size - written);

        if (count < 0 && errno != EINTR)
            return false;

        written += count > 0 ? (size_t) count : 0;
    }

    return true;
}

/** Some file systems don't know how to wait for the disk. */
bool bringToDisk (int file)
{
    return fsync (file) == 0 || errno == EINVAL || errno == ENOTSUP || errno == ENOSYS;
}

bool replace (const fs::path& target, const void* data, size_t size, Content content)
{
    fs::path fresh;
    const auto file = createIn (target.parent_path(), fresh);

    if (file < 0)
        return false;

    if (struct stat old; stat (target.c_str(), &old) == 0)
        fchmod (file, old.st_mode & 0777);

    // A full disk may only show at the end
    auto isWritten = writeAll (file, static_cast<const char*> (data), size) && (content == Content::canBeMadeAgain || bringToDisk (file));
    isWritten = close (file) == 0 && isWritten;

    if (! isWritten || rename (fresh.c_str(), target.c_str()) != 0)
    {
        unlink (fresh.c_str());
        return false;
    }

    if (content == Content::mustLast)
    {
        const auto folder = open (target.parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        fsync (folder);
        close (folder);
    }

    return true;
}

} // namespace

bool writeWholeFile (const juce::File& file, const void* data, size_t size, Content content)
{
    const fs::path path (file.getFullPathName().toStdString());
    const auto target = followLinks (path);
    const auto canHoldFiles = access (target.parent_path().c_str(), W_OK) == 0;

    return replace (canHoldFiles ? target : path, data, size, content);
}

} // namespace corvane
