// The pictures that are more than an icon: gauges, tracks, handles, marks and backgrounds.
#pragma once

#include "IconTable.h"

#include <functional>
#include <string>
#include <vector>

namespace Pictures {

struct Picture {
    std::string name;
    int width;
    int height;
    std::function<void(Drawing&)> draw;
    bool isOnlyPlain = false;    // the editor scales it itself
    bool isForEachScale = false; // the editor doesn't scale it
};

// The font is a file, for the product's name.
std::vector<Picture> MakeArtwork(const std::vector<Icon>& icons, const std::string& font);

} // namespace Pictures
