// Lets a control that knows only on and off stand for one value of a choice.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/GrabbedParamHandle.h"

#include <optional>

namespace Controller {

// On while the choice holds the value. The choice must outlive this object.
class EnumToBool : public BoolParam {
public:
    // Without a value for false, switching off changes nothing.
    EnumToBool(EnumParam* choice, unsigned trueValue, std::optional<unsigned> falseValue = {});

    std::any GetSourceTag() const override;

protected:
    void SetInStorage(bool on) override;
    bool GetFromStorage() const override;
    void BeginGrab() override;
    void EndGrab() override;

private:
    EnumParam* const enumeration;
    const unsigned valueIndex;
    const std::optional<unsigned> valueForFalse;
    SharedGrabbedParamHandle<unsigned> grabHandle;
};

} // namespace Controller
