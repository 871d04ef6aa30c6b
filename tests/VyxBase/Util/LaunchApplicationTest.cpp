/*
 * Checks how programs, addresses and documents are launched, without opening anything real. The
 * fixture puts a shell script named xdg-open at the front of PATH, and the script records the
 * arguments it was given. Each successful launch must be followed by TakeArguments(), which reads
 * the record and removes it, so that the next launch starts without one.
 */
#include "VyxBase/Util/LaunchApplication.h"

#include "VyxBase/Util/Types.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <chrono>
#include <fstream>
#include <thread>

namespace {

class LaunchApplicationTest : public testing::Test {
protected:
    // Leaves its arguments in the file "out".
    LaunchApplicationTest() {
        // The script writes the number of arguments and then each argument, all ended by a bar. It
        // writes to "part" and renames that to "out", so a reader that sees "out" finds it
        // complete.
        std::ofstream(folder / "xdg-open")
            << "#!/bin/sh\nprintf '%s|' \"$#\" \"$@\" > '" << folder.GetPath() << "part' && mv '"
            << folder.GetPath() << "part' '" << folder.GetPath() << "out'\n";
        std::filesystem::permissions(folder / "xdg-open", std::filesystem::perms(0700));
        path = std::getenv("PATH");
        setenv("PATH", (folder.GetPath() + ":" + path).c_str(), 1);
    }

    ~LaunchApplicationTest() override { setenv("PATH", path.c_str(), 1); }

    std::string TakeArguments() const {
        // A launch that does not wait may return before the script has run, hence the polling. It
        // has no time limit: if the script is not started, the test hangs here.
        while (!std::filesystem::exists(folder / "out"))
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        std::string arguments;
        std::getline(std::ifstream(folder / "out"), arguments);
        std::filesystem::remove(folder / "out");
        return arguments;
    }

    const TemporaryFolder folder;
    std::string path;
};

TEST_F(LaunchApplicationTest, HandsOverOneArgument) {
    const String program(folder / "xdg-open");
    for (const char* argument : {"--page=a b", ""}) {
        EXPECT_TRUE(Util::LaunchApplication(program, true, argument));
        // With true the call waits for the program to end, so the record must exist already. The
        // empty argument still counts as one and gives "1||".
        EXPECT_TRUE(std::filesystem::exists(folder / "out"));
        EXPECT_EQ(TakeArguments(), "1|" + std::string(argument) + "|");
    }
    EXPECT_TRUE(Util::LaunchApplication(program, false, "x"));
    EXPECT_EQ(TakeArguments(), "1|x|");
    EXPECT_FALSE(Util::LaunchApplication(String(folder / "none"), true, "x"));
    EXPECT_FALSE(Util::LaunchApplication("", true, "x"));
}

TEST_F(LaunchApplicationTest, OpensAddressesAndDocuments) {
    // The space is encoded, while the characters special to a shell arrive unchanged and nothing
    // is run in their place.
    EXPECT_TRUE(Util::OpenURL("http://x/a b?c;$(d)"));
    EXPECT_EQ(TakeArguments(), "1|http://x/a%20b?c;$(d)|");
    // With true the text is a path: the doubled and the final slash go, and the space stays as it
    // is.
    EXPECT_TRUE(Util::OpenURL("/a//b c/", true));
    EXPECT_EQ(TakeArguments(), "1|/a/b c|");
    for (const char* refused : {static_cast<const char*>(nullptr), "", "--help", "\xFF"})
        EXPECT_FALSE(Util::OpenURL(refused));

    const FilePath document("/50% #1?/Help.html");
    const std::vector<Util::DocumentPage> pages{{1, "Intro"}, {2, "#Setup"}, {3, ""}};
    const std::string start = "1|file:///50%25%20%231%3F/Help.html";

    struct Case {
        std::optional<std::uint32_t> page;
        const char* end;
    };

    // Page 1 becomes a query and page 2 an anchor, both in lower case. An empty name, an unlisted
    // number and no number at all open the plain document.
    for (const auto& [page, end] :
         {Case{1, "?page=pages/intro|"}, Case{2, "#setup|"}, Case{3, "|"}, Case{4, "|"}, Case{{}, "|"}}) {
        EXPECT_TRUE(Util::OpenFileURL(document, page, pages));
        EXPECT_EQ(TakeArguments(), start + end);
    }
}

} // namespace
