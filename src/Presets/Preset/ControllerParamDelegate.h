// The preset delegate of a controller parameter.
#pragma once

#include "Controller/Param.h"
#include "Presets/Preset/ParamDelegate.h"

#include <functional>
#include <optional>

namespace Scrivane::Preset {

// How values of a type are stored in presets.
template <typename T>
struct ParamEncoding {
    std::function<Util::TypedValue(const T&)> toValue;
    std::function<std::optional<T>(const Util::TypedValue&)> fromValue; // nothing for unusable values
    std::function<bool(const T&, const Util::TypedValue&)> equals = {}; // null: compares the stored forms
};

namespace Preset_detail {

template <typename T>
class ControllerParamDelegate final : public ParamDelegate, public Trackable {
public:
    // The parameter has to outlive the delegate.
    ControllerParamDelegate(Controller::Param<T>& controllerParam, ParamEncoding<T> paramEncoding)
        : param(controllerParam), encoding(std::move(paramEncoding)) {
        param.GetValueSignal().Connect(*this, [this](const T&) { changed(); });
    }

    Util::TypedValue GetValue() const override { return encoding.toValue(param.GetValue()); }

    bool IsEqual(const Util::TypedValue& presetValue) const override {
        return encoding.equals ? encoding.equals(param.GetValue(), presetValue) : GetValue() == presetValue;
    }

    Connectable<>& GetChangedSignal() override { return changed; }

    std::any ConvertValue(const Util::TypedValue& presetValue) const override {
        auto value = encoding.fromValue(presetValue);
        return value ? std::any(std::move(*value)) : std::any();
    }

    void ApplyValue(const std::any& converted) override { param.Set(std::any_cast<const T&>(converted)); }

private:
    Controller::Param<T>& param;
    Signal<> changed;
    const ParamEncoding<T> encoding;
};

} // namespace Preset_detail

} // namespace Scrivane::Preset
