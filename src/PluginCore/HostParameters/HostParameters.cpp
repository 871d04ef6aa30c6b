/*
 * Translates between the numbered float values of the host and the typed parameters of the
 * elements. Host parameters are numbered by the transform's list, meters by the list that the
 * constructor builds from the parameters of all elements, so the two kinds of index aren't
 * interchangeable. Incoming values pass through FromFloat, which fits them to the descriptor.
 * Meters are looked up by name at each access, on the side that the caller names.
 */
#include "PluginCore/HostParameters/HostParameters.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "DSP/Set/DSPSetBase.h"
#include "PluginCore/HostText.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace {

using DSP::ElementThreadID;
using DSP::ParamValueVariant;

float ToFloat(const ParamValueVariant& value) {
    return std::visit([](auto typed) { return static_cast<float>(typed); }, value);
}

// Nothing for NaN, which would spread through every recursive filter.
std::optional<ParamValueVariant> FromFloat(const DSP::ParamDescriptorVariant& descriptor, float value) {
    if (std::isnan(value))
        return {};

    struct Converter {
        float value;

        ParamValueVariant operator()(const DSP::FloatParamDescriptor& param) const {
            return param.range.Clamp(value);
        }

        // The host sends a switch as a float too; from 0.5 on it is on.
        ParamValueVariant operator()(const DSP::BoolParamDescriptor&) const { return value >= 0.5f; }

        ParamValueVariant operator()(const DSP::EnumParamDescriptor& param) const {
            // Clamps before rounding, so that a negative value never reaches the cast to unsigned.
            // Double holds the limits exactly, which float can't for large ones. In a range of 0
            // to 3, 1.6 becomes 2 and -4 becomes 0.
            const value_range<double> range{double(param.range.minimum), double(param.range.maximum)};
            return static_cast<unsigned>(std::llround(range.Clamp(value)));
        }
    };

    return std::visit(Converter{value}, descriptor);
}

struct Range {
    float minimum;
    float maximum;
    float defaultValue;
};

Range GetRange(const DSP::FloatParamDescriptor& param) {
    return {param.range.minimum, param.range.maximum, param.defaultValue};
}

Range GetRange(const DSP::BoolParamDescriptor& param) { return {0, 1, param.defaultValue ? 1.0f : 0.0f}; }

Range GetRange(const DSP::EnumParamDescriptor& param) {
    return {float(param.range.minimum), float(param.range.maximum), float(param.defaultValue)};
}

// Nothing for what isn't a choice. A value without a name leaves its place empty.
std::string JoinValueNames(const DSP::ParamDescriptorVariant& descriptor,
                           const HostParameters::Localize& localize) {
    const auto* choice = std::get_if<DSP::EnumParamDescriptor>(&descriptor);
    // There must be as many names as values: a range of 2 to 5 needs four. The added one has the
    // type size_t, so where that is wider than unsigned, the full range doesn't wrap to 0.
    if (!choice ||
        choice->valueNames.size() != choice->range.maximum - choice->range.minimum + std::size_t(1))
        return {};
    std::string joined;
    for (const auto& [value, name] : choice->valueNames) {
        // Puts a tab before each name but that of the minimum: "Off", "Low" and "High" become one
        // text with two tabs.
        if (value != choice->range.minimum)
            joined += '\t';
        joined += localize(String(name)).GetView();
    }
    return joined;
}

// Fills in what both kinds of entry have.
template <typename Info>
void DescribeParam(const DSP::ParamDescriptorVariant& descriptor, std::string_view name,
                   const HostParameters::Localize& localize, Info& info) {
    CopyHostText(info.name, localize(String(name)).GetView());
    CopyHostText(info.valueNames, JoinValueNames(descriptor, localize));
    // The position of the type in the variant is what the host sees, so reordering the variant's
    // types would change the meaning of this number.
    info.kind = static_cast<std::uint32_t>(descriptor.index());
    info.always0 = 0;
    std::visit(
        [&info](const auto& param) {
            CopyHostText(info.label, param.label);
            info.infoKind = static_cast<std::uint32_t>(param.persistence);
            info.infoFlag = param.isMinusInfinityAtMinimum;
            // Greater numbers are all reported as 25.
            info.unitCode = std::min(param.hostNumber, 25u);
            const auto range = GetRange(param);
            info.minimum = range.minimum;
            info.maximum = range.maximum;
            info.defaultValue = range.defaultValue;
        },
        descriptor);
}

// Element name and parameter ID must both match, as several elements may use the same ID. The
// position in the list is the host's index.
std::optional<std::uint32_t> FindEntry(const std::vector<DSP::HostParamEntry>& entries,
                                       const String& elementName, const String& paramID) {
    const auto found = std::find_if(entries.begin(), entries.end(), [&](const auto& entry) {
        return entry.elementName == elementName && entry.paramID == paramID;
    });
    return found == entries.end() ? std::nullopt
                                  : std::optional(static_cast<std::uint32_t>(found - entries.begin()));
}

} // namespace

