// The stored layout, to the byte.
#include "VyxBase/Util/JSONWriter.h"

#include <charconv>
#include <cmath>
#include <utility>

namespace Util {

namespace {

constexpr std::size_t RightMargin = 74;

template <typename Number, typename... Format>
std::string_view Print(char (&buffer)[32], Number value, Format... format) {
    return {buffer, std::to_chars(buffer, std::end(buffer), value, format...).ptr};
}

void WriteValue(JSONWriter& writer, const JSONValue& value);

// "[ 1, 2 ]", or nothing when that is too long or an element has content of its own.
std::string WriteOnOneLine(const JSONValue::Array& elements) {
    std::string line = "[ ";
    for (const JSONValue& element : elements) {
        const bool isFilled = (element.GetArray() && !element.GetArray()->empty()) ||
                              (element.GetObject() && !element.GetObject()->empty());
        if (isFilled || line.size() >= RightMargin)
            return {};
        JSONWriter writer;
        WriteValue(writer, element);
        const std::string text = writer.Finish();
        line.append(&element == elements.data() ? "" : ", ").append(text, 0, text.size() - 1);
    }
    line += " ]";
    return line.size() < RightMargin ? line : std::string();
}

struct ContentWriter {
    JSONWriter& writer;

    void operator()(std::monostate) const { writer.AddNull(); }

    void operator()(bool value) const { writer.AddBool(value); }

    void operator()(std::int64_t value) const { writer.AddInteger(value); }

    void operator()(std::uint64_t value) const { writer.AddUnsigned(value); }

    void operator()(double value) const { writer.AddReal(value); }

    void operator()(const std::string& value) const { writer.AddString(value); }

    void operator()(const JSONValue::Array& elements) const {
        const std::string line = elements.empty() ? "[]" : WriteOnOneLine(elements);
        if (!line.empty()) {
            writer.AddRaw(line);
            return;
        }
        writer.BeginArray();
        for (const JSONValue& element : elements)
            WriteValue(writer, element);
        writer.EndArray();
    }

    void operator()(const JSONValue::Object& members) const {
        writer.BeginObject();
        for (const auto& [name, value] : members) {
            writer.AddName(name);
            WriteValue(writer, value);
        }
        writer.EndObject();
    }
};

void WriteValue(JSONWriter& writer, const JSONValue& value) {
    std::visit(ContentWriter{writer}, value.GetContent());
}

} // namespace

void JSONWriter::AddName(std::string_view name) {
    StartValue();
    AddQuoted(name);
    text += " : ";
    hasName = true;
}

void JSONWriter::AddInteger(std::int64_t value) {
    char buffer[32];
    AddRaw(Print(buffer, value));
}

void JSONWriter::AddUnsigned(std::uint64_t value) {
    char buffer[32];
    AddRaw(Print(buffer, value));
}

void JSONWriter::AddReal(double value) {
    char buffer[32];
    if (std::isnan(value))
        AddNull();
    else if (std::isinf(value))
        AddRaw(value < 0 ? "-1e+9999" : "1e+9999");
    else
        AddRaw(Print(buffer, value, std::chars_format::general, 17));
}

void JSONWriter::AddString(std::string_view value) {
    StartValue();
    AddQuoted(value);
}

void JSONWriter::AddRaw(std::string_view json) {
    StartValue();
    text += json;
}

std::string JSONWriter::Finish() {
    text += '\n';
    return std::exchange(text, {});
}

void JSONWriter::Begin(char bracket) {
    StartValue();
    text += bracket;
    ++depth;
}

void JSONWriter::End(char bracket) {
    --depth;
    if (text.back() != '{' && text.back() != '[')
        StartLine();
    text += bracket;
}

void JSONWriter::StartValue() {
    if (std::exchange(hasName, false) || depth == 0)
        return;
    if (text.back() != '{' && text.back() != '[')
        text += ',';
    StartLine();
}

void JSONWriter::StartLine() { text.append(1, '\n').append(3 * std::size_t{depth}, ' '); }

void JSONWriter::AddQuoted(std::string_view value) {
    constexpr std::string_view escaped = "\"\\\b\f\n\r\t";
    text += '"';
    for (const char c : value) {
        if (const std::size_t index = escaped.find(c); index != std::string_view::npos)
            text.append(1, '\\').append(1, "\"\\bfnrt"[index]);
        else if (static_cast<unsigned char>(c) < 0x20)
            text.append("\\u00").append(1, c < 0x10 ? '0' : '1').append(1, "0123456789ABCDEF"[c & 15]);
        else
            text += c;
    }
    text += '"';
}

std::string WriteStyledJSON(const JSONValue& value) {
    JSONWriter writer;
    WriteValue(writer, value);
    return writer.Finish();
}

} // namespace Util
