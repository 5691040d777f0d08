/*
 * Checks that the index lists a folder anew once its modification time differs from the one seen
 * before, by adding files and setting the time back by hand.
 */
#include "instrument/model/LibraryIndex.h"

#include <gtest/gtest.h>

namespace fennik
{

/** A folder that still has its old time although a file has joined it tells whether the index has read it again. */
TEST (LibraryIndex, ReadsAFolderAgainOnlyWhenItsTimeChangesWhateverThatIs)
{
    using Clock = std::filesystem::file_time_type::clock;
    // This only picks a free name; creating the first file brings the folder into being.
    const auto root = juce::File::createTempFile ("library");

    // Minus 24 hours puts the time a day into the future.
    for (const auto age : { std::chrono::hours (24), std::chrono::hours (-24) })
        for (const auto& folder : { root, root.getChildFile ("Drums") })
        {
            SCOPED_TRACE (testing::Message() << folder.getFileName() << ' ' << age.count());
            const auto time = Clock::now() - age;
            const auto addFile = [&] (const char* name) { folder.getChildFile (name).create(); };
            const auto turnTimeBack = [&]
            {
                // Creating a file sets its folder's time to now, and creating Drums that of the
                // root, so both are reset afterwards.
                for (const auto& changed : { folder, root })
                    std::filesystem::last_write_time (changed.getFullPathName().toStdString(), time);
            };

            addFile ("first.wav");
            turnTimeBack();

            LibraryIndex index;
            EXPECT_EQ (index.find ("first.wav", { root }).size(), 1u);

            addFile ("second.wav");
            turnTimeBack();
            EXPECT_EQ (index.find ("second.wav", { root }).size(), 0u);

            // The time is not turned back here, so it differs from the indexed one.
            addFile ("third.wav");
            EXPECT_EQ (index.find ("second.wav", { root }).size(), 1u) << "what was copied there since then";
            root.deleteRecursively();
        }
}

} // namespace fennik
