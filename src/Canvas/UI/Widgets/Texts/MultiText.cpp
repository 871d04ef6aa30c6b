/*
 * Shows text as a stack of child Text windows, one per line. RebuildLines discards them and
 * creates new ones from BreakLines; changes of text, font, justification, spacing or size lead
 * there. laidOutSize remembers the size of the last layout, so that a mere move costs nothing.
 * With lazyLayout, a hidden window drops its lines and Draw builds them again. The window itself
 * is resized only by the two Fit methods and the constructor.
 */
#include "Canvas/UI/Widgets/Texts/MultiText.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Texts/LineBreaker.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <algorithm>

namespace UI {

MultiText::MultiText(Frame* windowFrame, Window* windowParent, String windowName, const String& initialText,
                     const MultiTextOptions& options)
    : Window(windowFrame, windowParent, std::move(windowName)),
      text(initialText),
      font(options.font),
      sizeToText(options.sizeToText),
      lazyLayout(options.lazyLayout),
      justification(options.justification) {
    constexpr Size firstSize{100, 30};
    layoutSaveMode = options.layoutSaveMode;
    if (options.color)
        SetColor(*options.color);
    SetEnabled(false);
    // laidOutSize is still unset, so OnRectChanged sees a difference whatever the size. The lines
    // must exist before the fitting below, since FitWidthToLines does nothing without them.
    SetWindowRect(GetRect().left, GetRect().top, firstSize.m_xWidth, firstSize.m_yHeight);
    if (sizeToText) {
        FitWidthToLines();
        FitHeightToLines();
    }
    AddTextProperties();
}

// Defined here because destroying the lines needs the complete Text, which the header only
// declares.
MultiText::~MultiText() = default;

void MultiText::AddTextProperties() {
    AddProperty<String>("Text", "String", text);
    GetPropertyChangedSignal("Text").Connect(*this, [this] {
        const String changed = GetTextProperty().value_or(String());
        // Skips the costly rebuild when the property is set to the text already shown.
        if (changed == text)
            return;
        text = changed;
        RebuildLines();
    });
    AddProperty<unsigned>("Font", "UInt", 0u);
    GetPropertyChangedSignal("Font").Connect(*this, [this] {
        const auto* id = GetProperties().find("Font")->Get<unsigned>();
        const auto changed = id ? checked_value<unsigned>(*id) : checked_value<unsigned>();
        if (changed == font)
            return;
        font = changed;
        RebuildLines();
    });
    // The enum's name has to be known to the serializer before a property of that type is added.
    if (GetFrame() && GetFrame()->GetCanvas())
        GetFrame()->GetCanvas()->GetPropertySerializer().RegisterNamedEnumType<Justification>(
            "MultiTextJustification", JustificationNames);
    AddProperty<Justification>("Justification", "MultiTextJustification", justification);
    const auto read = [this] { SetJustification(GetProperty<Justification>("Justification")); };
    GetPropertyChangedSignal("Justification").Connect(*this, read);
    // Takes over at once what the property holds; if that is the current justification, nothing is
    // rebuilt.
    read();
}

void MultiText::SetJustification(Justification newJustification) {
    if (newJustification == justification)
        return;
    justification = newJustification;
    RebuildLines();
}

// Moves the lines but leaves the window's height alone; FitHeightToLines adapts it.
void MultiText::SetLineSpacing(int newSpacing) {
    if (newSpacing == lineSpacing)
        return;
    lineSpacing = newSpacing;
    RebuildLines();
}

// Lines.
void MultiText::RebuildLines() {
    if (lazyLayout && !IsEffectivelyVisible()) {
        lines.clear();
        return;
    }
    // Recorded before the lines are made, so that OnRectChanged doesn't start another layout for
    // the same size.
    laidOutSize = Size{GetWidth(), GetHeight()};
    lines.clear();
    const Font* used =
        GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(font) : nullptr;
    // Bypasses the canvas's cache of widths, which all these pieces would fill.
    const auto measure = [&](std::string_view piece) {
        // Without a font every piece measures 0 and thus fits, which leaves only the breaks at
        // line feeds.
        return used && !piece.empty() ? used->MeasureString(String(piece), GetFrame()->GetScaleFactor()) : 0;
    };
    // Without any width the text stays in one piece; wrapping it to 0 would cut it character by
    // character.
    if (GetWidth() < 1)
        AddLine(text, 0);
    else
        for (const auto& [line, offset] :
             BreakLines(text, sizeToText ? std::nullopt : std::optional(GetWidth()), measure))
            AddLine(line, offset);
    // The new Text windows know neither the colour nor the alpha of this window, so both are
    // handed down again.
    OnColorChanged();
    OnAlphaChanged();
}

void MultiText::AddLine(const String& line, int offset) {
    const auto index = static_cast<unsigned>(lines.size());
    auto& window = *lines.emplace_back(std::make_unique<Text>(
        GetFrame(), this, String("Text %1").Arg(String::FromUnsigned(index)), line,
        TextOptions{.font = font, .autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave}));
    // The unique_ptr in lines owns the window; if the parent owned it too, it would be deleted
    // twice.
    window.ownedByParent = false;
    int left = offset;
    if (justification == Justification::Center)
        left = GetWidth() / 2 - window.GetWidth() / 2;
    else if (justification == Justification::Right)
        left += GetWidth() - window.GetWidth();
    window.SetWindowRect(left, static_cast<int>(index) * (window.GetHeight() + lineSpacing),
                         window.GetWidth(), window.GetHeight());
}

void MultiText::FitWidthToLines(checked_value<unsigned> line) {
    // A line number past the end changes nothing, nor does a call without lines.
    if (lines.empty() || (line && *line >= lines.size()))
        return;
    // The width is complete before the window is resized, because a rebuild would replace the
    // lines being read.
    int width = 0;
    if (line)
        width = lines[*line]->GetWidth();
    else
        for (const auto& each : lines)
            width = std::max(width, each->GetWidth());
    SetWindowRect(GetRect().left, GetRect().top, width, GetHeight());
}

void MultiText::FitHeightToLines() {
    const Font* used =
        GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont(font) : nullptr;
    const int count = static_cast<int>(lines.size());
    // Spacing counts only between lines: three lines of 14 with spacing 2 need 42 + 4 = 46.
    SetWindowRect(GetRect().left, GetRect().top, GetWidth(),
                  count * (used ? used->GetHeight() : 0) + (count - 1) * lineSpacing);
}

// What happens to the window.
void MultiText::Draw(DrawContext& context) {
    // Makes up for a rebuild that was skipped while the window was hidden.
    if (lazyLayout && lines.empty())
        RebuildLines();
    Window::Draw(context);
}

void MultiText::OnRectChanged() {
    if (laidOutSize != Size{GetWidth(), GetHeight()})
        RebuildLines();
}

void MultiText::OnColorChanged() {
    for (const auto& line : lines)
        line->SetColor(GetColor());
}

void MultiText::OnAlphaChanged() {
    for (const auto& line : lines)
        line->SetAlpha(GetAlpha());
}

void MultiText::OnScaleFactorChanged() {
    FitWidthToLines();
    FitHeightToLines();
    // Must come last, as fitting can lead to a rebuild that sets the size again. Unset, it makes
    // the next OnRectChanged rebuild even at the same size.
    laidOutSize.reset();
}

bool MultiText::OnMouseDown(Point, unsigned) {
    Clicked();
    return true;
}

bool MultiText::OnDoubleClick(Point, unsigned) {
    DoubleClicked();
    return true;
}

} // namespace UI
