// Curves of how evenly the compositor runs, for developers.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Swirlent/GL/Functions.h"

#include <array>
#include <deque>
#include <optional>

namespace Swirlent::GL {

class StatisticsView {
public:
    explicit StatisticsView(const Functions& functions) : gl(functions) {}

    // Adds a sample to each curve and draws them, the newest one at the right.
    void Draw(UI::Size viewSize, double animationRate, std::optional<double> measuredRate,
              std::size_t waitingFrames);

private:
    struct Curve {
        std::array<float, 3> colour; // of 255
        double lowest, range;
        std::deque<double> samples{};
    };

    void Add(Curve& curve, double sample) const;

    const Functions& gl;
    Curve measured{{229, 127, 51}, 45, 30};
    Curve animation{{229, 51, 76}, 45, 30};
    Curve waiting{{51, 229, 229}, 0, 30};
};

} // namespace Swirlent::GL
