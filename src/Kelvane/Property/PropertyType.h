// The types that properties of toolkit views can have, each with a key and a text form.
#pragma once

#include "VyxBase/Property/PropertySerializer.h"

#include <any>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace Kelvane {

using PropertyTypeInfo = Util::PropertySerializer::AdvancedTypeRegistrationInfo;

// The context of a type that reads its texts without help.
struct None {};

// Kept beside a value that can't be turned into text again.
struct SourceText {
    std::string text;
    std::shared_ptr<void> owner; // of what was made from the text
};

template <typename V>
struct Parsed {
    V value;
    std::optional<SourceText> source;
};

// A type has a Value, a Context, a Key, Write and Read, and may have an AddDesignAid. This one is a base of
// all whose text form needs no context: they add Key, ToString and FromString.
template <typename Type, typename V>
struct PlainType {
    using Value = V;
    using Context = None;

    static std::optional<std::string> Write(const V& value, const SourceText*) {
        return Type::ToString(value);
    }

    static std::optional<Parsed<V>> Read(const std::string& text, const None*) {
        auto value = Type::FromString(text);
        return value ? std::optional(Parsed<V>{std::move(*value), {}}) : std::nullopt;
    }
};

template <typename Type>
struct OptionalProperty {
    using Value = std::optional<typename Type::Value>;
    using Context = typename Type::Context;
    static constexpr const char* Empty = "nullopt";

    static std::string Key() { return "Optional: " + std::string(Type::Key()); }

    static std::optional<std::string> Write(const Value& value, const SourceText* source) {
        return value ? Type::Write(*value, source) : std::optional<std::string>(Empty);
    }

    static std::optional<Parsed<Value>> Read(const std::string& text, const Context* context) {
        if (text == Empty)
            return Parsed<Value>{};
        auto read = Type::Read(text, context);
        return read ? std::optional(Parsed<Value>{std::move(read->value), std::move(read->source)})
                    : std::nullopt;
    }

    // Key paths are offered for the optional form too, the names of an enumeration aren't.
    static void AddDesignAid(PropertyTypeInfo& info) {
        if constexpr (requires { Type::AddDesignAid(info); }) {
            Type::AddDesignAid(info);
            if (!std::holds_alternative<Util::PropertySerializer::DesignAidKVCPathInfo>(info.designAidInfo))
                info.designAidInfo = Util::PropertySerializer::NoDesignAidInfo();
        }
    }
};

template <typename Type>
PropertyTypeInfo MakePropertyTypeInfo() {
    using Value = typename Type::Value;
    using Context = typename Type::Context;
    PropertyTypeInfo info;
    if constexpr (!std::is_same_v<Context, None>)
        info.contextType = typeid(Context);
    info.serializer = [](const std::any& value, const std::any& scratch) -> std::optional<std::string> {
        const auto* held = std::any_cast<Value>(&value);
        return held ? Type::Write(*held, std::any_cast<SourceText>(&scratch)) : std::nullopt;
    };
    info.deserializer = [](const std::string& text,
                           const std::any& context) -> std::optional<Util::PropertyDeserializationResult> {
        auto read = Type::Read(text, std::any_cast<Context>(&context));
        if (!read)
            return std::nullopt;
        return Util::PropertyDeserializationResult{
            read->source ? std::any(std::move(*read->source)) : std::any(),
            std::any(std::in_place_type<Value>, std::move(read->value))};
    };
    info.template SetTypeForValueReporterConnection<Value>();
    if constexpr (requires { Type::AddDesignAid(info); })
        Type::AddDesignAid(info);
    return info;
}

namespace PropertyTypes {

using Factory = PropertyTypeInfo (*)();

// All types of the program by key, filled while it loads.
std::unordered_map<std::string, Factory>& Registry();
// Takes effect only once for each serializer. Types that it already knows stay as they are.
void InstallInto(Util::PropertySerializer& serializer);

} // namespace PropertyTypes

// Registers the types when the program loads, if it is a static object in their .cpp file. The first
// registration of a key stays.
template <typename... Types>
struct RegisterPropertyTypes {
    RegisterPropertyTypes() {
        (PropertyTypes::Registry().try_emplace(std::string(Types::Key()), &MakePropertyTypeInfo<Types>), ...);
    }
};

} // namespace Kelvane
