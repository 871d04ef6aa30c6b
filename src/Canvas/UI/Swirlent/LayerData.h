// What is handed to the compositor: pixels, and what changes on its layers.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Swirlent/PixelBuffer.h"

#include <boost/container/small_vector.hpp>

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <variant>

// Coordinates are device pixels from the top left of the view or layer. An engine owns what it was handed and
// may use it on another thread.
namespace Swirlent {

// A layer that draws itself with OpenGL, on the render thread.
struct CustomOpenGLFrame {
    // Draws in pixels from the layer's bottom left corner, y upwards. Without a function nothing is drawn.
    std::function<void()> draw{};
    float width = 0;
    float height = 0;
};

using ContentVariant = std::variant<PixelBuffer, CustomOpenGLFrame>;

// New pixels for a part of a layer; what passes its right or bottom edge goes on at the left or top.
struct PixelRegion {
    PixelBuffer pixels{};
    UI::Point position{};
};

using PartialUpdateList = boost::container::small_vector<PixelRegion, 2>;

struct PartialUpdate {
    PartialUpdateList regions{}; // in this order
    std::optional<UI::Point> origin{};
};

struct LayerPosition {
    float x = 0;
    float y = 0;

    friend bool operator==(LayerPosition, LayerPosition) = default;
};

// What isn't given stays as it is.
struct LayerUpdate {
    std::optional<ContentVariant> content{};
    std::optional<LayerPosition> position{}; // of the top left corner in the view
    std::optional<bool> visible{};
    std::optional<float> zOrder{}; // higher ones lie on top
    // The layer shows its content from this pixel on, wrapped around: a scrolling display writes only the new
    // strip.
    std::optional<UI::Point> origin{};
};

using LayerContentVariant = std::variant<PixelBuffer, CustomOpenGLFrame, PartialUpdate>;

struct AnimationLayerFrame {
    std::optional<LayerContentVariant> content{};
    std::optional<LayerPosition> position{};
};

// One animation frame, by the layers' ids; layers without an entry keep their state.
using LayerMap = std::map<std::uint32_t, AnimationLayerFrame>;

struct DebugOptions {
    bool showStatistics = false;
    bool explodedView = false;
    bool flashUpdates = false;

    friend bool operator==(DebugOptions, DebugOptions) = default;
};

} // namespace Swirlent
