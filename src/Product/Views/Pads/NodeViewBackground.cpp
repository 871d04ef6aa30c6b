/*
 * Paints a grid of dots over the pane's colour and puts a letter for each axis at the pad's edge.
 * The grid is computed from the area at each paint, while the labels are placed from their
 * measured sizes.
 */
#include "Product/Views/Pads/NodeViewBackground.h"

#include "Kelvane/DrawContext.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

// The margin is half the distance, so each dot sits in the middle of its cell of 12 by 12.
constexpr float margin = 6, dotDistance = 12;

} // namespace

void NodeViewBackground::Init() {
    SetFlexEnabled(false);
    Kelvane::SetProperty<Kelvane::PaneProperties::BackgroundColor>(*this, UIStyle::Field);
    rate = UIStyle::MakeLabel("R", UIStyle::Slate, UIStyle::DefaultFont10);
    depth = UIStyle::MakeLabel("D", UIStyle::Slate, UIStyle::DefaultFont10);
    AddChild(rate);
    AddChild(depth);
}

// Draws the dots as filled squares, since a point on whole coordinates would be smeared over four pixels.
void NodeViewBackground::Draw(Kelvane::DrawContext& context, const Kelvane::Rect& area) {
    Pane::Draw(context, area);
    context.antiAlias = false;
    context.fillColor = UIStyle::Slate;
    // Only whole cells get a dot. A width of 189 gives 15 columns, with dots from 6 to 174.
    const int columns = static_cast<int>(area.width / dotDistance),
              rows = static_cast<int>(area.height / dotDistance);
    for (int i = 0; i < columns; ++i)
        for (int j = 0; j < rows; ++j)
            context.FillRect({static_cast<float>(i) * dotDistance + margin,
                              static_cast<float>(j) * dotDistance + margin, 1, 1});
}

void NodeViewBackground::layoutChildren() {
    const auto [width, height] = GetBounds().GetSize();
    const Kelvane::Size rateSize = rate->MeasureContent(), depthSize = depth->MeasureContent();
    // The depth's letter ends at the right margin, just above mid-height; the rate's stands on the
    // bottom margin, just left of the middle.
    depth->SetFrame(
        Kelvane::Rect::At({width - depthSize.width - margin, height / 2 - depthSize.height}, depthSize));
    rate->SetFrame(
        Kelvane::Rect::At({width / 2 - rateSize.width, height - margin - rateSize.height}, rateSize));
}

} // namespace OrvelReverb
