/*
 * Gives typed access to one parameter of an element without holding its value. Get and Set go to
 * the element's DispatchTable by index, so its rules on threads, clamping and wrong types apply
 * here too. Gestures go to the element's host instead, and name the parameter by its ID.
 */
#include "DSP/Element/Params/ElementDispatcherParam.h"

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Element/ElementHost.h"
#include "DSP/Element/Params/DispatchTable.h"

namespace DSP {

template <typename T>
ElementDispatcherParam<T>::ElementDispatcherParam(String paramID, ElementDispatcher* owner,
                                                  std::uint32_t paramIndex, value_range<T> paramRange,
                                                  T paramDefault, ParamInfo paramInfo)
    : id(std::move(paramID)),
      element(owner),
      index(paramIndex),
      range(paramRange),
      defaultValue(paramDefault),
      info(std::move(paramInfo)) {}

template <typename T>
T ElementDispatcherParam<T>::Get(ElementThreadID side) const {
    return element->GetDispatchTable().template Get<T>(side, index);
}

template <typename T>
void ElementDispatcherParam<T>::Set(ElementThreadID side, T value, ParamValueSource source) const {
    element->GetDispatchTable().Set(side, index, value, source);
}

template <typename T>
void ElementDispatcherParam<T>::BeginGrab() const {
    // The host pointer is used unchecked, so the element must have a host before a gesture begins.
    element->GetElementHost()->NotifyParamGestureBegin(element, id);
}

template <typename T>
void ElementDispatcherParam<T>::EndGrab() const {
    element->GetElementHost()->NotifyParamGestureEnd(element, id);
}

// These match the types that ParamValue allows and the table is instantiated for.
template class ElementDispatcherParam<float>;
template class ElementDispatcherParam<bool>;
template class ElementDispatcherParam<unsigned>;

} // namespace DSP
