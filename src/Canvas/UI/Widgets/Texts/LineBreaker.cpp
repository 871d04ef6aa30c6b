/*
 * Breaks text into lines using only a width function from the caller, so it needs no font.
 * BreakLines takes each paragraph apart from the front: GetFittingLength searches how much fits,
 * and FindBreak moves that back to white space if it can.
 */
#include "Canvas/UI/Widgets/Texts/LineBreaker.h"

#include "Platform/Base/Text.h"

namespace UI {

namespace {

// Where to end a line; fitting is how many bytes of the text fit into it.
std::size_t FindBreak(std::string_view text, std::size_t fitting) {
    // The search includes the byte just after the fitting part: in "hello world" with 5 fitting,
    // the blank at 5 ends the line. A blank at 0 is refused, as nothing would be cut off and
    // BreakLines would never finish.
    const auto blank = text.find_last_of(" \v\f\r", fitting);
    if (blank != std::string_view::npos && blank > 0)
        return blank;
    // If not even one character fits, it is taken anyway, again to make progress.
    return fitting > 0 ? fitting : Platform::GetCharacterEnd(text, 0);
}

} // namespace

std::size_t GetFittingLength(std::string_view text, const std::function<bool(std::string_view)>& fits) {
    if (fits(text))
        return text.size();
    // Halves the stretch between a length that fits and one that doesn't. If 5 of 8 single-byte
    // characters fit, it tries 4, 6 and 5.
    std::size_t fitting = 0, tooLong = text.size();
    while (Platform::GetCharacterEnd(text, fitting) < tooLong) {
        auto middle = Platform::Shorten(text, fitting + (tooLong - fitting) / 2).size();
        // Shortening to a whole character can fall back to the start of the stretch; one character
        // more keeps the loop moving.
        if (middle == fitting)
            middle = Platform::GetCharacterEnd(text, fitting);
        (fits(text.substr(0, middle)) ? fitting : tooLong) = middle;
    }
    return fitting;
}

std::vector<TextLine> BreakLines(const String& text, std::optional<int> maxWidth,
                                 const std::function<int(std::string_view)>& measure) {
    const auto fits = [&](std::string_view piece) { return !maxWidth || measure(piece) <= *maxWidth; };
    std::vector<TextLine> lines;
    std::vector<String> paragraphs;
    text.Split('\n', paragraphs);
    for (const String& paragraph : paragraphs) {
        std::string rest = paragraph.GetBytes();
        int offset = 0, indent = 0;
        const auto add = [&](std::size_t end) {
            lines.push_back({String(rest.substr(0, end)).Trimmed(), offset});
            rest.erase(0, end);
            offset = indent;
        };
        for (;;) {
            const auto tab = rest.find('\t');
            const std::string_view measured = std::string_view(rest).substr(0, tab);
            const auto fitting = GetFittingLength(measured, fits);
            const auto end = fitting < measured.size() ? FindBreak(measured, fitting) : measured.size();
            if (end < measured.size()) {
                add(end);
                continue;
            }
            if (tab == std::string::npos)
                break;
            // The text before the tab fits, so its width becomes the indent. The current line
            // keeps its offset; add passes the indent on to the next ones.
            indent = measure(measured);
            rest.erase(tab, 1);
        }
        // Runs for an empty rest too, so an empty paragraph still gives a line.
        add(rest.size());
    }
    return lines;
}

} // namespace UI
