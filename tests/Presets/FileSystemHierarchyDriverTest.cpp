/*
 * Tests the driver that shows a folder on disk as directories and leaves, where the leaf "Hall" is
 * the file "Hall.preset". The fixture points a driver at "root/" in a temporary folder and counts
 * its change signals. Tests put files in place directly or through the driver, then compare the
 * driver's listings, contents and errors with what should be on disk. Much of the code is about
 * limits: names that would lead out of the root, links that form a circle, and writes that fail
 * halfway.
 */
#include "Presets/FileSystemHierarchyDriver.h"

#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <filesystem>
#include <fstream>

namespace Scrivane {

namespace {

using Util::File;
using VyxBase::Hierarchy::Directory;
using VyxBase::Hierarchy::EntryList;
using VyxBase::Hierarchy::Leaf;
using VyxBase::Hierarchy::LeafPath;

class FileSystemHierarchyDriverTest : public testing::Test {
protected:
    FileSystemHierarchyDriverTest() {
        driver->GetChangedSignal().Connect(tracker, [this] { ++changes; });
    }

    // Writes past the driver, so it raises no change signal and can also make files that the
    // driver would refuse or ignore. An existing file is replaced.
    void Touch(const std::string& name, const std::string& content = "") const {
        std::filesystem::create_directories(std::filesystem::path(folder / name).parent_path());
        std::ofstream(folder / name) << content;
    }

    // Gives the content or, on failure, the error's description, so that one comparison covers
    // both cases.
    std::string Read(const LeafPath& path) const {
        const auto content = driver->ReadFile(path);
        return content ? std::string(content.GetValue().begin(), content.GetValue().end())
                       : content.GetError().GetDescription().GetBytes();
    }

    File::Status Save(const LeafPath& path, const std::string& content) const {
        return driver->SaveFile(path, std::vector<std::uint8_t>(content.begin(), content.end()));
    }

