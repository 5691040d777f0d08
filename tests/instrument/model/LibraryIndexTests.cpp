#include "instrument/model/LibraryIndex.h"

#include <gtest/gtest.h>

namespace fennik
{

/** A folder that still has its old time although a file has joined it tells whether the index has read it again. */
TEST (LibraryIndex, ReadsAFolderAgainOnlyWhenItsTimeChangesWhateverThatIs)
{
    using Clock = std::filesystem::file_time_type::clock;
    const auto root = juce::File::createTempFile ("library");
    const std::filesystem::path folder (root.getFullPathName().toStdString());

    for (const auto age : { std::chrono::hours (24), std::chrono::hours (-24) })
    {
        root.getChildFile ("first.wav").create();
        const auto time = Clock::now() - age;
        std::filesystem::last_write_time (folder, time);

        LibraryIndex index;
        EXPECT_EQ (index.find ("first.wav", { root }).size(), 1u);

        root.getChildFile ("second.wav").create();
        std::filesystem::last_write_time (folder, time);
        EXPECT_EQ (index.find ("second.wav", { root }).size(), 0u) << age.count();

        root.getChildFile ("third.wav").create();
        EXPECT_EQ (index.find ("second.wav", { root }).size(), 1u) << age.count();
        root.deleteRecursively();
    }
}

} // namespace fennik
