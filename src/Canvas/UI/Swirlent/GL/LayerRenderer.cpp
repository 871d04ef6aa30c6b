/*
 * Keeps the compositor's picture: a background and two sets of layers, changed by commands from a
 * channel and by queued animation frames. Each rendering first takes all waiting commands, which
 * only note new pixels, then uploads those pixels, then applies animation frames, and draws only
 * if something may look different. Layers are drawn from the lowest z order up through a list of
 * pointers, which has to be rebuilt whenever layers come, go or change their order. The length of
 * the frame queue also steers the rate that is reported back through the channel.
 */
#include "Canvas/UI/Swirlent/GL/LayerRenderer.h"

#include "Canvas/UI/Swirlent/GL/StatisticsView.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ctime>
#include <numbers>
#include <utility>

namespace Swirlent::GL {

namespace {

constexpr float LongestBacklog = 0.2f; // seconds of animation
constexpr float LayerDistance = 500;   // from the background to the top layer in the exploded view

using Matrix = std::array<float, 16>; // by columns
using Vector = std::array<float, 3>;

// Maps depths from nearest to farthest in front of the camera to the range of -1 to 1. The -1 in
// the third column makes OpenGL divide by the distance.
Matrix GetPerspective(float fieldOfView, float aspect, float nearest, float farthest) {
    const float f = 1 / std::tan(fieldOfView / 2), depth = nearest - farthest;
    return {f / aspect,
            0,
            0,
            0,
            0,
            f,
            0,
            0,
            0,
            0,
            (farthest + nearest) / depth,
            -1,
            0,
            0,
            2 * farthest * nearest / depth,
            0};
}

// The camera stands upright.
Matrix LookAt(const Vector& eye, const Vector& centre) {
    const auto normalise = [](Vector v) {
        const float length = std::hypot(v[0], v[1], v[2]);
        return Vector{v[0] / length, v[1] / length, v[2] / length};
    };
    const Vector ahead = normalise({centre[0] - eye[0], centre[1] - eye[1], centre[2] - eye[2]});
    // The cross product of ahead and the upward axis. It has no length if the camera looks
    // straight up or down, so such a view can't be used here.
    const Vector side = normalise({-ahead[2], 0, ahead[0]});
    const Vector up{side[1] * ahead[2] - side[2] * ahead[1], side[2] * ahead[0] - side[0] * ahead[2],
                    side[0] * ahead[1] - side[1] * ahead[0]};
    // Moves the eye to the origin, measured along the camera's own axes.
    const auto project = [&eye](const Vector& v) { return -(v[0] * eye[0] + v[1] * eye[1] + v[2] * eye[2]); };
    return {side[0], up[0], -ahead[0], 0, side[1],       up[1],       -ahead[1],       0,
            side[2], up[2], -ahead[2], 0, project(side), project(up), -project(ahead), 1};
}

UI::Size GetSize(const PixelBuffer& pixels) { return {pixels.width, pixels.height}; }

float GetWidth(UI::Size size) { return static_cast<float>(size.m_xWidth); }

float GetHeight(UI::Size size) { return static_cast<float>(size.m_yHeight); }

} // namespace

// At a refresh rate of 60 the longest backlog is 12 frames. The programs are built here, so the
// context has to be current.
LayerRenderer::LayerRenderer(std::shared_ptr<RenderChannel> renderChannel, const Functions& functions,
                             float refreshRate)
    : channel(std::move(renderChannel)),
      gl(functions),
      program(functions),
      longestBacklog(static_cast<std::size_t>(UI::RoundToInt(refreshRate * LongestBacklog))),
      rateController({}, refreshRate),
      statistics(std::make_unique<StatisticsView>(functions)),
      flashState(static_cast<std::uint64_t>(std::time(nullptr))) {}

LayerRenderer::~LayerRenderer() = default;

// Returns whether anything was drawn. Commands, uploads and frames are handled even when the
// answer is false. The exploded view and the statistics force drawing every time.
bool LayerRenderer::Render(UI::Size newViewSize, bool isExposed, std::optional<double> measuredRate) {
    const bool exploded = channel->explodedView, showsStatistics = channel->showStatistics;
    bool changed = isExposed || exploded || showsStatistics;
    changed |= std::exchange(viewSize, newViewSize) != newViewSize;
    changed |= TakeCommands();
    LoadBackground();
    // Hidden layers are loaded as well, so they have their pixels when they are shown.
    for (Layers* layers : {&overlays, &animations})
        for (auto& [id, layer] : *layers)
            LoadPixels(layer);
    // Has to follow the uploads: an animation frame is newer than the content noted by a command
    // and would be overwritten by it.
    changed |= ConsumeFrames();
    // Changes made while the view is empty still get drawn, because a later real size counts as a
    // change itself.
    if ((!changed && !HasMovingContent()) || viewSize.IsEmpty())
        return false;

    SetUpView(exploded);
    program.Use(true);
    if (background) {
        // The background covers what is below it. Layers turn blending on again for themselves.
        gl.Disable(GL_BLEND);
        background->Draw(0, GetHeight(viewSize), {});
    }
    DrawLayers(exploded);
    if (showsStatistics) {
        program.Use(false);
        statistics->Draw(viewSize, channel->animationFrameRate, measuredRate, frames.size());
    }
    return true;
}

// Commands.

bool LayerRenderer::TakeCommands() {
    bool any = false;
    // The loop's step notes that at least one command was taken.
    for (Command command; channel->commands.try_dequeue(command); any = true)
        std::visit([this](auto& known) { Apply(known); }, command);
    return any;
}

// Null for an id that isn't there, for instance when an update arrives after its layer was
// deleted.
LayerRenderer::LayerState* LayerRenderer::FindLayer(LayerKind kind, std::uint32_t id) {
    const auto entry = GetLayers(kind).find(id);
    return entry == GetLayers(kind).end() ? nullptr : &entry->second;
}

void LayerRenderer::Apply(UpdateBackgroundCommand& command) {
    newBackground = std::move(command.background);
    // Regions that came earlier belong to the old background. Those that come later are kept and
    // drawn over the new one.
    newBackgroundRegions.clear();
}

void LayerRenderer::Apply(UpdatePartialBackgroundCommand& command) {
    newBackgroundRegions.push_back(std::move(command.region));
}

void LayerRenderer::Apply(CreateLayerCommand& command) {
    // An id that exists already keeps its state.
    GetLayers(command.kind).try_emplace(command.id);
    // The controller gets no samples while there are no animation layers, so what it remembers is
    // out of date when the first one appears.
    if (command.kind == LayerKind::Animation && animations.size() == 1)
        rateController.Restart();
    RebuildDrawOrder();
}

void LayerRenderer::Apply(UpdateLayerCommand& command) {
    LayerState* layer = FindLayer(command.kind, command.id);
    if (!layer)
        return;
    LayerUpdate& update = command.update;
    if (update.content) {
        layer->newContent = std::move(update.content);
        // Whole content replaces older regions, which would otherwise be uploaded on top of it.
        layer->newRegions.clear();
    }
    // A field that the update leaves out keeps its value.
    layer->position = update.position.value_or(layer->position);
    layer->visible = update.visible.value_or(layer->visible);
    layer->origin = update.origin.value_or(layer->origin);
    // The exchange stores the new order and yields the old one, so sorting is done only for a real
    // change.
    if (update.zOrder && std::exchange(layer->zOrder, *update.zOrder) != *update.zOrder)
        RebuildDrawOrder();
}

void LayerRenderer::Apply(PartialUpdateLayerCommand& command) {
    LayerState* layer = FindLayer(command.kind, command.id);
    if (!layer)
        return;
    layer->origin = command.update.origin.value_or(layer->origin);
    for (PixelRegion& region : command.update.regions)
        layer->newRegions.push_back(std::move(region));
}

void LayerRenderer::Apply(DeleteLayerCommand& command) {
    GetLayers(command.kind).erase(command.id);
    // The draw order still points to the erased layer until this is done.
    RebuildDrawOrder();
}

void LayerRenderer::Apply(QueueAnimationFrameCommand& command) { frames.push_back(std::move(command.frame)); }

void LayerRenderer::LoadBackground() {
    if (const auto pixels = std::exchange(newBackground, {})) {
        if (!background)
            background = std::make_unique<LayerTexture>(program);
        background->Resize(GetSize(*pixels));
        background->Upload(*pixels, {});
    }
    // Regions that arrive before there is a background are dropped.
    if (background)
        for (const PixelRegion& region : newBackgroundRegions)
            background->Upload(region.pixels, region.position);
    newBackgroundRegions.clear();
}

// Uploads whole content before regions, which is the order they came in, since new content clears
// the regions before it.
void LayerRenderer::LoadPixels(LayerState& layer) {
    if (auto content = std::exchange(layer.newContent, {}))
        SetContent(layer, std::move(*content));
    for (PixelRegion& region : layer.newRegions)
        SetRegion(layer, region);
    layer.newRegions.clear();
}

void LayerRenderer::SetContent(LayerState& layer, ContentVariant content) {
    auto* pixels = std::get_if<PixelBuffer>(&content);
    if (!pixels) {
        // Replaces the texture, which is destroyed with the old content.
        layer.content = std::get<CustomOpenGLFrame>(std::move(content));
        return;
    }
    // A layer that has a texture keeps it and only resizes it.
    if (!std::holds_alternative<std::unique_ptr<LayerTexture>>(layer.content))
        layer.content = std::make_unique<LayerTexture>(program);
    LayerTexture& texture = *std::get<std::unique_ptr<LayerTexture>>(layer.content);
    texture.Resize(GetSize(*pixels));
    // Has to come before the upload, as it paints over the pixels themselves.
    Flash(*pixels);
    texture.Upload(*pixels, {});
}

void LayerRenderer::SetRegion(LayerState& layer, PixelRegion& region) {
    // A region needs a texture to go into; on a layer without one it is ignored.
    if (const auto* texture = std::get_if<std::unique_ptr<LayerTexture>>(&layer.content)) {
        Flash(region.pixels);
        (*texture)->Upload(region.pixels, region.position);
    }
}

// For developers: new pixels turn blue.
void LayerRenderer::Flash(PixelBuffer& pixels) {
    if (!channel->flashUpdates || !pixels.pixels)
        return;
    // A simple random sequence, so that updates in a row get different shades. The remainder is 0
    // to 204, which makes the blue 50 to 254.
    flashState = flashState * 214013 + 2531011;
    const auto colour = static_cast<std::uint32_t>(0xFF000000 | (50 + (flashState >> 16 & 0x7FFF) % 205));
    for (int y = 0; y < pixels.height; ++y)
        std::fill_n(pixels.pixels + static_cast<std::ptrdiff_t>(y) * pixels.rowLength, pixels.width, colour);
}

void LayerRenderer::RebuildDrawOrder() {
    drawOrder.clear();
    // Animations go first and the sort is stable, so at the same z order an overlay lies above an
    // animation.
    for (const Layers* layers : {&animations, &overlays})
        for (const auto& [id, layer] : *layers)
            drawOrder.push_back(&layer);
    std::stable_sort(drawOrder.begin(), drawOrder.end(),
                     [](const LayerState* a, const LayerState* b) { return a->zOrder < b->zOrder; });
}

// Animation frames.

bool LayerRenderer::ConsumeFrames() {
    if (animations.empty())
        return false;
    // Samples the queue before a frame is taken from it, on each rendering, even if it is empty.
    rateController.Update(static_cast<unsigned>(frames.size()));
    channel->animationFrameRate = rateController.GetRate();
    bool changed = false;
    if (!frames.empty())
        do {
            // Takes one frame, and more while too many wait: with a limit of 12 and 14 waiting,
            // two are taken. The surplus frames are applied rather than thrown away, because
            // partial updates build on what came before them.
            changed |= ConsumeFrame(std::move(frames.front()));
            frames.pop_front();
        } while (frames.size() > longestBacklog);
    return changed;
}

// False for a frame in which nothing moves.
bool LayerRenderer::ConsumeFrame(LayerMap frame) {
    for (auto& [id, change] : frame) {
        // The layer may have been deleted while the frame was waiting.
        LayerState* layer = FindLayer(LayerKind::Animation, id);
        if (!layer)
            continue;
        layer->position = change.position.value_or(layer->position);
        if (!change.content)
            continue;
        if (auto* update = std::get_if<PartialUpdate>(&*change.content)) {
            // A partial update keeps the layer's texture and, unless it names a new one, its
            // origin.
            layer->origin = update->origin.value_or(layer->origin);
            for (PixelRegion& region : update->regions)
                SetRegion(*layer, region);
            continue;
        }
        // A whole picture begins at its own corner, so earlier scrolling no longer applies.
        layer->origin = {};
        if (auto* pixels = std::get_if<PixelBuffer>(&*change.content))
            SetContent(*layer, std::move(*pixels));
        else
            SetContent(*layer, std::get<CustomOpenGLFrame>(std::move(*change.content)));
    }
    return !frame.empty();
}

// Drawing. OpenGL counts heights from below.

bool LayerRenderer::HasMovingContent() const {
    // What a custom OpenGL frame draws can differ from one call to the next, so a visible one
    // keeps the view being redrawn.
    return std::any_of(drawOrder.begin(), drawOrder.end(), [](const LayerState* layer) {
        return layer->visible && std::holds_alternative<CustomOpenGLFrame>(layer->content);
    });
}

// The flat view has one unit for each pixel, with zero at the lower left. The view must not be
// empty, since the exploded one divides by its height.
void LayerRenderer::SetUpView(bool exploded) const {
    const float width = GetWidth(viewSize), height = GetHeight(viewSize);
    gl.MatrixMode(GL_PROJECTION);
    gl.LoadIdentity();
    if (exploded)
        gl.MultMatrixf(GetPerspective(std::numbers::pi_v<float> / 3, width / height, 1, 5000).data());
    else
        gl.Ortho(0, width, 0, height, -1, 1);
    gl.Viewport(0, 0, viewSize.m_xWidth, viewSize.m_yHeight);
    gl.MatrixMode(GL_MODELVIEW);
    gl.LoadIdentity();
    // For a view of 800 by 600 the camera stands at (-350, 300, 525), to the left and in front,
    // and looks at the middle of the background.
    if (exploded)
        gl.MultMatrixf(
            LookAt({-(width + height) / 4, height / 2, 0.375f * (width + height)}, {width / 2, height / 2, 0})
                .data());
    gl.ClearColor(0, 0, 0, 1);
    gl.Clear(GL_COLOR_BUFFER_BIT);
}

void LayerRenderer::DrawLayers(bool exploded) const {
    // Gathered first because the distances in the exploded view depend on their number. Layers
    // that have no content yet are left out.
    std::vector<const LayerState*> visible;
    for (const LayerState* layer : drawOrder)
        if (layer->visible && layer->content.index() != 0)
            visible.push_back(layer);
    for (std::size_t i = 0; i < visible.size(); ++i) {
        if (exploded) {
            gl.PushMatrix();
            // Spreads the layers evenly: four of them stand at 125, 250, 375 and 500.
            gl.Translatef(0, 0,
                          LayerDistance * static_cast<float>(i + 1) / static_cast<float>(visible.size()));
            DrawOutline(*visible[i]);
        }
        DrawLayer(*visible[i]);
        if (exploded)
            gl.PopMatrix();
    }
}

// The layer must have content. Its y counts from the top, so in a view 600 high a position of 100
// puts the upper edge at 500.
void LayerRenderer::DrawLayer(const LayerState& layer) const {
    const float x = layer.position.x, y = GetHeight(viewSize) - layer.position.y;
    if (const auto* texture = std::get_if<std::unique_ptr<LayerTexture>>(&layer.content)) {
        gl.Enable(GL_BLEND);
        // Expects colours that are already multiplied by their alpha.
        gl.BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        (*texture)->Draw(x, y, layer.origin);
    } else if (const auto& frame = std::get<CustomOpenGLFrame>(layer.content); frame.draw) {
        // The function draws without the layer program, with the origin at the frame's lower left
        // corner. Matrix and program are put back afterwards, as the next layer relies on both.
        program.Use(false);
        gl.PushMatrix();
        gl.Translatef(x, y - frame.height, 0);
        frame.draw();
        gl.PopMatrix();
        program.Use(true);
    }
}

void LayerRenderer::DrawOutline(const LayerState& layer) const {
    float width = 0, height = 0;
    if (const auto* texture = std::get_if<std::unique_ptr<LayerTexture>>(&layer.content)) {
        width = GetWidth((*texture)->GetSize());
        height = GetHeight((*texture)->GetSize());
    } else if (const auto* frame = std::get_if<CustomOpenGLFrame>(&layer.content)) {
        width = frame->width;
        height = frame->height;
    }
    const float x = layer.position.x, y = GetHeight(viewSize) - layer.position.y;
    // The colour and the vertices below go through OpenGL's fixed pipeline, which works only while
    // no program is in use.
    program.Use(false);
    gl.LineWidth(5);
    gl.Color4f(0, 0, 1, 1);
    gl.Begin(GL_LINE_LOOP);
    gl.Vertex2f(x, y);
    gl.Vertex2f(x, y - height);
    gl.Vertex2f(x + width, y - height);
    gl.Vertex2f(x + width, y);
    gl.End();
    program.Use(true);
}

} // namespace Swirlent::GL
