/*
 * Checks the queries about the host process, machine and screen, the lookup of data, document,
 * font and plug-in folders, and the loading of shared libraries and bundles. The folder tests
 * steer the code through environment variables, which a guard object puts back when the test ends,
 * and through a temporary folder. The order of steps inside a test matters: files, folders and
 * links are created between two calls to show that the same query then gives another answer.
 */
#include "VyxBase/Util/SystemInfo.h"

#include "VyxBase/Util/DynamicLibrary.h"
#include "VyxBase/Util/SpecialFolders.h"
#include "VyxBase/Util/Types.h"
#include "support/TemporaryFolder.h"

#include <dlfcn.h>
#include <gmock/gmock.h>

#include <cmath>
#include <fstream>

namespace {

using Util::DynamicLibrary;

TEST(SystemInfo, KnowsHostAndMachine) {
    EXPECT_EQ(Util::GetHostProcessName(), "VyxBaseTest");
    EXPECT_THAT(Util::GetOSVersionString().GetBytes(), testing::MatchesRegex("Linux [0-9.]+"));
    EXPECT_GT(Util::GetProcessorCount(), 0u);
    // The two bounds pin down the unit. A machine with 8 GB gives about 8000 here; a count in
    // gigabytes would miss the lower bound and one in bytes the upper.
    EXPECT_GT(Util::GetPhysicalMemory(), 100);
    EXPECT_LT(Util::GetPhysicalMemory(), 100'000'000); // megabytes
    EXPECT_EQ(Util::GetMainScreenFrame().width, 0u);
    Platform::SetMainScreenSizeSource([] { return Platform::ScreenSize{1920, 1080}; });
    EXPECT_EQ(Util::GetMainScreenFrame().height, 1080u);
    // The source is set for the whole process and would outlive this test, so it is cleared for
    // those that run later.
    Platform::SetMainScreenSizeSource(nullptr);
}

// Remembers an environment variable when constructed and puts it back when destroyed, also if the
// test returns early. A variable that was not set is kept as a null value and removed again, which
// differs from one that was set to empty text.
class Variable {
public:
    explicit Variable(const char* variable) : name(variable), value(std::getenv(variable)) {}

    ~Variable() { Set(value.IsNull() ? nullptr : value.GetCString()); }

