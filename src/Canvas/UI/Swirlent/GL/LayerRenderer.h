// Draws the background and all layers with OpenGL, as the UI side has sent them.
#pragma once

#include "Canvas/UI/Swirlent/BacklogRateController.h"
#include "Canvas/UI/Swirlent/GL/LayerTexture.h"
#include "Canvas/UI/Swirlent/RenderChannel.h"

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <variant>
#include <vector>

namespace Swirlent::GL {

class StatisticsView;

// [render thread, with the context current]
class LayerRenderer : noncopyable {
public:
    LayerRenderer(std::shared_ptr<RenderChannel> renderChannel, const Functions& functions,
                  float refreshRate);
    ~LayerRenderer();

    // False if the driver has refused our shaders.
    bool IsValid() const { return program.IsValid(); }

    // Called once per refresh of the screen; the size is in pixels. False when the view is up to date.
    bool Render(UI::Size newViewSize, bool isExposed, std::optional<double> measuredRate = {});

private:
    struct LayerState {
        std::variant<std::monostate, std::unique_ptr<LayerTexture>, CustomOpenGLFrame> content{};
        LayerPosition position{};
        bool visible = true;
        float zOrder = 0;
        UI::Point origin{};
        // Since the last step.
        std::optional<ContentVariant> newContent{};
        std::vector<PixelRegion> newRegions{};
    };

    using Layers = std::map<std::uint32_t, LayerState>;

    Layers& GetLayers(LayerKind kind) { return kind == LayerKind::Overlay ? overlays : animations; }

    LayerState* FindLayer(LayerKind kind, std::uint32_t id);

    // Applies what the UI side has sent. Pixels are loaded after the last command, when it is clear which are
    // still needed.
    bool TakeCommands();
    void Apply(UpdateBackgroundCommand& command);
    void Apply(UpdatePartialBackgroundCommand& command);
    void Apply(CreateLayerCommand& command);
    void Apply(UpdateLayerCommand& command);
    void Apply(PartialUpdateLayerCommand& command);
    void Apply(DeleteLayerCommand& command);
    void Apply(QueueAnimationFrameCommand& command);
    void LoadBackground();
    void LoadPixels(LayerState& layer);

    // Frames of the animation layers: one per step, unless too many wait.
    bool ConsumeFrames();
    bool ConsumeFrame(LayerMap frame);

    void SetContent(LayerState& layer, ContentVariant content);
    void SetRegion(LayerState& layer, PixelRegion& region);
    void Flash(PixelBuffer& pixels);
    void RebuildDrawOrder();

    // Drawing.
    bool HasMovingContent() const;
    void SetUpView(bool exploded) const;
    void DrawLayers(bool exploded) const;
    void DrawLayer(const LayerState& layer) const;
    void DrawOutline(const LayerState& layer) const;

    const std::shared_ptr<RenderChannel> channel;
    const Functions& gl;
    const LayerProgram program;
    UI::Size viewSize;

    std::unique_ptr<LayerTexture> background;
    std::optional<PixelBuffer> newBackground;
    std::vector<PixelRegion> newBackgroundRegions;

    Layers overlays, animations;
    std::vector<const LayerState*> drawOrder; // the last one lies on top

    std::deque<LayerMap> frames;
    const std::size_t longestBacklog;
    BacklogRateController rateController;

    std::unique_ptr<StatisticsView> statistics;
    std::uint64_t flashState;
};

} // namespace Swirlent::GL
