// A holder whose style sheet knows some types, and what its properties hold as text.
#pragma once

#include "VyxBase/Property/PropertyHolder.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"
#include "VyxBase/Property/TextForms.h"

#include <memory>
#include <string>

namespace Util {

// The constructor only registers the three types. It does not connect the sheet with the holder,
// so a test that needs both together has to do that.
struct StyledHolder {
    StyledHolder() {
        serializer.RegisterType<int>("Int", serializeInt, deserializeInt);
        serializer.RegisterType<float>("Float", serializeFloat, deserializeFloat);
        serializer.RegisterType<String>("String", serializeString, deserializeString);
    }

    // An entry for the sheet: class, property, type and value.
    static std::string Entry(const std::string& styleClass, const std::string& property,
                             const std::string& type, const std::string& value) {
        // The arguments are spliced in without escaping, so a quote or backslash in them would
        // break the JSON. The value is written as a JSON string even for numbers.
        return R"({"ClassName":")" + styleClass + R"(","Properties":[{"PropertyName":")" + property +
               R"(","PropertyType":")" + type + R"(","Value":")" + value + R"("}]})";
    }

    // The classes are entries separated by commas, without brackets; the variables are a complete
    // object with its braces.
    bool Load(const std::string& classes, const std::string& variables = "{}") {
        return sheet->LoadFromJSON(
            String(R"({"Classes":[)" + classes + R"(],"Variables":)" + variables + "}"), &serializer);
    }

    // The handler keeps a pointer to this object, which must therefore stay where it is while
    // connected.
    void CountChanges(const char* property) {
        holder->GetPropertyChangedSignal(property).Connect(tracker, [this] { ++changes; });
    }

    PropertySerializer serializer;
    std::shared_ptr<StyleSheet> sheet = std::make_shared<StyleSheet>();
    std::unique_ptr<PropertyHolder> holder = std::make_unique<PropertyHolder>();
    // Declared after the holder, and so destroyed before it.
    Tracker tracker;
    int changes = 0;
};

} // namespace Util
