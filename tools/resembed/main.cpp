// Packs resource folders at build time: resembed ARCHIVE ROOT FOLDER...
#include "ResourcePacker.h"

#include <cstdio>

int main(int count, char** arguments) {
    if (count < 4) {
        std::fprintf(stderr, "Usage: %s ARCHIVE ROOT FOLDER...\n", arguments[0]);
        return 2;
    }
    const std::vector<String> folders(arguments + 3, arguments + count);
    const auto packed =
        PackResources(FilePath::AsFolderPath(String(arguments[2])), folders, FilePath(String(arguments[1])));
    if (packed)
        return 0;
    const auto& error = packed.GetError();
    std::fprintf(stderr, "%s: %s\n", error.GetPath().GetCString(), error.GetDescription().GetCString());
    return 1;
}
