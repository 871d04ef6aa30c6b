/*
 * Copies an element's values and extra bytes out and puts them back. Both directions work on the
 * UI side's values, which is why they sync from the audio side before anything else.
 */
#include "DSP/Element/State/ElementSnapshot.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"

namespace DSP {

ElementParamSnapshot CaptureElementSnapshot(Element& element) {
    element.SyncParamsFromDSP();
    ElementParamSnapshot snapshot;
    snapshot.params.reserve(element.GetParamCount());
    for (const auto& [id, variant] : element.GetParamTable())
        std::visit(
            [&, &name = id](const auto& param) {
                // Takes parameters kept in the settings as well as those of the saved state.
                if (param->GetInfo().persistence != ParamPersistence::None)
                    snapshot.params.emplace_back(name, param->Get(ElementThreadID::UI));
            },
            variant);
    // The element states the size first and then fills a buffer of just that size.
    snapshot.extraBytes.resize(element.GetExtraStateSize());
    if (!snapshot.extraBytes.empty())
        element.WriteExtraState(snapshot.extraBytes);
    return snapshot;
}

void ApplyElementSnapshot(Element& element, const ElementParamSnapshot& snapshot) {
    // Otherwise a value that only the UI side still holds would count as set already.
    element.SyncParamsFromDSP();
    element.BeginParamChanges();
    // Ends the changes on every way out, also when a setter throws, and only after the extra state
    // has been applied.
    const Util::ScopeGuard end([&element] { element.EndParamChanges(); });
    for (const auto& [id, value] : snapshot.params)
        element.SetParamByName(ElementThreadID::UI, id, value);
    element.ApplyExtraState(snapshot.extraBytes);
}

} // namespace DSP
