// A label of several lines, which wraps its text to its width or breaks it only at line feeds.
#pragma once

#include "Canvas/UI/Widgets/Common/Justification.h"
#include "Canvas/UI/Window.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

class Font;
class Text;

struct MultiTextOptions {
    checked_value<unsigned> font{}; // of the canvas; its default font when unset
    bool sizeToText = false;        // breaks only at line feeds
    Justification justification = Justification::Left;
    LayoutSaveMode layoutSaveMode = LayoutSaveMode::SaveChildrenOnly;
    std::optional<unsigned> color{}; // 0xAARRGGBB
    bool lazyLayout = false;         // builds no lines while it is hidden
};

// Disabled at first, so that clicks fall through. The text is the property "Text": see SetTextProperty.
class MultiText : public Window {
public:
    MultiText(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText,
              const MultiTextOptions& options = {});
    ~MultiText() override;

    const String& GetText() const { return text; }

    void SetJustification(Justification newJustification);
    // Between the lines, in points; may be negative.
    void SetLineSpacing(int newSpacing);

    std::size_t GetLineCount() const { return lines.size(); }

    // Fits the width to the given line, or to the widest.
    void FitWidthToLines(checked_value<unsigned> line = {});
    void FitHeightToLines();
    void RebuildLines();

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "MultiText"; }

    void OnRectChanged() override;
    void OnColorChanged() override;
    void OnAlphaChanged() override;
    void OnScaleFactorChanged() override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnDoubleClick(Point point, unsigned flags) override;

    Signal<> Clicked, DoubleClicked;

private:
    void AddTextProperties();
    void AddLine(const String& line, int offset);

    String text;
    checked_value<unsigned> font;
    int lineSpacing = 0;
    const bool sizeToText;
    const bool lazyLayout;
    std::vector<std::unique_ptr<Text>> lines;
    std::optional<Size> laidOutSize; // that the lines were built for
    Justification justification;
};

} // namespace UI
