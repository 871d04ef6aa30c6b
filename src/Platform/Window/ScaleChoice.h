// Which scale a desktop has, by what it asks for and what its monitors have room for.
#pragma once

#include "Platform/Window/Desktop.h"
#include "Platform/Window/QuarterScale.h"

#include <span>

namespace Platform {

class ScaleChoice {
public:
    // In points: the editor that has to be whole, and the bars that hosts put above and below it.
    static constexpr Size editor{788, 606};
    static constexpr int hostBars = 44;

    // Monitors are in pixels. An editor that is open keeps its size when a larger monitor comes, where it
    // could grow out of sight: what came back may give it back the scale that it had, and no more.
    QuarterScale Update(double dpi, std::span<const Monitor> monitors, bool isEditorOpen);

private:
    double lastDPI = 0;
    QuarterScale limit;
};

} // namespace Platform
