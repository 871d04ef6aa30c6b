/*
 * Turns properties into text and back through a table of registered types. DeserializeProperty
 * either reads a plain value or, for a text like "$react(a.b)", has BindProperty connect the
 * property to the reporter at that key path. Both mark the property as explicitly set and hand
 * back a PropertyChange, which the caller must release for observers to hear of it.
 * SerializeProperty goes the other way and writes a bound property as its key path, not as its
 * current value.
 */
#include "VyxBase/Property/PropertySerializer.h"

#include <algorithm>

namespace Util {

namespace {

constexpr std::string_view BindingStart = "$react(", BindingEnd = ")";

// The binding data of a property that follows a reporter. Copies share the binding.
struct ScratchSpaceForConnectedValueReporter {
    std::string keyPath;
    std::shared_ptr<Object> connection;
};

// "$react(a.b)" has 11 characters, less 7 and 1 leaves the 3 of "a.b". "$react()" gives an empty
// path, which still counts as a binding.
std::optional<std::string> GetBindingKeyPath(std::string_view text) {
    if (!text.starts_with(BindingStart) || !text.ends_with(BindingEnd))
        return std::nullopt;
    return std::string(
        text.substr(BindingStart.size(), text.size() - BindingStart.size() - BindingEnd.size()));
}

} // namespace

PropertySerializer::AdvancedTypeRegistrationInfo&
PropertySerializer::AdvancedTypeRegistrationInfo::SetEnumNames(std::vector<std::string> names) {
    designAidInfo = DesignAidEnumInfo{std::move(names)};
    return *this;
}

PropertySerializer::PropertySerializer() {
    RegisterType<ClassList>(
        "Class", &ClassList::ToString,
        [](const String& text) -> checked_value<ClassList> { return ClassList(text.Simplified()); });
}

PropertySerializer::~PropertySerializer() = default;

// The first registration of a name wins and a later one returns false, so "Class" from the
// constructor can't be replaced.
bool PropertySerializer::AddTypeRegistration(PropertyName name, AdvancedTypeRegistrationInfo info) {
    return registrations.try_emplace(std::string(name), std::move(info)).second;
}

const PropertySerializer::AdvancedTypeRegistrationInfo*
PropertySerializer::FindTypeRegistration(PropertyName name) const {
    const auto found = registrations.find(std::string_view(name));
    return found != registrations.end() ? &found->second : nullptr;
}

std::optional<PropertyDeserializationResult> PropertySerializer::DeserializeValue(PropertyName typeName,
                                                                                  const String& text) const {
    const auto* info = FindTypeRegistration(typeName);
    if (!info)
        return std::nullopt;
    // A type with a contextType needs its context object to be present by now; other types get an
    // empty one.
    return info->deserializer(text.GetBytes(),
                              info->contextType ? contextObjects.at(*info->contextType) : std::any());
}

std::optional<String> PropertySerializer::SerializeValue(PropertyName typeName, const std::any& value,
                                                         const std::any& scratch) const {
    const auto* info = FindTypeRegistration(typeName);
    if (!info)
        return std::nullopt;
    // Checked before the type's own serializer, which would write the momentary value and lose the
    // binding.
    if (const auto* bound = std::any_cast<ScratchSpaceForConnectedValueReporter>(&scratch))
        return String(std::string(BindingStart) + bound->keyPath + std::string(BindingEnd));
    auto text = info->serializer(value, scratch);
    return text ? std::optional(String(std::move(*text))) : std::nullopt;
}

// Gives an empty change if the property is missing, has another type name, or the text can't be
// read or is refused. In these cases setExplicitly stays as it was, so style classes can still
// reach a property that was open to them.
PropertyChange PropertySerializer::DeserializeProperty(PropertyHolder& holder, PropertyName propertyName,
                                                       PropertyName typeName, const String& text) const {
    auto* property = holder.GetProperties().find(propertyName);
    if (!property || property->typeName != std::string_view(typeName))
        return {};
    if (const auto keyPath = GetBindingKeyPath(text.GetView()))
        return BindProperty(holder, *property, *keyPath);
    auto result = DeserializeValue(typeName, text);
    if (!result || property->SetStyleValue(std::move(result->value), std::move(result->scratch)) ==
                       PropertyValue::StyleChange::Refused)
        return {};
    property->setExplicitly = true;
    return property->MakeChange();
}

PropertyChange PropertySerializer::BindProperty(PropertyHolder& holder, PropertyValue& property,
                                                const std::string& keyPath) const {
    const auto* info = FindTypeRegistration(property.typeName);
    // Key paths start at the context object registered under this exact pointer type. Without it,
    // or without a connector for the property's type, nothing is changed.
    const auto context = contextObjects.find(typeid(Controller::KeyValueCoding*));
    if (!info || !info->valueReporterConnector || context == contextObjects.end())
        return {};
    const auto reporter =
        std::any_cast<Controller::KeyValueCoding*>(context->second)->ValueForKeyPath(keyPath);
    // Observers may destroy the holder while the connector runs, and the property with it, so the
    // token is checked before the property is used again.
    const auto alive = holder.GetHolderToken();
    // Connecting sets the property at once, and its observers hear of that.
    std::shared_ptr<Object> connection =
        info->valueReporterConnector(reporter, holder, property.name.GetBytes());
    if (!connection || alive.expired())
        return {};
    // Sets the value that the property has by now once more, this time with the scratch data that
    // keeps the connection alive and remembers the key path for SerializeValue.
    if (property.SetStyleValue(property.value,
                               ScratchSpaceForConnectedValueReporter{keyPath, std::move(connection)}) ==
        PropertyValue::StyleChange::Refused)
        return {};
    property.setExplicitly = true;
    return property.MakeChange();
}

std::optional<PropertySerializer::PropertyText>
PropertySerializer::SerializeProperty(const PropertyValue& property) const {
    // A stored text goes out unchanged, so a property that names a variable keeps the name rather
    // than what it resolved to. Otherwise styleValue is written, not the current value.
    auto text = property.storedText
                    ? property.storedText
                    : SerializeValue(property.typeName, property.styleValue, property.bindingData);
    return text ? std::optional(PropertyText{property.name, property.typeName, std::move(*text)})
                : std::nullopt;
}

// Leaves out properties that weren't set explicitly, and those whose type is unregistered or
// yields no text.
std::vector<PropertySerializer::PropertyText>
PropertySerializer::SerializeProperties(const PropertyHolder& holder) const {
    std::vector<PropertyText> texts;
    for (const auto& property : holder.GetProperties())
        if (property.setExplicitly)
            if (auto text = SerializeProperty(property))
                texts.push_back(std::move(*text));
    // Sorted by name, so the result doesn't depend on the order of creation.
    std::sort(texts.begin(), texts.end(),
              [](const PropertyText& a, const PropertyText& b) { return a.name < b.name; });
    return texts;
}

} // namespace Util
