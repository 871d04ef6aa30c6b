// The values that style classes give to properties, as texts, and the variables that these may name.
#pragma once

#include "VyxBase/Property/PropertyDeserializationResult.h"
#include "VyxBase/Property/PropertyName.h"
#include "VyxBase/Util/Types.h"

#include <functional>
#include <map>
#include <optional>
#include <vector>

namespace Util {

class PropertySerializer;

// Shared by all holders of a canvas. [main thread]
class StyleSheet {
public:
    // Adds to what is there. False at the first defect; what came before it stays. The serializer has to
    // live as long as values are asked for.
    bool LoadFromJSON(const String& text, const PropertySerializer* propertySerializer);
    void Clear();

    // Follows up to eight references like "var(Name)" to a plain text. Invalid for a missing variable.
    checked_value<String> ResolveValue(const String& text) const;

    struct TypedValue : PropertyDeserializationResult {
        String type;
    };

    bool HasClass(PropertyName className) const { return classes.find(className) != classes.end(); }

    // Empty without an entry, and for one whose text can't be read.
    std::optional<PropertyDeserializationResult> GetProperty(PropertyName className,
                                                             PropertyName propertyName) const;
    std::optional<TypedValue> GetPropertyWithType(PropertyName className, PropertyName propertyName) const;

    std::vector<String> GetVariableNames() const;

    // Null before the first load.
    const PropertySerializer* GetSerializer() const { return serializer; }

private:
    struct PropertyEntry {
        String type;
        String value;                                              // without references
        mutable std::optional<PropertyDeserializationResult> read; // by its first user
    };

    using ClassEntries = std::map<String, PropertyEntry, std::less<>>;

    const PropertyEntry* FindEntry(PropertyName className, PropertyName propertyName) const;
    std::optional<PropertyDeserializationResult> Read(const PropertyEntry& entry) const;

    std::map<String, ClassEntries, std::less<>> classes;
    std::map<String, String, std::less<>> variables;
    const PropertySerializer* serializer = nullptr;
};

} // namespace Util
