// Names a parameter that an element has just registered, to bind it to parameters of inner elements.
#pragma once

#include "DSP/Element/Params/ParamValue.h"

#include <concepts>
#include <cstdint>
#include <functional>

namespace DSP {

class ElementDispatcher;
struct ParamInfo;

// A bound parameter gets every value set on this one, on the side where the change started. The target has to
// exist as long as values are set on the element, as a member of it does. Bind before the commit: later it
// has no effect.
template <ParamValue T>
class RegisterParamHandle {
public:
    RegisterParamHandle(ElementDispatcher* registeringElement, std::uint32_t paramIndex)
        : element(registeringElement), index(paramIndex) {}

    const RegisterParamHandle& Bind(ElementDispatcher* target, std::uint32_t targetIndex) const;
    const RegisterParamHandle& BindWithTranslation(ElementDispatcher* target, std::uint32_t targetIndex,
                                                   std::function<T(T)> translation) const;
    // Maps this parameter's range to another one, linearly.
    const RegisterParamHandle& Bind(ElementDispatcher* target, std::uint32_t targetIndex, T targetMinimum,
                                    T targetMaximum) const
        requires std::same_as<T, float>;

    ParamInfo& GetInfo() const;

private:
    const RegisterParamHandle& Add(ElementDispatcher* target, std::uint32_t targetIndex,
                                   std::function<T(T)> translation) const;

    ElementDispatcher* element;
    std::uint32_t index;
};

} // namespace DSP
