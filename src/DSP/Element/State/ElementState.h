// Saves an element into a typed dictionary, puts it back, and compares the two.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <optional>

namespace DSP {

class Element;
class ElementParamData;

// Only parameters that belong to the saved state take part. [main thread]
Util::TypedDictionary CaptureElementState(const Element& element);
// The same with every parameter at its default.
Util::TypedDictionary CaptureElementDefaultState(const Element& element);

// Applies a record only to the element that it was taken from; may upgrade the record.
void ApplyElementState(Element& element, ElementParamData& record);

// Nothing when the record isn't one of this element. Floats may differ by the tolerance.
std::optional<bool> CompareElementState(Element& element, const ElementParamData& record, float tolerance);

} // namespace DSP