    // Comes before the driver so that the folder exists first and outlives it. Nothing makes
    // "root/" here, so each test starts without it.
    const TemporaryFolder folder;
    const std::unique_ptr<FileHierarchyDriver<File::Error>> driver =
        MakeFileSystemHierarchyDriver(FilePath(String(folder / "root/")), "preset");
    int changes = 0;
    const Tracker tracker;
};

TEST_F(FileSystemHierarchyDriverTest, ListsFoldersThenLeaves) {
    // A missing root counts as an empty library, while a missing directory below it gives nullopt.
    EXPECT_EQ(driver->GetEntries({}), EntryList());
    EXPECT_EQ(driver->GetEntries({"Pads"}), std::nullopt);

    for (const char* name : {"b.preset", "a.preset", "a b.preset", "Z.preset", "notes.txt", "x.PRESET",
                             "._Hall.preset", "Pads/x.preset", "Basses/x.txt"})
        Touch(std::string("root/") + name);
    // Directories come first, then leaves in the byte order of their file names, extension
    // included. So "a b" precedes "a", because the space (0x20) in "a b.preset" sorts before the
    // dot (0x2E) in "a.preset", and "Z" precedes the small letters. "x.PRESET" is left out because
    // the extension must match in case.
    EXPECT_EQ(driver->GetEntries({}), (EntryList{Directory{"Basses"}, Directory{"Pads"}, Leaf{"._Hall"},
                                                 Leaf{"Z"}, Leaf{"a b"}, Leaf{"a"}, Leaf{"b"}}));
    EXPECT_EQ(driver->GetEntries({"Pads"}), EntryList{Leaf{"x"}});
    // The directory exists but has no presets, which gives an empty list and not nullopt.
    EXPECT_EQ(driver->GetEntries({"Basses"}), EntryList());
}

TEST_F(FileSystemHierarchyDriverTest, ListsOnlyWhatItCanRead) {
    const std::vector<std::string> names{" Hall ", "$HOME", "%1",  "..", "...",
                                         "",       "a\\b",  "a:b", "~",  "\xff"};
    for (const std::string& name : names) {
        // Each name is tried twice, as a leaf in the root and as a leaf in a directory that also
        // has the name in it.
        Touch("root/" + name + ".preset", "x");
        Touch("root/in " + name + "/" + name + ".preset", "x");
    }
    std::vector<LeafPath> found;
    const auto entries = driver->GetEntries({});
    for (const auto& entry : *entries) {
        if (const auto* leaf = std::get_if<Leaf>(&entry)) {
            found.push_back({{}, leaf->name});
            continue;
        }
        const std::string& directory = std::get<Directory>(entry).name;
        const auto inside = driver->GetEntries({directory});
        ASSERT_TRUE(inside) << directory;
        for (const auto& leaf : *inside)
            found.push_back({{directory}, std::get<Leaf>(leaf).name});
    }
    // What the listing offers must be readable under the same path, and its file must lead back to
    // that path.
    for (const LeafPath& path : found) {
        EXPECT_EQ(Read(path), "x") << path.name;
        const std::string file = path.directories.empty() ? "" : path.directories[0] + "/";
        EXPECT_EQ(
            driver->GetLeafPathForFile(FilePath(String(folder / ("root/" + file + path.name + ".preset")))),
            path);
    }
    // Of the ten names, "..", the empty one and the one with a backslash can't be leaves. The
    // other seven appear in both places, which makes 14.
    EXPECT_EQ(found.size(), 14u);
    EXPECT_EQ(driver->GetLeafPathForFile(FilePath(String(folder / "root/.preset"))), std::nullopt);
}

TEST_F(FileSystemHierarchyDriverTest, HasAnEndInSpiteOfLinks) {
    Touch("root/A/a.preset");
    Touch("other/b.preset");
    std::filesystem::create_directory_symlink(folder / "root", folder / "root/A/up");
    // A relative target counts from the link's own folder, so this one leads to A itself.
    std::filesystem::create_directory_symlink(".", folder / "root/A/same");
    std::filesystem::create_directory_symlink(folder / "other", folder / "root/A/Other");
    std::filesystem::create_directory_symlink(folder / "root/A", folder / "other/back");
    // "up" and "same" lead to folders already on the way down to A, so they are left out. "Other"
    // leads elsewhere and stays.
    EXPECT_EQ(driver->GetEntries({"A"}), (EntryList{Directory{"Other"}, Leaf{"a"}}));
    // "back" is missing because A is already on this path; with it, a walk through A, Other, back,
    // Other would never end.
    EXPECT_EQ(driver->GetEntries({"A", "Other"}), EntryList{Leaf{"b"}});
}

TEST_F(FileSystemHierarchyDriverTest, SavesMovesAndRemoves) {
    const LeafPath hall{{"A", "B"}, "Warm Hall"}, room{{"A"}, "Room"};
    ASSERT_TRUE(Save(hall, "long content"));
    // The second content is shorter on purpose: writing over the old bytes without cutting the
    // file would leave "hall content".
    ASSERT_TRUE(Save(hall, "hall"));
    ASSERT_TRUE(Save(room, ""));
    EXPECT_TRUE(std::filesystem::exists(folder / "root/A/B/Warm Hall.preset"));
    EXPECT_EQ(Read(hall), "hall");
    EXPECT_EQ(Read(room), "");
    EXPECT_EQ(changes, 3);

    // Saving makes missing directories, but moving doesn't, so this fails. The failed move still
    // raises a change signal.
    EXPECT_EQ(driver->MoveFile(hall, {{"none"}, "x"}).GetError().GetCode(), File::Error::Rename);
    // The target exists and is replaced.
    ASSERT_TRUE(driver->MoveFile(hall, room));
    EXPECT_FALSE(driver->FileExists(hall));
    EXPECT_EQ(Read(room), "hall");
    // Three saves, one failed move and one successful move.
    EXPECT_EQ(changes, 5);

    ASSERT_TRUE(driver->RemoveFile(room));
    EXPECT_EQ(driver->RemoveFile(room).GetError().GetCode(), File::Error::Remove);
    EXPECT_EQ(Read(room), "Error opening file");
    // The failed removal counts as well, and the failed read doesn't.
    EXPECT_EQ(changes, 7);
    driver->Refresh();
    EXPECT_EQ(changes, 8);
}

TEST_F(FileSystemHierarchyDriverTest, KeepsAFileThatAFullDiskWontReplace) {
    const LeafPath hall{{}, "Hall"};
    ASSERT_TRUE(Save(hall, "old"));
    // A short write may sit in a buffer and fail only when it is flushed, while a long one fails
    // earlier. Both have to be reported.
    for (const std::size_t size : {10, 100'000}) {
        const FullDisk full(4);
        EXPECT_EQ(Save(hall, std::string(size, 'x')).GetError().GetSystemError(), EFBIG);
        EXPECT_EQ(Read(hall), "old");
    }
    // A failed save must not leave a partial file that shows up as a leaf.
    EXPECT_EQ(driver->GetEntries({}), EntryList{Leaf{"Hall"}});
    EXPECT_EQ(changes, 3);
}

TEST_F(FileSystemHierarchyDriverTest, NeverLeavesItsFolder) {
    Touch("secret.preset", "secret");
    Touch("root/Pads/own.preset", "own");
    using namespace std::string_literals;
    // The s suffix keeps the zero byte: "..\0"s has three characters, while a plain C string would
    // end after the two dots and repeat an earlier case.
    for (const std::string& name : {""s, "."s, ".."s, "../secret"s, "..\\secret"s, "Pads/../../secret"s,
                                    "Pads\\own"s, "Pads/own"s, "..\0"s}) {
        SCOPED_TRACE(name);
        // Tries the name both as the leaf and as a directory on the way to one.
        for (const LeafPath& path : {LeafPath{{}, name}, LeafPath{{name}, "secret"}}) {
            EXPECT_FALSE(driver->FileExists(path));
            // "Pads/own" is refused too, although that file lies inside the root: each part of a
            // path must be a single name.
            EXPECT_EQ(Read(path), "A name can't contain / or \\, or be . or ..");
            EXPECT_EQ(Save(path, "x").GetError().GetCode(), File::Error::Open);
            EXPECT_EQ(driver->RemoveFile(path).GetError().GetCode(), File::Error::Open);
            EXPECT_EQ(driver->MoveFile({{"Pads"}, "own"}, path).GetError().GetCode(), File::Error::Open);
            EXPECT_EQ(driver->MoveFile(path, {{}, "stolen"}).GetError().GetCode(), File::Error::Open);
        }
        EXPECT_EQ(driver->GetEntries({name}), std::nullopt);
        EXPECT_EQ(driver->GetFileSaveInfoForPath({name}), std::nullopt);
    }
    // Shows that no refused call left a file or directory behind, such as "stolen".
    EXPECT_EQ(driver->GetEntries({}), EntryList{Directory{"Pads"}});
    EXPECT_EQ(Read({{"Pads"}, "own"}), "own");
}

TEST_F(FileSystemHierarchyDriverTest, FindsTheLeafOfAFile) {
    const auto find = [&](const char* name) {
        return driver->GetLeafPathForFile(FilePath(String(folder / name)));
    };
    // The root doesn't exist yet, so no file can be placed in it.
    EXPECT_EQ(find("root/x.preset"), std::nullopt);
    EXPECT_EQ(driver->GetFileSaveInfoForPath({"A"}),
              (FileSaveInfo{FilePath(String(folder / "root/A/")), "preset"}));
    EXPECT_EQ(find("root/x.preset"), (LeafPath{{}, "x"})); // asking where to save has made the root

    std::filesystem::create_directories(folder / "root/A/B");
    std::filesystem::create_directory_symlink("root", folder / "link");
    // No x.preset exists in this test. Only the folder has to, so a path can be found for a file
    // that is still to be saved.
    EXPECT_EQ(find("root/A/B/x.preset"), (LeafPath{{"A", "B"}, "x"}));
    // The link leads to the root, so a file named through it has the same leaf path as one named
    // directly.
    EXPECT_EQ(find("link/A/x.preset"), (LeafPath{{"A"}, "x"}));
    EXPECT_EQ(find("root/x.txt"), std::nullopt);
    EXPECT_EQ(find("x.preset"), std::nullopt);
}

} // namespace

} // namespace Scrivane
