// What the two sides of the OpenGL engine share: all that happens reaches the render thread through here.
#pragma once

#include "Canvas/UI/Swirlent/LayerData.h"
#include "VyxBase/Util/ReaderWriterQueue.h"

#include <atomic>
#include <cstdint>
#include <variant>

namespace Swirlent {

struct UpdateBackgroundCommand {
    PixelBuffer background{};
};

struct UpdatePartialBackgroundCommand {
    PixelRegion region{};
};

enum class LayerKind : std::uint8_t { Overlay, Animation };

struct CreateLayerCommand {
    LayerKind kind{};
    std::uint32_t id = 0;
};

struct UpdateLayerCommand {
    LayerKind kind{};
    std::uint32_t id = 0;
    LayerUpdate update{};
};

struct PartialUpdateLayerCommand {
    LayerKind kind{};
    std::uint32_t id = 0;
    PartialUpdate update{};
};

struct DeleteLayerCommand {
    LayerKind kind{};
    std::uint32_t id = 0;
};

struct QueueAnimationFrameCommand {
    LayerMap frame{};
};

using Command = std::variant<UpdateBackgroundCommand, UpdatePartialBackgroundCommand, CreateLayerCommand,
                             UpdateLayerCommand, PartialUpdateLayerCommand, DeleteLayerCommand,
                             QueueAnimationFrameCommand>;

struct RenderChannel {
    explicit RenderChannel(float refreshRate) : animationFrameRate(refreshRate) {}

    // From the UI side to the render thread; in steady use it allocates nothing.
    moodycamel::ReaderWriterQueue<Command> commands{511};
    std::atomic<float> animationFrameRate; // set by the render thread

    // Debug views.
    std::atomic<bool> showStatistics = false;
    std::atomic<bool> explodedView = false;
    std::atomic<bool> flashUpdates = false;
};

} // namespace Swirlent
