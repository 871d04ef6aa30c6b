#include "PluginCore/State/DSPSetState.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/State/ElementParamData.h"
#include "DSP/Element/State/ElementState.h"
#include "DSP/Set/DSPSetBase.h"

#include <memory>

namespace DSP {

namespace {

constexpr const char* elementsKey = "DSP Elements";

template <typename Capture>
Util::TypedDictionary CaptureElements(const DSPSetBase& set, Capture capture) {
    Util::TypedDictionary elements;
    for (const auto& [name, element] : set.GetElements())
        elements[name].AssignDictionary(capture(*element));
    Util::TypedDictionary state;
    state[elementsKey].AssignDictionary(std::move(elements));
    return state;
}

// Calls the function with each record and the element it was taken from, until it returns false. The record
// names its element itself; the key under which it is stored doesn't count.
template <typename Function>
bool ForEachRecord(const DSPSetBase& set, const Util::TypedDictionary& state, Function function) {
    const auto* records = state.GetDictionary(elementsKey);
    if (!records)
        return true;
    const ElementMap elements = set.GetElements(); // kept alive, whatever a value changes in the set
    for (const auto& [key, value] : *records) {
        const auto* dictionary = value.GetDictionary();
        if (!dictionary)
            continue;
        ElementParamData record(*dictionary);
        for (const auto& [name, element] : elements) {
            if (!(element->GetName() == record.GetElementName()))
                continue;
            if (!function(*element, record))
                return false;
            break;
        }
    }
    return true;
}

} // namespace

Util::TypedDictionary CaptureDSPSetState(const DSPSetBase& set) {
    return CaptureElements(set, CaptureElementState);
}

Util::TypedDictionary CaptureDSPSetAltState(const DSPSetBase& set) {
    return CaptureElements(set, CaptureElementDefaultState);
}

void ApplyDSPSetState(const DSPSetBase& set, const Util::TypedDictionary& state) {
    ForEachRecord(set, state, [](Element& element, ElementParamData& record) {
        ApplyElementState(element, record);
        return true;
    });
}

bool CompareDSPSetState(const DSPSetBase& set, const Util::TypedDictionary& state, float tolerance) {
    return ForEachRecord(set, state, [tolerance](Element& element, const ElementParamData& record) {
        return CompareElementState(element, record, tolerance).value_or(true);
    });
}

} // namespace DSP
