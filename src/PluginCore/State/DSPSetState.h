// The part of a saved state that holds the parameters of all processing elements.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

namespace DSP {

class DSPSetBase;

// [main thread]
Util::TypedDictionary CaptureDSPSetState(const DSPSetBase& set);
// With every parameter at its default.
Util::TypedDictionary CaptureDSPSetAltState(const DSPSetBase& set);

// Elements and parameters that the set doesn't have are passed over.
void ApplyDSPSetState(const DSPSetBase& set, const Util::TypedDictionary& state);
// Floats may differ by the tolerance. What the state doesn't name isn't compared.
bool CompareDSPSetState(const DSPSetBase& set, const Util::TypedDictionary& state, float tolerance);

} // namespace DSP