    // Null removes the variable, while "" leaves it set but empty. The 1 lets setenv replace an
    // existing value.
    void Set(const char* text) const { text ? setenv(name, text, 1) : unsetenv(name); }

private:
    // Only the pointer is kept, so the text must outlive the object, as string literals do.
    const char* const name;
    const String value;
};

TEST(SpecialFolders, FollowTheEnvironment) {
    const Variable home("HOME"), userData("XDG_DATA_HOME"), sharedData("XDG_DATA_DIRS");
    home.Set("/home/u");
    // With both data variables unset, the user's folder is derived from HOME and the shared one
    // has a fixed default.
    userData.Set(nullptr);
    sharedData.Set(nullptr);
    EXPECT_EQ(Util::GetUserApplicationSupportFolder().GetText(), "/home/u/.local/share/");
    EXPECT_EQ(Util::GetSharedApplicationSupportFolder().GetText(), "/usr/local/share/");
    EXPECT_EQ(Util::GetUserDocumentsFolder().GetText(), "/home/u/Documents/");
    userData.Set("/data");
    // The list is separated by colons and its first entry counts, so "/one:/two" gives "/one/".
    sharedData.Set("/one:/two");
    EXPECT_EQ(Util::GetSharedApplicationSupportFolder().GetText(), "/one/");
    EXPECT_EQ(Util::GetFontFolders().back().GetText(), "/data/fonts/");
    // Even without HOME there must be some path, whichever it is.
    home.Set(nullptr);
    EXPECT_FALSE(Util::GetUserDocumentsFolder().IsNull());
}

TEST(SpecialFolders, CallDocumentsAsTheDesktopDoes) {
    const TemporaryFolder folder;
    const Variable home("HOME"), settings("XDG_CONFIG_HOME");
    const std::string own = folder / "home";
    home.Set(own.c_str());

    // Each case pairs the content of user-dirs.dirs with the folder expected from it. A leading
    // $HOME is replaced, backslash escapes are resolved and a closing slash is added. A line that
    // is commented out, a longer variable name such as $HOMELESS, a relative or empty path, a
    // missing closing quote or bytes that are no text all lead back to Documents in the home
    // folder.
    const struct {
        const char* file;
        std::string documents;
    } cases[] = {{"# It is written by xdg-user-dirs-update\nXDG_DESKTOP_DIR=\"$HOME/Desktop\"\n"
                  "XDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"\nXDG_MUSIC_DIR=\"$HOME/Musik\"\n",
                  own + "/Dokumente/"},
                 {"XDG_DOCUMENTS_DIR=\"/data/Mes \\\"documents\\\" \\$1\"", "/data/Mes \"documents\" $1/"},
                 {"XDG_DOCUMENTS_DIR=\"$HOME/\"", own + "/"}, // for those who want none
                 {"XDG_DOCUMENTS_DIR=\"$HOME\"", own + "/"},
                 {"#XDG_DOCUMENTS_DIR=\"$HOME/Dokumente\"", own + "/Documents/"},
                 {"XDG_DOCUMENTS_DIR=\"$HOMELESS\"\nXDG_DOCUMENTS_DIR=\"Dokumente\"", own + "/Documents/"},
                 {"XDG_DOCUMENTS_DIR=\"$HOME/Dokum", own + "/Documents/"},
                 {"XDG_DOCUMENTS_DIR=\"$HOME/Dokum\\", own + "/Documents/"},
                 {"XDG_DOCUMENTS_DIR=\"\"", own + "/Documents/"},
                 {"\xFF\xFE", own + "/Documents/"}};

    // The first round leaves XDG_CONFIG_HOME unset, so the settings are sought in .config under
    // HOME; the second names another folder.
    for (const std::string place : {"/.config", "/elsewhere"}) {
        settings.Set(place == "/.config" ? nullptr : (own + place).c_str());
        // Neither the settings folder of this round nor its file exists yet, so the default name
        // holds.
        EXPECT_EQ(Util::GetUserDocumentsFolder().GetText().GetBytes(), own + "/Documents/");
        std::filesystem::create_directories(own + place);
        for (const auto& [file, documents] : cases) {
            // The temporary stream closes at the end of the statement, so the content is on disk
            // before the next line reads it. Opening it again drops the case before.
            std::ofstream(own + place + "/user-dirs.dirs") << file;
            EXPECT_EQ(Util::GetUserDocumentsFolder().GetText().GetBytes(), documents) << file;
        }
    }

    // What the user has already stays.
    std::ofstream(own + "/elsewhere/user-dirs.dirs") << cases[0].file;
    // XDG_CONFIG_HOME still names /elsewhere from the last round, so the file just written is
    // used. Neither candidate for the subfolder exists, and the configured folder wins.
    EXPECT_EQ(Util::FindDocumentsSubfolder("Maker/Presets").GetText().GetBytes(),
              own + "/Dokumente/Maker/Presets/");
    // Once the subfolder exists under the default Documents, it is preferred to the configured
    // place, where there is none.
    std::filesystem::create_directories(own + "/Documents/Maker/Presets");
    EXPECT_EQ(Util::FindDocumentsSubfolder("Maker/Presets").GetText().GetBytes(),
              own + "/Documents/Maker/Presets/");
}

TEST(SpecialFolders, FindWhatWasInstalledForTheUserFirst) {
    const TemporaryFolder folder;
    const Variable userData("XDG_DATA_HOME"), sharedData("XDG_DATA_DIRS");
    userData.Set((folder / "user").c_str());
    // The two paths are joined to one list, "<folder>/one:<folder>/two".
    sharedData.Set((folder / "one:" + (folder / "two")).c_str());
    constexpr char presets[] = "Maker/Presets/";
    // Nothing is installed yet, and the answer is then the first shared folder, not the user's.
    EXPECT_EQ(Util::FindInstalledFolder(presets).GetText(), String(folder / "one/" + presets));
    // The folders appear from the lowest rank to the highest, so each new one must displace the
    // answer of the round before.
    for (const std::string place : {"two/", "one/", "user/"}) {
        std::filesystem::create_directories(folder / place + presets);
        EXPECT_EQ(Util::FindInstalledFolder(presets).GetText(), String(folder / place + presets));
    }
}

TEST(SpecialFolders, FindTheBundleAroundTheCode) {
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder / "Y.bundle/Contents/Linux");
    const FilePath inside(String(folder / "Y.bundle/Contents/Linux/Y.so"));
    // From Y.bundle/Contents/Linux/Y.so the search climbs to Y.bundle. With false it gives the
    // folder that holds the bundle, and a file outside any bundle gives its own folder. Y.so
    // itself is never created.
    EXPECT_EQ(Util::GetBundlePath(inside), String(folder / "Y.bundle/"));
    EXPECT_EQ(Util::GetBundlePath(inside, false), String(folder.GetPath()));
    EXPECT_EQ(Util::GetBundlePath(String(folder / "Y.so")), String(folder.GetPath()));

