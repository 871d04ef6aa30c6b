/*
 * Checks the listing, lookup and creation of folders on a real temporary folder, which the fixture
 * fills anew for each test. At() turns a name below that folder into a path. The listing test
 * sends one vector through a chain of calls that replace or extend it, so what a step expects
 * depends on the steps before it.
 */
#include "VyxBase/Util/Folder.h"

#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

namespace {

using testing::ElementsAre;
namespace Folder = Util::Folder;

class FolderTest : public testing::Test {
protected:
    FolderTest() {
        for (const char* name : {"a.preset", "B.Preset", "aba", "abc.txt"})
            std::ofstream(folder / name) << name;
        std::filesystem::create_directories(folder / "sub/deep");
        // The link has no target, so the lists below must leave it out, both as a file and as a
        // folder.
        std::filesystem::create_symlink("nowhere", folder / "dangling");
    }

    FilePath At(const char* name) const { return FilePath(String(folder / name)); }

    const TemporaryFolder folder;
};

TEST_F(FolderTest, ListsMatchingNamesInOrder) {
    std::vector<String> names{"kept"};
    Folder::GetFiles(At(""), names, "*.PRESET");
    EXPECT_THAT(names, ElementsAre("B.Preset", "a.preset"));
    // With true the matches are added to the list. "aba" fits because the parts around the star
    // may overlap: it starts with "ab" and ends with "ba".
    Folder::GetFiles(At(""), names, "ab*ba", true);
    EXPECT_THAT(names, ElementsAre("B.Preset", "a.preset", "aba"));
    Folder::GetFiles(At("none/"), names, "", true);
    EXPECT_EQ(names.size(), 3u);
    Folder::GetFiles(At(""), names, "ab");
    EXPECT_THAT(names, ElementsAre("aba", "abc.txt"));
    Folder::GetFiles(At(""), names, "", false, true);
    EXPECT_THAT(names, ElementsAre("B.Preset", "a.preset", "aba", "abc.txt", "sub"));
    Folder::GetSubfolders(At(""), names);
    EXPECT_THAT(names, ElementsAre("sub"));
    // Without adding, even a folder that does not exist empties the list.
    Folder::GetFiles(At("none/"), names);
    EXPECT_TRUE(names.empty());
}

TEST_F(FolderTest, KnowsFoldersFromFiles) {
    for (const char* name : {"", "sub", "sub/"})
        EXPECT_TRUE(Folder::Exists(At(name))) << name;
    EXPECT_TRUE(Folder::Exists(FilePath("/")));
    EXPECT_FALSE(Folder::Exists(At("aba")));
    EXPECT_FALSE(Folder::Exists(FilePath()));
    EXPECT_TRUE(Folder::GetModificationTime(At("sub/")));
    const auto missing = Folder::GetModificationTime(At("none/"));
    ASSERT_FALSE(missing);
    EXPECT_EQ(missing.GetError().GetDescription(), "Error getting folder time");
    EXPECT_EQ(missing.GetError().GetPath(), String(folder / "none/"));
}

TEST_F(FolderTest, MakesFoldersWithTheirParents) {
    EXPECT_EQ(Folder::Create(At("sub/new/newer/")).GetValue(), true);
    EXPECT_TRUE(Folder::Exists(At("sub/new/newer/")));
    // Success with the value false means that the folder was there already.
    EXPECT_EQ(Folder::Create(At("sub/"), false).GetValue(), false);

    struct Case {
        FilePath path;
        bool makeParents;
        const char* description;
    };

    // The numbers are the result of mkdir() and errno: 2 for a missing parent, 17 for a name
    // already taken. "aba/x/" gives 17 because making the parent "aba" meets the file of that
    // name.
    for (const auto& [path, makeParents, description] :
         {Case{FilePath(), true, "Create() called on invalid path"},
          Case{At("no/x/"), false, "mkdir() failed with -1/2"},
          Case{At("aba/"), false, "mkdir() failed with -1/17"},
          Case{At("aba/x/"), true, "mkdir() failed with -1/17"}}) {
        const auto made = Folder::Create(path, makeParents);
        ASSERT_FALSE(made);
        EXPECT_EQ(made.GetError().GetCode(), 4);
        EXPECT_EQ(made.GetError().GetDescription(), description);
    }
}

} // namespace
