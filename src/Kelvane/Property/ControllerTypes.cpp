/*
 * Finds the controller params that properties refer to, and makes new ones for texts such as
 * "range(20,200)". Each Find looks for params of its own kind in a KVC value. The two types that
 * accept floats try a range first and leave every other text to the Read of ControllerType. The
 * registration makes all of these types and their optional forms known.
 */
#include "Kelvane/Property/ControllerTypes.h"

#include "Controller/FloatParamMemory.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Platform/Base/Text.h"

namespace Kelvane {

using Platform::Take;

namespace {

// Turns a null pointer into an empty optional, so a param that is found is never null.
template <typename Param>
std::optional<Param*> FindParam(const Controller::KVCAny& value) {
    auto* param = Controller::GetKVCObject<Param>(value);
    return param ? std::optional(param) : std::nullopt;
}

// What follows the closing bracket doesn't matter.
std::shared_ptr<Controller::FloatParam> MakeFromRange(std::string_view text) {
    // Each step takes its piece off the front of the text, so the order of the calls is the
    // grammar, and the first piece that is missing ends the attempt with null. For "range(20,200)"
    // the param gets 20 and the range from 20 to 200.
    if (!Take(text, "range("))
        return nullptr;
    const auto low = TextForms::TakeFloat(text);
    if (!low || !Take(text, ","))
        return nullptr;
    const auto high = TextForms::TakeFloat(text);
    if (!high || !Take(text, ")"))
        return nullptr;
    return std::make_shared<Controller::FloatParamMemory>("", *low, value_range<float>{*low, *high});
}

template <typename Type>
std::optional<Parsed<typename Type::Value>> ReadRangeOrPath(const std::string& text,
                                                            const typename Type::Context* context) {
    if (auto param = MakeFromRange(text)) {
        // Taken before the move below, which leaves param empty. The value is only a plain
        // pointer; the SourceText beside it shares ownership and keeps the new param alive, so the
        // pointer mustn't outlast it unless something else owns the param.
        auto* const value = param.get();
        return Parsed<typename Type::Value>{value, SourceText{text, std::move(param)}};
    }
    // Names ControllerType's Read on purpose: Type::Read leads back here and would never end.
    return ControllerType<Type, typename Type::Value>::Read(text, context);
}

// Its constructor runs with those of the other static objects, and nothing refers to it by name. A
// type and its optional form are separate entries, so a new type needs both if it can be optional.
const RegisterPropertyTypes<BoolControllerPropertyType, OptionalProperty<BoolControllerPropertyType>,
                            EnumControllerPropertyType, OptionalProperty<EnumControllerPropertyType>,
                            FloatControllerPropertyType, OptionalProperty<FloatControllerPropertyType>,
                            EnumOrFloatControllerPropertyType,
                            OptionalProperty<EnumOrFloatControllerPropertyType>>
    registration;

} // namespace

std::optional<Controller::BoolParam*> BoolControllerPropertyType::Find(const Controller::KVCAny& value) {
    return FindParam<Controller::BoolParam>(value);
}

std::optional<Controller::EnumParam*> EnumControllerPropertyType::Find(const Controller::KVCAny& value) {
    return FindParam<Controller::EnumParam>(value);
}

std::optional<Controller::FloatParam*> FloatControllerPropertyType::Find(const Controller::KVCAny& value) {
    return FindParam<Controller::FloatParam>(value);
}

std::optional<Parsed<Controller::FloatParam*>> FloatControllerPropertyType::Read(const std::string& text,
                                                                                 const Context* context) {
    return ReadRangeOrPath<FloatControllerPropertyType>(text, context);
}

std::optional<EnumOrFloatController>
EnumOrFloatControllerPropertyType::Find(const Controller::KVCAny& value) {
    // Floats are tried first, so a param that can be found as both kinds counts as a float.
    if (const auto param = FindParam<Controller::FloatParam>(value))
        return *param;
    if (const auto param = FindParam<Controller::EnumParam>(value))
        return *param;
    return std::nullopt;
}

std::optional<Parsed<EnumOrFloatController>> EnumOrFloatControllerPropertyType::Read(const std::string& text,
                                                                                     const Context* context) {
    // A range always gives the float kind here, as MakeFromRange makes nothing else; an enum can
    // only come from the other way of reading.
    return ReadRangeOrPath<EnumOrFloatControllerPropertyType>(text, context);
}

} // namespace Kelvane
