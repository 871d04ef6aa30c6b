/*
 * Keeps persistent parameters for a slot and points them at whichever element is attached.
 * ValueForKey makes them on demand, Attach points those already made at the new element, and
 * Detach makes the rest before cutting all of the element's parameters loose.
 */
#include "DSP/Set/SlotParams.h"

#include "Controller/ControllerSet.h"
#include "DSP/Element/Element.h"

#include <type_traits>

namespace DSP {

void SlotParams::Attach(Element& newElement) {
    element = &newElement;
    const auto& table = element->GetParamTable();
    // Only parameters someone has asked for are bound here. One that the new element lacks is left
    // as it was.
    for (const String& id : params.GetKeys())
        if (const auto param = table.find(id); param != table.end())
            Bind(id, param->second, true);
}

void SlotParams::Detach() {
    for (const auto& [id, param] : element->GetParamTable()) {
        // Called for its effect: a parameter nobody asked for yet is made and bound to the live
        // one, so that it has a value to keep when the next line unbinds it.
        ValueForKey(id.GetView());
        Bind(id, param, false);
    }
    element = nullptr;
}

Controller::KVCAny SlotParams::ValueForKey(std::string_view id) {
    auto value = params.ValueForKey(id);
    if (value.has_value() || !element)
        return value;
    const auto& table = element->GetParamTable();
    const auto param = table.find(id);
    if (param == table.end())
        return {};
    Bind(param->first, param->second, true);
    return params.ValueForKey(id);
}

// Includes IDs of the attached element whose parameters haven't been made yet.
std::set<String> SlotParams::GetKeys() const {
    auto keys = params.GetKeys();
    if (element)
        for (const auto& entry : element->GetParamTable())
            keys.insert(entry.first);
    return keys;
}

void SlotParams::Bind(const String& id, const ElementParamVariant& param, bool isLive) {
    auto* const live = isLive ? element->GetControllerSet() : nullptr;
    const auto bind = [&]<typename Param>(const Param&) {
        if constexpr (std::is_same_v<Param, ElementParam<float>>)
            params.BindFloatParam(id, live ? live->GetFloatParam(id) : nullptr);
        else if constexpr (std::is_same_v<Param, ElementParam<bool>>)
            params.BindBoolParam(id, live ? live->GetBoolParam(id) : nullptr);
        else
            params.BindEnumParam(id, live ? live->GetEnumParam(id) : nullptr);
    };
    std::visit(bind, param);
}

} // namespace DSP
