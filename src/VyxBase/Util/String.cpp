// Text operations and number conversions that no change of the host's locale can touch.
#include "VyxBase/Util/String.h"

#include "Platform/Base/Locale.h"
#include "Platform/Base/Text.h"

#include <locale.h>
#include <stdlib.h>
#include <string.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <limits>

// Constant first, since initialisers of other files may format numbers before the user's separator is loaded.
constinit char String::DecimalSeparator = '.';

const std::uint8_t String::CharCategoryTable[256] = {
    10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10,
    10, 10, 10, 10, 10, 10, 7,  26, 26, 26, 28, 26, 26, 26, 22, 23, 26, 27, 26, 21, 26, 26, 4,  4,  4,  4,
    4,  4,  4,  4,  4,  4,  26, 26, 27, 27, 27, 26, 26, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15,
    15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 22, 26, 23, 29, 20, 29, 16, 16, 16, 16, 16, 16, 16,
    16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 22, 27, 23, 27, 10, 10, 10,
    10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10, 10,
    10, 10, 10, 10, 7,  26, 28, 28, 28, 28, 30, 30, 29, 30, 16, 24, 27, 21, 30, 29, 30, 27, 6,  6,  29, 16,
    30, 26, 29, 6,  16, 25, 6,  6,  6,  26, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15, 15,
    15, 15, 15, 15, 15, 15, 15, 27, 15, 15, 15, 15, 15, 15, 15, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16,
    16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 16, 27, 16, 16, 16, 16, 16, 16, 16, 16,
};

namespace {

// The constant itself is unused. Its initialiser runs for the assignment, which replaces the '.'
// from above with the user's separator.
[[maybe_unused]] const char loadedSeparator = String::DecimalSeparator = Platform::GetUserDecimalSeparator();

// Limits the search for a terminator in wide text, and the length of what ToUTF16 returns.
constexpr std::size_t MaxConvertedUnits = 100000;

// The range covers tab, line feed, vertical tab, form feed and carriage return.
bool IsSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Changes ASCII letters only. The bytes of longer UTF-8 sequences pass unchanged, so
// case-insensitive comparisons tell "É" from "é".
char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c; }

bool SameChar(char a, char b) { return a == b; }

bool SameLetter(char a, char b) { return Lower(a) == Lower(b); }

// Both hold count bytes, and end at their first zero byte.
bool IsSameText(const char* a, const char* b, std::size_t count, bool caseSensitive) {
    for (std::size_t i = 0; i < count; ++i) {
        if (!(caseSensitive ? SameChar(a[i], b[i]) : SameLetter(a[i], b[i])))
            return false;
        // The characters matched, so both texts end here.
        if (a[i] == '\0')
            return true;
    }
    return true;
}

// The length of a text that has to end within its first 100,000 units.
template <typename Char>
std::optional<std::size_t> MeasureUnits(const Char* text) {
    for (std::size_t length = 0; length < MaxConvertedUnits; ++length)
        if (text[length] == 0)
            return length;
    return {};
}

// The width counts digits only, since callers add the sign afterwards: -5 with a width of 3
// becomes "-005".
std::string PadWithZeros(std::string digits, std::optional<unsigned> width) {
    if (width && digits.size() < *width)
        digits.insert(0, *width - digits.size(), '0');
    return digits;
}

std::string FormatDigits(std::uint64_t value, unsigned radix) {
    // Enough for the longest case, 64 bits in radix 2. The digits are written from the back,
    // lowest first.
    char digits[64];
    char* const end = digits + sizeof digits;
    char* begin = end;
    // Runs at least once, so that 0 gives "0".
    do {
        *--begin = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"[value % radix];
        value /= radix;
    } while (value != 0);
    return {begin, end};
}

unsigned ValidRadix(unsigned radix) { return radix >= 2 && radix <= 36 ? radix : 10; }

// Negated as unsigned, because the smallest value has no positive counterpart in 64 signed bits;
// it gives 2^63 here.
std::uint64_t Magnitude(std::int64_t value) {
    return value < 0 ? -static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
}

