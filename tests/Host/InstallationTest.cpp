// The plug-in as cmake --install leaves it.
#include "LV2Instance.h"
#include "support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

namespace {

namespace fs = std::filesystem;

// With the umask of somebody who keeps everything from others.
void Install(const fs::path& prefix) {
    // The umask holds for this shell and the cmake that it starts, so the test's own process keeps
    // its rights.
    ASSERT_EQ(std::system(("umask 077 && \"" CMAKE_PROGRAM "\" --install \"" BUILD_FOLDER "\" --prefix \"" +
                           prefix.string() + "\" > /dev/null")
                              .c_str()),
              0);
}

TEST(InstallationTest, FindsItsOwnFilesInTheUsersHome) {
    const auto home = TestSupport::GetTemporaryHome();
    const auto data = home / ".local/share/Quellmark";
    Install(home / ".local");
    EXPECT_TRUE(fs::exists(data / "Halvern/Presets/Rooms and Halls/Concert Hall.preset"));
    {
        // The scope ends the instance and its host before their files are removed below. The path
        // ends in a slash because lilv resolves a bundle's files against it.
        TestSupport::LV2Host host((home / ".lv2/Halvern.lv2/").string());
        const TestSupport::LV2Instance instance(host, 48000);
        // The system lists here the files mapped into this process, so it has to be read while the
        // instance lives. Paths below the temporary home show that the installed copies were
        // loaded, not those of the build.
        std::ifstream file("/proc/self/maps");
        const std::string loaded{std::istreambuf_iterator(file), {}};
        EXPECT_NE(loaded.find((data / "Ombrel 3").string()), std::string::npos);
        EXPECT_NE(loaded.find((home / ".lv2").string()), std::string::npos);
    }
    fs::remove_all(home / ".lv2");
    fs::remove_all(data);
}

TEST(InstallationTest, IsForEverybodyBelowAnotherPrefix) {
    const auto prefix = TestSupport::GetTemporaryHome() / "usr";
    Install(prefix);
    const auto helper = prefix / "lib/lv2/Halvern.lv2/DialogHelper";
    EXPECT_TRUE(fs::exists(helper));
    for (const auto& entry : fs::recursive_directory_iterator(prefix)) {
        // Others can enter a folder only with the right to execute it, so folders need that right
        // as the helper does. For other files reading is enough.
        const bool isRun = entry.is_directory() || entry.path() == helper;
        const auto needed = fs::perms::others_read | (isRun ? fs::perms::others_exec : fs::perms::none);
        EXPECT_EQ(entry.status().permissions() & needed, needed) << entry.path();
    }
    fs::remove_all(prefix);
}

} // namespace
