// Draws toolkit views into the pixels that the classic windows are drawn into.
#pragma once

#include "Kelvane/DrawContext.h"

namespace UI {
// Declared only, since the constructor just takes a reference. The class below has the same short
// name, so inside Fennick the classic context has to be written as UI::DrawContext.
class DrawContext;
}

namespace Fennick {

class DrawContext final : public Kelvane::DrawContext, public Kelvane::DrawsWithSkia {
public:
    explicit DrawContext(UI::DrawContext& classicContext);

    void Clear() override;

    void FillRect(const Kelvane::Rect& rect) override;
    void FillRoundedRect(const Kelvane::Rect& rect, const Kelvane::CornerRadius& radius) override;
    void FillRectWithGradient(const std::vector<Kelvane::Color>& colors, const Kelvane::Rect& rect,
                              Kelvane::Point start, Kelvane::Point end) override;
    void FillOval(const Kelvane::Rect& rect) override;
    void StrokeRect(const Kelvane::Rect& rect) override;
    void StrokeRoundedRect(const Kelvane::Rect& rect, const Kelvane::CornerRadius& radius) override;
    void StrokeOval(const Kelvane::Rect& rect) override;
    void DrawPoint(Kelvane::Point point) override;
    void DrawLine(Kelvane::Point start, Kelvane::Point end) override;
    void DrawLines(const std::vector<Segment>& segments) override;

    void DrawImage(const Kelvane::Image& image, Kelvane::Point point) override;
    void DrawImage(const Kelvane::Image& image, const Kelvane::Rect& source, Kelvane::Point point) override;
    // Source and target may differ in size, so this overload can ask for a scaled image, while the
    // two above give only a point.
    void DrawImage(const Kelvane::Image& image, const Kelvane::Rect& source,
                   const Kelvane::Rect& target) override;

    void DrawText(const Kelvane::Typeface& typeface, const std::string& text, Kelvane::Point point,
                  TextAlign align) override;
    void DrawText(const Kelvane::SingleFamilyFont& font, const String& text, Kelvane::Point point,
                  TextAlign align) override;
    Kelvane::Size MeasureText(const Kelvane::Typeface& typeface, const std::string& text) override;

    // Dereferences the member on each call, so canvas has to hold something whenever this is
    // called. Callers get a reference and no ownership.
    Platform::Graphics::Canvas& GetCanvas() override { return *canvas; }

    float GetScale() const override;

private:
    // The only state declared here: the classic context that the constructor takes is not kept as
    // a member.
    UI::BufferCanvas canvas;
};

} // namespace Fennick
