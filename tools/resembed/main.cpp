// Packs resource folders at build time: resembed ARCHIVE ROOT FOLDER... [-- ROOT FOLDER...]
#include "ResourcePacker.h"

#include <cstdio>
#include <string_view>
#include <vector>

int main(int count, char** arguments) {
    // The smallest valid call has four arguments: the program, the archive, one root and one
    // folder. Exit status 2 means wrong usage, 1 a failed packing.
    if (count < 4) {
        std::fprintf(stderr, "Usage: %s ARCHIVE ROOT FOLDER... [-- ROOT FOLDER...]\n", arguments[0]);
        return 2;
    }
    std::vector<ResourceFolder> folders;
    FilePath root = FilePath::AsFolderPath(String(arguments[2]));
    for (int i = 3; i < count; ++i) {
        // A "--" makes the next argument the root of the folders after it: "A X -- B Y" gives X
        // below A and Y below B. A "--" at the very end adds nothing.
        if (std::string_view(arguments[i]) != "--")
            folders.push_back({root, String(arguments[i])});
        else if (++i < count)
            root = FilePath::AsFolderPath(String(arguments[i]));
    }
    const auto packed = PackResources(folders, FilePath(String(arguments[1])));
    if (packed)
        return 0;
    const auto& error = packed.GetError();
    std::fprintf(stderr, "%s: %s\n", error.GetPath().GetCString(), error.GetDescription().GetCString());
    return 1;
}
