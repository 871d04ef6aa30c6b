// Lays out a view and paints it with all below it, without a window on the screen.
#pragma once

#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Window.h"
#include "Fennick/DrawContext.h"
#include "Kelvane/Event.h"
#include "Kelvane/View.h"
#include "support/PictureFile.h"

#include <cmath>
#include <cstdint>
#include <string>

namespace Kelvane {

// The constructor does all the work, so a finished picture shows the view as it was then, and
// later changes to the view need a new picture.
class ViewPicture {
public:
    explicit ViewPicture(View& view, int pictureScale = 1) : classic("Test"), scale(pictureScale) {
        view.SetNeedsLayout();
        VisitHierarchy(view, [](View& each) { each.LayoutIfNeeded(); }); // as the frame does before it paints
        const Size size = view.GetBounds().GetSize();
        // Rounding up keeps a partly covered last column: a width of 10.5 gives 11.
        classic.SetSize({static_cast<int>(std::ceil(size.width)), static_cast<int>(std::ceil(size.height))},
                        static_cast<float>(scale));
        Paint(view, {}, view.GetBounds());
    }

    // The pixel's colour without alpha.
    std::uint32_t At(int x, int y) const {
        // Coordinates are those of the view. At scale 2 the point (2, 2) reads pixel (4, 4), the
        // top left one of its block of four.
        return classic.GetPixelBuffer()->GetRow(y * scale)[x * scale] & 0xFFFFFF;
    }

    void Write(const std::string& name) const {
        const auto& buffer = *classic.GetPixelBuffer();
        TestSupport::WritePicture(
            name, {buffer.GetPixels(), buffer.GetWidth(), buffer.GetHeight(), buffer.GetStride()});
    }

private:
    // The origin is passed down unrounded, so that errors don't add up: 0.4 inside of 0.4 is drawn
    // at 1, not at 0.
    void Paint(View& view, Point origin, Rect visible) {
        const Rect place = Rect::At(origin, view.GetBounds().GetSize());
        // A view that is hidden or has no visible area ends the descent, so its children are not
        // painted either.
        if (!view.GetBackingWindow().IsVisible() ||
            !(visible.Intersect(place).width > 0 && visible.height > 0))
            return;
        // The context keeps the clip and origin of the view painted last, so both are set before
        // each drawing.
        classic.SetClipRect(Geometry::ToWindowRect(visible));
        classic.SetOrigin({static_cast<int>(std::lround(origin.x)), static_cast<int>(std::lround(origin.y))});
        Fennick::DrawContext context(classic);
        view.Draw(context, view.GetBounds());
        // Children come after their parent and in order, so later ones cover earlier ones.
        for (const auto& child : view.GetChildren())
            Paint(*child, origin + child->GetFrame().GetOrigin(), visible);
    }

    UI::MemoryDrawContext classic;
    const int scale;
};

using MouseInput = CompositeEvent<MouseEvent, ModifierEvent>;
using WheelInput = CompositeEvent<ScrollEvent, ModifierEvent>;
using KeyInput = CompositeEvent<KeyboardEvent>;
using LostPress = CompositeEvent<ModifierEvent>; // what a view hears when it loses the mouse

} // namespace Kelvane
