/*
 * Walks dotted paths key by key and casts what the last key gives to the type asked for. The typed
 * getters all go through ValueForKeyPath, so a missing key, a step that can't be entered and a
 * result of another type end alike, as null or empty.
 */
#include "Controller/KeyValueCoding.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"

namespace Controller {

KVCAny KeyValueCoding::ValueForKeyPath(std::string_view path) {
    const auto dot = path.find('.');
    if (dot == path.npos)
        return ValueForKey(path);
    // For "dsp.Reverb.PreDelay", "dsp" is looked up here and "Reverb.PreDelay" is left to the
    // object found.
    auto* const next = GetKVCObject<KeyValueCoding>(ValueForKey(path.substr(0, dot)));
    return next ? next->ValueForKeyPath(path.substr(dot + 1)) : KVCAny();
}

BoolParam* KeyValueCoding::GetBoolParam(std::string_view path) {
    return GetKVCObject<BoolParam>(ValueForKeyPath(path));
}

EnumParam* KeyValueCoding::GetEnumParam(std::string_view path) {
    return GetKVCObject<EnumParam>(ValueForKeyPath(path));
}

FloatParam* KeyValueCoding::GetFloatParam(std::string_view path) {
    return GetKVCObject<FloatParam>(ValueForKeyPath(path));
}

Param<String>* KeyValueCoding::GetStringParam(std::string_view path) {
    return GetKVCObject<Param<String>>(ValueForKeyPath(path));
}

std::optional<String> KeyValueCoding::GetStringValue(std::string_view path) {
    const KVCAny value = ValueForKeyPath(path);
    // Only a value held as exactly a String matches; a const char* would count as a miss.
    const auto* text = std::any_cast<String>(&value);
    return text ? std::optional(*text) : std::nullopt;
}

KeyValueCoding* KeyValueCoding::GetNestedKeyValueCoding(std::string_view path) {
    return GetKVCObject<KeyValueCoding>(ValueForKeyPath(path));
}

} // namespace Controller
