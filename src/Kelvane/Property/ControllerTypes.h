// Parameters as properties, named by their key path.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/KeyValueCoding.h"
#include "Kelvane/Property/PropertyType.h"

#include <string>
#include <variant>

namespace Kelvane {

// The parameter belongs to others and must outlive the property. The text written is the one that was read.
template <typename Type, typename V>
struct ControllerType {
    using Value = V;
    using Context = Controller::KeyValueCoding*;

    static std::optional<std::string> Write(const Value&, const SourceText* source) {
        return source ? std::optional(source->text) : std::nullopt;
    }

    static std::optional<Parsed<Value>> Read(const std::string& text, const Context* context) {
        if (!context || !*context)
            return std::nullopt;
        auto found = Type::Find((*context)->ValueForKeyPath(text));
        return found ? std::optional(Parsed<Value>{std::move(*found), SourceText{text, {}}}) : std::nullopt;
    }

    // Editors offer the key paths that lead to such a parameter.
    static void AddDesignAid(PropertyTypeInfo& info) {
        info.designAidInfo = Util::PropertySerializer::DesignAidKVCPathInfo{
            [](const Controller::KVCAny& value) { return Type::Find(value).has_value(); }};
    }
};

struct BoolControllerPropertyType : ControllerType<BoolControllerPropertyType, Controller::BoolParam*> {
    static std::string Key() { return "BoolController"; }

    static std::optional<Value> Find(const Controller::KVCAny& value);
};

struct EnumControllerPropertyType : ControllerType<EnumControllerPropertyType, Controller::EnumParam*> {
    static std::string Key() { return "EnumController"; }

    static std::optional<Value> Find(const Controller::KVCAny& value);
};

// The next two also read "range(0,100)": a new parameter with that range, which the source text owns. That
// needs no context.
struct FloatControllerPropertyType : ControllerType<FloatControllerPropertyType, Controller::FloatParam*> {
    static std::string Key() { return "FloatController"; }

    static std::optional<Value> Find(const Controller::KVCAny& value);
    static std::optional<Parsed<Value>> Read(const std::string& text, const Context* context);
};

using EnumOrFloatController = std::variant<Controller::FloatParam*, Controller::EnumParam*>;

struct EnumOrFloatControllerPropertyType
    : ControllerType<EnumOrFloatControllerPropertyType, EnumOrFloatController> {
    static std::string Key() { return "EnumOrFloatController"; }

    static std::optional<Value> Find(const Controller::KVCAny& value);
    static std::optional<Parsed<Value>> Read(const std::string& text, const Context* context);
};

} // namespace Kelvane
