// Every value is a record of its type's name and its content.
#include "VyxBase/Util/TypedJSON.h"

#include "VyxBase/Util/Base64.h"
#include "VyxBase/Util/JSONReader.h"
#include "VyxBase/Util/JSONWriter.h"

namespace Util {

namespace {

// The view is built from a C string, so it ends at the first NUL. It points into the text, which
// has to outlive it.
std::string_view UpToNUL(const String& text) { return text.GetCString(); }

void WriteDictionary(JSONWriter& writer, const TypedDictionary& dictionary);

// Visitor for TypedValue::Visit with one overload for each type. All are needed: without the one
// for bool, a bool would be promoted to int and written as an Int. An unsigned 5 becomes a record
// with the Type "UInt" and the Value 5.
struct RecordWriter {
    JSONWriter& writer;

    void Write(const TypedValue& value) const {
        writer.BeginObject();
        value.Visit(*this);
        writer.EndObject();
    }

    // Leaves the record open after the name "Value", so the caller must add exactly one value
    // next; Write then closes the record.
    void Start(const char* type) const {
        writer.AddName("Type");
        writer.AddString(type);
        writer.AddName("Value");
    }

    void operator()(unsigned value) const {
        Start("UInt");
        writer.AddUnsigned(value);
    }

    void operator()(int value) const {
        Start("Int");
        writer.AddInteger(value);
    }

    void operator()(float value) const {
        Start("Float");
        writer.AddReal(value);
    }

    void operator()(bool value) const {
        Start("Bool");
        writer.AddBool(value);
    }

    void operator()(const String& value) const {
        Start("String");
        writer.AddString(UpToNUL(value));
    }

    void operator()(const TypedValue::Bytes& value) const {
        Start("Base64");
        writer.AddString(Base64Encode(value).GetView());
    }

    // The elements are full records again, so an array may mix types and nest.
    void operator()(const TypedValue::Array& value) const {
        Start("Array");
        writer.BeginArray();
        for (const TypedValue& element : value)
            Write(element);
        writer.EndArray();
    }

    void operator()(const TypedDictionary& value) const {
        Start("Dictionary");
        WriteDictionary(writer, value);
    }
};

// Only the members are records; the dictionary itself is a bare object. That is why the outermost
// document has no Type of its own, while a nested one gets it from RecordWriter.
void WriteDictionary(JSONWriter& writer, const TypedDictionary& dictionary) {
    writer.BeginObject();
    for (const auto& [key, value] : dictionary) {
        writer.AddName(UpToNUL(key));
        RecordWriter{writer}.Write(value);
    }
    writer.EndObject();
}

std::optional<TypedDictionary> ReadDictionary(const JSONValue& json);
std::optional<TypedValue> ReadArray(const JSONValue& json);

// The names compared here must match those that RecordWriter passes to Start; an unknown one gives
// nothing. An empty result from a nested dictionary or array stays empty, so one bad record deep
// inside rejects the whole document.
std::optional<TypedValue> ReadRecord(const JSONValue& record) {
    if (!record.GetObject())
        return {};
    const std::string type = record["Type"].AsText();
    const JSONValue& value = record["Value"];
    if (type == "Float")
        return static_cast<float>(value.AsDouble());
    if (type == "UInt")
        return value.AsUInt();
    if (type == "Int")
        return value.AsInt();
    if (type == "Bool")
        return value.AsBool();
    if (type == "String")
        return String(value.AsText());
    if (type == "Base64")
        return Base64Decode(String(value.AsText()));
    if (type == "Dictionary")
        return ReadDictionary(value);
    if (type == "Array")
        return ReadArray(value);
    return {};
}

std::optional<TypedValue> ReadArray(const JSONValue& json) {
    const JSONValue::Array* elements = json.GetArray();
    if (!elements)
        return {};
    TypedValue::Array values;
    values.reserve(elements->size());
    for (const JSONValue& element : *elements) {
        auto value = ReadRecord(element);
        if (!value)
            return {};
        values.push_back(std::move(*value));
    }
    return values;
}

std::optional<TypedDictionary> ReadDictionary(const JSONValue& json) {
    const JSONValue::Object* members = json.GetObject();
    if (!members)
        return {};
    TypedDictionary dictionary;
    for (const auto& [name, record] : *members) {
        const JSONValue::Object* fields = record.GetObject();
        // Unlike in an array, both fields must be there.
        if (!fields || !fields->contains("Type") || !fields->contains("Value"))
            return {};
        auto value = ReadRecord(record);
        if (!value)
            return {};
        // The hint affects only speed: members that arrive in key order go straight to the end,
        // and for others the map finds the place itself. A key that is already there keeps its
        // first value.
        dictionary.emplace_hint(dictionary.end(), String(name), std::move(*value));
    }
    return dictionary;
}

} // namespace

std::string TypedDictionaryToJSON(const TypedDictionary& dictionary) {
    JSONWriter writer;
    WriteDictionary(writer, dictionary);
    return writer.Finish();
}

std::optional<TypedDictionary> TypedDictionaryFromJSON(std::string_view text) {
    if (text.empty())
        return TypedDictionary();
    // Cuts the last byte whatever it is. The check for an empty text comes first, as size() - 1
    // would wrap around for it.
    const auto json = ParseJSON(text.substr(0, text.size() - 1));
    return json ? ReadDictionary(*json) : std::nullopt;
}

} // namespace Util