// 36 stands for "no digit": it is too large for each permitted radix, so ParseInteger rejects it
// with the same test as a digit beyond the radix.
unsigned DigitValue(char c) {
    if (IsDigit(c))
        return static_cast<unsigned>(c - '0');
    const char lower = Lower(c);
    return lower >= 'a' && lower <= 'z' ? static_cast<unsigned>(lower - 'a') + 10 : 36;
}

struct ParsedInteger {
    std::uint64_t magnitude = 0;
    bool negative = false;
};

// Accepts the whole text or nothing. The limit applies to the magnitude alone; ParseSigned then
// narrows it to the range of its type.
std::optional<ParsedInteger> ParseInteger(const String& source, unsigned radix, bool isSigned,
                                          std::uint64_t largest) {
    // Brings full-width digits and other minus signs into ASCII. A comma becomes '.', which is no
    // digit, so "1,000" gives no number.
    const String normalised = source.NormalizeDecimalSeparator();
    std::string_view text = normalised.GetView();
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && IsSpace(text.back()))
        text.remove_suffix(1);

    radix = ValidRadix(radix);
    ParsedInteger result;
    // For unsigned targets a '-' is left in the text, where it fails as a digit; even "-0" is
    // refused.
    if (!text.empty() && (text[0] == '+' || (isSigned && text[0] == '-'))) {
        result.negative = text[0] == '-';
        text.remove_prefix(1);
    }
    if (text.empty())
        return {};
    for (const char c : text) {
        const unsigned digit = DigitValue(c);
        // Tests before multiplying, so nothing can wrap. With a limit of 255 and radix 10, after
        // 25 a 5 passes, as (255 - 5) / 10 is 25, but a 6 fails, as (255 - 6) / 10 is 24.
        if (digit >= radix || result.magnitude > (largest - digit) / radix)
            return {};
        result.magnitude = result.magnitude * radix + digit;
    }
    return result;
}

template <typename Int>
std::optional<Int> ParseSigned(const String& text, unsigned radix) {
    using Unsigned = std::make_unsigned_t<Int>;
    const auto parsed = ParseInteger(text, radix, true, std::numeric_limits<Unsigned>::max());
    constexpr std::uint64_t largest = std::numeric_limits<Int>::max();
    // Negative numbers reach one further: for int, "-2147483648" is accepted and "2147483648" is
    // not.
    if (!parsed || parsed->magnitude > largest + (parsed->negative ? 1 : 0))
        return {};
    const auto magnitude = static_cast<Unsigned>(parsed->magnitude);
    // The sign is applied in unsigned arithmetic, where the smallest value can't overflow.
    return static_cast<Int>(parsed->negative ? Unsigned{0} - magnitude : magnitude);
}

} // namespace

// Null is a flag beside the text: a null pointer and "" both give no bytes, but only the pointer
// gives a null string.
String::String(const char* text_) : text(text_ ? text_ : ""), null(!text_) {}

String::String(const char* text_, unsigned maxLength) : null(!text_) {
    // The source needs no terminator if it has maxLength bytes; nothing behind them is read.
    if (text_)
        text.assign(text_, strnlen(text_, maxLength));
}

String::String(std::string bytes) : text(std::move(bytes)), null(false) {}

String::String(std::string_view bytes) : text(bytes), null(false) {}

String String::FromWide(const char32_t* text) {
    if (!text)
        return {};
    const auto length = MeasureUnits(text);
    // A text that is too long or can't be converted becomes empty but not null, unlike a null
    // pointer.
    return String(length ? Platform::UTF8FromUTF32({text, *length}).value_or("") : "");
}

String String::FromUTF16(const char16_t* text, Encoding encoding) {
    if (!text)
        return {};
    // Without a terminator inside the limit the text is refused as a whole, not cut.
    const auto length = MeasureUnits(text);
    if (!length)
        return "";
    const std::u16string_view units(text, *length);
    return String(
        (encoding == Encoding::MacRoman ? Platform::MacRomanFromUTF16(units) : Platform::UTF8FromUTF16(units))
            .value_or(""));
}

std::vector<char16_t> String::ToUTF16(Encoding encoding) const {
    // Made from the C string, so the text ends at its first zero byte.
    const std::string_view shown = text.c_str();
    const auto units =
        encoding == Encoding::MacRoman ? Platform::UTF16FromMacRoman(shown) : Platform::UTF16FromUTF8(shown);
    // An empty vector means failure and nothing else, since even an empty text yields its
    // terminator.
    if (!units || units->size() > MaxConvertedUnits)
        return {};
    // One more than the size, to include the terminating zero.
    return {units->c_str(), units->c_str() + units->size() + 1};
}

