// Makes the preset delegates of the parameters that key paths name.
#pragma once

#include "Controller/KeyValueCoding.h"
#include "Presets/Preset/ControllerParamDelegate.h"

#include <span>

namespace Scrivane::Preset {

// A kind of parameter: makes a delegate for what a key path leads to, or none when that is of another kind.
using KVCParamType = std::function<std::unique_ptr<ParamDelegate>(const Controller::KVCAny&)>;

// Values are stored in their own type and never converted, enumerations by the text of their value. Nothing
// when any path leads to no parameter of a known kind; extra kinds are tried last.
std::optional<ParamDelegateMap> MakeKVCParamDelegates(Controller::KeyValueCoding& map,
                                                      std::span<const std::string> keyPaths,
                                                      std::span<const KVCParamType> extraTypes = {});

template <typename T>
KVCParamType MakeCustomKVCParamType(ParamEncoding<T> encoding) {
    return [encoding = std::move(encoding)](const Controller::KVCAny& found) {
        auto* param = Controller::GetKVCObject<Controller::Param<T>>(found);
        return param ? std::make_unique<Preset_detail::ControllerParamDelegate<T>>(*param, encoding)
                     : std::unique_ptr<ParamDelegate>();
    };
}

} // namespace Scrivane::Preset
