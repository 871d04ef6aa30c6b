/*
 * Breaks a tool tip's text into lines and has the derived class fit the window to them. SetText
 * drives it: GetWrapped inserts line breaks, the result is split into lines, and ResizeToText,
 * which the skin implements, can then measure them with GetMaxLineWidth. Without a font the text
 * stays unwrapped and its width counts as 0.
 */
#include "Canvas/UI/Widgets/Texts/ToolTip.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Texts/LineBreaker.h"
#include "Platform/Base/Text.h"

#include <algorithm>

namespace UI {

namespace {

// One character less than would fit, but at least one.
std::size_t GetCutInWord(std::string_view text, std::size_t fitting) {
    std::size_t cut = 0;
    for (auto end = Platform::GetCharacterEnd(text, 0); end < fitting;
         end = Platform::GetCharacterEnd(text, end))
        cut = end;
    // With one-byte letters, a fitting length of 4 gives 3. For 0 or 1 it gives the first
    // character, so that the wrapping loop moves on.
    return cut > 0 ? cut : Platform::GetCharacterEnd(text, 0);
}

} // namespace

ToolTip::ToolTip(Frame* windowFrame, String windowName)
    : Window(windowFrame, nullptr, std::move(windowName)) {}

Font* ToolTip::GetFont() const { return GetFrame() ? GetFrame()->GetCanvas()->GetFont(font) : nullptr; }

void ToolTip::SetText(const String& newText) {
    if (newText == text)
        return;
    text = newText;
    // The lines must be complete before ResizeToText, which sizes the window by them.
    lines.clear();
    GetWrapped().Split('\n', lines);
    ResizeToText();
    Invalidate();
}

int ToolTip::GetMaxLineWidth() const {
    const Font* used = GetFont();
    int widest = 0;
    for (const auto& line : lines)
        widest = std::max(widest, used ? used->GetStringWidth(line, GetFrame()->GetScaleFactor()) : 0);
    return widest;
}

String ToolTip::GetWrapped() const {
    const Font* used = GetFont();
    if (!wrap || !used)
        return text;
    // Bypasses the canvas's cache of widths, which all these pieces would fill.
    const auto fits = [&](std::string_view piece) {
        return used->MeasureString(String(piece), GetFrame()->GetScaleFactor()) <= wrapWidth;
    };
    // After this many rounds the rest is appended without further wrapping.
    constexpr int mostRounds = 1001;

    std::string wrapped;
    std::string_view rest = text.GetView();
    for (int round = 0; round < mostRounds && !fits(rest); ++round) {
        const auto paragraph = rest.substr(0, rest.find('\n'));
        const auto fitting = GetFittingLength(paragraph, fits);
        auto cut = paragraph.size();
        if (fitting < cut) {
            const auto blank =
                fitting > 0 ? paragraph.find_last_of(" -", fitting - 1) : std::string_view::npos;
            // The space or hyphen stays at the end of its line: "hello world" with 8 characters
            // fitting is cut at 6, into "hello " and "world".
            cut = blank != std::string_view::npos ? blank + 1 : GetCutInWord(paragraph, fitting);
        }
        wrapped += paragraph.substr(0, cut);
        if (cut == rest.size()) // a single character wider than the line
            return String(wrapped);
        wrapped += '\n';
        // A cut at the paragraph's end also skips its line break, as one has just been written.
        rest.remove_prefix(cut < paragraph.size() ? cut : cut + 1);
    }
    wrapped += rest;
    return String(wrapped);
}

} // namespace UI
