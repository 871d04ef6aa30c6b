/*
 * Hands out one controller per parameter ID, made on first request. The public getters choose the
 * controller type, and Get finds or makes the controller, keeps it and connects it to the dispatch
 * table's signal for that parameter.
 */
#include "DSP/Element/Binding/ElementDispatcherControllerSet.h"

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Element/Params/DispatchTable.h"

namespace Controller {

template <typename Base, typename DSPParam>
std::any ElementDispatcherController<Base, DSPParam>::GetSourceTag() const {
    return ElementParamTag(dspParam->GetElement(), dspParam->GetID());
}

// Other files see GetSourceTag only declared, so a further combination of base and parameter type
// needs a line here too.
template class ElementDispatcherController<FloatParam, DSP::ElementDispatcherParam<float>>;
template class ElementDispatcherController<BoolParam, DSP::ElementDispatcherParam<bool>>;
template class ElementDispatcherController<EnumParam, DSP::ElementDispatcherParamEnum>;

template <typename Controller>
Controller* ElementDispatcherControllerSet::Get(const String& id) {
    using T = typename Controller::T;
    const auto found = controllers.find(id);
    if (found != controllers.end()) {
        // An ID already held as another type gives null, not a second controller.
        const auto* const held = std::get_if<std::shared_ptr<Controller>>(&found->second);
        return held ? held->get() : nullptr;
    }
    const auto* const param = element->FindDispatcherParam<T>(id);
    if (!param)
        return nullptr;
    const auto controller = std::make_shared<Controller>(param);
    controllers.emplace(id, controller);
    // The storage leaves announcing to this signal, so changes made through the controller come
    // back this way as well. The slot holds a plain pointer, as a shared one would keep the
    // controller alive; the connection is tied to the controller instead.
    if (auto* const signal = element->GetDispatchTable().GetSignal<T>(param->GetIndex()))
        signal->Connect(*controller, [target = controller.get()](T value) { target->Announce(value); });
    return controller.get();
}

FloatParam* ElementDispatcherControllerSet::GetFloatParam(const String& id) {
    return Get<ElementDispatcherFloatController>(id);
}

BoolParam* ElementDispatcherControllerSet::GetBoolParam(const String& id) {
    return Get<ElementDispatcherBoolController>(id);
}

EnumParam* ElementDispatcherControllerSet::GetEnumParam(const String& id) {
    return Get<ElementDispatcherEnumController>(id);
}

} // namespace Controller
