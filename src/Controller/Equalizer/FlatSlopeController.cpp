/*
 * Shows a stored Q as a choice among slopes. Setting turns the index into a slope and the slope
 * into a Q, and reading turns the Q back into an index, so the Q stays the only stored value.
 */
#include "Controller/Equalizer/FlatSlopeController.h"

#include "Controller/Equalizer/QScale.h"

namespace Controller::Equalizer {

FlatSlopeController::FlatSlopeController(FloatParam* storedQ) : EnumParam(nullptr), q(storedQ) {
    SetRange(FlatSlopeController::GetRange());
    SetDefault(FlatSlopeController::GetDefault());
    q->GetValueSignal().Connect(&FlatSlopeController::EmitCurrentValue, this);
}

value_range<unsigned> FlatSlopeController::GetRange() const { return {0, flatSlopes.size() - 1}; }

// Worked out from the Q's default at each call, so it follows when that changes.
unsigned FlatSlopeController::GetDefault() const { return GetFlatSlopeIndex(q->GetDefault()); }

String FlatSlopeController::GetValueName(unsigned index) const {
    // Index 2 gives "24"; an index past the last slope gives an empty name.
    return index < flatSlopes.size() ? String::FromUnsigned(flatSlopes[index]) : String();
}

void FlatSlopeController::SetInStorage(unsigned index) { q->Set(GetStoredQOfSlope(flatSlopes[index])); }

unsigned FlatSlopeController::GetFromStorage() const { return GetFlatSlopeIndex(q->GetValue()); }

void FlatSlopeController::BeginGrab() { grabHandle = MakeSharedGrabbedParamHandle(*q); }

void FlatSlopeController::EndGrab() { grabHandle.reset(); }

} // namespace Controller::Equalizer
