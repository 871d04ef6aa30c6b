/*
 * Finds or builds the renderer for a memory context's pixels. Ordinary users share one helper
 * through a slot in the context, while a retained one bypasses the slot and carries its rasterizer
 * over to new pixels. That lets it recognise its last polygon and skip adding it again.
 */
#include "Canvas/UI/Graphics/AGGInlineRenderer.h"

#include "Canvas/UI/Graphics/MemoryDrawContext.h"

#include <algorithm>

namespace UI {

AGGInlineRenderer::AGGInlineRenderer(DrawContext* context) {
    if (auto* memoryContext = dynamic_cast<BaseMemoryDrawContext*>(context))
        findOrMakeCachedRenderHelper(*memoryContext);
}

void AGGInlineRenderer::SetRetained(BaseMemoryDrawContext& context) {
    if (!retained)
        helper = nullptr; // that one belongs to the context
    retained = true;
    clipSource = &context;
    findOrMakeCachedRenderHelper(context);
}

void AGGInlineRenderer::findOrMakeCachedRenderHelper(BaseMemoryDrawContext& context) {
    std::any& slot = context.GetRenderHelperSlot();
    // The cast gives null for an empty slot as well as for another type.
    if (const auto* cached = std::any_cast<std::shared_ptr<AGGRenderHelper>>(&slot); cached && !retained) {
        helper = *cached;
        return;
    }
    const std::shared_ptr<Native::DIBSection> buffer = context.GetPixelBuffer();
    if (!buffer)
        return;
    std::shared_ptr<AGGRenderHelper::Rasterizer> rasterizer;
    // The cells were clipped to the buffer's size, so they can be reused only while that stays the
    // same.
    if (retained && helper && helper->GetSize() == buffer->GetSize())
        rasterizer = helper->GetRasterizer();
    else
        ResetPolygonCache();
    helper = std::make_shared<AGGRenderHelper>(buffer->GetPixels(), buffer->GetSize(), buffer->GetStride(),
                                               buffer->GetScale(), std::move(rasterizer));
    // Both functions hold the context by reference and are asked anew for each shape, so the
    // context must outlive the helper's use.
    helper->SetClipFunction([&context] { return context.GetDeviceClipRect(); });
    helper->SetOriginFunction([&context] { return context.GetOrigin().Scaled(context.GetScaleFactor()); });
    if (!retained)
        slot = helper;
}

bool AGGInlineRenderer::IsCachedPolygon(std::span<const float> x, std::span<const float> y, int style) {
    const Rect clip = clipSource ? clipSource->GetClipRect() : Rect();
    // The clip counts too, because the helper reads it when a shape is started, not when it is
    // drawn.
    if (polygon.valid && polygon.style == style && polygon.clip == clip &&
        std::equal(x.begin(), x.end(), polygon.x.begin(), polygon.x.end()) &&
        std::equal(y.begin(), y.end(), polygon.y.begin(), polygon.y.end()))
        return true;
    polygon = {style, {x.begin(), x.end()}, {y.begin(), y.end()}, clip, true};
    return false;
}

void AGGInlineRenderer::ResetPolygonCache() {
    polygon.x.clear();
    polygon.y.clear();
    polygon.clip = {};
    polygon.valid = true;
}

} // namespace UI
