// The painting half of the frame: what is invalid, the render pass, and the windows with layers of their own.

#include "Canvas/UI/CustomOpenGLWindowBase.h"
#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/HotDraw.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/OverlayWindowData.h"
#include "Canvas/UI/RedrawDiagnostics.h"
#include "Canvas/UI/SmoothAnimationRenderer.h"
#include "Canvas/UI/SmoothAnimationWindow.h"
#include "Canvas/UI/Swirlent/LayerPixels.h"

#include <algorithm>
#include <utility>

namespace UI {

namespace {

std::int64_t GetArea(const Rect& rect) {
    return rect.IsEmpty() ? 0 : static_cast<std::int64_t>(rect.GetWidth()) * rect.GetHeight();
}

// Adds a rectangle to the region, joined with those that it touches unless that would repaint much more.
void AddToRegion(std::vector<Rect>& region, const Rect& added) {
    // The margin of -1 grows the rectangle by one, so that mere neighbours count as touching. Two
    // 10 by 10 squares side by side unite to 200, below the limit of 400, and join. A 100 by 1 bar
    // and a 1 by 100 bar that meet at a corner would unite to 10000, above their limit of 400, and
    // stay apart.
    const auto joins = [&added](const Rect& rect) {
        return rect.Inset(-1).Intersects(added) &&
               GetArea(rect.United(added)) < 2 * (GetArea(rect) + GetArea(added));
    };
    const auto target = std::find_if(region.begin(), region.end(), joins);
    if (target == region.end()) {
        region.push_back(added);
        return;
    }
    *target = target->United(added);
    // The added rectangle may touch several others, which go into the same target. That target
    // lies before the range being compacted, so its iterator stays valid. The test still uses the
    // added rectangle, not the grown target, so the rectangles left can overlap.
    region.erase(std::remove_if(target + 1, region.end(),
                                [&](const Rect& rect) {
                                    if (!joins(rect))
                                        return false;
                                    *target = target->United(rect);
                                    return true;
                                }),
                 region.end());
}

// Calls the function for a window and all below it; it may delete any of them.
template <typename Function>
void VisitWindows(Window& window, const Function& function) {
    // The token tells whether the window still exists; once it has expired, its list of children
    // isn't touched. The size is read anew each round, as the function may add or remove children.
    const auto lifetime = window.GetToken();
    function(window);
    for (std::size_t i = 0; !lifetime.expired() && i < window.GetChildren().size(); ++i)
        VisitWindows(*window.GetChildren()[i], function);
}

// The same for the children first, the front ones before those behind them.
template <typename Function>
void VisitWindowsFromFront(Window& window, const Function& function) {
    const auto lifetime = window.GetToken();
    // Counting down, the index can lie beyond the end once a call has removed children, hence the
    // comparison with the current size.
    for (std::size_t i = window.GetChildren().size(); i > 0 && !lifetime.expired(); --i)
        if (i <= window.GetChildren().size())
            VisitWindowsFromFront(*window.GetChildren()[i - 1], function);
    if (!lifetime.expired())
        function(window);
}

} // namespace

// Invalid areas.

void Frame::InvalidateRect(Window* window, const Rect& area, bool requestRedraw) {
    const Rect visible = area.Intersected(frameRect);
    if (visible.IsEmpty())
        return;
    if (area.Contains(frameRect))
        invalidRegion.assign(1, frameRect);
    else
        AddToRegion(invalidRegion, visible);

    if (Window* overlay = window ? window->GetOverlayWindow() : nullptr) {
        // An overlay is marked by itself, while needsDraw stays as it is and the content below
        // isn't redrawn for it. Without a registration the call ends before the host is told.
        OverlayWindowData* data = FindOverlayRegistration(static_cast<OverlayWindow*>(overlay));
        if (!data)
            return;
        data->dirty = true;
    } else {
        needsDraw = true;
        if (IsDesignActive()) // it draws on the layers, too
            for (const auto& [layer, data] : overlayWindows)
                data->dirty |= layer->GetFrameRect().Intersects(visible);
    }

    if (!nativeView || !hostWindow)
        return;
    hostWindow->InvalidateRect(visible);
    if (requestRedraw)
        hostWindow->RequestRedraw();
}

// Draws without waiting for the view. The pass works on a copy of the region, so the list stays
// filled and the host is asked for a redraw afterwards. While another pass is running, the
// rectangle just waits in the list.
void Frame::RenderNow(const Rect& area) {
    const Rect visible = area.Intersected(frameRect);
    if (visible.IsEmpty())
        return;
    invalidRegion.push_back(visible);
    RenderInvalidRegions(false);
}

// The render pass.

class Frame::RenderPass {
public:
    // What is invalidated while the windows draw belongs to the next pass.
    RenderPass(Frame& owner, bool fromView)
        : frame(owner),
          highlight(UpdateHighlighting(fromView)),
          region(fromView ? std::exchange(owner.invalidRegion, {}) : owner.invalidRegion) {}

