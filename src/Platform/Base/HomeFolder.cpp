// HOME wins over the user database, since users and tests redirect it.
#include "Platform/Base/HomeFolder.h"

#include "Platform/Base/Text.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <string_view>

namespace Platform {

namespace {

// Reads a line such as XDG_DOCUMENTS_DIR="$HOME/Documents". Empty for other lines, and for relative paths.
std::string ReadFolder(std::string_view line, std::string_view name, const std::string& home) {
    if (!Take(line, name) || !Take(line, "=\""))
        return {};
    // With /home/ann as home, "$HOME/Music" begins the folder as /home/ann and leaves /Music and
    // the closing quote to be read.
    std::string folder = Take(line, "$HOME") ? home : "";
    // After $HOME a slash or the closing quote must follow, so $HOMEWORK/x is refused. Without
    // $HOME the path must be absolute.
    if (!line.starts_with('/') && (folder.empty() || !line.starts_with('"')))
        return {};
    while (!line.empty() && line[0] != '"') {
        // A backslash is dropped and the next character taken as it is, so that an escaped quote
        // doesn't end the path.
        if (line[0] == '\\' && line.size() > 1)
            line.remove_prefix(1);
        folder += line[0];
        line.remove_prefix(1);
    }
    // Without a closing quote the line is incomplete and doesn't count.
    return line.empty() ? std::string() : folder;
}

} // namespace

std::string GetHomeFolder() {
    if (const char* home = std::getenv("HOME"); home && home[0] == '/')
        return home;
    // Holds the texts that entry points to, so the folder is copied into the result before this
    // goes.
    char buffer[16384];
    passwd entry;
    passwd* user = nullptr;
    getpwuid_r(getuid(), &entry, buffer, sizeof buffer, &user);
    return user ? user->pw_dir : "";
}

std::string GetConfigurationFolder() {
    if (const char* configured = std::getenv("XDG_CONFIG_HOME"); configured && configured[0] == '/')
        return configured;
    const std::string home = GetHomeFolder();
    return home.empty() ? home : home + "/.config";
}

std::string GetDocumentsFolder() {
    const std::string home = GetHomeFolder();
    if (home.empty())
        return home;
    std::string documents = home + "/Documents";
    std::ifstream file(GetConfigurationFolder() + "/user-dirs.dirs");
    // The last valid line wins, as it would in a shell that reads the file.
    for (std::string line; std::getline(file, line);)
        if (std::string folder = ReadFolder(line, "XDG_DOCUMENTS_DIR", home); !folder.empty())
            documents = std::move(folder);
    return documents;
}

} // namespace Platform
