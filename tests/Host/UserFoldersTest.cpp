// What the plug-in finds in the user's folders must not keep it from playing.
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <unistd.h>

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
        {"read-only", "chmod 555 $HOME; $unprivileged test ! -w $HOME; $unprivileged $play"},
        {"read-only after use", "$play; chmod -R a-w $HOME; $unprivileged $play; chmod -R u+w $HOME"},
        // A disk that is really full where the system lets a user mount one: only there do mapped files fail.
        {"full disk", "if unshare -Urm mount -t tmpfs disk $HOME; then"
                      "  unshare -Urm sh -c \"mount -t tmpfs -o size=4k disk $HOME; yes > $HOME/all; $play\";"
                      "else trap '' XFSZ; ulimit -f 0; $play; fi"},
        {"damaged", "$play; find $HOME -type f -exec sh -c 'echo damaged > \"$1\"' - {} \\;; $play"},
        {"two hosts", "$play & first=$!; $play & second=$!; wait $first && wait $second && $play"},
    };
    const TemporaryFolder links; // whose path has no spaces, which the build's may have
    std::filesystem::create_symlink(std::filesystem::read_symlink("/proc/self/exe"), links / "host");
    const std::string commands =
        "play='" + links / "host" + " --gtest_brief=1 --gtest_filter=*ReloadsAProject'; unprivileged='" +
        (geteuid() == 0 ? "setpriv --inh-caps=-dac_override --bounding-set=-dac_override" : "") + "'; ";
    for (const auto& [name, script] : cases) {
        const TemporaryFolder folder;
        const std::string home = folder / "home";
        const std::string command =
            "set -e; export HOME=" + home +
            "; export REVERB_TEST_HOME=$HOME REVERB_TEST_CHANNEL=$HOME; mkdir $HOME; " + commands + script;
        EXPECT_EQ(std::system(command.c_str()), 0) << name;
    }
}

} // namespace
