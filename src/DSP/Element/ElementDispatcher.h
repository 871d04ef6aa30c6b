// Base of every element that has parameters: registers them, and keeps their two sides in step.
#pragma once

#include "DSP/Element/ElementImpl.h"
#include "DSP/Element/Params/ParamRegistrationData.h"
#include "DSP/Element/Params/PendingCount.h"
#include "DSP/Element/Params/RegisterParamHandle.h"

#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

namespace DSP {

class DispatchTable;
struct ParamRegistration;

// A derived constructor registers each parameter under a fixed index, without gaps from 0, binds those
// that drive inner elements, and then commits once. Before the commit there are no parameters to access.
class ElementDispatcher : public ElementImpl {
public:
    ~ElementDispatcher() override;

    // Access by registration index. An index or type that doesn't fit reads 0 and writes nothing.
    // Allocates nothing on the audio side. [the thread of the side]
    template <ParamValue T>
    T GetParam(ElementThreadID side, std::uint32_t index) const;
    template <ParamValue T>
    void SetParam(ElementThreadID side, std::uint32_t index, T value);
    // Publishes a value that the element has changed on the UI side itself; the audio side isn't told, and
    // unless a change is pending, the next sync brings its value back.
    template <ParamValue T>
    void SetUIValueAndNotify(std::uint32_t index, T value);
    // For elements that carry values to the audio side with commands of their own.
    PendingCount& GetPendingCount(std::uint32_t index);

    // Access by ID. [main thread]
    std::uint32_t GetParamIndexForID(const String& id) const; // above every index when there is none
    ElementParamVariant FindParamByName(const String& id) const;
    template <ParamValue T>
    ElementDispatcherParamOf<T>* FindDispatcherParam(const String& id) const; // null for another type
    ParamValueVariant GetParamByName(ElementThreadID side, const String& id) const override;
    void SetParamByName(ElementThreadID side, const String& id, const ParamValueVariant& value) override;
    void ResendParam(const String& id) override;
    std::uint32_t GetParamCount() const override;
    const ElementParamTable& GetParamTable() const override;
    ParamInfo& GetParamInfo(const String& id) override;
    void SyncParamsFromDSP() override;

    // Made on the first call; lives as long as the element.
    Controller::ControllerSet* GetControllerSet() override;

    DispatchTable& GetDispatchTable();

protected:
    // Options{} suits every element without extra buses.
    ElementDispatcher(ElementHost* host, String name, ChannelConfig config, const Options& options,
                      float sampleRate);

    // Registers the whole table of an element's parameters, in the order of their indices.
    template <typename Derived>
    void RegisterParams(Derived& self, const ElementParamRegistrationData::List<Derived>& params);

    // value: the variable that holds the audio-side value, or null to have it kept here.
    // apply, uiApply: see ParamRegistrationData.h.
    template <typename T>
    using Setter = std::function<void(T)>;
    RegisterParamHandle<float> RegisterParam(std::uint32_t index, const String& id, value_range<float> range,
                                             float defaultValue, float* value, Setter<float> apply = {},
                                             Setter<float> uiApply = {});
    RegisterParamHandle<bool> RegisterParam(std::uint32_t index, const String& id, bool defaultValue,
                                            bool* value, Setter<bool> apply = {}, Setter<bool> uiApply = {});
    RegisterParamHandle<unsigned> RegisterParam(std::uint32_t index, const String& id,
                                                value_range<unsigned> range, unsigned defaultValue,
                                                std::vector<String> valueNames, unsigned* value,
                                                Setter<unsigned> apply = {}, Setter<unsigned> uiApply = {});

    // Mirrors a parameter of an inner element that has been committed, and drives it.
    void RegisterForwardedParam(std::uint32_t index, const String& id, ElementDispatcher* inner,
                                const String& innerID);
    // Without a range (maximum below minimum) or default, takes those of the inner parameter. Sets
    // defaultValue to the one that is used.
    RegisterParamHandle<float> RegisterForwardedFloatParam(std::uint32_t index, const String& id,
                                                           ElementDispatcher* inner, const String& innerID,
                                                           value_range<float> range,
                                                           checked_value<float>& defaultValue);

    // Makes the parameters and sends every default through its setter and bindings.
    void CommitParamRegistrations();

    virtual std::unique_ptr<Controller::ControllerSet> CreateControllerSet();

private:
    template <ParamValue T>
    friend class RegisterParamHandle;

    ParamRegistration* FindRegistration(std::uint32_t index); // null after the commit

    struct Impl;
    const std::unique_ptr<Impl> dispatcher;
};

template <typename Derived>
void ElementDispatcher::RegisterParams(Derived& self,
                                       const ElementParamRegistrationData::List<Derived>& params) {
    const auto bound = [&self]<typename T>(const std::function<void(Derived&, T)>& function) {
        return function ? Setter<T>([&self, function](T value) { function(self, value); }) : Setter<T>();
    };
    std::uint32_t index = 0;
    for (const auto& param : params) {
        std::visit(
            [&](const auto& row) {
                auto* const value = row.value ? &row.value(self) : nullptr;
                const auto handle = [&] {
                    if constexpr (requires { row.range; })
                        return RegisterParam(index, row.id, row.range, row.defaultValue, value,
                                             bound(row.apply), bound(row.uiApply));
                    else if constexpr (requires { row.valueNames; })
                        return RegisterParam(
                            index, row.id,
                            value_range<unsigned>{0, static_cast<unsigned>(row.valueNames.size()) - 1},
                            row.defaultValue, row.valueNames, value, bound(row.apply), bound(row.uiApply));
                    else
                        return RegisterParam(index, row.id, row.defaultValue, value, bound(row.apply),
                                             bound(row.uiApply));
                }();
                handle.GetInfo() = row.info;
                for (const auto& binding : row.bindings) {
                    ElementDispatcher* const target = binding.target(self);
                    const auto* const id = std::get_if<String>(&binding.param);
                    const auto targetIndex =
                        id ? target->GetParamIndexForID(*id) : std::get<std::uint32_t>(binding.param);
                    if (binding.translation)
                        handle.BindWithTranslation(target, targetIndex, binding.translation);
                    else
                        handle.Bind(target, targetIndex);
                }
            },
            param);
        ++index;
    }
}

} // namespace DSP
