// A recursive-descent parser that ignores the host's locale.
#include "VyxBase/Util/JSONReader.h"

#include "Platform/Base/Text.h"

#include <locale.h>
#include <stdlib.h>

#include <charconv>
#include <stdexcept>

namespace Util {

namespace {

constexpr unsigned MaxDepth = 1000;

// Thrown to leave the parser at once: a text is either taken whole or not at all.
struct SyntaxError {};

class Parser {
public:
    explicit Parser(std::string_view text) : rest(text) {}

    JSONValue ReadValue() {
        if (depth == MaxDepth)
            throw std::runtime_error("JSON text is nested too deeply");
        ++depth;
        JSONValue value = ReadAnyValue();
        --depth;
        return value;
    }

private:
    JSONValue ReadAnyValue() {
        SkipBlanks();
        switch (Peek()) {
        case '{': return JSONValue(ReadObject());
        case '[': return JSONValue(ReadArray());
        case '"': return JSONValue(ReadString());
        case 't': return ReadWord("true", JSONValue(true));
        case 'f': return ReadWord("false", JSONValue(false));
        case 'n': return ReadWord("null", JSONValue());
        default: return ReadNumber();
        }
    }

    JSONValue::Object ReadObject() {
        JSONValue::Object members;
        for (bool isFirst = true; HasNext('{', '}', isFirst); isFirst = false) {
            if (Peek() != '"')
                throw SyntaxError();
            std::string name = ReadString();
            SkipBlanks();
            Expect(':');
            members.insert_or_assign(std::move(name), ReadValue());
        }
        return members;
    }

    JSONValue::Array ReadArray() {
        JSONValue::Array elements;
        for (bool isFirst = true; HasNext('[', ']', isFirst); isFirst = false)
            elements.push_back(ReadValue());
        return elements;
    }

    // Steps over the opening bracket, the comma or the closing bracket, and the white space around them.
    bool HasNext(char opening, char closing, bool isFirst) {
        if (isFirst)
            Expect(opening);
        SkipBlanks();
        if (Peek() == closing) {
            Take();
            return false;
        }
        if (!isFirst) {
            Expect(',');
            SkipBlanks();
        }
        return true;
    }

    std::string ReadString() {
        Expect('"');
        std::string text;
        while (true) {
            const std::size_t plain = std::min(rest.find_first_of("\"\\"), rest.size());
            text.append(rest, 0, plain);
            rest.remove_prefix(plain);
            if (Take() == '"')
                return text;
            ReadEscape(text);
        }
    }

    void ReadEscape(std::string& text) {
        const char escape = Take();
        if (escape == 'u') {
            Platform::AppendUTF8(text, ReadCodePoint());
            return;
        }
        constexpr std::string_view escapes = "\"\\/bfnrt";
        const std::size_t index = escapes.find(escape);
        if (index == std::string_view::npos)
            throw SyntaxError();
        text += "\"\\/\b\f\n\r\t"[index];
    }

    char32_t ReadCodePoint() {
        const char32_t first = ReadHexadecimal();
        if (first < 0xD800 || first > 0xDFFF)
            return first;
        Expect('\\');
        Expect('u');
        const char32_t second = ReadHexadecimal();
        if (first > 0xDBFF || second < 0xDC00 || second > 0xDFFF)
            throw SyntaxError();
        return 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00);
    }

    char32_t ReadHexadecimal() {
        const std::string_view digits = rest.substr(0, 4);
        std::uint32_t value = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
        if (error != std::errc() || end != digits.data() + 4)
            throw SyntaxError();
        rest.remove_prefix(4);
        return value;
    }

    JSONValue ReadNumber() {
        const std::string number(rest.substr(0, rest.find_first_not_of("+-.0123456789eE")));
        const char* const begin = number.data();
        const char* const end = begin + number.size();
        if (number.find_first_of("0123456789") > 1 || number[0] == '+' || number[0] == '.')
            throw SyntaxError();
        rest.remove_prefix(number.size());

        std::int64_t integer = 0;
        if (const auto read = std::from_chars(begin, end, integer); read.ptr == end && read.ec == std::errc())
            return JSONValue(integer);
        std::uint64_t large = 0;
        if (const auto read = std::from_chars(begin, end, large); read.ptr == end && read.ec == std::errc())
            return JSONValue(large);

        // Unlike from_chars, strtod gives infinity for too large numbers, which the writer relies on.
        static const locale_t cLocale = newlocale(LC_ALL_MASK, "C", nullptr);
        char* readEnd = nullptr;
        const double real = strtod_l(begin, &readEnd, cLocale);
        if (readEnd != end)
            throw SyntaxError();
        return JSONValue(real);
    }

    JSONValue ReadWord(std::string_view word, JSONValue value) {
        if (!rest.starts_with(word))
            throw SyntaxError();
        rest.remove_prefix(word.size());
        return value;
    }

    void SkipBlanks() {
        while (true) {
            rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r\n"), rest.size()));
            if (rest.starts_with("//"))
                rest.remove_prefix(std::min(rest.find_first_of("\r\n"), rest.size()));
            else if (rest.starts_with("/*"))
                SkipBlockComment();
            else
                return;
        }
    }

    void SkipBlockComment() {
        const std::size_t end = rest.find("*/", 2);
        if (end == std::string_view::npos)
            throw SyntaxError();
        rest.remove_prefix(end + 2);
    }

    char Peek() const {
        if (rest.empty())
            throw SyntaxError();
        return rest.front();
    }

    char Take() {
        const char next = Peek();
        rest.remove_prefix(1);
        return next;
    }

    void Expect(char wanted) {
        if (Take() != wanted)
            throw SyntaxError();
    }

    std::string_view rest;
    unsigned depth = 0;
};

} // namespace

std::optional<JSONValue> ParseJSON(std::string_view text) {
    try {
        return Parser(text).ReadValue();
    } catch (const SyntaxError&) {
        return {};
    }
}

} // namespace Util