    void Run() try {
        // Flags are cleared before the drawing they stand for, so that an invalidation made while
        // drawing sets them again for the next pass. A hidden overlay keeps its dirty flag until a
        // pass finds it visible, because && then skips the exchange.
        for (const auto& [window, data] : frame.overlayWindows)
            data->due = window->IsEffectivelyVisible() && std::exchange(data->dirty, false);
        wholeContent = std::exchange(frame.geometryChanged, false);
        // The exchange stands first so that needsDraw is cleared even when wholeContent alone is
        // reason enough to draw.
        if (std::exchange(frame.needsDraw, false) || wholeContent)
            DrawContent();
        frame.ForEachOverlay([this](OverlayWindow* window, OverlayWindowData& data) {
            // Drawing the content or an earlier overlay can have hidden the window since it became
            // due.
            if (data.due && window->IsEffectivelyVisible())
                DrawOverlay(data);
        });
    } catch (...) {

        // What is left unpainted waits for the next pass.
        for (const Rect& rect : region)
            AddToRegion(frame.invalidRegion, rect);
        // How far the pass came isn't recorded, so the content and every overlay count as undrawn.
        // geometryChanged returns only if this pass had taken it.
        frame.needsDraw = true;
        frame.geometryChanged |= wholeContent;
        for (const auto& [window, data] : frame.overlayWindows)
            data->dirty = true;
        throw;
    }

private:
    // Whether this pass highlights what it redraws.
    bool UpdateHighlighting(bool fromView) const {
        // Compares the switches with those remembered from the view's passes. If they are equal,
        // they decide about the marks; a change costs one full redraw without marks. Other passes
        // don't highlight and leave the remembered state alone.
        RedrawDiagnostics& diagnostics = RedrawDiagnostics::Get();
        const Highlighting current{HotDraw::IsActive(), diagnostics.flag, diagnostics.mode};
        if (fromView && current == frame.highlighting)
            return current.active;
        // Cleared for the length of the pass: the guard in RenderInvalidRegions() puts the old
        // value back.
        diagnostics.flag = false;
        if (fromView) { // switched: what was marked disappears
            frame.highlighting = current;
            frame.invalidRegion.assign(1, frame.frameRect);
            frame.needsDraw = true;
        }
        return false;
    }

    void DrawContent() {
        DrawContext& context = *frame.drawContext;
        Swirlent::SwirlentInterface* const engine = frame.swirlent;
        context.SetSize(all.GetSize(), frame.GetScaleFactor());
        for (const Rect& rect : region) {
            const Rect area = rect.Intersected(all);
            BeginArea(context, area);
            DrawBackground(context, area);
            DrawWindows(context, area);
            EndArea(context, area, highlight && !RedrawDiagnostics::Get().flag);
            // Parts go to the engine as soon as each is painted; after a change of scale or engine
            // the whole buffer goes out once, below the loop.
            if (engine && !wholeContent) {
                DrawDesign(context);
                SendArea(*engine, context, area);
            }
        }
        if (!engine)
            DrawDesign(context);
        const auto buffer = context.GetPixelBuffer();
        context.FlushRects(region);
        if (engine && wholeContent && buffer)
            engine->UpdateBackground(engine->IsAccelerated() ? Swirlent::MakePixelBuffer(*buffer)
                                                             : Swirlent::PixelBuffer());
    }

    static void BeginArea(DrawContext& context, const Rect& area) {
        context.SetUpdateRegion(area);
        context.SetClipRect(area);
        context.SetOrigin({});
    }

