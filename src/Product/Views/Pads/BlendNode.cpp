/*
 * Shows the node as a cut-out of a picture that spans the whole pad, inside an overlay window.
 * ViewDidMoveToWindow rebuilds the overlay and its Lens for each window. The Lens reads the node's
 * frame only while drawing, so a move shows in it only after UpdateLens has asked for a repaint.
 */
#include "Product/Views/Pads/BlendNode.h"

#include "Canvas/UI/OverlayWindow.h"
#include "Kelvane/DrawContext.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

using Kelvane::Rect;

class Lens final : public Kelvane::View {
public:
    explicit Lens(const Kelvane::Node& lensNode) : View(UIStyle::DefaultViewFrame), node(lensNode) {}

    void Draw(Kelvane::DrawContext& context, const Rect& area) override {
        context.antiAlias = true;
        // Without the images or a parent, just the ring is drawn.
        if (picture && mask && node.GetParent())
            DrawPicture(context, node.GetParent()->GetBounds().GetSize());
        context.strokeColor = UIStyle::Sand;
        context.strokeWidth = 2;
        // The inset of 1 is half the stroke, so the ring stays inside the area.
        context.StrokeOval({1, 1, area.width - 2, area.height - 2});
    }

private:
    // Draws the part that lies under the node if the picture is stretched over the pad.
    void DrawPicture(Kelvane::DrawContext& context, Kelvane::Size pad) const {
        const Rect& place = node.GetFrame();
        const Kelvane::Size size = mask->GetSize(), whole = picture->GetSize();
        const Rect opening{(place.width - size.width) / 2, (place.height - size.height) / 2, size.width,
                           size.height};
        // Picture units for each unit of the pad. If the picture is 600 wide and the pad 300, x is
        // 2, and an opening that starts at 102 on the pad reads from 204.
        const float x = whole.width / pad.width, y = whole.height / pad.height;
        context.DrawImage(
            *picture, {(place.x + opening.x) * x, (place.y + opening.y) * y, size.width * x, size.height * y},
            opening);

        auto& canvas = context.GetCanvas();
        const auto shape = mask->GetImageForScale(context.GetScale());
        Platform::Graphics::Paint paint;
        // Keeps what is already drawn only where the mask is opaque. So it must follow the picture
        // and come before the ring, and it needs a layer apart from the pad, whose pixels it would
        // otherwise cut as well.
        paint.blend = Platform::Graphics::Paint::Blend::DestinationIn;
        using PixelRect = Platform::Graphics::Rect;
        // This call goes straight to the platform's canvas, so the source is given in the pixels
        // of the image chosen for the scale.
        const PixelRect source{0, 0, static_cast<float>(shape->GetWidth()),
                               static_cast<float>(shape->GetHeight())};
        canvas.DrawImage(shape, source,
                         PixelRect::FromXYWH(opening.x, opening.y, opening.width, opening.height), paint);
    }

    // The node holds the overlay that contains the lens, so this reference relies on the lens not
    // being kept elsewhere for longer.
    const Kelvane::Node& node;
    const std::optional<Kelvane::Image> picture = UIStyle::LoadImage("UI/png/xy blend pad/node-blend-bg.png"),
                                        mask = UIStyle::LoadImage("UI/png/xy blend pad/node-mask.png");
};

} // namespace

BlendNode::BlendNode() : PadNode(Rect{0, 0, 30, 30}) { SetToolTip("Blends between different reverb types."); }

BlendNode::~BlendNode() = default;

void BlendNode::ViewDidMoveToWindow() {
    // The old overlay was made for the frame of the earlier window, so it goes first, even if the
    // node has merely left its window.
    if (overlay)
        overlay->RemoveFromParent();
    overlay = nullptr;
    UI::Frame* const owner = GetBackingWindow().GetFrame();
    if (GetWindow().expired() || !owner)
        return;
    overlay = Kelvane::MakeView<Fennick::View<UI::OverlayWindow>>(
        std::make_unique<UI::OverlayWindow>(owner, nullptr, ""), UIStyle::DefaultViewFrame);
    const auto lens = Kelvane::MakeView<Lens>(*this);
    overlay->GetFlex().SetFlexGrow(1);
    lens->GetFlex().SetFlexGrow(1);
    overlay->AddChild(lens);
    AddChild(overlay);
}

void BlendNode::UpdateLens() {
    if (overlay)
        overlay->SetNeedsDisplay();
}

} // namespace OrvelReverb
