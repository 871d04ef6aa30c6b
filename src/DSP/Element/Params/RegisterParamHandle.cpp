/*
 * Forwards a freshly registered parameter to parameters of other dispatchers. The binding methods
 * differ in the translation that they prepare and meet in Add, which stores a closure in the
 * registration; the forwarding itself is set up when that closure is run on a dispatch table. The
 * registration is looked up on each call, so a handle is of use only while it exists.
 */
#include "DSP/Element/Params/RegisterParamHandle.h"

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Element/Params/ParamRegistration.h"

#include <stdexcept>

namespace DSP {

template <ParamValue T>
const RegisterParamHandle<T>& RegisterParamHandle<T>::Bind(ElementDispatcher* target,
                                                           std::uint32_t targetIndex) const {
    return Add(target, targetIndex, {});
}

template <ParamValue T>
const RegisterParamHandle<T>&
RegisterParamHandle<T>::BindWithTranslation(ElementDispatcher* target, std::uint32_t targetIndex,
                                            std::function<T(T)> translation) const {
    // Plain Bind hands Add an empty function too, so one passed in here is replaced: binding
    // succeeds, and the throw comes when the translation is called.
    if (!translation)
        translation = [](T) -> T { throw std::runtime_error("call to empty boost::function"); };
    return Add(target, targetIndex, std::move(translation));
}

// Binds nothing unless the parameter is registered as a float. The translation holds a copy of the
// range, so later changes to the range don't reach it.
template <ParamValue T>
const RegisterParamHandle<T>& RegisterParamHandle<T>::Bind(ElementDispatcher* target,
                                                           std::uint32_t targetIndex, T targetMinimum,
                                                           T targetMaximum) const
    requires std::same_as<T, float>
{
    const auto* const registration = element->FindRegistration(index);
    const auto* const param =
        registration ? std::get_if<ParamRegistration::Param<float>>(&registration->param) : nullptr;
    if (!param)
        return *this;
    return Add(target, targetIndex, [range = param->range, targetMinimum, targetMaximum](float value) {
        // Avoids a division by zero.
        if (range.maximum == range.minimum)
            return targetMinimum;
        // Mapping 0 to 10 onto 100 to 200, 2.5 gives 100 + 100 * 2.5 / 10 = 125. Nothing is
        // clamped: 12 gives 220.
        return targetMinimum +
               (targetMaximum - targetMinimum) * (value - range.minimum) / (range.maximum - range.minimum);
    });
}

template <ParamValue T>
const RegisterParamHandle<T>& RegisterParamHandle<T>::Add(ElementDispatcher* target,
                                                          std::uint32_t targetIndex,
                                                          std::function<T(T)> translation) const {
    if (auto* const registration = element->FindRegistration(index))
        registration->bindings.push_back(
            [this_index = index, target, targetIndex, translation](DispatchTable& table) {
                // The target's table is fetched when the closure runs, so the target must still
                // exist then.
                table.AddForwarding<T>(this_index, &target->GetDispatchTable(), targetIndex, translation);
            });
    return *this;
}

template <ParamValue T>
ParamInfo& RegisterParamHandle<T>::GetInfo() const {
    auto* const registration = element->FindRegistration(index);
    if (!registration)
        throw std::out_of_range("The parameters have been committed");
    return registration->info;
}

// The members are defined in this source file, so a handle for another value type needs its own
// line here to link.
template class RegisterParamHandle<float>;
template class RegisterParamHandle<bool>;
template class RegisterParamHandle<unsigned>;

} // namespace DSP
