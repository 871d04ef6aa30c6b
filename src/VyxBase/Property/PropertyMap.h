// The properties of a holder, by name and in the order of creation.
#pragma once

#include "VyxBase/Property/PropertyName.h"
#include "VyxBase/Property/PropertyValue.h"

#include <cstddef>
#include <deque>
#include <vector>

namespace Util {

// Properties are never removed and never move. Walks that announce changes go by index, since observers may
// add properties.
class PropertyMap {
public:
    PropertyValue* find(PropertyName name);
    const PropertyValue* find(PropertyName name) const;

    // Null, and nothing changes, if the name is taken.
    PropertyValue* insert(PropertyName name, PropertyName typeName, std::any value, std::any bindingData);

    std::size_t size() const { return properties.size(); }

    PropertyValue& operator[](std::size_t index) { return properties[index]; }

    const PropertyValue& operator[](std::size_t index) const { return properties[index]; }

    auto begin() { return properties.begin(); }

    auto begin() const { return properties.begin(); }

    auto end() { return properties.end(); }

    auto end() const { return properties.end(); }

private:
    std::vector<std::size_t> hashes; // of the names, in the same order
    std::deque<PropertyValue> properties;
};

} // namespace Util
