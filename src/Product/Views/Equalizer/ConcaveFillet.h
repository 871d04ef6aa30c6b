// Rounds off a corner of what lies below it.
#pragma once

#include "Kelvane/DrawContext.h"
#include "Kelvane/View.h"
#include "Product/Views/Palette.h"

namespace OrvelReverb {

class ConcaveFillet : public Kelvane::View {
public:
    // Clockwise.
    enum class Corner { TopLeft, TopRight, BottomRight, BottomLeft };

    using View::View;

    // Fills what lies between the corner and a quarter of an ellipse.
    void Draw(Kelvane::DrawContext& context, const Kelvane::Rect& viewBounds) override;

    Corner corner = Corner::TopLeft;
    Kelvane::Color fillColor = UIStyle::NearBlack;
};

} // namespace OrvelReverb
