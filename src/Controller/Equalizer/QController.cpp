/*
 * Translates between the Q that a band stores and the number shown for the band's current shape.
 * The base class gets no storage: reads and writes go to the stored parameter, and a change of
 * either the stored Q or the shape announces the value again.
 */
#include "Controller/Equalizer/QController.h"

#include "Controller/Equalizer/QScale.h"

namespace Controller::Equalizer {

QController::QController(FloatParam* storedQ, EnumParam* bandShape)
    : FloatParam(nullptr), q(storedQ), shape(bandShape) {
    SetRange(QController::GetRange());
    SetDefault(QController::GetDefault());
    q->GetValueSignal().Connect(&QController::EmitCurrentValue, this);
    shape->GetValueSignal().Connect(&QController::EmitCurrentValue, this);
}

value_range<float> QController::GetRange() const {
    const auto stored = q->GetRange();
    return {GetDisplayed(stored.minimum), GetDisplayed(stored.maximum)};
}

float QController::GetDefault() const { return GetDisplayed(q->GetDefault()); }

void QController::SetInStorage(float value) { q->Set(GetStoredQ(value, shape->GetValue())); }

float QController::GetFromStorage() const { return GetDisplayed(q->GetValue()); }

// While the handle holds a gesture on the stored parameter, writes to it join that gesture instead
// of each making their own.
void QController::BeginGrab() { grabHandle = MakeSharedGrabbedParamHandle(*q); }

void QController::EndGrab() { grabHandle.reset(); }

float QController::GetDisplayed(float stored) const { return GetDisplayedQ(stored, shape->GetValue()); }

} // namespace Controller::Equalizer
