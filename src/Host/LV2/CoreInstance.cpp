#include "Host/LV2/CoreInstance.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>

namespace {

constexpr std::uint32_t standaloneFormat = 0;
constexpr std::uint32_t stereo = 1;

} // namespace

CoreInstance::CoreInstance(const CoreLibrary& coreLibrary, const std::string& bundleFolder, double sampleRate)
    : library(coreLibrary) {
    CreateInstanceRecord record{};
    record.hook = &Hook;
    record.hostInstance = reinterpret_cast<PluginHookInstance*>(this);
    std::strncpy(record.bundlePath, bundleFolder.c_str(), sizeof(record.bundlePath) - 1);
    record.staticInfo.hostFormat = standaloneFormat;
    record.staticInfo.result = &core;
    record.sampleRate = static_cast<float>(sampleRate);
    record.channelConfig = stereo;
    if (library.Call(HostOperation::CreateInstance, UI, nullptr, &record) != HostStatusOk || !core)
        throw std::runtime_error("The plug-in core made no instance");
    // Before any state is restored: only then is there something to restore into.
    library.Call(HostOperation::Start, UI, core, nullptr);
    std::uint32_t initial = 0;
    library.Call(HostOperation::GetLatency, Audio, core, &initial);
    latency = initial;
}

CoreInstance::~CoreInstance() {
    SetActive(false);
    library.Call(HostOperation::Stop, UI, core, nullptr);
    library.Call(HostOperation::DeleteInstance, UI, core, nullptr);
}

std::uint32_t CoreInstance::GetParameterCount() const {
    std::uint32_t count = 0;
    library.Call(HostOperation::CountParameters, UI, core, &count);
    return count;
}

std::vector<HostParameterInfo> CoreInstance::GetParameters() const {
    const auto count = GetParameterCount();
    std::vector<HostParameterInfo> infos(count);
    HostRecords::InfoList<HostParameterInfo> list{count, infos.data()};
    library.Call(HostOperation::DescribeParameters, UI, core, &list);
    return infos;
}

std::vector<float> CoreInstance::GetValues() const {
    std::vector<float> values(GetParameterCount());
    for (std::uint32_t i = 0; i < values.size(); ++i) {
        HostRecords::Value record{i, 0};
        library.Call(HostOperation::GetParameter, UI, core, &record);
        values[i] = record.value;
    }
    return values;
}

void CoreInstance::SetActive(bool active) {
    HostRecords::ProcessingActive flags{active, 0};
    library.Call(HostOperation::SetProcessingActive, UI, core, &flags);
}

std::vector<std::uint8_t> CoreInstance::Save() const {
    HostRecords::State request{};
    library.Call(HostOperation::State, UI, core, &request);
    std::vector<std::uint8_t> chunk(request.size);
    request.request = request.Save;
    request.chunk = chunk.data();
    library.Call(HostOperation::State, UI, core, &request);
    if (request.failed)
        chunk.clear();
    return chunk;
}

bool CoreInstance::Restore(const void* chunk, std::size_t size, std::uint32_t version) {
    const auto* bytes = static_cast<const std::uint8_t*>(chunk);
    std::vector<std::uint8_t> copy(bytes, bytes + size);
    HostRecords::State request{};
    request.request = request.Restore;
    request.size = static_cast<std::uint32_t>(size);
    request.chunk = copy.data();
    request.version = version;
    return library.Call(HostOperation::State, UI, core, &request) == HostStatusOk && !request.failed;
}

std::uint32_t CoreInstance::GetStateVersion() const {
    PluginStaticInfo info{};
    CoreStaticInfoParams params{};
    params.result = &info;
    library.Call(HostOperation::GetStaticInfo, UI, nullptr, &params);
    return info.stateVersion;
}

void CoreInstance::SetParameter(std::uint32_t index, float value) {
    HostRecords::Value record{index, value};
    library.Call(HostOperation::SetParameter, Audio, core, &record);
}

void CoreInstance::Process(std::uint32_t frames, float* const* channels, const HookMusicalContext& context) {
    HostRecords::Process block{};
    block.frames = frames;
    block.channels = channels;
    block.context = &context;
    library.Call(HostOperation::Process, Audio, core, &block);
}

// Called on any thread, also from inside calls of ours; 0 is success.
int CoreInstance::Hook(unsigned, unsigned call, unsigned index, PluginHookInstance* host, void* record) {
    auto& self = *reinterpret_cast<CoreInstance*>(host);
    switch (HostCall{call}) {
    case HostCall::LatencyChanged:
        if (index == Audio)
            self.latency = *static_cast<std::uint32_t*>(record);
        return 0;
    case HostCall::ParameterNotification: // a host's control ports can't be moved from here
    case HostCall::UICodeLeft:
    case HostCall::UICodeEntered:
    case HostCall::CanResizeEditor:
    case HostCall::QueryTrackName:
    case HostCall::QueryTransport: return 0;
    default: return 1;
    }
}
