/*
 * Draws the fillet for the top left corner and reaches the others by quarter turns about the
 * centre.
 */
#include "Product/Views/Equalizer/ConcaveFillet.h"

namespace OrvelReverb {

void ConcaveFillet::Draw(Kelvane::DrawContext& context, const Kelvane::Rect& viewBounds) {
    const float width = viewBounds.width, height = viewBounds.height;
    Platform::Graphics::Path path;
    // In a 5 by 5 view the oval measures 10 by 10, and the arc runs from (0, 5) to (5, 0).
    path.AddArc({0, 0, width * 2, height * 2}, 180, 90);
    path.LineTo({0, 0});
    path.Close();

    auto& canvas = context.GetCanvas();
    canvas.Save();
    canvas.Rotate(90 * static_cast<float>(corner), {width / 2, height / 2});
    canvas.DrawPath(path, {.color = Kelvane::MakeSkiaColor(fillColor, 1), .antiAlias = true});
    canvas.Restore();
}

} // namespace OrvelReverb
