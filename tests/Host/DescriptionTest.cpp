// The program that writes the bundle's description.
#include "support/TemporaryHome.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

namespace fs = std::filesystem;

// Each round builds a bundle of links and runs the writer on it. Writing to /dev/full fails for
// lack of space, so the writer must report failure when one of its two files leads there; a link
// called "nothing" is the control.
TEST(DescriptionTest, IsWholeOrFailsTheBuild) {
    const auto bundle = TestSupport::GetTemporaryHome() / "Described.lv2/";
    for (const std::string full : {"nothing", "manifest.ttl", "halvern.ttl"}) {
        fs::create_directory(bundle);
        for (const char* name : {"Halvern.so", "Resources"})
            fs::create_symlink(fs::path(REVERB_BUNDLE) / name, bundle / name);
        fs::create_symlink("/dev/full", bundle / full);
        const int result = std::system(("\"" DESCRIPTION_WRITER "\" \"" + bundle.string() + "\"").c_str());
        EXPECT_EQ(result == 0, full == "nothing") << full;
        // Removes the links, not what they lead to.
        fs::remove_all(bundle);
    }
}

} // namespace
