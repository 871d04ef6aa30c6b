// A compact copy of an element's values, to go back to on a user action.
#pragma once

#include "DSP/Element/Params/ParamValue.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <utility>
#include <vector>

namespace DSP {

class Element;

struct ElementParamSnapshot {
    std::vector<std::pair<String, ParamValueVariant>> params; // by ID; without those that are saved nowhere
    std::vector<std::uint8_t> extraBytes;
};

// Both bring over what has changed on the audio side first. [main thread]
ElementParamSnapshot CaptureElementSnapshot(Element& element);
// A snapshot of another element changes what both have in common.
void ApplyElementSnapshot(Element& element, const ElementParamSnapshot& snapshot);

} // namespace DSP
