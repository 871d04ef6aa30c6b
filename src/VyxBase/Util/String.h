// The program's text type: UTF-8 bytes and, apart from them, whether there is a text at all.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Positions, counts and lengths are byte indices. Upper and lower case are ASCII only.
// Appending an empty text to a null one leaves it null. [any thread, but one at a time for each object]
class String {
public:
    String() = default;       // null
    String(const char* text); // null for a null pointer
    String(const char* text, unsigned maxLength);
    explicit String(std::string bytes);      // never null
    explicit String(std::string_view bytes); // never null

    bool IsNull() const { return null; }

    bool IsEmpty() const { return text.empty(); }

    unsigned GetLength() const { return static_cast<unsigned>(text.size()); }

    const char* GetCString() const { return text.c_str(); }

    const std::string& GetBytes() const { return text; }

    std::string_view GetView() const { return text; }

    char operator[](unsigned position) const { return text[position]; }

    // Other encodings.
    enum class Encoding { UTF8 = 1, MacRoman = 2 };
    static String FromWide(const char32_t* text);
    static String FromUTF16(const char16_t* text, Encoding encoding = Encoding::UTF8);
    // With a terminating zero unit; empty on failure.
    std::vector<char16_t> ToUTF16(Encoding encoding = Encoding::UTF8) const;

    // Fills the first occurrence of the lowest-numbered placeholder ("%0" to "%9"), or appends.
    String Arg(const String& argument) const;

    String Arg(const char* argument) const { return Arg(String(argument)); }

    // Numbers to text.
    static String FromInt(int value, unsigned radix = 10, std::optional<unsigned> width = {});
    static String FromUnsigned(unsigned value, unsigned radix = 10, std::optional<unsigned> width = {});
    static String FromInt64(std::int64_t value, unsigned radix = 10, std::optional<unsigned> width = {});
    static String FromUInt64(std::uint64_t value, unsigned radix = 10, std::optional<unsigned> width = {});
    static String FromDouble(double value, std::optional<unsigned> precision = {}, char format = 'f');

    // Text to numbers: nothing when the text isn't one of that kind. ToDouble takes white space alone for 0.
    std::optional<int> ToInt(unsigned radix = 10) const;
    std::optional<unsigned> ToUnsigned(unsigned radix = 10) const;
    std::optional<std::int64_t> ToInt64(unsigned radix = 10) const;
    std::optional<double> ToDouble() const;
    std::optional<bool> ToBool() const;
    String NormalizeDecimalSeparator() const;

    // Searches.
    std::optional<unsigned> FindChar(char wanted, unsigned start = 0, bool caseSensitive = true) const;
    std::optional<unsigned> FindLastChar(char wanted, std::optional<unsigned> start = {},
                                         bool caseSensitive = true) const;
    std::optional<unsigned> Find(const char* wanted, unsigned start = 0, bool caseSensitive = true) const;
    bool StartsWith(const String& prefix, bool caseSensitive = true) const;
    bool EndsWith(const String& suffix, bool caseSensitive = true) const;

    // Parts and changed copies.
    String Left(unsigned count) const;
    String Right(unsigned count) const;
    String Mid(unsigned position, std::optional<unsigned> count = {}) const;
    String Trimmed() const;
    String Simplified() const;
    String ToLower() const;
    String Replace(char from, char to) const;
    String ReplaceAll(const String& from, const String& to) const;
    static String UrlEncode(const String& text, const String& whiteSpaceReplacement);
    void Split(char separator, std::vector<String>& pieces) const;
    // The same, but no piece for an empty text.
    static std::vector<String> Split(char separator, const String& text);
    static String Join(const String& separator, const std::vector<String>& pieces);

    // Changes in place.
    void Insert(unsigned position, const String& inserted);
    void Remove(unsigned position, std::optional<unsigned> count = {});
    // Exactly length bytes; with utf8Safe a sequence that was cut becomes zero bytes.
    void Truncate(unsigned length, bool utf8Safe);
    String& operator+=(const String& appended);

    friend String operator+(String left, const String& right) { return left += right; }

    friend String operator+(String left, const char* right) { return left += String(right); }

    friend String operator+(const char* left, const String& right) { return String(left) += right; }

    // Whole bytes; the null flag takes no part.
    friend bool operator==(const String& a, const String& b) { return a.text == b.text; }

    friend bool operator<(const String& a, const String& b) { return a.text < b.text; }

    // For look-ups in maps with std::less<> that build no String.
    friend bool operator==(const String& a, std::string_view b) { return a.text == b; }

    friend bool operator==(const String& a, const char* b) { return a.text == (b ? b : ""); }

    friend bool operator<(const String& a, std::string_view b) { return a.text < b; }

    friend bool operator<(std::string_view a, const String& b) { return a < b.text; }

    // Written once while the program loads.
    static char DecimalSeparator;
    // The Unicode general category, 1 to 30, of each Latin-1 code point.
    static const std::uint8_t CharCategoryTable[256];

private:
    std::string text;
    bool null = true;
};

template <>
struct std::hash<String> {
    std::size_t operator()(const String& value) const { return std::hash<std::string>()(value.GetBytes()); }
};