// The list is built once, and its order gives the meter indices. It keeps names and descriptors
// but no pointers to the elements.
HostParameters::HostParameters(DSP::TransformBase& owner) : transform(owner) {
    for (const auto& [name, element] : transform.GetDSPSet().GetElements())
        for (const auto& [id, param] : element->GetParamTable())
            meters.push_back({name, id, DSP::MakeParamDescriptor(id.GetBytes(), param)});
}

void HostParameters::Describe(std::span<HostParameterInfo> infos, const Localize& localize) const {
    // The caller sets the number of entries by the size of the span, which must not exceed the
    // transform's list.
    for (std::size_t i = 0; i < infos.size(); ++i) {
        const auto& descriptor = transform.GetHostParams()[i].descriptor;
        const auto& name =
            std::visit([](const auto& param) -> const auto& { return param.name; }, descriptor);
        DescribeParam(descriptor, name, localize, infos[i]);
        infos[i].always1[0] = infos[i].always1[1] = 1;
    }
}

void HostParameters::Describe(std::span<HostMeterInfo> infos, const Localize& localize) const {
    for (std::size_t i = 0; i < infos.size(); ++i) {
        const auto& meter = meters[i];
        // The element's name goes in front, since the ID alone may occur in several elements.
        const auto name = fmt::format("{} {}", meter.elementName.GetView(), meter.paramID.GetView());
        DescribeParam(meter.descriptor, name, localize, infos[i]);
        const auto index = FindEntry(transform.GetHostParams(), meter.elementName, meter.paramID);
        infos[i].isHostParameter[0] = infos[i].isHostParameter[1] = index.has_value();
        // Without a matching host parameter this field keeps what the caller had in it, so the
        // flags must be read first.
        if (index)
            infos[i].hostParameterIndex = *index;
    }
}

float HostParameters::GetParameter(ElementThreadID side, std::uint32_t index) const {
    return ToFloat(transform.GetParameterValue(side, index));
}

bool HostParameters::SetParameter(ElementThreadID side, std::uint32_t index, float value) {
    const auto converted = FromFloat(transform.GetHostParams()[index].descriptor, value);
    // NaN gives false without reaching the transform.
    return converted && transform.SetParameterValue(side, index, *converted);
}

// Gives nothing if this side has no such element, or the element no such parameter.
std::optional<float> HostParameters::GetMeter(ElementThreadID side, std::uint32_t index) const {
    const auto* variant = FindMeterParam(side, index);
    if (!variant)
        return {};
    return std::visit([side](const auto& param) { return static_cast<float>(param->Get(side)); }, *variant);
}

// Three results: nothing if the parameter doesn't exist on this side, false if the value is NaN or
// already set, true if it was changed.
std::optional<bool> HostParameters::SetMeter(ElementThreadID side, std::uint32_t index, float value) {
    // Must come before the comparison below, which would otherwise see an outdated value and could
    // take a real change for none.
    RunWhatIsOnItsWay(side, index);
    const auto* variant = FindMeterParam(side, index);
    if (!variant)
        return {};
    const auto converted = FromFloat(meters[index].descriptor, value);
    if (!converted)
        return false;
    return std::visit(
        [&](const auto& param) {
            const auto current = param->Get(side);
            // Descriptor and parameter must be of the same type, or std::get throws. The
            // comparison is made after conversion, so for a choice that stands at 2, a value of
            // 1.6 changes nothing.
            const auto wanted = std::get<std::remove_cv_t<decltype(current)>>(*converted);
            if (wanted == current)
                return false;
            param->Set(side, wanted, {DSP::ParamOrigin::Host, side});
            return true;
        },
        *variant);
}

// Takes in older values from the other side, which would hide a new one or overwrite it.
void HostParameters::RunWhatIsOnItsWay(ElementThreadID side, std::uint32_t index) {
    auto& set = transform.GetDSPSet();
    if (side == ElementThreadID::UI) {
        set.SyncParamsFromDSP();
        return;
    }
    set.RunAudioChannel();
    // A call with zero samples, made only for the values that the element takes in.
    if (auto* const element = set.GetDSPElement(meters[index].elementName))
        element->Process(0, nullptr);
}

// Compares addresses with the current elements of the UI side. For a former element, which a
// window waiting for its rebuild may still hold, the result is nothing.
std::optional<std::uint32_t> HostParameters::FindParameter(const DSP::Element* element,
                                                           const String& paramID) const {
    for (const auto& [name, candidate] : transform.GetDSPSet().GetElements())
        if (candidate.get() == element)
            return FindEntry(transform.GetHostParams(), name, paramID);
    return {};
}

const DSP::ElementParamVariant* HostParameters::FindMeterParam(ElementThreadID side,
                                                               std::uint32_t index) const {
    const auto& meter = meters[index];
    const auto& set = transform.GetDSPSet();
    // Each side has its own set of elements, so a value must be read and written through the set
    // of the calling side.
    const auto& elements = side == ElementThreadID::Audio ? set.GetDSPElements() : set.GetElements();
    const auto element = elements.find(meter.elementName);
    if (element == elements.end())
        return nullptr;
    const auto& params = element->second->GetParamTable();
    const auto param = params.find(meter.paramID);
    // Points into the element's own table, so it must not be kept beyond the life of the element.
    return param == params.end() ? nullptr : &param->second;
}
