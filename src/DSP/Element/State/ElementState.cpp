/*
 * Turns an element into a dictionary, and applies or compares a record made from one. Capture does
 * the writing for both kinds of state; the reader passed in decides between current values and
 * defaults. Applying and comparing first check the name and that there is a version, and then go
 * through the record's parameters, not the element's, so those that the record lacks are neither
 * set nor compared.
 */
#include "DSP/Element/State/ElementState.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "DSP/Element/State/ElementParamData.h"
#include "DSP/Element/State/ElementStateKeys.h"
#include "VyxBase/Util/Types.h"

#include <cmath>

namespace DSP {

namespace {

using Bytes = ElementParamData::Bytes;

template <typename ReadValue>
Util::TypedDictionary Capture(const Element& element, ReadValue read, Bytes extraBytes) {
    Util::TypedDictionary state;
    state[ElementStateKeys::elementName].AssignString(element.GetName());
    state[ElementStateKeys::paramVersion].AssignUInt(element.GetParamVersion());
    for (const auto& [id, variant] : element.GetParamTable())
        std::visit(
            [&, &key = id](const auto& param) {
                if (param->GetInfo().persistence == ParamPersistence::State)
                    state[key] = read(*param);
            },
            variant);
    // Without extra bytes the key is left out; a record made from such a state has an empty
    // vector, which matches an extra state of size 0.
    if (!extraBytes.empty())
        state[ElementStateKeys::extraBytes].AssignBytes(std::move(extraBytes));
    return state;
}

Bytes ReadExtraState(const Element& element) {
    Bytes bytes(element.GetExtraStateSize());
    if (!bytes.empty())
        element.WriteExtraState(bytes);
    return bytes;
}

// A difference of just the tolerance still counts as equal; a NaN on either side does not.
bool IsEqual(float current, float stored, float tolerance) { return std::abs(current - stored) <= tolerance; }

// Takes a tolerance only to be called like the float overload, which is preferred for floats
// because it is no template.
template <typename T>
bool IsEqual(T current, T stored, float) {
    return current == stored;
}

} // namespace

Util::TypedDictionary CaptureElementState(const Element& element) {
    // Nothing is synced from the audio side here; the UI side's values are taken as they stand.
    return Capture(
        element, [](const auto& param) { return param.Get(ElementThreadID::UI); }, ReadExtraState(element));
}

Util::TypedDictionary CaptureElementDefaultState(const Element& element) {
    Bytes extraBytes(element.GetDefaultExtraStateSize());
    if (!extraBytes.empty())
        element.WriteDefaultExtraState(extraBytes);
    return Capture(element, [](const auto& param) { return param.GetDefault(); }, std::move(extraBytes));
}

void ApplyElementState(Element& element, ElementParamData& record) {
    if (!(element.GetName() == record.GetElementName()) || !record.GetParamVersion())
        return;
    // Otherwise a value that only the UI side still holds would count as set already.
    element.SyncParamsFromDSP();
    // Upgrading may rewrite the record, so it has to come before the parameters are read. A newer
    // version leads here just like an older one.
    if (record.GetParamVersion() != element.GetParamVersion())
        element.UpgradeParamData(record);
    element.BeginParamChanges();
    const Util::ScopeGuard end([&element] { element.EndParamChanges(); });
    for (const auto& [id, value] : record.GetParams())
        if (element.GetParamInfo(id).persistence == ParamPersistence::State)
            element.SetParamByName(ElementThreadID::UI, id, value);
    element.ApplyExtraState(record.GetExtraBytes());
}

std::optional<bool> CompareElementState(Element& element, const ElementParamData& record, float tolerance) {
    if (!(element.GetName() == record.GetElementName()) || !record.GetParamVersion())
        return {};
    for (const auto& [id, value] : record.GetParams()) {
        const auto& table = element.GetParamTable();
        // IDs that the element doesn't know make no difference, nor do parameters of another
        // persistence.
        if (!table.contains(id) || element.GetParamInfo(id).persistence != ParamPersistence::State)
            continue;
        const auto current = element.GetParamByName(ElementThreadID::UI, id);
        const bool isEqual = std::visit(
            [&]<typename T>(T stored) {
                // When the element holds another kind under this ID, the stored value is compared
                // with the zero or false of its own kind.
                const T* same = std::get_if<T>(&current);
                return IsEqual(same ? *same : T(), stored, tolerance);
            },
            value);
        if (!isEqual)
            return false;
    }
    // Comparing the sizes first spares reading the extra state when they differ.
    return element.GetExtraStateSize() == record.GetExtraBytes().size() &&
           ReadExtraState(element) == record.GetExtraBytes();
}

} // namespace DSP
