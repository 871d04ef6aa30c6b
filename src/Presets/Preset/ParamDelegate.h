// One parameter as presets see it, whatever its type.
#pragma once

#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/TypedValue.h"

#include <any>
#include <memory>
#include <string>
#include <unordered_map>

namespace Scrivane::Preset {

// [main thread]
class ParamDelegate {
public:
    virtual ~ParamDelegate() = default;

    virtual Util::TypedValue GetValue() const = 0;
    virtual bool IsEqual(const Util::TypedValue& presetValue) const = 0;
    virtual Connectable<>& GetChangedSignal() = 0;

    // The preset's value as the parameter takes it; empty if it can't be used.
    virtual std::any ConvertValue(const Util::TypedValue& presetValue) const = 0;
    // Sets the parameter, as a gesture, to what ConvertValue gave.
    virtual void ApplyValue(const std::any& converted) = 0;
};

// Each is found by its parameter's key in the preset.
using ParamDelegateMap = std::unordered_map<std::string, std::shared_ptr<ParamDelegate>>;

} // namespace Scrivane::Preset
