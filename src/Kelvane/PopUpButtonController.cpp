#include "Kelvane/PopUpButtonController.h"

namespace Kelvane {

namespace {

const RegisterPropertyTypes<OptionalProperty<PopUpButtonControllerPropertyType>> registration;

} // namespace

std::optional<PopUpButtonController>
PopUpButtonControllerPropertyType::Find(const Controller::KVCAny& value) {
    if (const auto param = EnumControllerPropertyType::Find(value))
        return *param;
    return std::nullopt;
}

} // namespace Kelvane
