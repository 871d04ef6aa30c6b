#include "ResourcePacker.h"

#include "VyxBase/Util/ResourceRegistry.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <fstream>

namespace {

TEST(ResourcePacker, PacksWhatTheRegistryReads) {
    const TemporaryFolder folder;
    for (const char* name : {"UI/Images", "DSP", "Presets", "Bundle/Resources"})
        std::filesystem::create_directories(folder / name);
    for (const char* name : {"UI/Style.json", "UI/Images/a.png", "UI/.hidden", "DSP/List.txt", "Presets/x"})
        std::ofstream(folder / name) << "<" << name << ">";
    std::ofstream(folder / "UI/Empty");

    const FilePath root(String(folder.GetPath())), bundle(String(folder / "Bundle/"));
    const std::vector<String> folders{"UI", "DSP"};
    const FilePath archive = FilePath::Combine(bundle, "Resources/resources.resembed");
    ASSERT_TRUE(PackResources(root, folders, archive));

    Util::ResourceRegistry registry;
    ASSERT_TRUE(registry.LocateResourceArchive(bundle));
    EXPECT_THAT(registry.GetResourceNames(),
                testing::ElementsAre("DSP/List.txt", "UI/Empty", "UI/Images/a.png", "UI/Style.json"));
    for (const char* name : {"DSP/List.txt", "UI/Images/a.png", "UI/Style.json"}) {
        const auto view = registry.GetResourceData(name);
        EXPECT_EQ(std::string(view.begin(), view.end()), "<" + std::string(name) + ">");
    }
    EXPECT_TRUE(registry.GetResourceData("UI/Empty").empty());
    EXPECT_FALSE(PackResources(root, folders, FilePath("/nowhere/x")));
    EXPECT_FALSE(PackResources(root, std::vector<String>{"Missing"}, archive));
}

} // namespace
