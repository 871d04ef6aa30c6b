// Presents an element's parameter to views and presets.
#pragma once

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Element/Binding/ElementDispatcherParamStorage.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"

#include <any>
#include <memory>
#include <utility>

namespace DSP {
class Element;
}

namespace Controller {

// What names the parameter behind a controller: its element and its ID.
using ElementParamTag = std::pair<DSP::Element*, String>;

// Range, default and gestures are those of the element's parameter, which has to outlive the controller.
template <typename Base, typename DSPParam>
class ElementDispatcherController : public Base {
public:
    using T = typename Base::ValueType;

    explicit ElementDispatcherController(const DSPParam* param)
        : Base(std::make_unique<ElementDispatcherParamStorage<T>>(param)), dspParam(param) {
        this->SetRange(param->GetRange());
    }

    // Returns an ElementParamTag.
    std::any GetSourceTag() const override;

    value_range<T> GetRange() const override { return dspParam->GetRange(); }

    void SetDefault(T) override {}

    T GetDefault() const override { return dspParam->GetDefault(); }

    // Announces a change of the parameter, wherever it came from.
    void Announce(T value) { this->valueSignal(value); }

protected:
    void BeginGrab() override { dspParam->BeginGrab(); }

    void EndGrab() override { dspParam->EndGrab(); }

    const DSPParam* const dspParam;
};

using ElementDispatcherBoolController =
    ElementDispatcherController<BoolParam, DSP::ElementDispatcherParam<bool>>;

class ElementDispatcherFloatController final
    : public ElementDispatcherController<FloatParam, DSP::ElementDispatcherParam<float>> {
public:
    using ElementDispatcherController::ElementDispatcherController;

    String GetLabel() const override { return dspParam->GetInfo().label; }

    bool IsMinusInfinityAtMinimum() const override { return dspParam->GetInfo().isMinusInfinityAtMinimum; }
};

class ElementDispatcherEnumController final
    : public ElementDispatcherController<EnumParam, DSP::ElementDispatcherParamEnum> {
public:
    using ElementDispatcherController::ElementDispatcherController;

    String GetValueName(unsigned value) const override { return dspParam->GetValueName(value); }
};

} // namespace Controller
