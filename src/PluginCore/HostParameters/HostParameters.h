// An instance's two lists for the host: what it automates, and every element parameter as a meter.
#pragma once

#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/HostRecords.h"

#include <functional>
#include <optional>
#include <span>
#include <vector>

// Values cross as floats in the parameter's own unit: a switch as 0 or 1, a choice as its index.
class HostParameters : noncopyable {
public:
    explicit HostParameters(DSP::TransformBase& owner);

    std::size_t GetParameterCount() const { return transform.GetHostParams().size(); }

    std::size_t GetMeterCount() const { return meters.size(); }

    // Puts a name into the user's language.
    using Localize = std::function<String(const String&)>;

    // There must be exactly one entry for each parameter or meter. [main thread]
    void Describe(std::span<HostParameterInfo> infos, const Localize& localize) const;
    void Describe(std::span<HostMeterInfo> infos, const Localize& localize) const;

    // The index has to exist. [the thread of the side]
    float GetParameter(DSP::ElementThreadID side, std::uint32_t index) const;
    // True when the value has changed. Values out of range are clamped, NaN is ignored.
    bool SetParameter(DSP::ElementThreadID side, std::uint32_t index, float value);

    // Nothing when the meter's element isn't loaded on that side.
    std::optional<float> GetMeter(DSP::ElementThreadID side, std::uint32_t index) const;
    std::optional<bool> SetMeter(DSP::ElementThreadID side, std::uint32_t index, float value);

    // The host's index of an element's parameter. [main thread]
    std::optional<std::uint32_t> FindParameter(const DSP::Element* element, const String& paramID) const;

private:
    void RunWhatIsOnItsWay(DSP::ElementThreadID side, std::uint32_t index);
    const DSP::ElementParamVariant* FindMeterParam(DSP::ElementThreadID side, std::uint32_t index) const;

    DSP::TransformBase& transform;
    std::vector<DSP::HostParamEntry> meters;
};
