// The property types of a canvas, by name: each turns its values into text and back.
#pragma once

#include "VyxBase/Property/PropertyDeserializationResult.h"
#include "VyxBase/Property/ValueReporterConnection.h"
#include "VyxBase/Util/Types.h"
#include "VyxBase/Util/VyxUUID.h"

#include <any>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <variant>
#include <vector>

namespace Util {

// Unless noted otherwise, a failure is an empty result. [main thread]
class PropertySerializer {
public:
    // What an editor can offer for a property: free text, the names of an enumeration, or key paths.
    struct NoDesignAidInfo {};

    struct DesignAidEnumInfo {
        std::vector<std::string> names;
    };

    struct DesignAidKVCPathInfo {
        std::function<bool(const Controller::KVCAny&)> accepts;
    };

    struct AdvancedTypeRegistrationInfo {
        std::optional<std::type_index> contextType; // of the object that the reader needs
        std::function<std::optional<std::string>(const std::any& value, const std::any& scratch)> serializer;
        std::function<std::optional<PropertyDeserializationResult>(const std::string& text,
                                                                   const std::any& context)>
            deserializer;
        // Returns null when the reporter isn't one of the type.
        std::function<std::unique_ptr<Object>(const Controller::KVCAny& reporter, PropertyHolder& holder,
                                              const std::string& property)>
            valueReporterConnector;
        std::function<bool(const Controller::KVCAny& reporter)> valueReporterTypeTest;
        std::variant<NoDesignAidInfo, DesignAidEnumInfo, DesignAidKVCPathInfo> designAidInfo;

        AdvancedTypeRegistrationInfo& SetEnumNames(std::vector<std::string> names);
        // Key paths have to lead to a Target.
        template <typename Target>
        AdvancedTypeRegistrationInfo& SetExpectedKeyPathType();
        // The reporters that a property of this type can follow.
        template <typename T>
        AdvancedTypeRegistrationInfo& SetTypeForValueReporterConnection();
    };

    // Registers the type "Class".
    PropertySerializer();
    ~PropertySerializer();
    PropertySerializer(const PropertySerializer&) = delete;
    PropertySerializer& operator=(const PropertySerializer&) = delete;

    // The first registration of a name stays; false for any later one.
    template <typename T>
    bool RegisterType(PropertyName name, std::function<String(const T&)> writer,
                      std::function<checked_value<T>(const String&)> reader);
    // The names in the order of the enumerators, which count from 0. Reading ignores their case.
    template <typename Enum>
    bool RegisterNamedEnumType(PropertyName name, std::span<const char* const> names);
    bool AddTypeRegistration(PropertyName name, AdvancedTypeRegistrationInfo info);
    // Null for an unknown name.
    const AdvancedTypeRegistrationInfo* FindTypeRegistration(PropertyName name) const;

    // An object that the readers of some types need, found by its exact type: a Controller::KeyValueCoding*
    // for key paths, a Util::ResourceReader for pictures.
    template <typename T>
    void SetContextObject(T object) {
        contextObjects.insert_or_assign(typeid(T), std::any(std::move(object)));
    }

    // Throws a std::out_of_range when the type needs a context object that was never given.
    std::optional<PropertyDeserializationResult> DeserializeValue(PropertyName typeName,
                                                                  const String& text) const;
    std::optional<String> SerializeValue(PropertyName typeName, const std::any& value,
                                         const std::any& scratch) const;

    // Gives a property the value that the text stands for (unless the program or a reporter has set one), or
    // lets it follow the reporter that "$react(path)" names. Its observers hear of that when the caller
    // releases the change; a reporter's value is announced at once, too. An empty change means failure.
    PropertyChange DeserializeProperty(PropertyHolder& holder, PropertyName propertyName,
                                       PropertyName typeName, const String& text) const;

    struct PropertyText {
        String name;
        String typeName;
        String text;
    };

    std::optional<PropertyText> SerializeProperty(const PropertyValue& property) const;
    // Only what a layout or an editor has set, sorted by name.
    std::vector<PropertyText> SerializeProperties(const PropertyHolder& holder) const;