    static void EndArea(DrawContext& context, const Rect& area, bool mark) {
        context.SetUpdateRegion({});
        if (!mark)
            return;
        // The windows may have left another clip and origin behind.
        context.SetClipRect(area);
        context.SetOrigin({});
        context.DrawRect(area, ShapeStyle::Filled, HotDraw::GetNextRed(), 255);
    }

    void DrawBackground(DrawContext& context, const Rect& area) const {
        const DIBits* image = frame.backgroundImage.get();
        if (frame.backgroundColor && (!image || image->GetSize() != all.GetSize()))
            context.DrawRect(area, ShapeStyle::Filled, *frame.backgroundColor, 255);
        if (image)
            context.DrawBitmap(*image, area, area.GetPosition(), 255);
    }

    void DrawWindows(DrawContext& context, const Rect& area) const {
        const auto& windows = frame.topLevelWindows;
        // Later windows are painted over earlier ones. The size is read anew each round because
        // drawing runs the windows' own code, which could change the list.
        for (std::size_t i = 0; i < windows.size(); ++i) {
            Window& window = *windows[i];
            if (window.IsVisible() && window.GetEffectiveAlpha() != 0 &&
                window.GetFrameRect().Intersects(area))
                window.DrawChild(context, window);
        }
    }

    void DrawDesign(DrawContext& context) const {
        if (!frame.IsDesignActive())
            return;
        context.SetClipRect(all);
        context.SetOrigin({});
        frame.design->DrawOverlay(context);
    }

    static void SendArea(Swirlent::SwirlentInterface& engine, const DrawContext& context, const Rect& area) {
        const auto buffer = context.GetPixelBuffer();
        if (!buffer)
            return;
        // Rounding edge by edge keeps neighbouring areas adjacent in device pixels above scale 1;
        // with position and size rounded apart, a gap could open between them.
        const Rect pixels = area.ScaledForDrawing(buffer->GetScale());
        if (engine.IsAccelerated())
            return engine.UpdatePartialBackground(Swirlent::CutOutRegion(*buffer, pixels));
        // An engine without acceleration draws over the buffer itself and only needs to know where.
        Swirlent::PixelRegion place;
        place.pixels.width = pixels.GetWidth();
        place.pixels.height = pixels.GetHeight();
        place.position = pixels.GetPosition();
        engine.UpdatePartialBackground(std::move(place));
    }

    void DrawOverlay(OverlayWindowData& data) {
        if (!data.fullUpdateSent) { // there is no picture yet that parts could go into
            DrawOverlayArea(data, data.window.GetClientRect());
            return;
        }
        const Rect place = data.window.GetFrameRect();
        // The region is in frame coordinates, the layer's picture in its own. For a window of 200
        // by 100 at (100,50), columns 90 to 149 and rows 60 to 79 are cut to columns 100 to 149
        // and become columns 0 to 49, rows 10 to 29.
        for (const Rect& rect : region)
            if (!DrawOverlayArea(data, rect.Intersected(place).Moved(Point() - place.GetPosition())))
                return;
    }

    // The area is relative to the window. False once drawing has removed the window.
    bool DrawOverlayArea(OverlayWindowData& data, const Rect& area) {
        if (area.IsEmpty())
            return true;
        OverlayWindow* const window = &data.window;
        OffscreenMemoryDrawContext& context = data.overlayContext;
        BeginArea(context, area);
        context.Clear();
        // While the overlay draws, its position maps to (0,0) of the layer: a window at (30,40)
        // gives the offset (-30,-40). The guard restores the former offset also when drawing
        // throws.
        const Point oldOffset = std::exchange(frame.drawingOffset, Point() - data.window.GetPosition());
        {
            const Util::ScopeGuard restore([&] { frame.drawingOffset = oldOffset; });
            window->DrawOverlay(context);
        }
        // Drawing can unregister the window or register it anew. Comparing the addresses catches
        // both, so that the data of an ended registration isn't used further.
        if (frame.FindOverlayRegistration(window) != &data)
            return false;
        if (frame.IsDesignActive()) {
            context.SetClipRect(area);
            context.SetOrigin(Point() - window->GetPosition());
            frame.design->DrawOverlay(context);
        }
        EndArea(context, area, highlight);

        const auto buffer = context.GetPixelBuffer();
        if (!data.overlayLayer || !buffer)
            return true;
        // An area as large as the window makes a complete picture, after which DrawOverlay() may
        // send parts. Without a layer the return above skips this, so a window that still lacks
        // its first picture is drawn whole again next time.
        if (area.GetSize() == window->GetRect().GetSize()) {
            data.overlayLayer->Update({.content = Swirlent::MakePixelBuffer(*buffer)});
            data.fullUpdateSent = true;
        } else {
            Swirlent::PartialUpdate update;
            update.regions.push_back(
                Swirlent::CutOutRegion(*buffer, area.ScaledForDrawing(buffer->GetScale())));
            data.overlayLayer->PartialUpdate(std::move(update));
        }
        // Comes after the content, so that a layer waiting to be shown has its picture when it
        // appears.
        if (std::exchange(data.showPending, false))
            data.overlayLayer->Update({.visible = true});
        return true;
    }

