// One named, typed property of a holder.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "VyxBase/Property/PropertyChange.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/String.h"

#include <any>
#include <concepts>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

namespace Util {

// Stays where it is until its holder is destroyed. An emission may do just that: whoever changes a value
// touches nothing of the holder afterwards. [main thread]
class PropertyValue {
public:
    using KeyPathFilter = bool (*)(const Controller::KVCAny& value);

    enum class StyleChange {
        Refused,   // of another type
        StyleOnly, // the live value is the program's own
        Live,      // to be announced, also where the value is the same
    };

    // Both texts live as long as the program.
    PropertyValue(const String& propertyName, const String& propertyType, std::any initial, std::any binding,
                  unsigned order);

    // The live value, or null when it isn't exactly a T.
    template <typename T>
    const T* Get() const {
        return std::any_cast<T>(&value);
    }

    // False for a value of another type. An equal one is stored and announced like any other.
    template <typename T>
    bool SetValue(std::type_identity_t<T> newValue) {
        auto* current = std::any_cast<T>(&value);
        if (!current)
            return false;
        const auto oldData = std::exchange(valueData, std::any());
        *current = std::move(newValue);
        EmitChanged();
        return true;
    }

    // The same for a value whose type only its user knows. The data lives as long as the value.
    bool SetAnyValue(std::any newValue, std::any newData);

    // From here on the value is the program's own.
    void StopFollowingStyle();

    // Takes a value of the style sheet or of a text; announcing it is up to the caller. Drops the old binding
    // data.
    StyleChange SetStyleValue(std::any newValue, std::any newBinding = {});

    Connectable<>& GetChangedSignal() const { return *GetSharedSignal(); }

    void EmitChanged() const;

    bool IsObserved() const { return changed != nullptr; }

    PropertyChange MakeChange() const { return {GetSharedSignal(), creationIndex}; }

    const String& name;
    const String& typeName; // as registered with the serializer

    std::any value;
    std::any styleValue;  // the latest of the style sheet or of a text, else the initial value
    std::any bindingData; // the scratch that came with the style value

    bool followsStyle = true;   // until the program sets the value by name
    bool setExplicitly = false; // by a layout or an editor: style classes leave it alone
    KeyPathFilter acceptsKeyPathValue = nullptr;
    const unsigned creationIndex;     // from 1
    std::optional<String> storedText; // the variable reference that the value was given as

private:
    const std::shared_ptr<Signal<>>& GetSharedSignal() const;

    std::any valueData; // like the binding data, of a live value that isn't the style's
    mutable std::shared_ptr<Signal<>> changed; // made for its first user, since most properties have none
};

} // namespace Util
