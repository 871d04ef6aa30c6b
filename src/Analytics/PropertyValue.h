// What a property of a usage event can hold.
#pragma once

#include <chrono>
#include <map>
#include <string>
#include <variant>
#include <vector>

namespace Analytics {

struct PropertyValue;

using TimePoint = std::chrono::sys_time<std::chrono::microseconds>;
using PropertyList = std::vector<PropertyValue>;

// Nothing by default.
struct PropertyValue : std::variant<std::monostate, bool, double, std::string, TimePoint, PropertyList> {
    using variant::variant;
    using variant::operator=;

    PropertyValue(const char* text) : variant(std::string(text)) {}
};

using PropertyMap = std::map<std::string, PropertyValue, std::less<>>;

} // namespace Analytics
