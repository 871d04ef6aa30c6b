/*
 * Draws the two areas of a colour picker and turns mouse positions into colours. A press captures
 * the mouse and picks, moves pick while the capture lasts, and the release ends it. Pick asks the
 * subclass's GetColor for the colour at a point, and the field's Draw uses the same GetColor, so
 * that the picture matches what a click gives. Show sets the colour and the strip's component from
 * outside without emitting picked.
 */
#include "Canvas/UI/Widgets/Color/ColorPickerGradient.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/DrawContext.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

constexpr std::uint32_t white = 0xFFFFFFFF, black = 0xFF000000;

// How far the position is on the way from the first to the last of count pixels, from 0 to 1.
double GetPart(int position, int count) {
    // Clamped because a captured drag can leave the window. Position 50 of 101 pixels gives 0.5; a
    // single pixel gives 0 and avoids a division by zero.
    return count > 1 ? std::clamp(static_cast<double>(position) / (count - 1), 0.0, 1.0) : 0;
}

int GetPixel(double part, int count) { return static_cast<int>(std::lround(part * (count - 1))); }

void DrawCross(DrawContext& context, Point centre, std::uint32_t argb) {
    context.DrawLine({centre.m_x - 5, centre.m_y}, {centre.m_x + 5, centre.m_y}, argb, false, 255, 1);
    context.DrawLine({centre.m_x, centre.m_y - 5}, {centre.m_x, centre.m_y + 5}, argb, false, 255, 1);
}

} // namespace

void ColorPickerGradient::Show(const HSVColor& newColor, HSVColor::Component stripComponent) {
    color = newColor;
    component = stripComponent;
    Invalidate();
}

bool ColorPickerGradient::OnMouseDown(Point point, unsigned) {
    GetFrame()->SetCapture(this);
    Pick(point);
    return true;
}

bool ColorPickerGradient::OnMouseMove(Point point, unsigned) {
    if (GetFrame()->GetCaptureWindow() == this)
        Pick(point);
    return true;
}

bool ColorPickerGradient::OnMouseUp(Point, unsigned) {
    if (GetFrame()->GetCaptureWindow() == this)
        GetFrame()->ReleaseCapture();
    return true;
}

void ColorPickerGradient::Pick(Point point) {
    const HSVColor next = GetColor(GetPart(point.m_x, GetWidth()), 1 - GetPart(point.m_y, GetHeight()));
    // Both ends of the hues are the same red.
    if (component == HSVColor::Hue && std::abs(next.components[component] - color.components[component]) == 1)
        return;
    color = next;
    Invalidate();
    // Emits a copy, because a slot may delete this window or call Show while the reference is in
    // use. Nothing may touch members after this line.
    picked.Emit(HSVColor(color));
}

HSVColor ColorPickerGradient1D::GetColor(double, double y) const {
    HSVColor result = color;
    result.components[component] = y;
    return result;
}

void ColorPickerGradient1D::Draw(DrawContext& context) {
    for (int y = 0; y < GetHeight(); ++y) {
        const double part = 1 - GetPart(y, GetHeight());
        // The hue strip keeps full saturation and a fixed value, so the hues stay visible while
        // the chosen colour is grey or black.
        const HSVColor shown =
            component == HSVColor::Hue ? HSVColor{{part, 1, 127 / 255.0}} : GetColor(0, part);
        context.DrawRect(Rect::At(3, y, GetWidth() - 6, 1), ShapeStyle::Filled, shown.ToOpaqueARGB(),
                         GetEffectiveAlpha());
    }
    const int marker = GetPixel(1 - color.components[component], GetHeight());
    context.DrawLine({0, marker}, {GetWidth() - 1, marker}, white, false, 255, 1);
}

HSVColor ColorPickerGradient2D::GetColor(double x, double y) const {
    HSVColor result = color;
    result.components[GetHorizontal()] = x;
    result.components[GetVertical()] = y;
    return result;
}

void ColorPickerGradient2D::Draw(DrawContext& context) {
    // The picture is made in device pixels, so it stays sharp when scaled: 300 units at a scale of
    // 2 make 600 columns.
    const float scale = context.GetScaleFactor();
    const int width = static_cast<int>(std::lround(static_cast<float>(GetWidth()) * scale)),
              height = static_cast<int>(std::lround(static_cast<float>(GetHeight()) * scale));
    const auto picture = DIBits::Create({width, height});
    picture->scale = scale;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            picture->GetRow(y)[x] = GetColor(GetPart(x, width), 1 - GetPart(y, height)).ToOpaqueARGB();
    context.DrawBitmap(*picture, Rect::At({}, {GetWidth(), GetHeight()}), {}, GetEffectiveAlpha());

    const Point marker{GetPixel(color.components[GetHorizontal()], GetWidth()),
                       GetPixel(1 - color.components[GetVertical()], GetHeight())};
    // The black cross one pixel off outlines the white one, which keeps the marker visible on
    // light colours.
    DrawCross(context, marker + Point{1, 1}, black);
    DrawCross(context, marker, white);
}

} // namespace UI
