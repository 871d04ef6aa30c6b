// Writes the editor's pictures for the README and for a test: snapshot BUNDLE/ README.png PARTSOFF.png
#include "snapshot/EditorPicture.h"

#include <cstdio>

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "Usage: %s BUNDLE/ README.png PARTSOFF.png\n", arguments[0]);
        return 2;
    }
    constexpr int music = 2000; // milliseconds

    const struct {
        const char* file;
        Tools::EditorState state;
        int milliseconds;
    } pictures[] = {{arguments[2], Tools::EditorState::Preset, music},
                    {arguments[3], Tools::EditorState::PartsOff, 0}};

    for (const auto& [file, state, milliseconds] : pictures)
        if (!Tools::Write(Tools::DrawEditor(arguments[1], state, milliseconds), file)) {
            std::fprintf(stderr, "%s can't be written\n", file);
            return 1;
        }
    return 0;
}