// Fills the marker with the lowest number, so that chained calls go through the numbers in turn:
// "%2 of %1" with "5" gives "%2 of 5", and then with "3" gives "3 of 5".
String String::Arg(const String& argument) const {
    std::size_t found = text.size();
    // One above '9', so that the first marker found is always lower.
    char lowest = '9' + 1;
    for (std::size_t i = 0; i + 1 < text.size(); ++i) {
        // A marker has a single digit: "%12" is marker 1 followed by a "2". Of equal markers the
        // first is taken, and the others stay.
        if (text[i] == '%' && IsDigit(text[i + 1]) && text[i + 1] < lowest) {
            lowest = text[i + 1];
            found = i;
        }
    }
    // Without a marker the argument is appended, so it isn't lost.
    if (found == text.size())
        return *this + argument;
    std::string filled;
    filled.reserve(text.size() + argument.text.size());
    filled.append(text, 0, found).append(argument.text).append(text, found + 2);
    return String(std::move(filled));
}

// Hexadecimal numbers keep their sign here: -255 gives "-FF", while FromInt64 gives the 16 digits
// of the two's complement.
String String::FromInt(int value, unsigned radix, std::optional<unsigned> width) {
    std::string digits = PadWithZeros(FormatDigits(Magnitude(value), ValidRadix(radix)), width);
    return String(value < 0 ? "-" + digits : std::move(digits));
}

String String::FromUnsigned(unsigned value, unsigned radix, std::optional<unsigned> width) {
    return String(PadWithZeros(FormatDigits(value, ValidRadix(radix)), width));
}

String String::FromInt64(std::int64_t value, unsigned radix, std::optional<unsigned> width) {
    if (radix == 16) // two's complement
        return FromUInt64(static_cast<std::uint64_t>(value), radix, width);
    // A radix other than 16 is treated as 10, as in FromUInt64.
    std::string digits = PadWithZeros(FormatDigits(Magnitude(value), 10), width);
    return String(value < 0 ? "-" + digits : std::move(digits));
}

String String::FromUInt64(std::uint64_t value, unsigned radix, std::optional<unsigned> width) {
    return String(PadWithZeros(FormatDigits(value, radix == 16 ? 16 : 10), width));
}

String String::FromDouble(double value, std::optional<unsigned> precision, char format) {
    // Letters other than e and g, in either case, mean fixed notation.
    const char letter = Lower(format);
    const auto style = letter == 'e'   ? std::chars_format::scientific
                       : letter == 'g' ? std::chars_format::general
                                       : std::chars_format::fixed;
    // Six digits are also the default of printf. The upper bound keeps the longest result within
    // the buffer.
    const int digits = precision ? static_cast<int>(std::min(*precision, 99u)) : 6;
    char buffer[512]; // the longest is 309 digits before the separator and 99 behind it
    const auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value, style, digits);
    std::string printed(buffer, error == std::errc() ? end : buffer);

    const auto isNonZeroDigit = [](char c) { return c >= '1' && c <= '9'; };
    // With a given precision, a value that rounds to zero loses its sign: -0.001 with 2 digits
    // gives "0.00" and not "-0.00".
    if (precision && style == std::chars_format::fixed && std::isfinite(value) && printed[0] == '-' &&
        std::none_of(printed.begin(), printed.end(), isNonZeroDigit))
        printed.erase(0, 1);
    // Capitals reach the exponent's letter and also "inf" and "nan".
    if (format == 'E' || format == 'F' || format == 'G')
        for (char& c : printed)
            c = c >= 'a' && c <= 'z' ? static_cast<char>(c - ('a' - 'A')) : c;
    // std::to_chars writes '.' in every locale, so this is the one place where the user's
    // separator comes in.
    std::replace(printed.begin(), printed.end(), '.', DecimalSeparator);
    return String(std::move(printed));
}

std::optional<int> String::ToInt(unsigned radix) const { return ParseSigned<int>(*this, radix); }

