// What the plug-in finds in the user's folders must not keep it from playing.
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

TEST(UserFoldersTest, PlaysWhateverStateTheyAreIn) {
    struct Case {
        const char* name;
        const char* script; // $play runs a host's whole session
    };

    constexpr Case cases[] = {
        {"none", "rmdir $HOME; $play"},
        {"a file in their place", "rmdir $HOME; touch $HOME; $play"},
        {"read-only", "chmod 555 $HOME; $play"},
        {"full disk", "trap '' XFSZ; ulimit -f 0; $play"},
        {"damaged", "$play; find $HOME -type f -exec sh -c 'echo damaged > \"$1\"' - {} \\;; $play"},
        {"two hosts", "$play & first=$!; $play & second=$!; wait $first && wait $second && $play"},
    };
    const std::string program = std::filesystem::read_symlink("/proc/self/exe");
    for (const auto& [name, script] : cases) {
        const TemporaryFolder folder;
        const std::string home = folder / "home";
        const std::string command = "set -e; export HOME=" + home + " REVERB_TEST_HOME=" + home +
                                    "; mkdir $HOME; play='" + program +
                                    " --gtest_brief=1 --gtest_filter=*ReloadsAProject'; " + script;
        EXPECT_EQ(std::system(command.c_str()), 0) << name;
    }
}

} // namespace
