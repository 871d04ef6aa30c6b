/*
 * Gives every switch the range from false to true, whatever storage it has.
 */
#include "Controller/BoolParam.h"

namespace Controller {

BoolParam::BoolParam(std::unique_ptr<ParamStorage<bool>> valueStorage)
    : DefaultParam(std::move(valueStorage)) {
    BoolParam::SetRange({false, true});
}

} // namespace Controller