std::optional<unsigned> String::ToUnsigned(unsigned radix) const {
    const auto parsed = ParseInteger(*this, radix, false, std::numeric_limits<unsigned>::max());
    return parsed ? std::optional(static_cast<unsigned>(parsed->magnitude)) : std::nullopt;
}

std::optional<std::int64_t> String::ToInt64(unsigned radix) const {
    return ParseSigned<std::int64_t>(*this, radix);
}

std::optional<double> String::ToDouble() const {
    // Created at the first call and kept, so strtod_l reads '.' even after the host has changed
    // its locale.
    static const locale_t cLocale = newlocale(LC_ALL_MASK, "C", nullptr);
    if (text.empty())
        return {};
    const String normalised = NormalizeDecimalSeparator();
    // The normaliser empties what it can't decode; white space alone counts as zero.
    if (normalised.IsEmpty() && !Trimmed().IsEmpty())
        return {};
    char* end = nullptr;
    const double value = strtod_l(normalised.GetCString(), &end, cLocale);
    // The whole text has to be a number. "1,5" gives 1.5, but "1,000.5" becomes "1.000.5", where
    // reading stops at the second point. What strtod knows besides decimals passes too, such as
    // "inf" and "0x10".
    if (end != normalised.GetCString() + normalised.GetLength())
        return {};
    return value;
}

// Capitals are accepted, but white space isn't removed: " 1" gives nothing.
std::optional<bool> String::ToBool() const {
    const String lower = ToLower();
    if (lower == "1" || lower == "true")
        return true;
    if (lower == "0" || lower == "false")
        return false;
    return {};
}

// Our parsers read the C locale's '.', whatever the current locale says.
String String::NormalizeDecimalSeparator() const {
    if (text.empty())
        return *this;
    std::string_view shown = text.c_str();
    while (!shown.empty() && IsSpace(shown.front()))
        shown.remove_prefix(1);
    while (!shown.empty() && IsSpace(shown.back()))
        shown.remove_suffix(1);
    String result(shown);
    std::string& bytes = result.text;
    // Commas are replaced whatever the user's separator is, so both spellings can be read.
    std::replace(bytes.begin(), bytes.end(), ',', '.');
    std::replace(bytes.begin(), bytes.end(), DecimalSeparator, '.');
    // Plain ASCII is finished here and needs no trip through UTF-16.
    if (std::none_of(bytes.begin(), bytes.end(), [](char c) { return static_cast<std::uint8_t>(c) >= 0x80; }))
        return result;

    // In UTF-16 each of the characters sought is one unit, so it can be replaced in place.
    std::vector<char16_t> units = result.ToUTF16();
    for (char16_t& unit : units) {
        // A full-width 3 is 0xFF13, and 0xFF13 - 0xFF10 + '0' is '3'.
        if (unit >= 0xFF10 && unit <= 0xFF19) // full-width digits
            unit = static_cast<char16_t>(unit - 0xFF10 + '0');
        else if (unit == 0xFF0D || unit == 0x2212) // full-width hyphen-minus, minus sign
            unit = '-';
        else if (unit == 0xFF0E || unit == 0x3002) // full-width and ideographic full stop
            unit = '.';
    }
    // No units means that the text couldn't be decoded or was too long. The empty result lets the
    // parsers tell this from a number.
    return units.empty() ? String("") : FromUTF16(units.data());
}

std::optional<unsigned> String::FindChar(char wanted, unsigned start, bool caseSensitive) const {
    for (std::size_t i = start; i < text.size(); ++i)
        if (caseSensitive ? text[i] == wanted : SameLetter(text[i], wanted))
            return static_cast<unsigned>(i);
    return {};
}

std::optional<unsigned> String::FindLastChar(char wanted, std::optional<unsigned> start,
                                             bool caseSensitive) const {
    // A start behind the end finds nothing; it isn't moved back to the last character.
    if (text.empty() || (start && *start >= text.size()))
        return {};
    // The start itself is searched too, since i is lowered before its use: a start of 2 looks at
    // 2, 1 and 0.
    for (std::size_t i = start ? *start + std::size_t{1} : text.size(); i-- > 0;)
        if (caseSensitive ? text[i] == wanted : SameLetter(text[i], wanted))
            return static_cast<unsigned>(i);
    return {};
}

