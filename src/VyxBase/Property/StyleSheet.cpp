#include "VyxBase/Property/StyleSheet.h"

#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Util/JSONReader.h"

#include <algorithm>
#include <stdexcept>

namespace Util {

namespace {

constexpr std::string_view ReferenceStart = "var(", ReferenceEnd = ")";

// The variable that the text refers to.
std::optional<std::string_view> GetReference(std::string_view text) {
    if (!text.starts_with(ReferenceStart) || !text.ends_with(ReferenceEnd))
        return std::nullopt;
    return text.substr(ReferenceStart.size(), text.size() - ReferenceStart.size() - ReferenceEnd.size());
}

const JSONValue* FindMember(const JSONValue& value, std::string_view name) {
    const auto* object = value.GetObject();
    const auto member = object ? object->find(name) : JSONValue::Object::const_iterator();
    return object && member != object->end() ? &member->second : nullptr;
}

// Visits the members of an array or object until the function returns false. Other values have none.
template <typename Function>
bool ForEachMember(const JSONValue& value, Function function) {
    if (const auto* array = value.GetArray())
        return std::all_of(array->begin(), array->end(), [&, index = 0u](const JSONValue& member) mutable {
            return function(String::FromUnsigned(index++), member);
        });
    if (const auto* object = value.GetObject())
        return std::all_of(object->begin(), object->end(),
                           [&](const auto& member) { return function(String(member.first), member.second); });
    return true;
}

} // namespace

bool StyleSheet::LoadFromJSON(const String& text, const PropertySerializer* propertySerializer) try {
    serializer = propertySerializer;
    const auto document = ParseJSON(text.GetView());
    const auto* classList = document ? FindMember(*document, "Classes") : nullptr;
    if (!classList)
        return false;
    ForEachMember((*document)["Variables"], [this](const String& name, const JSONValue& value) {
        variables.insert_or_assign(name, String(value.AsText()));
        return true;
    });
    return ForEachMember(*classList, [this](const String&, const JSONValue& styleClass) {
        const auto className = styleClass["ClassName"].AsText();
        const auto* properties = FindMember(styleClass, "Properties");
        return !className.empty() && properties &&
               ForEachMember(*properties, [&](const String&, const JSONValue& property) {
                   const String name(property["PropertyName"].AsText());
                   const String type(property["PropertyType"].AsText());
                   const String value(property["Value"].AsText());
                   if (name.IsEmpty() || type.IsEmpty() || value.IsEmpty())
                       return false;
                   const auto resolved = ResolveValue(value);
                   if (resolved)
                       classes[String(className)].insert_or_assign(name, PropertyEntry{type, *resolved, {}});
                   return resolved.IsValid();
               });
    });
} catch (const std::runtime_error&) {

    return false; // nested too deeply, or no text where one belongs
}

void StyleSheet::Clear() {
    classes.clear();
    variables.clear();
}

checked_value<String> StyleSheet::ResolveValue(const String& text) const {
    constexpr int MaxReferences = 8;
    const String* current = &text;
    for (int followed = 0; followed <= MaxReferences; ++followed) {
        const auto name = GetReference(current->GetView());
        if (!name)
            return *current;
        const auto variable = variables.find(*name);
        if (variable == variables.end())
            return {};
        current = &variable->second;
    }
    return {};
}

const StyleSheet::PropertyEntry* StyleSheet::FindEntry(PropertyName className,
                                                       PropertyName propertyName) const {
    const auto styleClass = classes.find(std::string_view(className));
    if (!serializer || styleClass == classes.end())
        return nullptr;
    const auto entry = styleClass->second.find(std::string_view(propertyName));
    return entry != styleClass->second.end() ? &entry->second : nullptr;
}

std::optional<PropertyDeserializationResult> StyleSheet::Read(const PropertyEntry& entry) const {
    if (entry.read)
        return entry.read;
    auto result = serializer->DeserializeValue(entry.type, entry.value);
    // A value that was read with a context object belongs to the property that asked.
    if (result && !serializer->FindTypeRegistration(entry.type)->contextType)
        entry.read = result;
    return result;
}

std::optional<PropertyDeserializationResult> StyleSheet::GetProperty(PropertyName className,
                                                                     PropertyName propertyName) const {
    const auto* entry = FindEntry(className, propertyName);
    return entry ? Read(*entry) : std::nullopt;
}

std::optional<StyleSheet::TypedValue> StyleSheet::GetPropertyWithType(PropertyName className,
                                                                      PropertyName propertyName) const {
    const auto* entry = FindEntry(className, propertyName);
    auto result = entry ? Read(*entry) : std::nullopt;
    return result ? std::optional(TypedValue{std::move(*result), entry->type}) : std::nullopt;
}

std::vector<String> StyleSheet::GetVariableNames() const {
    std::vector<String> names;
    for (const auto& [name, text] : variables)
        names.push_back(name);
    return names;
}

} // namespace Util
