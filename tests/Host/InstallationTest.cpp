// The plug-in as cmake --install leaves it in a user's home.
#include "LV2Instance.h"
#include "support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

namespace {

TEST(InstallationTest, FindsItsOwnFilesInTheUsersHome) {
    const auto home = TestSupport::GetTemporaryHome();
    const auto data = home / ".local/share/Quellmark";
    ASSERT_EQ(std::system(("\"" CMAKE_PROGRAM "\" --install \"" BUILD_FOLDER "\" --prefix \"" +
                           (home / ".local").string() + "\" > /dev/null")
                              .c_str()),
              0);
    EXPECT_TRUE(std::filesystem::exists(data / "Halvern/Presets/Rooms and Halls/Concert Hall.preset"));
    {
        TestSupport::LV2Host host((home / ".lv2/Halvern.lv2/").string());
        const TestSupport::LV2Instance instance(host, 48000);
        std::ifstream file("/proc/self/maps");
        const std::string loaded{std::istreambuf_iterator(file), {}};
        EXPECT_NE(loaded.find((data / "Ombrel 3").string()), std::string::npos);
        EXPECT_NE(loaded.find((home / ".lv2").string()), std::string::npos);
    }
    std::filesystem::remove_all(home / ".lv2");
    std::filesystem::remove_all(data);
}

} // namespace
