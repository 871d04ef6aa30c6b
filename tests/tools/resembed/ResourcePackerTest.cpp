/*
 * Packs a small tree of files with PackResources and reads the archive back through
 * ResourceRegistry, so that writer and reader are held to the same format.
 */
#include "ResourcePacker.h"

#include "VyxBase/Util/ResourceRegistry.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <fstream>

namespace {

TEST(ResourcePacker, PacksWhatTheRegistryReads) {
    const TemporaryFolder folder;
    for (const char* name : {"UI/Images", "DSP", "Presets", "Made/UI/Images", "Bundle/Resources"})
        std::filesystem::create_directories(folder / name);
    for (const char* name : {"UI/Style.json", "UI/Images/a.png", "UI/.hidden", "DSP/List.txt", "Presets/x",
                             "Made/UI/Images/b.png"})
        std::ofstream(folder / name) << "<" << name << ">";
    // Opened and closed without a write, this leaves a file of no bytes, which must still be
    // listed.
    std::ofstream(folder / "UI/Empty");

    const FilePath root(String(folder.GetPath())), bundle(String(folder / "Bundle/"));
    // The third folder is a second UI below another root; its files join those of the first.
    const std::vector<ResourceFolder> folders{
        {root, "UI"}, {root, "DSP"}, {FilePath::Combine(root, "Made/"), "UI"}};
    const FilePath archive = FilePath::Combine(bundle, "Resources/resources.resembed");
    ASSERT_TRUE(PackResources(folders, archive));

    Util::ResourceRegistry registry;
    ASSERT_TRUE(registry.LocateResourceArchive(bundle));
    // Names are sorted and relative to the roots. The hidden file is left out, and so is Presets,
    // which no folder asked for.
    EXPECT_THAT(registry.GetResourceNames(),
                testing::ElementsAre("DSP/List.txt", "UI/Empty", "UI/Images/a.png", "UI/Images/b.png",
                                     "UI/Style.json"));
    for (const char* name : {"DSP/List.txt", "UI/Images/a.png", "UI/Style.json"}) {
        const auto view = registry.GetResourceData(name);
        EXPECT_EQ(std::string(view.begin(), view.end()), "<" + std::string(name) + ">");
    }
    EXPECT_TRUE(registry.GetResourceData("UI/Empty").empty());
    EXPECT_FALSE(PackResources(folders, FilePath("/nowhere/x")));
    EXPECT_FALSE(PackResources(std::vector<ResourceFolder>{{root, "Missing"}}, archive));
}

} // namespace