    // Members are initialised in this order, whatever the constructor lists. The region must
    // follow highlight, because UpdateHighlighting() may first replace frame.invalidRegion by the
    // whole frame.
    Frame& frame;
    const Rect all = Rect::At({}, frame.frameRect.GetSize());
    const bool highlight;
    const std::vector<Rect> region;
    bool wholeContent = false; // rather than its parts, for the engine
};

void Frame::RenderInvalidRegions(bool fromView) {
    if (invalidRegion.empty() || !drawContext || !contentReady || rendering)
        return;
    // Scale, frame rate, custom actions and hover come before the pass takes the region, so that
    // what they invalidate is drawn in it. They can run code that deletes the frame, so the token
    // is checked between the steps.
    const auto lifetime = GetToken();
    if (const float scale = GetScaleFactor(); scaleFactor != scale)
        scaleFactorDidChange(scale);
    if (!lifetime.expired())
        UpdateFrameRate();
    for (std::size_t i = 0; !lifetime.expired() && i < topLevelWindows.size(); ++i)
        VisitWindows(*topLevelWindows[i], [&lifetime](Window& window) {
            if (!lifetime.expired())
                window.RunCustomAction();
        });
    if (!lifetime.expired() && mouseInside && mousePoint && !captureWindow)
        UpdateHover(*mousePoint); // something else may lie there now
    if (lifetime.expired() || !drawContext)
        return;

    // Blocks nested passes. If the guard didn't reset it after an exception, later calls would
    // return at once.
    rendering = true;
    bool& textOnly = RedrawDiagnostics::Get().flag;
    const Util::ScopeGuard restore([this, &textOnly, oldTextOnly = textOnly] {
        textOnly = oldTextOnly;
        rendering = false;
    });
    RenderPass(*this, fromView).Run();
    // After a pass from the view, the list holds what was invalidated while drawing; after
    // RenderNow() it still holds the copied region.
    if (!invalidRegion.empty() && nativeView && hostWindow)
        hostWindow->RequestRedraw();
}

void Frame::UpdateFrameRate() {
    if (!swirlent)
        return;
    const float rate = swirlent->GetRefreshRate();
    // An unset rate counts as equal to the new one, so the first reading is stored without a
    // signal. From 60 to 144, the renderer is told first, then the listeners; one of them may
    // delete the frame, so nothing follows.
    if (std::exchange(frameRate, rate).value_or(rate) == rate)
        return;
    animationRenderer->SetDisplayRate(rate);
    frameRateChangedSignal.Emit();
}

void Frame::scaleFactorDidChange(float newScale) {
    scaleFactor = newScale;
    InvalidateRect(nullptr, Rect::At({}, frameRect.GetSize()), true);
    geometryChanged = true;
    for (const auto& [window, data] : overlayWindows) {
        data->UpdateGeometry(newScale);
        data->dirty = true;
    }
    for (const auto& [window, data] : openGLWindows)
        data->UpdateGeometry(newScale);

    // The layers have their new geometry before the windows hear of the scale. A window can delete
    // itself in its first handler, in which case the second is skipped.
    const auto lifetime = GetToken();
    for (std::size_t i = 0; !lifetime.expired() && i < topLevelWindows.size(); ++i)
        VisitWindowsFromFront(*topLevelWindows[i], [](Window& window) {
            const auto windowToken = window.GetToken();
            window.OnScaleFactorChanged();
            if (!windowToken.expired())
                window.OnRectChanged();
        });
}

// Windows with layers.

void Frame::SetSwirlent(Swirlent::SwirlentInterface* engine) {
    if (engine == swirlent)
        return;
    // The old engine gives up its layers and the renderer while swirlent still points to it. With
    // a null engine the windows stay registered without layers, until a later call adds them.
    for (const auto& [window, data] : overlayWindows)
        data->RemoveLayers();
    for (const auto& [window, data] : openGLWindows)
        data->layer = nullptr;
    if (swirlent)
        swirlent->SetAnimationRenderer(nullptr);

    swirlent = engine;
    if (!engine)
        return;
    engine->SetAnimationRenderer(animationRenderer.get());
    // Stored here, so that the next UpdateFrameRate() doesn't signal the change of engine as a
    // change of rate.
    frameRate = engine->GetRefreshRate();
    animationRenderer->SetDisplayRate(*frameRate);
    const float scale = GetScaleFactor();
    // Left unset, it would differ from any scale and make the next pass call
    // scaleFactorDidChange().
    if (!scaleFactor)
        scaleFactor = scale;
    geometryChanged = true; // it has no background yet that parts could go into
    for (const auto& [window, data] : overlayWindows)
        data->AddLayers(*engine, scale);
    for (const auto& [window, data] : openGLWindows)
        data->AddLayer(*engine, scale);
}

void Frame::RegisterOverlayWindow(OverlayWindow* window) {
    const auto [entry, isNew] = overlayWindows.try_emplace(window);
    if (!isNew)
        return;
    // The data lives outside the map's own storage, so its address holds when entries are added.
    // The connections rely on that, as they capture it by reference.
    OverlayWindowData& data = *(entry->second = std::make_shared<OverlayWindowData>(*window));
    const auto resize = [this, &data] { data.UpdateGeometry(GetScaleFactor()); };
    window->GetRectChangedSignal().Connect(data.tracker, resize);
    window->GetPositionChangedSignal().Connect(data.tracker, resize);
    window->GetEffectiveVisibilitySignal().Connect(data.tracker, [&data](bool visible) {
        data.ShowOverlayLayer(visible);
        data.ShowAnimationLayer(visible);
    });
    // The signals report later changes, so the present geometry is applied once by hand.
    resize();
    if (swirlent)
        data.AddLayers(*swirlent, GetScaleFactor());
}

void Frame::RegisterSmoothAnimationWindow(SmoothAnimationWindow* window) {
    // Builds on RegisterOverlayWindow(): without that registration, or with an animation window
    // already set, nothing happens. AddLayers() can run a second time here, when the overlay has
    // its layer already.
    OverlayWindowData* data = FindOverlayRegistration(window);
    if (!data || data->smoothAnimationWindow)
        return;
    data->smoothAnimationWindow = window;
    data->UpdateGeometry(GetScaleFactor());
    if (swirlent)
        data->AddLayers(*swirlent, GetScaleFactor());
}

Frame::OverlayWindowData* Frame::FindOverlayRegistration(OverlayWindow* window) {
    // Unlike the [] operator, find() doesn't insert an empty entry for an unknown window.
    const auto entry = overlayWindows.find(window);
    return entry == overlayWindows.end() ? nullptr : entry->second.get();
}

void Frame::RegisterOpenGLWindow(CustomOpenGLWindowBase* window) {
    const auto [entry, isNew] = openGLWindows.try_emplace(window);
    if (!isNew)
        return;
    OpenGLWindowData& data = *(entry->second = std::make_unique<OpenGLWindowData>(*window));
    window->GetPositionChangedSignal().Connect(data.tracker,
                                               [this, &data] { data.UpdateGeometry(GetScaleFactor()); });
    window->GetEffectiveVisibilitySignal().Connect(data.tracker,
                                                   [&data](bool visible) { data.ShowLayer(visible); });
    // Without an engine the layer is added later, by SetSwirlent().
    if (swirlent)
        data.AddLayer(*swirlent, GetScaleFactor());
}

} // namespace UI