std::optional<unsigned> String::Find(const char* wanted, unsigned start, bool caseSensitive) const {
    if (start >= text.size())
        return {};
    // A null or empty text is found right at the start position, though not in an empty string,
    // which the test above has already ended.
    const std::string_view needle = wanted ? wanted : "";
    if (needle.empty())
        return start;
    const auto found = std::search(text.begin() + start, text.end(), needle.begin(), needle.end(),
                                   caseSensitive ? SameChar : SameLetter);
    return found == text.end() ? std::nullopt : std::optional(static_cast<unsigned>(found - text.begin()));
}

// An empty prefix fits each string, a null one included. The test of the length comes first, since
// the comparison may read count bytes from both.
bool String::StartsWith(const String& prefix, bool caseSensitive) const {
    const std::size_t count = prefix.text.size();
    return count <= text.size() && IsSameText(text.data(), prefix.text.data(), count, caseSensitive);
}

bool String::EndsWith(const String& suffix, bool caseSensitive) const {
    const std::size_t count = suffix.text.size();
    return count <= text.size() &&
           IsSameText(text.data() + text.size() - count, suffix.text.data(), count, caseSensitive);
}

String String::Left(unsigned count) const { return String(text.substr(0, count)); }

String String::Right(unsigned count) const {
    // The count is limited to the size, as the subtraction would wrap otherwise.
    return String(text.substr(text.size() - std::min<std::size_t>(count, text.size())));
}

String String::Mid(unsigned position, std::optional<unsigned> count) const {
    // A position at the end gives a null string. One beyond it would make substr throw.
    if (position >= text.size())
        return {};
    return String(text.substr(position, count ? *count : std::string::npos));
}

String String::Trimmed() const {
    // Returning the string itself keeps its null state. Text of nothing but white space gives an
    // empty string that isn't null.
    if (text.empty() || (!IsSpace(text.front()) && !IsSpace(text.back())))
        return *this;
    std::string_view rest = text;
    while (!rest.empty() && IsSpace(rest.front()))
        rest.remove_prefix(1);
    while (!rest.empty() && IsSpace(rest.back()))
        rest.remove_suffix(1);
    return String(rest);
}

// Turns each run of white space into one space and drops it at both ends: "  a \t b " becomes "a
// b".
String String::Simplified() const {
    if (text.empty())
        return *this;
    std::string words;
    words.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (IsSpace(text[i]))
            continue;
        // The space is added only when the next word begins, so none is left at the end. With
        // words present, i is at least 1 and i - 1 is valid.
        if (!words.empty() && IsSpace(text[i - 1]))
            words += ' ';
        words += text[i];
    }
    return String(std::move(words));
}

String String::ToLower() const {
    if (text.empty())
        return *this;
    std::string lower = text.c_str();
    // Reached when the text starts with a zero byte, which ends the C string above.
    if (lower.empty())
        return {};
    std::transform(lower.begin(), lower.end(), lower.begin(), Lower);
    return String(std::move(lower));
}

String String::Replace(char from, char to) const {
    // Ends at the first zero byte. The result is never null, even if this string is.
    std::string changed = text.c_str();
    std::replace(changed.begin(), changed.end(), from, to);
    return String(std::move(changed));
}

String String::ReplaceAll(const String& from, const String& to) const {
    const std::size_t length = from.text.size();
    // Nothing can be found here. The copy stays null if this string was.
    if (text.empty() || length == 0)
        return null ? String() : String(text);
    String result;
    result.text.reserve(text.size());
    std::size_t copied = 0;
    // Goes from left to right and doesn't look into replacements: "aaa" with "aa" replaced by "b"
    // gives "ba". Unchanged stretches are copied in one piece, from copied up to the match.
    for (std::size_t i = 0; i + length <= text.size();) {
        if (text[i] != from.text[0] || !IsSameText(text.data() + i, from.text.data(), length, true)) {
            ++i;
            continue;
        }
        result.text.append(text, copied, i - copied).append(to.text);
        copied = i += length;
    }
    result.text.append(text, copied);
    // A result without bytes is null, as when every character was removed.
    result.null = result.text.empty();
    return result;
}