    // Tables of types that have been registered as a whole.
    std::set<VyxUUID> importedTables;

private:
    PropertyChange BindProperty(PropertyHolder& holder, PropertyValue& property,
                                const std::string& keyPath) const;

    struct NameHash {
        using is_transparent = void;

        std::size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
    };

    std::unordered_map<std::string, AdvancedTypeRegistrationInfo, NameHash, std::equal_to<>> registrations;
    std::unordered_map<std::type_index, std::any> contextObjects;
};

template <typename Target>
PropertySerializer::AdvancedTypeRegistrationInfo&
PropertySerializer::AdvancedTypeRegistrationInfo::SetExpectedKeyPathType() {
    designAidInfo = DesignAidKVCPathInfo{[](const Controller::KVCAny& value) {
        return Controller::GetKVCObject<std::remove_pointer_t<Target>>(value) != nullptr;
    }};
    return *this;
}

template <typename T>
PropertySerializer::AdvancedTypeRegistrationInfo&
PropertySerializer::AdvancedTypeRegistrationInfo::SetTypeForValueReporterConnection() {
    using Reporter = Controller::ValueReporter<T>;
    valueReporterTypeTest = [](const Controller::KVCAny& value) {
        return Controller::GetKVCObject<Reporter>(value) != nullptr;
    };
    valueReporterConnector = [](const Controller::KVCAny& value, PropertyHolder& holder,
                                const std::string& property) -> std::unique_ptr<Object> {
        auto* reporter = Controller::GetKVCObject<Reporter>(value);
        return reporter ? ConnectValueReporterToProperty<T>(*reporter, &holder, property) : nullptr;
    };
    return *this;
}

template <typename T>
bool PropertySerializer::RegisterType(PropertyName name, std::function<String(const T&)> writer,
                                      std::function<checked_value<T>(const String&)> reader) {
    if (FindTypeRegistration(name))
        return false;
    AdvancedTypeRegistrationInfo info;
    info.serializer = [write = std::move(writer)](const std::any& value,
                                                  const std::any&) -> std::optional<std::string> {
        const T* held = std::any_cast<T>(&value);
        return held ? std::optional(write(*held).GetBytes()) : std::nullopt;
    };
    info.deserializer =
        [read = std::move(reader)](const std::string& text,
                                   const std::any&) -> std::optional<PropertyDeserializationResult> {
        const checked_value<T> value = read(String(text));
        if (!value)
            return std::nullopt;
        return PropertyDeserializationResult{{}, std::any(std::in_place_type<T>, value.Get())};
    };
    info.template SetTypeForValueReporterConnection<T>();
    return AddTypeRegistration(name, std::move(info));
}

template <typename Enum>
bool PropertySerializer::RegisterNamedEnumType(PropertyName name, std::span<const char* const> names) {
    if (FindTypeRegistration(name))
        return false;
    AdvancedTypeRegistrationInfo info;
    info.SetEnumNames({names.begin(), names.end()});
    const auto shared = std::make_shared<const std::vector<std::string>>(names.begin(), names.end());
    info.serializer = [shared](const std::any& value, const std::any&) -> std::optional<std::string> {
        const Enum* held = std::any_cast<Enum>(&value);
        const auto position = held ? static_cast<std::size_t>(*held) : shared->size();
        return position < shared->size() ? std::optional((*shared)[position]) : std::nullopt;
    };
    info.deserializer = [shared](const std::string& text,
                                 const std::any&) -> std::optional<PropertyDeserializationResult> {
        const String wanted = String(text).ToLower();
        for (std::size_t position = 0; position < shared->size(); ++position)
            if (String((*shared)[position]).ToLower() == wanted)
                return PropertyDeserializationResult{{}, static_cast<Enum>(position)};
        return std::nullopt;
    };
    info.template SetTypeForValueReporterConnection<Enum>();
    return AddTypeRegistration(name, std::move(info));
}

} // namespace Util
