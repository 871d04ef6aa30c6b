// Lists as properties: "vector(0.25, 3)".
#pragma once

#include "Kelvane/Property/PropertyType.h"

#include <string>
#include <string_view>
#include <vector>

namespace Kelvane {

namespace Private {

// The texts of the elements; nothing for a text that isn't a vector. A backslash keeps the comma after it in
// its element, but only once in each element.
std::optional<std::vector<std::string>> parseSerializedVectorProperty(std::string_view text);

std::string SerializeVectorProperty(const std::vector<std::string>& elements);

} // namespace Private

template <typename Element>
struct VectorProperty : PlainType<VectorProperty<Element>, std::vector<typename Element::Value>> {
    using Value = std::vector<typename Element::Value>;

    static std::string Key() { return "vector<" + std::string(Element::Key()) + ">"; }

    static std::optional<std::string> ToString(const Value& values) {
        std::vector<std::string> texts;
        for (const auto& value : values) {
            auto text = Element::Write(value, nullptr);
            if (!text)
                return std::nullopt;
            texts.push_back(std::move(*text));
        }
        return Private::SerializeVectorProperty(texts);
    }

    // All elements or nothing. "vector()" is the empty list, but may stand for elements that have no text.
    static std::optional<Value> FromString(std::string_view text) {
        const auto texts = Private::parseSerializedVectorProperty(text);
        if (!texts)
            return std::nullopt;
        Value values;
        if constexpr (!requires { Element::isCodeOnly; })
            if (texts->size() == 1 && texts->front().empty())
                return values;
        for (const auto& element : *texts) {
            auto read = Element::Read(element, nullptr);
            if (!read)
                return std::nullopt;
            values.push_back(std::move(read->value));
        }
        return values;
    }
};

} // namespace Kelvane
