/*
 * Tests the router that presents several file hierarchies as one. The first directory of a path
 * selects a named hierarchy, which gets the rest of the path; other paths go to a fallback that
 * has no name of its own. With the fixture, "User/Mine/Own" ends up in "user/Mine/Own.preset" and
 * "Hall" in "factory/Hall.preset". The router refuses writes where a flag forbids them, and
 * otherwise passes on the result of the driver it chose.
 */
#include "Presets/MultiFileHierarchyRouter.h"

#include "Presets/FileSystemHierarchyDriver.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

namespace Scrivane {

namespace {

using Router = MultiFileHierarchyRouter<Util::File::Error>;
using VyxBase::Hierarchy::Directory;
using VyxBase::Hierarchy::EntryList;
using VyxBase::Hierarchy::Leaf;
using VyxBase::Hierarchy::LeafPath;

const std::uint8_t content[] = {'x'};

class MultiFileHierarchyRouterTest : public testing::Test {
protected:
    // A test can make a second driver on the same folder, to put files in "factory/" that the
    // router itself would refuse to write.
    std::shared_ptr<FileHierarchyDriver<Util::File::Error>> MakeDriver(const char* name) const {
        return MakeFileSystemHierarchyDriver(FilePath(String(folder / name)), "preset");
    }

    // The category tells who failed: "MultiDriverError" is the router's own refusal, and "File"
    // comes from a driver.
    static std::string Describe(const Router::Status& status) {
        return status
                   ? "ok"
                   : (status.GetError().GetCategory() + ": " + status.GetError().GetDescription()).GetBytes();
    }

