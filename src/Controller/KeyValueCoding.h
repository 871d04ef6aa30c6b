// Finds parameters and other objects by dotted key path, as in "dsp.Reverb.PreDelay".
#pragma once

#include "Controller/KVCObject.h"
#include "VyxBase/Util/String.h"

#include <any>
#include <optional>
#include <set>
#include <string_view>

namespace Controller {

class BoolParam;
class EnumParam;
class FloatParam;
template <typename T>
class Param;

// Nothing, or one value of any copyable type, asked for by its exact type: objects are therefore
// held as KVCObject*.
using KVCAny = std::any;

// A miss is no error: it gives an empty value or a null pointer. [main thread]
class KeyValueCoding : public KVCObject {
public:
    virtual KVCAny ValueForKey(std::string_view key) = 0;
    // The first key leads to the object that the rest of the path is looked up in.
    virtual KVCAny ValueForKeyPath(std::string_view path);
    virtual std::set<String> GetKeys() const = 0;

    BoolParam* GetBoolParam(std::string_view path);
    EnumParam* GetEnumParam(std::string_view path);
    FloatParam* GetFloatParam(std::string_view path);
    Param<String>* GetStringParam(std::string_view path);
    std::optional<String> GetStringValue(std::string_view path);
    KeyValueCoding* GetNestedKeyValueCoding(std::string_view path);
};

inline KVCAny MakeKVCAny(KVCObject* object) { return object; }

// The object that a looked-up value holds, as a KVCObject* or as exactly a Class*; else null.
template <typename Class>
Class* GetKVCObject(const KVCAny& value) {
    if (const auto* object = std::any_cast<KVCObject*>(&value))
        return dynamic_cast<Class*>(*object);
    const auto* object = std::any_cast<Class*>(&value);
    return object ? *object : nullptr;
}

} // namespace Controller
