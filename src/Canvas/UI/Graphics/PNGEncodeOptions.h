// How the PNG encoder compresses.
#pragma once

namespace UI {

struct PNGEncodeOptions {
    int filter = 5;   // 0 none, 1 sub, 2 up, 3 average, 4 Paeth, 5 all; any other value is a mask of filters
    int strategy = 0; // 0 default, 1 filtered, 2 run-length
    int tooFarDistance = 4096;
    int memLevel = 9; // 1 to 9
    int goodLength = -1;
    int maxLazy = -1;
    int niceLength = -1;
    int maxChain = -1;
    bool tryPalette = true;
    bool sortPalette = true;
};

} // namespace UI
