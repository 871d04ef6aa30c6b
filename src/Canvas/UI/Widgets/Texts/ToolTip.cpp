#include "Canvas/UI/Widgets/Texts/ToolTip.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Text/Font.h"

#include <algorithm>

namespace UI {

namespace {

bool StartsCharacter(char byte) { return (static_cast<unsigned char>(byte) & 0xC0) != 0x80; }

} // namespace

ToolTip::ToolTip(Frame* windowFrame, String windowName)
    : Window(windowFrame, nullptr, std::move(windowName)) {}

Font* ToolTip::GetFont() const { return GetFrame() ? GetFrame()->GetCanvas()->GetFont(font) : nullptr; }

void ToolTip::SetText(const String& newText) {
    if (newText == text)
        return;
    text = newText;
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
    // Past the canvas's memory of widths, which these many pieces would fill.
    const auto isTooWide = [&](std::string_view piece) {
        return used->MeasureString(String(piece), GetFrame()->GetScaleFactor()) > wrapWidth;
    };
    constexpr int mostRounds = 1001;

    std::string wrapped;
    std::string_view rest = text.GetView();
    for (int round = 0; round < mostRounds && isTooWide(rest); ++round) {
        std::size_t lineBreak = 0; // where the line may end
        for (std::size_t end = 1; end <= rest.size(); ++end) {
            if (end < rest.size() && !StartsCharacter(rest[end]))
                continue;
            if (rest[end - 1] == '\n') {
                wrapped += rest.substr(0, end);
                rest.remove_prefix(end);
                break;
            }
            if (isTooWide(rest.substr(0, end))) {
                std::size_t cut = lineBreak;
                if (cut == 0) {
                    for (cut = std::max<std::size_t>(end, 2) - 2; cut > 0 && !StartsCharacter(rest[cut]);)
                        --cut;
                    for (cut += cut == 0; cut < rest.size() && !StartsCharacter(rest[cut]);)
                        ++cut;
                }
                wrapped += rest.substr(0, cut);
                wrapped += '\n';
                rest.remove_prefix(cut);
                break;
            }
            if (rest[end - 1] == ' ' || rest[end - 1] == '-')
                lineBreak = end;
        }
    }
    wrapped += rest;
    return String(wrapped);
}

} // namespace UI
