/*
 * Draws a faintly filled, outlined rectangle and redraws only the area it touches; a change marks
 * the old area before the new one, or the old rectangle would stay on screen.
 */
#include "Kelvane/SelectionOverlay.h"

#include "Kelvane/DrawContext.h"

namespace Kelvane {

void SelectionOverlay::SetSelection(const std::optional<Rect>& newSelection) {
    RedrawSelection();
    selection = newSelection;
    RedrawSelection();
}

void SelectionOverlay::RedrawSelection() {
    if (!selection)
        return;
    // {50, 50, -20, 10} becomes {30, 50, 20, 10}, and {29, 49, 22, 12} is redrawn.
    const Rect area = selection->Normalised();
    SetNeedsDisplay(Rect{area.x - 1, area.y - 1, area.width + 2, area.height + 2}); // with the outline
}

void SelectionOverlay::Draw(DrawContext& context, const Rect&) {
    if (!selection)
        return;
    context.strokeWidth = 1;
    context.fillColor = {1, 1, 1, 0.1f};
    context.FillRect(*selection);
    context.strokeColor = {1, 1, 1, 1};
    context.StrokeRect(*selection);
}

} // namespace Kelvane
