// Gives every test program a home folder of its own, so that no test touches the user's files.
#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

struct TemporaryHome {
    TemporaryHome() {
        folder = (std::filesystem::temp_directory_path() / "reverb-home-XXXXXX").string();
        if (!mkdtemp(folder.data()))
            std::abort();
        setenv("HOME", folder.c_str(), 1);
        for (const char* name : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_DOCUMENTS_DIR"})
            unsetenv(name);
        setenv("XDG_RUNTIME_DIR", folder.c_str(), 1);
    }

    ~TemporaryHome() {
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }

    std::string folder;
};

// Early, since tests may read settings in initialisers of their own.
TemporaryHome home __attribute__((init_priority(101)));

} // namespace