    // The path is relative if the program was started by a relative one.
    const auto program = std::filesystem::read_symlink("/proc/self/exe");
    // The link in /proc holds an absolute path, so the other side is made absolute by canonical()
    // before they are compared.
    EXPECT_EQ(std::filesystem::canonical(Util::GetPluginBundlePath().GetBytes()), program.parent_path());
}

// The path of the library with cos(), whose folder is named for the processor.
std::string GetMathLibrary() {
    // RTLD_DEFAULT searches what the process has loaded already, and dladdr() then tells which
    // file the address came from.
    Dl_info info = {};
    dladdr(dlsym(RTLD_DEFAULT, "cos"), &info);
    return info.dli_fname;
}

TEST(DynamicLibrary, FindsFunctionsByName) {
    DynamicLibrary library(FilePath(String(GetMathLibrary())), DynamicLibrary::Kind::Library);
    // Symbols are null before Open() and after Close(). A second Open() succeeds too but is not
    // counted, since the single Close() below ends access.
    EXPECT_EQ(library.GetSymbol("cos"), nullptr);
    ASSERT_TRUE(library.Open());
    EXPECT_TRUE(library.Open());
    EXPECT_EQ(library.GetFunction<double(double)>("cos")(0), 1);
    EXPECT_EQ(library.GetSymbol("none"), nullptr);
    library.Close();
    EXPECT_EQ(library.GetSymbol("cos"), nullptr);
    // An empty path and a missing file make Open() return false.
    EXPECT_FALSE(DynamicLibrary({}, DynamicLibrary::Kind::Library).Open());
    EXPECT_FALSE(DynamicLibrary(FilePath("/none.so"), DynamicLibrary::Kind::Library).Open());
}

TEST(DynamicLibrary, LoadsTheModuleInsideABundle) {
    const TemporaryFolder folder;
    const FilePath path(String(folder / "My Bundle 3.bundle"));
    DynamicLibrary bundle(path, DynamicLibrary::Kind::Bundle);
    EXPECT_FALSE(bundle.Open());
    std::filesystem::create_directories(folder / "My Bundle 3.bundle/Contents/Linux");
    // A bundle opens as soon as its Contents/Linux folder exists, though the module is still
    // missing and symbols are null.
    EXPECT_TRUE(bundle.Open());
    EXPECT_EQ(bundle.GetSymbol("cos"), nullptr);
    // The module is named after the bundle: "My Bundle 3.bundle" holds "My Bundle 3.so". It is
    // linked only after Open(), so the lookup below shows that the earlier miss was not final.
    std::filesystem::create_symlink(GetMathLibrary(),
                                    folder / "My Bundle 3.bundle/Contents/Linux/My Bundle 3.so");
    EXPECT_NE(bundle.GetSymbol("cos"), nullptr);
    bundle.Close();
}

} // namespace
