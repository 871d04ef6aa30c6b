// Lends a drawing call the anti-aliasing renderer of its draw context.
#pragma once

#include "Canvas/UI/Graphics/AGGRenderHelper.h"

#include <vector>

namespace UI {

class BaseMemoryDrawContext;
class DrawContext;

// Lives for one drawing call or pass. All renderers of a context share its helper, until it has new pixels.
class AGGInlineRenderer : noncopyable {
public:
    // Has a helper only if the context draws into memory.
    explicit AGGInlineRenderer(DrawContext* context);

    const std::shared_ptr<AGGRenderHelper>& GetHelper() const { return helper; }

    AGGRenderHelper* operator->() const { return helper.get(); }

    // A retained renderer keeps a helper of its own, whose rasterizer outlives the context's pixels.
    void SetRetained(BaseMemoryDrawContext& context);

    // Whether a retained renderer can draw its last polygon again without adding it. If not, remembers this
    // one.
    bool IsCachedPolygon(std::span<const float> x, std::span<const float> y, int style);
    void ResetPolygonCache();

private:
    void findOrMakeCachedRenderHelper(BaseMemoryDrawContext& context);

    const BaseMemoryDrawContext* clipSource = nullptr;
    std::shared_ptr<AGGRenderHelper> helper;
    bool retained = false;

    struct {
        int style = 0;
        std::vector<float> x, y;
        Rect clip;
        bool valid = false;
    } polygon;
};

} // namespace UI
