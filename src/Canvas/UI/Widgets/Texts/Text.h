// A label: one line of text, on a background and with a shadow if wanted.
#pragma once

#include "Canvas/UI/Widgets/Common/HAlignment.h"
#include "Canvas/UI/Window.h"

#include <memory>
#include <optional>

namespace UI {

class Font;
struct DIBits;

struct TextOptions {
    checked_value<unsigned> font{}; // of the canvas; its default font when unset
    std::optional<Point> position{};
    std::optional<unsigned> color{};   // 0xAARRGGBB
    std::optional<String> colorName{}; // in the palette, which wins over the colour
    bool autoSize = false;             // always as large as its text
    LayoutSaveMode layoutSaveMode = LayoutSaveMode::SaveChildrenOnly;
};

// Disabled at first, so that clicks fall through. The text is the property "Text": see SetTextProperty.
class Text : public Window {
public:
    Text(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText,
         const TextOptions& options = {});
    ~Text() override;

    const String& GetText() const { return text; }

    void SetFont(checked_value<unsigned> newFont);

    checked_value<unsigned> GetFontId() const { return font; }

    // The background fades out over feather points towards the edge.
    void SetBackgroundColor(std::optional<unsigned> newColor, unsigned feather = 0);

    // Returns the text, or its start and "…" if it is too wide.
    String TruncateToWidth(const String& whole, int maxWidth) const;

    void Draw(DrawContext& context) override;

    bool IsContainer() const override { return false; }

    String GetTypeName() const override { return "Text"; }

    void OnColorChanged() override { Refresh(); }

    void OnAlphaChanged() override { Refresh(); }

    void ApplyAppearance() override;

    void OnScaleFactorChanged() override { FitToText(false); }

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnDoubleClick(Point point, unsigned flags) override;
    bool OnRightMouseDown(Point point, unsigned flags) override;

    Signal<> clicked, doubleClicked;
    Signal<const Point&, unsigned> rightClicked; // the point is in the frame
    Signal<> fontChanged;

    // Draws a picture of the text, for windows with many labels.
    bool usePreRenderedText = false;

private:
    void AddTextProperties();
    void OnTextPropertyChanged();
    void ReadHAlignment();
    void Refresh(); // paints the text again
    void FitToText(bool heightOnly);

    Font* GetFont() const;
    int GetTextWidth() const;
    int GetTextLeft(int textWidth) const;
    std::optional<unsigned> GetShadowColor() const;
    void DrawBackground(DrawContext& context) const;
    std::shared_ptr<DIBits> RenderText(float scale) const;

    std::optional<String> colorName;
    String text;
    checked_value<unsigned> font;
    const bool autoSize;
    HAlignment hAlignment = HAlignment::Left;
    bool dropShadowEnabled = true;
    std::optional<unsigned> dropShadowColor;
    std::optional<unsigned> backgroundColor;
    unsigned backgroundFeather = 0;
    std::shared_ptr<DIBits> preRendered;
};

} // namespace UI
