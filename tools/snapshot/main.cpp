// Writes the README's picture of the editor: snapshot BUNDLE/ FILE.png
#include "snapshot/EditorPicture.h"

#include <cstdio>

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "Usage: %s BUNDLE/ FILE.png\n", arguments[0]);
        return 2;
    }
    constexpr int milliseconds = 2000;
    if (Tools::Write(Tools::DrawEditor(arguments[1], milliseconds), arguments[2]))
        return 0;
    std::fprintf(stderr, "%s can't be written\n", arguments[2]);
    return 1;
}
