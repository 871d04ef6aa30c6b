// The name of a property, type or style class as a parameter: any kind of text, without a copy.
#pragma once

#include "VyxBase/Util/String.h"

#include <string>
#include <string_view>

namespace Util {

class PropertyName : public std::string_view {
public:
    using std::string_view::string_view;

    PropertyName(std::string_view text) : std::string_view(text) {}

    PropertyName(const std::string& text) : std::string_view(text) {}

    PropertyName(const String& text) : std::string_view(text.GetView()) {}
};

} // namespace Util
