/*
 * Wraps one instance of the core. Requests go out through CoreLibrary::Call with an operation, a
 * side and mostly a record that also brings the answer back. The constructor creates and starts
 * the instance, and the destructor deactivates, stops and deletes it in that order. Calls in the
 * other direction arrive at Hook, possibly on another thread: latency and state changes are kept
 * in atomics, and editor calls go to the listener under listenerMutex.
 */
#include "Host/LV2/CoreInstance.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <stdexcept>

namespace {

constexpr std::uint32_t standaloneFormat = 0;
constexpr std::uint32_t stereo = 1;

} // namespace

CoreInstance::CoreInstance(const CoreLibrary& coreLibrary, const std::string& bundleFolder, double sampleRate)
    : library(coreLibrary) {
    CreateInstanceRecord record{};
    record.hook = &Hook;
    // The core hands this pointer back with each call to Hook, which casts it to the object again.
    // That is why the class can't be copied.
    record.hostInstance = reinterpret_cast<PluginHookInstance*>(this);
    // The record starts zeroed and its last byte is left alone, so the path stays terminated; a
    // longer one is cut off.
    std::strncpy(record.bundlePath, bundleFolder.c_str(), sizeof(record.bundlePath) - 1);
    record.staticInfo.hostFormat = standaloneFormat;
    record.staticInfo.result = &core;
    record.sampleRate = static_cast<float>(sampleRate);
    record.channelConfig = stereo;
    // A good status is not enough, as core is used by all later calls. Throwing here skips the
    // destructor, so nothing is stopped or deleted that was never made.
    if (library.Call(HostOperation::CreateInstance, UI, nullptr, &record) != HostStatusOk || !core)
        throw std::runtime_error("The plug-in core made no instance");
    // Has to come before a state is restored, or only the sound would come back.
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
    // The list only points into this vector, which therefore has its full size before the call. If
    // the count stays 0, the result is empty.
    std::vector<HostParameterInfo> infos(count);
    HostRecords::InfoList<HostParameterInfo> list{count, infos.data()};
    library.Call(HostOperation::DescribeParameters, UI, core, &list);
    return infos;
}

float CoreInstance::GetValue(std::uint32_t index) const {
    HostRecords::Value record{index, 0};
    library.Call(HostOperation::GetParameter, UI, core, &record);
    return record.value;
}

void CoreInstance::SetActive(bool active) {
    HostRecords::ProcessingActive flags{active, 0};
    library.Call(HostOperation::SetProcessingActive, UI, core, &flags);
}

std::vector<std::uint8_t> CoreInstance::Save() const {
    // Two calls with one record: the first, still zeroed, yields the size, the second fills the
    // buffer. For a size of 300, chunk gets 300 bytes before its address is passed on.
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
    // The record takes a pointer to mutable bytes, so the core gets a copy and the caller's chunk
    // stays untouched.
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

void CoreInstance::SetEditorListener(EditorListener* newListener) {
    // HandleEditorCall holds this lock while it calls the listener. Once this returns, the old
    // listener is no longer in use and may be destroyed. A listener must not call this from its
    // own callbacks, as the mutex is not recursive.
    const std::lock_guard lock(listenerMutex);
    listener = newListener;
}

HostRecords::Editor CoreInstance::AskEditor(HostRecords::Editor::Request wanted,
                                            const HostRecords::EditorSize& size) const {
    HostRecords::Editor request{};
    request.request = wanted;
    request.width = size.width;
    request.height = size.height;
    library.Call(HostOperation::Editor, UI, core, &request);
    return request;
}

void* CoreInstance::OpenEditor(void* parentWindow) {
    HostRecords::Editor request{};
    request.request = request.Open;
    request.parentView = parentWindow;
    // Opening doesn't return the view, so a second request asks for it, and only if the first one
    // succeeded.
    return library.Call(HostOperation::Editor, UI, core, &request) == HostStatusOk
               ? AskEditor(request.GetView).nativeView
               : nullptr;
}

void CoreInstance::CloseEditor() { AskEditor(HostRecords::Editor::Close); }

void CoreInstance::SetEditorSize(const HostRecords::EditorSize& size) const {
    AskEditor(HostRecords::Editor::SetSize, size);
}

HostRecords::EditorSize CoreInstance::ConstrainEditorSize(const HostRecords::EditorSize& size) const {
    const auto answer = AskEditor(HostRecords::Editor::ConstrainSize, size);
    return {answer.width, answer.height};
}

void CoreInstance::SetParameter(Side side, std::uint32_t index, float value) {
    // The side becomes the index of the call, so it has to match the calling thread.
    HostRecords::Value record{index, value};
    library.Call(HostOperation::SetParameter, side, core, &record);
}

void CoreInstance::Process(std::uint32_t frames, float* const* channels, const HookMusicalContext& context,
                           bool isHostBypassing) {
    HostRecords::Process block{};
    block.frames = frames;
    block.channels = channels;
    block.context = &context;
    block.flagA = isHostBypassing;
    library.Call(HostOperation::Process, Audio, core, &block);
}

// Called on any thread, also from inside calls of ours; 0 is success.
int CoreInstance::Hook(unsigned, unsigned call, unsigned index, PluginHookInstance* host, void* record) {
    auto& self = *reinterpret_cast<CoreInstance*>(host);
    switch (HostCall{call}) {
    case HostCall::LatencyChanged:
        // Only the audio side's latency is kept, the same side that the constructor asks.
        if (index == Audio)
            self.latency = *static_cast<std::uint32_t*>(record);
        return 0;
    case HostCall::StateChanged: self.stateHasChanged = true; return 0;
    case HostCall::ParameterNotification:
    case HostCall::CanResizeEditor:
    case HostCall::ResizeEditor: return self.HandleEditorCall(HostCall{call}, record);
    case HostCall::UICodeLeft:
    case HostCall::UICodeEntered:
    case HostCall::QueryTrackName:
    case HostCall::QueryTransport: return 0;
    default: return 1;
    }
}

// Without an editor there is nobody who could move the host's control ports.
int CoreInstance::HandleEditorCall(HostCall call, void* record) {
    std::unique_lock lock(listenerMutex);
    // Gives 1, a refusal, for a resize that nobody can carry out, and 0 for the other calls, whose
    // records stay as they are.
    if (!listener)
        return call == HostCall::ResizeEditor;
    if (call == HostCall::ParameterNotification)
        listener->OnParameter(*static_cast<HostRecords::ParameterNotification*>(record));
    if (call == HostCall::CanResizeEditor)
        *static_cast<std::uint8_t*>(record) = listener->CanResize();
    if (call == HostCall::ResizeEditor) {
        const auto size = *static_cast<HostRecords::EditorSize*>(record);
        if (!listener->OnResizeRequested(size))
            return 1;
        // SetEditorSize calls the core, which may call Hook again on this thread; locking the
        // mutex a second time would then deadlock. The size was copied before, and the listener
        // isn't touched any more.
        lock.unlock();
        SetEditorSize(size);
    }
    return 0;
}
