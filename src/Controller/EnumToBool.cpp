/*
 * Presents a choice as a switch without keeping a value of its own. Reads compare the choice with
 * one index, writes and grabs go to the choice, and its signal makes the switch announce itself.
 */
#include "Controller/EnumToBool.h"

namespace Controller {

EnumToBool::EnumToBool(EnumParam* choice, unsigned trueValue, std::optional<unsigned> falseValue)
    : BoolParam(nullptr), enumeration(choice), valueIndex(trueValue), valueForFalse(falseValue) {
    SetDefault(enumeration->GetDefault() == valueIndex);
    enumeration->GetValueSignal().Connect(&EnumToBool::EmitCurrentValue, this);
}

std::any EnumToBool::GetSourceTag() const { return enumeration->GetSourceTag(); }

void EnumToBool::SetInStorage(bool on) {
    // With 3 for true and 0 for false, on chooses 3 and off chooses 0.
    if (on)
        enumeration->Set(valueIndex);
    else if (valueForFalse)
        enumeration->Set(*valueForFalse);
}

bool EnumToBool::GetFromStorage() const { return enumeration->GetValue() == valueIndex; }

void EnumToBool::BeginGrab() { grabHandle = MakeSharedGrabbedParamHandle(*enumeration); }

void EnumToBool::EndGrab() { grabHandle.reset(); }

} // namespace Controller