// Only ASCII letters and digits pass unchanged. Even '-' and '.' are encoded, and UTF-8 goes byte
// by byte: "é" becomes "%C3%A9". The replacement for white space is inserted as it is, without
// encoding.
String String::UrlEncode(const String& text, const String& whiteSpaceReplacement) {
    std::string encoded;
    encoded.reserve(text.text.size());
    for (const char c : text.text) {
        if (IsDigit(c) || (Lower(c) >= 'a' && Lower(c) <= 'z')) {
            encoded += c;
        } else if (IsSpace(c)) {
            encoded += whiteSpaceReplacement.text;
        } else {
            // Made unsigned before the shift, since a byte from 0x80 on could be a negative char
            // and give a negative index.
            const auto byte = static_cast<std::uint8_t>(c);
            encoded += '%';
            encoded += "0123456789ABCDEF"[byte >> 4];
            encoded += "0123456789ABCDEF"[byte & 15];
        }
    }
    return String(std::move(encoded));
}

void String::Split(char separator, std::vector<String>& pieces) const {
    const String source = *this; // may be one of the pieces
    const std::string_view whole = source.text;
    pieces.clear();
    if (whole.find(separator) == std::string_view::npos) {
        // The copy keeps the null state, so even a null string gives one piece.
        pieces.push_back(source);
        return;
    }
    pieces.reserve(static_cast<std::size_t>(std::count(whole.begin(), whole.end(), separator)) + 1);
    std::size_t begin = 0;
    for (std::size_t end; (end = whole.find(separator, begin)) != std::string_view::npos; begin = end + 1)
        pieces.emplace_back(whole.substr(begin, end - begin));
    // An empty piece at the end is null, while those before it are empty but not null: "a,,b,"
    // gives "a", "", "b" and a null string.
    pieces.push_back(begin == whole.size() ? String() : String(whole.substr(begin)));
}

// Unlike the member function, this gives no pieces for an empty text.
std::vector<String> String::Split(char separator, const String& text) {
    std::vector<String> pieces;
    if (!text.IsEmpty())
        text.Split(separator, pieces);
    return pieces;
}

String String::Join(const String& separator, const std::vector<String>& pieces) {
    // Counts one separator more than needed, which only makes the reservation slightly larger.
    std::size_t length = pieces.size() * separator.text.size();
    for (const String& piece : pieces)
        length += piece.text.size();
    String result;
    result.text.reserve(length);
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        // Appending an empty piece changes nothing, so a join that adds no bytes stays null.
        result += pieces[i];
        if (i + 1 < pieces.size())
            result += separator;
    }
    return result;
}

void String::Insert(unsigned position, const String& inserted) {
    // A position behind the end appends; std::string would throw there.
    text.insert(std::min<std::size_t>(position, text.size()), inserted.text);
    null = false;
}

void String::Remove(unsigned position, std::optional<unsigned> count) {
    // Nothing is removed in these cases, and a null string stays null.
    if (position >= text.size() || (count && *count == 0))
        return;
    text.erase(position, count ? *count : std::string::npos);
    null = false;
}

void String::Truncate(unsigned length, bool utf8Safe) {
    // Sets the length exactly: a shorter text is filled up with zero bytes.
    text.resize(length);
    null = false;
    // An ASCII byte at the end shows that no sequence was cut.
    if (!utf8Safe || text.empty() || static_cast<std::uint8_t>(text.back()) < 0x80)
        return;
    // Lead bytes of longer sequences start with two set bits, continuation bytes with 10.
    const auto isLead = [](char c) { return static_cast<std::uint8_t>(c) >= 0xC0; };
    const auto lead = std::find_if(text.rbegin(), text.rend(), isLead);
    if (lead == text.rend())
        return;
    const auto present = lead - text.rbegin() + 1;
    // The set bits at the top of the lead byte tell the length of its sequence. "€" is E2 82 AC;
    // cut to 2 bytes, E2 asks for 3 and only 2 are present, so both become zero. The size stays as
    // requested.
    if (std::countl_one(static_cast<std::uint8_t>(*lead)) > present)
        std::fill(text.end() - present, text.end(), '\0');
}

String& String::operator+=(const String& appended) {
    // Appending nothing leaves a null string null.
    if (!appended.text.empty()) {
        text += appended.text;
        null = false;
    }
    return *this;
}
