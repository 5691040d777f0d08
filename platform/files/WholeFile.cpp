#include "WholeFile.h"

#include <atomic>
#include <fcntl.h>
#include <future>
#include <set>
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

/** Files and folders alike. Some file systems don't know how to wait for the disk. */
bool bringToDisk (const fs::path& path)
{
    const auto file = open (path.c_str(), O_RDONLY | O_CLOEXEC);
    const auto isThere = file >= 0 && (fsync (file) == 0 || errno == EINVAL || errno == ENOTSUP || errno == ENOSYS);
    close (file);
    return isThere;
}

/** Where the new content waits for the file's name; nowhere if it can't be written. */
fs::path writeBeside (const fs::path& target, const void* data, size_t size)
{
    fs::path fresh;
    const auto file = createIn (target.parent_path(), fresh);

    if (file < 0)
        return {};

    if (struct stat old; stat (target.c_str(), &old) == 0)
        fchmod (file, old.st_mode & 0777);

    const auto isWritten = writeAll (file, static_cast<const char*> (data), size);

    if (close (file) == 0 && isWritten) // a full disk may only show at the end
        return fresh;

    unlink (fresh.c_str());
    return {};
}

} // namespace

bool writeWholeFile (const juce::File& file, const void* data, size_t size, Content content)
{
    WholeFiles files;
    return files.add (file, data, size) && files.finish (content).isEmpty();
}

//==============================================================================
WholeFiles::~WholeFiles()
{
    for (const auto& change : changes)
        unlink (change.fresh.c_str());
}

bool WholeFiles::add (const juce::File& file, const void* data, size_t size)
{
    const fs::path path (file.getFullPathName().toStdString());
    const auto end = followLinks (path);
    const auto target = access (end.parent_path().c_str(), W_OK) == 0 ? end : path;
    const auto fresh = writeBeside (target, data, size);

    if (fresh.empty())
        return false;

    changes.push_back ({ file, target, fresh });
    return true;
}

/** The disk takes in one go what comes at the same time. */
void WholeFiles::bringAllToDisk()
{
    constexpr size_t mostAtOnce = 16;
    std::atomic<size_t> next { 0 };

    const auto bringNext = [&]
    {
        for (size_t i; (i = next++) < changes.size();)
            changes[i].isSafe = bringToDisk (changes[i].fresh);
    };

    std::vector<std::future<void>> helpers;

    while (helpers.size() + 1 < std::min (changes.size(), mostAtOnce))
        helpers.push_back (std::async (bringNext));

    bringNext();

    for (auto& helper : helpers)
        helper.wait();
}

juce::Array<juce::File> WholeFiles::finish (Content content)
{
    juce::Array<juce::File> failed;
    std::set<fs::path> folders;

    if (content == Content::mustLast)
        bringAllToDisk();

    for (const auto& [file, target, fresh, isSafe] : changes)
    {
        if ((isSafe || content == Content::canBeMadeAgain) && rename (fresh.c_str(), target.c_str()) == 0)
        {
            folders.insert (target.parent_path());
            continue;
        }

        unlink (fresh.c_str());
        failed.add (file);
    }

    if (content == Content::mustLast)
        for (const auto& folder : folders)
            bringToDisk (folder);

    changes.clear();
    return failed;
}

} // namespace corvane
