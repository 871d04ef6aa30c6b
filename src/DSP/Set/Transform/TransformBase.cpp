/*
 * Runs blocks, resets and configuration changes for a transform, and lets the host reach
 * parameters by index. Process, Reset and SetupParameters do the shared part and leave the rest to
 * the virtual ProcessBlock, OnReset and Setup. SetupParameters has to come first, since it fills
 * the table that the parameter calls index. Those calls work on the values of the calling side and
 * find the element by name each time.
 */
#include "DSP/Set/Transform/TransformBase.h"

#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "DSP/Set/DSPSetBase.h"

namespace DSP {

namespace {

ParamValueVariant GetValue(const ElementParamVariant& variant, ElementThreadID side) {
    return std::visit([side](const auto& param) -> ParamValueVariant { return param->Get(side); }, variant);
}

bool SetValue(const ElementParamVariant& variant, ElementThreadID side, const ParamValueVariant& value) {
    return std::visit(
        [&](const auto& param) {
            const auto current = param->Get(side);
            const auto* wanted = std::get_if<std::remove_cv_t<decltype(current)>>(&value);
            // A value of another type leaves wanted null. An equal one stops here too, so that
            // only real changes are set and reported.
            if (!wanted || *wanted == current)
                return false;
            param->Set(side, *wanted, {ParamOrigin::Host, side});
            return true;
        },
        variant);
}

// Null when there is none: the element that stands in for another may lack a parameter.
const ElementParamVariant* FindParam(const Element* element, const String& id) {
    if (!element)
        return nullptr;
    const auto& params = element->GetParamTable();
    const auto found = params.find(id);
    return found != params.end() ? &found->second : nullptr;
}

} // namespace

TransformBase::TransformBase(std::vector<String> resources) : paramListResources(std::move(resources)) {}

TransformBase::~TransformBase() = default;

void TransformBase::Process(std::uint32_t frames, float* const* channels) {
    if (profiler)
        profiler->Start(frames);
    // Takes effect after the two counters below have moved, and also if ProcessBlock throws.
    const Util::ScopeGuard stop([this] {
        if (profiler)
            profiler->Stop();
    });
    ProcessBlock(frames, channels);
    // Advances only after the block, which therefore sees its own start: with blocks of 512
    // frames, the third reads 1024.
    processedSamples += frames;
    blockOffset = 0;
}

void TransformBase::Reset() {
    const auto& callback = elementResetCallback;
    for (const auto& [name, element] : GetDSPSet().GetDSPElements()) {
        if (!callback.function) {
            element->ResetProcessingState();
            continue;
        }
        callback.function(callback.context, element.get(), 1);
        if (callback.forcesReset)
            element->ForceReset();
        else
            element->ResetProcessingState();
        callback.function(callback.context, element.get(), 0);
    }
    for (const auto& buffer : resetBuffers)
        if (buffer->clearsOnReset)
            buffer->Clear();
    OnReset();
    // Comes last, so OnReset can still read the old position.
    processedSamples = 0;
}

void TransformBase::SetupParameters(ChannelConfig config, float sampleRate) {
    profiler.reset();
    profiler.emplace("Plugin", 0u, sampleRate);
    setupStarted();
    channelConfig = config;
    Setup(config, sampleRate);
    // Waits for Setup, and reads the lists again only while the table is empty, so a later
    // configuration can't renumber the parameters.
    if (hostParams.empty())
        for (const auto& name : paramListResources)
            ReadHostParameterList(name, GetDSPSet(), hostParams);
    setupFinished();
}

ParamValueVariant TransformBase::GetParameterValue(ElementThreadID side, std::uint32_t hostIndex) {
    const HostParamEntry& entry = hostParams[hostIndex];
    if (side == ElementThreadID::Audio) {
        const auto* param = FindAudioParam(entry);
        return param ? GetValue(*param, side) : ParamValueVariant();
    }
    GetDSPSet().SyncParamsFromDSP();
    // Kept in a variable because param points into this element's table.
    const auto element = GetDSPSet().GetElement(entry.elementName);
    const auto* param = FindParam(element.get(), entry.paramID);
    return param ? GetValue(*param, side) : ParamValueVariant();
}

bool TransformBase::SetParameterValue(ElementThreadID side, std::uint32_t hostIndex,
                                      const ParamValueVariant& value) {
    const HostParamEntry& entry = hostParams[hostIndex];
    if (side == ElementThreadID::Audio) {
        const auto* param = FindAudioParam(entry);
        return param && SetValue(*param, side, value);
    }
    GetDSPSet().SyncParamsFromDSP();
    const auto element = GetDSPSet().GetElement(entry.elementName);
    const auto* param = FindParam(element.get(), entry.paramID);
    return param && SetValue(*param, side, value);
}

// Looks the parameter up each time, since the set may have swapped the element; that allocates nothing.
// Commands that wait for the element run first, so that they can't overwrite a newer value.
const ElementParamVariant* TransformBase::FindAudioParam(const HostParamEntry& entry) const {
    DSPSetBase& set = GetDSPSet();
    // Goes before the lookup, so that the element found is the one in place once the set's own
    // commands have run.
    set.RunAudioChannel();
    Element* element = set.GetDSPElement(entry.elementName);
    if (element)
        element->Process(0, nullptr);
    return FindParam(element, entry.paramID);
}

} // namespace DSP
