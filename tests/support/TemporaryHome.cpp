// Gives every test program a home folder of its own, so that no test touches the user's files.
#include "support/TemporaryHome.h"

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

struct TemporaryHome {
    TemporaryHome() {
        // The programs that a test starts share its home, also when it starts itself for a death test.
        const char* const given = getenv("REVERB_TEST_HOME");
        folder = given ? given : (std::filesystem::temp_directory_path() / "reverb-home-XXXXXX").string();
        isOwn = !given;
        if (isOwn && !mkdtemp(folder.data()))
            std::abort();
        setenv("REVERB_TEST_HOME", folder.c_str(), 1);
        setenv("HOME", folder.c_str(), 1);
        for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_DOCUMENTS_DIR"})
            unsetenv(name);
        // Without the presets that are installed for everybody.
        setenv("XDG_DATA_DIRS", (folder + "/share:/usr/share").c_str(), isOwn);
        // Test programs meet only those that they have started.
        setenv("REVERB_TEST_CHANNEL", folder.c_str(), 0);
        setenv("XDG_RUNTIME_DIR", std::getenv("REVERB_TEST_CHANNEL"), 1);
    }

    ~TemporaryHome() {
        std::error_code ignored;
        if (isOwn)
            std::filesystem::remove_all(folder, ignored);
    }

    std::string folder;
    bool isOwn;
};

// Early, since tests may read settings in initialisers of their own.
TemporaryHome home __attribute__((init_priority(101)));

} // namespace

std::filesystem::path TestSupport::GetTemporaryHome() { return home.folder; }