    const TemporaryFolder folder;
    // Where to save when the path belongs to the read-only fallback. It must be declared before
    // the router, whose initializer uses it.
    const FileSaveInfo saveInfo{FilePath(String(folder / "user/")), "preset"};
    Router router{{{"Other", {MakeDriver("other/"), true}}, {"User", {MakeDriver("user/"), true}}},
                  Router::FileHierarchyWithMetadata{MakeDriver("factory/"), false, saveInfo}};
};

TEST_F(MultiFileHierarchyRouterTest, ShowsAllHierarchiesAsOne) {
    const auto factory = MakeDriver("factory/");
    ASSERT_TRUE(factory->SaveFile({{}, "Hall"}, content));
    // This folder has the same name as a named hierarchy, which hides it: the router can list it
    // but never reaches into it.
    ASSERT_TRUE(factory->SaveFile({{"User"}, "hidden"}, content));
    ASSERT_TRUE(factory->SaveFile({{"Rooms"}, "Small"}, content));
    ASSERT_TRUE(router.SaveFile({{"User", "Mine"}, "Own"}, content));

    // The fallback's entries come first, then the named hierarchies. They aren't merged, so "User"
    // appears twice.
    EXPECT_EQ(router.GetEntries({}), (EntryList{Directory{"Rooms"}, Directory{"User"}, Leaf{"Hall"},
                                                Directory{"Other"}, Directory{"User"}}));
    // Either "User" leads to the named hierarchy, so only its content appears.
    EXPECT_EQ(router.GetEntries({"User"}), EntryList{Directory{"Mine"}});
    EXPECT_EQ(router.GetEntries({"Rooms"}), EntryList{Leaf{"Small"}});
    EXPECT_EQ(router.GetEntries({"None"}), std::nullopt);
    EXPECT_TRUE(router.FileExists({{"Rooms"}, "Small"}));
    EXPECT_EQ(router.ReadFile({{"User", "Mine"}, "Own"}).GetValue(), Router::Bytes{'x'});
    EXPECT_EQ(router.ReadFile({{"User"}, "hidden"}).GetError().GetCategory(), "File");

    // The way back from a file puts the hierarchy's name in front, and adds nothing for the
    // fallback.
    EXPECT_EQ(router.GetLeafPathForFile(FilePath(String(folder / "user/Mine/Own.preset"))),
              (LeafPath{{"User", "Mine"}, "Own"}));
    EXPECT_EQ(router.GetLeafPathForFile(FilePath(String(folder / "factory/Hall.preset"))),
              (LeafPath{{}, "Hall"}));
    // Rooms is in the fallback, so the answer is the place given for it in the user's folder.
    EXPECT_EQ(router.GetFileSaveInfoForPath({"Rooms"}), saveInfo);
    EXPECT_EQ(router.GetFileSaveInfoForPath({"User", "Mine"}),
              (FileSaveInfo{FilePath(String(folder / "user/Mine/")), "preset"}));
}

TEST_F(MultiFileHierarchyRouterTest, WritesOnlyWhereItMay) {
    const LeafPath hall{{}, "Hall"}, own{{"User"}, "Own"}, other{{"Other"}, "Own"};
    const std::string refused = "MultiDriverError: Directory not writable";
    ASSERT_TRUE(MakeDriver("factory/")->SaveFile(hall, content));
    EXPECT_FALSE(router.IsDirectoryWritable({}));
    // The flag of the hierarchy decides, so the directory itself needn't exist.
    EXPECT_TRUE(router.IsDirectoryWritable({"User", "None"}));

    EXPECT_EQ(Describe(router.SaveFile(hall, content)), refused);
    EXPECT_EQ(Describe(router.RemoveFile(hall)), refused);
    EXPECT_EQ(Describe(router.MoveFile(hall, {{}, "x"})), refused);
    EXPECT_EQ(Describe(router.SaveFile(own, content)), "ok");
    // Both ends are writable, but they belong to different hierarchies, and a move stays within
    // one.
    EXPECT_EQ(Describe(router.MoveFile(own, other)), refused); // never lands where it was not sent
    EXPECT_EQ(Describe(router.MoveFile(own, {{"User"}, "New"})), "ok");
    // The file has just been moved away. The router lets the call through, so the error is the
    // driver's.
    EXPECT_EQ(Describe(router.RemoveFile(own)), "File: Remove failed");
    EXPECT_EQ(Describe(router.RemoveFile({{"User"}, "New"})), "ok");
    EXPECT_TRUE(router.FileExists(hall));
}

TEST_F(MultiFileHierarchyRouterTest, KnowsWhereNobodyAnswers) {
    // The empty second argument means that there is no fallback, so a path that doesn't begin with
    // "User" has nobody to answer it.
    Router lone({{"User", {MakeDriver("user/"), true}}}, {});
    const LeafPath hall{{}, "Hall"}, own{{"User"}, "Own"};
    const std::string missing = "MultiDriverError: Sub-hierarchy not found";
    EXPECT_EQ(lone.GetEntries({}), EntryList{Directory{"User"}});
    EXPECT_EQ(lone.GetEntries({"x"}), std::nullopt);
    EXPECT_EQ(lone.ReadFile(hall).GetError().GetDescription(), "Sub-hierarchy not found");
    EXPECT_EQ(Describe(lone.SaveFile(hall, content)), missing);
    // A move needs a hierarchy at both ends, so each end is left out once.
    EXPECT_EQ(Describe(lone.MoveFile(hall, own)), missing);
    EXPECT_EQ(Describe(lone.MoveFile(own, hall)), missing);
    EXPECT_FALSE(lone.FileExists(hall));
    EXPECT_FALSE(lone.IsDirectoryWritable({}));
    EXPECT_EQ(lone.GetFileSaveInfoForPath({}), std::nullopt);
    // Even with no hierarchies at all the root exists and is empty, while an unknown directory
    // gives nullopt.
    EXPECT_EQ(Router({}, {}).GetEntries({}), EntryList());
}

TEST_F(MultiFileHierarchyRouterTest, PassesChangesOn) {
    int changes = 0;
    const Tracker tracker;
    router.GetChangedSignal().Connect(tracker, [&] { ++changes; });
    router.Refresh();
    // One signal from each of the three drivers.
    EXPECT_EQ(changes, 3);
    ASSERT_TRUE(router.SaveFile({{"User"}, "Own"}, content));
    // A save concerns only the driver that took it, so it adds one signal.
    EXPECT_EQ(changes, 4);
}

} // namespace

} // namespace Scrivane
