// The named, typed properties of a window or view, and the style classes that give them values.
#pragma once

#include "VyxBase/Property/ClassList.h"
#include "VyxBase/Property/PropertyDeserializationResult.h"
#include "VyxBase/Property/PropertyMap.h"

#include <memory>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace Util {

class StyleSheet;

// T is always named, since a value of any other type is refused: SetProperty<unsigned>("Alpha", 255).
// An emission may destroy the holder. [main thread]
class PropertyHolder {
public:
    using ClassList = Util::ClassList;
    using PropertyMap = Util::PropertyMap;
    using PropertyValue = Util::PropertyValue;

    // Adds the property "Class".
    PropertyHolder();
    ~PropertyHolder();
    PropertyHolder(const PropertyHolder&) = delete;
    PropertyHolder& operator=(const PropertyHolder&) = delete;

    // A value of the same type that the holder's style classes have for the name takes the place of the
    // initial one. Null if the property exists already, which then stays as it is.
    PropertyValue* AddProperty(PropertyName name, PropertyName typeName, std::any initial,
                               std::any bindingData);

    template <typename T>
    PropertyValue* AddProperty(PropertyName name, PropertyName typeName, std::type_identity_t<T> initial) {
        return AddProperty(name, typeName, std::any(std::in_place_type<T>, std::move(initial)), {});
    }

    PropertyMap& GetProperties() { return properties; }

    const PropertyMap& GetProperties() const { return properties; }

    // Returns the fallback if the property is missing or of another type.
    template <typename T>
    T GetProperty(PropertyName name, std::type_identity_t<T> fallback = T()) const {
        const auto* property = properties.find(name);
        const T* value = property ? property->template Get<T>() : nullptr;
        return value ? *value : std::move(fallback);
    }

    // From here on the property keeps the program's value, whatever the style sheet says, even if the new one
    // is refused. Only a reporter that it follows still changes it. A new class list is applied at once.
    template <typename T>
    bool SetProperty(PropertyName name, std::type_identity_t<T> value) {
        if constexpr (std::is_same_v<T, ClassList>)
            return SetClassList(name, std::move(value));
        auto* property = Detach(name);
        return property && property->template SetValue<T>(std::move(value));
    }

    // The same for a value that was read from a text, but a class list isn't applied.
    bool SetAnyProperty(PropertyName name, PropertyDeserializationResult read);

    // For a name without a property, a signal that is never emitted.
    Connectable<>& GetPropertyChangedSignal(PropertyName name);

    // Lets editors offer only key paths that lead to a Target, unless the property has such a rule already.
    template <typename Target>
    void SetPropertyRequiredValueType(PropertyName name) {
        auto* property = properties.find(name);
        if (property && !property->acceptsKeyPathValue)
            property->acceptsKeyPathValue = [](const Controller::KVCAny& value) {
                return Controller::GetKVCObject<std::remove_pointer_t<Target>>(value) != nullptr;
            };
    }

    bool IsKeyPathValueAccepted(const Controller::KVCAny& value, PropertyName name) const;

    // Style classes. Later ones win over earlier ones, and those of the property "Class" over those that the
    // program has added.
    void AddClass(PropertyName className);
    std::vector<String> ClassNames() const;
    void ApplyClass(PropertyName className);

    void SetStyleSheet(std::shared_ptr<StyleSheet> newStyleSheet);

    const std::shared_ptr<StyleSheet>& GetStyleSheet() const { return styleSheet; }

    // Takes the style sheet's values again. For one property, returns whether the sheet had something for it,
    // or has lost the variable that it named.
    void UpdatePropertiesFromStyleSheet();
    bool UpdatePropertiesFromStyleSheet(PropertyValue& property);

    // Expires with the holder.
    std::weak_ptr<const void> GetHolderToken() const;

private:
    PropertyValue* Detach(PropertyName name);
    bool SetClassList(PropertyName name, ClassList list);
    std::vector<String> GetOwnClassNames() const;

    // The function's first result, going from the last class to the first.
    template <typename Function>
    auto FindInClasses(Function function) const;

    // These announce changes, and return false if that destroyed the holder.
    bool ApplyClasses(const std::vector<String>& names);
    bool ApplyOneClass(PropertyName className);
    bool Update(PropertyValue& property, bool& found);
    bool Announce(const PropertyValue& property) const;

    mutable std::shared_ptr<const void> token; // made for its first user
    PropertyMap properties;
    std::unique_ptr<Signal<>> inertSignal;
    std::shared_ptr<StyleSheet> styleSheet;
    std::vector<String> codeClassNames;
};

} // namespace Util
