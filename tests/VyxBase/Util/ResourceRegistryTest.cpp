/*
 * Checks how named resources are found in an archive file and in an override folder that goes
 * before it. Save() writes files below a temporary folder, Locate() makes the registry look for an
 * archive there, and Get() returns a resource as text. An archive stays loaded once found, so the
 * order of saving and locating matters, and the damaged archives are each given to a new registry.
 */
#include "VyxBase/Util/ResourceRegistry.h"

#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <chrono>
#include <fstream>

namespace {

using namespace std::string_literals;
using Util::ResourceRegistry;

class ResourceRegistryTest : public testing::Test {
protected:
    // The folder exists but is empty, so the first Locate() fails for want of an archive and not
    // of a folder.
    ResourceRegistryTest() { std::filesystem::create_directories(folder / "Contents/Resources"); }

    void Save(const std::string& name, const std::string& content) const {
        std::filesystem::create_directories(std::filesystem::path(folder / name).parent_path());
        std::ofstream(folder / name, std::ios::binary) << content;
    }

    bool Locate() { return registry.LocateResourceArchive(FilePath(String(folder.GetPath()))); }

    std::string Get(const char* name) {
        const auto view = registry.GetResourceData(name);
        // A null pointer means that the resource is missing; an empty resource has a pointer and a
        // length of 0.
        return view.data() ? std::string(view.begin(), view.end()) : "none";
    }

    const TemporaryFolder folder;
    ResourceRegistry registry;
};

// The data of "a" and "b" follows the index, which ends at byte 21.
const std::string Archive = "a\0\x15\0\0\0\3\0\0\0b\0\x18\0\0\0\0\0\0\0\0xyz"s;

TEST_F(ResourceRegistryTest, FindsResourcesByName) {
    EXPECT_FALSE(Locate());
    EXPECT_EQ(Get("a"), "none");
    Save("Contents/Resources/resources.resembed", Archive);
    ASSERT_TRUE(Locate());
    EXPECT_EQ(Get("a"), "xyz");
    EXPECT_EQ(Get("b"), "");
    EXPECT_EQ(Get("c"), "none");
    EXPECT_EQ(Get(""), "none");
    std::filesystem::remove_all(folder / "Contents");
    // The archive loaded before is still in use although its file is gone.
    EXPECT_TRUE(Locate());
}

TEST_F(ResourceRegistryTest, RefusesDamagedArchives) {
    struct Case {
        std::string archive;
        bool loads;
        const char* a;
    };

    // The index ends at byte 21 and the three bytes "xyz" at 24. A cut at 23 leaves the index
    // whole: the archive loads and only "a" is missing. A cut at 20 damages the index itself, and
    // the whole archive is refused.
    for (const auto& [archive, loads, a] : {
             Case{"", true, "none"},
             Case{"\0"s, true, "none"},
             Case{Archive.substr(0, 24), true, "xyz"},
             Case{Archive.substr(0, 23), true, "none"}, // its data lies outside
             Case{Archive.substr(0, 20), false, "none"},
             Case{Archive.substr(0, 5), false, "none"},
             Case{"a", false, "none"},
             Case{"a\0\1\0\0\0\xFF\xFF\xFF\xFF\0"s, true, "none"},
             Case{"a\0\1\0\0\0\1\0\0\0a\0\0\0\0\0\1\0\0\0\0"s, true, "a"},
         }) {
        // This is the second place searched, beside Contents/Resources.
        Save("Resources/resources.resembed", archive);
        ResourceRegistry other;
        EXPECT_EQ(other.LocateResourceArchive(FilePath(String(folder.GetPath()))), loads);
        const auto view = other.GetResourceData("a");
        EXPECT_EQ(view.data() ? std::string(view.begin(), view.end()) : "none", a);
    }
}

TEST_F(ResourceRegistryTest, KeepsTheGoodOneOfTwoArchives) {
    Save("Contents/Resources/resources.resembed", Archive);
    Save("Resources/resources.resembed", "damaged");
    EXPECT_TRUE(Locate());
    EXPECT_EQ(Get("a"), "xyz");
    // The path must name the archive in use, not the damaged one that was found as well.
    EXPECT_EQ(registry.GetArchivePath().GetText(), String(folder / "Contents/Resources/resources.resembed"));
}

TEST_F(ResourceRegistryTest, PrefersTheOverrideFolder) {
    Save("Resources/resources.resembed", Archive);
    ASSERT_TRUE(Locate());
    registry.SetOverrideFolder(String(folder / "design"));
    // The override folder does not exist yet, so the archive answers.
    EXPECT_EQ(Get("a"), "xyz");
    Save("design/a", "old");
    // This view is kept across the reload below, and its bytes must stay valid and unchanged.
    const auto old = registry.GetResourceData("a");
    Save("design/a", "newer");
    // The two writes may fall within the resolution of the file time, so the time is moved on by
    // hand.
    std::filesystem::last_write_time(folder / "design/a",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::minutes(1));
    EXPECT_EQ(Get("a"), "newer");
    EXPECT_EQ(std::string(old.begin(), old.end()), "old");
    const auto time = std::filesystem::last_write_time(folder / "design/a");
    Save("design/a", "newest");
    // With the old time restored, the time cannot reveal the change; the length can, 6 bytes after
    // 5.
    std::filesystem::last_write_time(folder / "design/a", time);
    EXPECT_EQ(Get("a"), "newest");
    Save("design/a", "");
    std::filesystem::last_write_time(folder / "design/a",
                                     std::filesystem::file_time_type::clock::now() + std::chrono::minutes(2));
    // An empty override file counts as none, so the archive answers again.
    EXPECT_EQ(Get("a"), "xyz");
    Save("design/a", "unused");
    // An empty folder name turns the overriding off, although the file is still there.
    registry.SetOverrideFolder("");
    EXPECT_EQ(Get("a"), "xyz");
}

} // namespace
