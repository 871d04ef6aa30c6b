// Properties that only code and live values set: no text says what they hold.
#pragma once

#include "Kelvane/Property/PropertyType.h"

#include <string>

namespace Kelvane {

template <typename Type, typename V>
struct CodeOnlyType {
    using Value = V;
    using Context = None;
    static constexpr bool isCodeOnly = true;

    static std::optional<std::string> Write(const Value&, const SourceText*) { return ""; }

    static std::optional<Parsed<Value>> Read(const std::string&, const None*) { return std::nullopt; }
};

} // namespace Kelvane
