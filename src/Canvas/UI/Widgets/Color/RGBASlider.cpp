/*
 * Draws a horizontal slider whose track shows the colour at each value of one channel, and groups
 * it with a letter as its label. The group is tied to the parameter of its channel, while
 * SetShownColor passes in the whole colour, so that the track can show the other three channels as
 * they are. It has to be called after a change of any channel, since the parameter covers just
 * one.
 */
#include "Canvas/UI/Widgets/Color/RGBASlider.h"

#include "Canvas/UI/Graphics/AGGInlineRenderer.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Widgets/Buttons/SideLabel.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

namespace UI {

namespace {

constexpr std::uint32_t white = 0xFFFFFFFF, black = 0xFF000000;
constexpr std::uint32_t checkColors[] = {0xFF646464, 0xFF969696};
constexpr int margin = 3, checkSize = 5, labelGap = 15;

// Both tables are indexed by ColorChannel and follow its order.
constexpr const char* letters[] = {"R", "G", "B", "A"};
constexpr int shifts[] = {16, 8, 0, 24};

} // namespace

RGBASlider::RGBASlider(Frame* windowFrame, Window* windowParent, String windowName,
                       ColorChannel sliderChannel)
    : Slider(windowFrame, windowParent, std::move(windowName), Orientation::Horizontal),
      channel(sliderChannel) {
    GetReadout().SetColor(white);
    GetReadout().SetEnabled(true);
    GetReadout().doubleClicked.Connect(*this, [this] { EditReadout(); });
}

void RGBASlider::SetShownColor(std::uint32_t argb) {
    shownColor = argb;
    Invalidate();
}

Slider::EditPlacement RGBASlider::GetReadoutEditPlacement() const {
    const Rect area = GetHorizontalReadoutRect();
    return {area.GetWidth(), {area.left + area.GetWidth() / 2, area.top + area.GetHeight() / 2}};
}

void RGBASlider::Draw(DrawContext& context) {
    const int width = GetWidth(), end = GetHeight() - margin;
    const bool isAlpha = channel == ColorChannel::Alpha;
    // Only alpha gets the checkers; for the other channels isAlpha ends the loop at once.
    for (int y = margin; isAlpha && y < end; y += checkSize)
        for (int x = 0; x < width; x += checkSize)
            context.DrawRect(Rect::At(x, y, checkSize, checkSize), ShapeStyle::Filled,
                             checkColors[(x + y - margin) / checkSize % 2], 255);
    const int shift = shifts[static_cast<unsigned>(channel)];
    for (int x = 0; x < width; ++x) {
        // Scales x to a channel value with rounding: at x = 60 of 120 the value is 128. On the red
        // slider, 0xFF204060 is then drawn as 0xFF804060.
        const auto value = static_cast<std::uint32_t>((255 * x + width / 2) / width);
        const std::uint32_t argb = (shownColor & ~(0xFFu << shift)) | value << shift;
        context.DrawRect({x, x, margin, end}, ShapeStyle::Filled, argb,
                         isAlpha ? static_cast<std::uint8_t>(value) : 255);
    }

    const AGGInlineRenderer renderer(&context);
    if (!renderer.GetHelper())
        return;
    // The half pixel puts the tip in the middle of the thumb's pixel column. The triangle is 12
    // wide and points down.
    const float tip = static_cast<float>(GetThumbPosition()) + 0.5f;
    const float x[] = {tip - 6, tip, tip + 6}, y[] = {0.5f, 6.5f, 0.5f};
    renderer->AddFilledPolygon(x, y);
    renderer->DrawPath(white);
    renderer->AddStrokedPolyline(1, 1, x, y, LineJoin::Miter, false);
    renderer->DrawPath(black);
}

RGBASliderGroup::RGBASliderGroup(Frame* windowFrame, Window* windowParent, String windowName,
                                 ColorChannel channel, Controller::FloatParam* parameter)
    : SliderGroup(windowFrame, windowParent, std::move(windowName), Orientation::Horizontal, parameter) {
    readoutDecimals = maxAutoDecimals = 0;
    // The label is a child of the group's parent, because it lies left of the group's own rect.
    // The group holds it in a unique_ptr, so the parent must not delete it as well.
    label = std::make_unique<Text>(GetFrame(), GetParent(), GetName() + " Label",
                                   letters[static_cast<unsigned>(channel)],
                                   TextOptions{.autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
    label->ownedByParent = false;
    label->SetEnabled(true);
    label->clicked.Connect(*this, [this] { FocusSlider(); });
    KeepBeside(*label, *this);
    ConnectSlider(new RGBASlider(GetFrame(), this, GetName() + " Slider", channel));
    UpdateAll();
}

void RGBASliderGroup::SetShownColor(std::uint32_t argb) {
    static_cast<RGBASlider*>(slider)->SetShownColor(argb);
}

void RGBASliderGroup::OnRectChanged() {
    // The rect may change before the constructor has connected the slider.
    if (!slider)
        return;
    slider->SetWindowRect(0, 0, GetWidth(), GetHeight());
    label->SetWindowRect(GetRect().left - labelGap, GetRect().top + (GetHeight() - label->GetHeight()) / 2,
                         label->GetWidth(), label->GetHeight());
    UpdateSliderPosition();
}

} // namespace UI
