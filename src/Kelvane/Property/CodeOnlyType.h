// Properties that only code and live values set: no text says what they hold.
#pragma once

#include "Kelvane/Property/PropertyType.h"

#include <string>

namespace Kelvane {

// A layout file leaves such a property out, or has it with an empty text, which can't be read again.
enum class CodeOnlyText { None, Empty };

template <typename Type, typename V, CodeOnlyText text = CodeOnlyText::None>
struct CodeOnlyType {
    using Value = V;
    using Context = None;
    static constexpr bool isCodeOnly = true;

    static std::optional<std::string> Write(const Value&, const SourceText*) {
        return text == CodeOnlyText::Empty ? std::optional<std::string>("") : std::nullopt;
    }

    static std::optional<Parsed<Value>> Read(const std::string&, const None*) { return std::nullopt; }
};

} // namespace Kelvane
