// Shows the rectangle that the user draws to select what lies in it.
#pragma once

#include "Kelvane/View.h"

#include <optional>

namespace Kelvane {

class SelectionOverlay : public View {
public:
    using View::View;

    // The rectangle is in the view. If drawn to the left or upwards, its width or height is negative.
    void SetSelection(const std::optional<Rect>& newSelection);

    void Draw(DrawContext& context, const Rect& viewBounds) override;

private:
    void RedrawSelection();

    std::optional<Rect> selection;
};

} // namespace Kelvane
