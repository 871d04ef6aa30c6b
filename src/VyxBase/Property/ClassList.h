// The style classes that a holder's "Class" property names.
#pragma once

#include "VyxBase/Util/String.h"

#include <variant>
#include <vector>

namespace Util {

class ClassList {
public:
    ClassList() = default;

    // Names separated by spaces.
    explicit ClassList(String names) : content(std::move(names)) {}

    explicit ClassList(std::vector<String> names) : content(std::move(names)) {}

    std::vector<String> GetNames() const;
    String ToString() const;

    friend bool operator==(const ClassList&, const ClassList&) = default;

private:
    std::variant<std::vector<String>, String> content;
};

} // namespace Util
