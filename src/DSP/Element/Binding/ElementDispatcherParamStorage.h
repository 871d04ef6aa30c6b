// Keeps a controller's value in the element's parameter.
#pragma once

#include "Controller/ParamStorage.h"
#include "DSP/Element/Params/ElementDispatcherParam.h"

namespace Controller {

// Never announces a change itself: the parameter's own signal does.
template <typename T>
class ElementDispatcherParamStorage final : public ParamStorage<T> {
public:
    explicit ElementDispatcherParamStorage(const DSP::ElementDispatcherParam<T>* param) : dspParam(param) {}

    void Set(T value) override {
        dspParam->Set(DSP::ElementThreadID::UI, value,
                      {DSP::ParamOrigin::Ordinary, DSP::ElementThreadID::UI});
    }

    T Get() const override { return dspParam->Get(DSP::ElementThreadID::UI); }

private:
    const DSP::ElementDispatcherParam<T>* const dspParam;
};

} // namespace Controller
