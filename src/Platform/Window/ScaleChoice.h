// Which scale a desktop has, by what it asks for and what its monitors have room for.
#pragma once

#include "Platform/Window/Desktop.h"
#include "Platform/Window/QuarterScale.h"

#include <span>

namespace Platform {

class ScaleChoice {
public:
    // In points: the editor, all of which has to fit, and the bars that hosts put above and below it.
    static constexpr Size editor{788, 606};
    static constexpr int hostBars = 44;

    // Monitors are in pixels. Their coming and going makes an open editor larger only up to the scale that it
    // had: where it stands, it could grow out of sight.
    QuarterScale Update(double dpi, std::span<const Monitor> monitors, bool isEditorOpen);

private:
    double lastDPI = 0;
    QuarterScale limit;
};

} // namespace Platform
