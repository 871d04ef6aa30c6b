/*
 * Splits a console line into arguments and reads numbers from them. Tokenize cuts the text from
 * the front, one argument per round: it finds the raw end first and only then resolves the
 * escapes, since FindDelimiter needs to see the backslashes.
 */
#include "Canvas/UI/Console/Tokenize.h"

#include <cmath>

namespace ConsoleCommand {

namespace {

constexpr char escape = '\\';

std::string_view SkipBlanks(std::string_view text) {
    // If there are only blanks, the search gives npos, which the minimum turns into the whole
    // length.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    return text;
}

// Skips delimiters after an escape, even an escaped one: only the byte before counts.
std::size_t FindDelimiter(std::string_view text, char delimiter) {
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text[i] == delimiter && (i == 0 || text[i - 1] != escape))
            return i;
    return text.npos;
}

std::string ResolveEscapes(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // A backslash at the end or before a line break has nothing to escape and stays in the
        // result.
        if (text[i] == escape && i + 1 < text.size() && text[i + 1] != '\n' && text[i + 1] != '\r')
            ++i;
        result += text[i];
    }
    return result;
}

} // namespace

std::optional<std::vector<std::string>> Tokenize(std::string_view text) {
    std::vector<std::string> arguments;
    while (!text.empty()) {
        text = SkipBlanks(text);
        const bool isQuoted = !text.empty() && (text.front() == '"' || text.front() == '\'');
        const char delimiter = isQuoted ? text.front() : ' ';
        text.remove_prefix(isQuoted);
        const auto end = FindDelimiter(text, delimiter);
        if (isQuoted && end == text.npos)
            return {};
        // For the last unquoted argument the end is npos, and substr then takes all that is left.
        arguments.push_back(ResolveEscapes(text.substr(0, end)));
        text.remove_prefix(end == text.npos ? text.size() : end + 1);
        if (isQuoted && !text.empty() && text.front() != ' ')
            return {};
        // Without this, blanks at the end of the line would start another, empty argument.
        text = SkipBlanks(text);
    }
    return arguments;
}

std::optional<double> ReadNumber(const String& text) {
    const auto number = text.ToDouble();
    return number && !std::isnan(*number) ? number : std::nullopt;
}

} // namespace ConsoleCommand
