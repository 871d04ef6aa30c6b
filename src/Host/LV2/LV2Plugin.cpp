/*
 * Runs the plug-in core as an LV2 instance: ports are connected first, then each block passes the
 * host's parameter values, audio and time to the core, and its latency and state changes back.
 * Each parameter with a port has a PortEcho, which decides whether a port's value is news, so that
 * an old value there doesn't undo what the core has changed itself. Saving and restoring go
 * through the core as one chunk with a version number. The editor reaches the plug-in through a
 * shared link, which outlives whichever of the two goes first.
 */
#include "Host/LV2/LV2Plugin.h"

#include "Host/LV2/Editor.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace {

// Both URIs are the keys under which projects hold the state. With another text here, Restore
// would no longer find what was saved.
constexpr const char* stateUri = "urn:quellmark:halvern#state";
constexpr const char* versionUri = "urn:quellmark:halvern#stateVersion";

// Turns the null of a failed load into an exception, so that the constructor never goes on without
// a core.
const CoreLibrary& LoadCore(const std::string& bundleFolder) {
    const auto* library = CoreLibrary::Load(bundleFolder);
    if (!library)
        throw std::runtime_error("The plug-in core can't be loaded");
    return *library;
}

// The same for all instances.
const std::vector<std::uint32_t>& GetParametersWithPort(const CoreInstance& core) {
    // Filled once, from the core of the first instance. The lambda runs during that call, so the
    // reference to the core isn't kept.
    static const std::vector<std::uint32_t> indices = [&core] {
        std::vector<std::uint32_t> found;
        const auto infos = core.GetParameters();
        // Ascending order matters: a parameter's position in this list decides its port number.
        for (std::uint32_t i = 0; i < infos.size(); ++i)
            if (LV2Ports::HasPort(infos[i]))
                found.push_back(i);
        return found;
    }();
    return indices;
}

} // namespace

LV2Plugin::LV2Plugin(double sampleRate, const std::string& bundleFolder, const LV2_URID_Map& map)
    : echoPatience(static_cast<std::uint32_t>(sampleRate)),
      chunkType(map.map(map.handle, LV2_ATOM__Chunk)),
      intType(map.map(map.handle, LV2_ATOM__Int)),
      stateKey(map.map(map.handle, stateUri)),
      versionKey(map.map(map.handle, versionUri)),
      core(LoadCore(bundleFolder), bundleFolder, sampleRate),
      time(map, sampleRate),
      eventOutput(map),
      editorLink(std::make_shared<EditorLink>()) {
    // Set before anyone else can get the link, so this needs no lock.
    editorLink->plugin = this;
    for (const auto index : GetParametersWithPort(core)) {
        // Ports are numbered without gaps. If the parameters 0, 2 and 5 had ports, 5 would be at
        // position 2 and get the third parameter port.
        const auto position = static_cast<std::uint32_t>(parameters.size());
        parameters.push_back({index, LV2Ports::GetParameterPort(position), PortEcho(core.GetValue(index))});
    }
}

// The mutex keeps the link as it is while the editor closes. An editor that lives on still shares
// the link, and finds a null plug-in there.
LV2Plugin::~LV2Plugin() {
    const std::lock_guard lock(editorLink->mutex);
    if (editorLink->editor)
        editorLink->editor->Close();
    editorLink->plugin = nullptr;
}

// Empty for a parameter that has no port.
std::optional<LV2Plugin::PortOfParameter> LV2Plugin::FindPort(std::uint32_t parameter) {
    const auto found = std::ranges::find(parameters, parameter, &Parameter::index);
    if (found == parameters.end())
        return {};
    return PortOfParameter{found->port, found->echo};
}

// Null for a port that carries no parameter, such as audio or latency.
LV2Plugin::Parameter* LV2Plugin::FindParameter(std::uint32_t port) {
    const auto found = std::ranges::find(parameters, port, &Parameter::port);
    return found == parameters.end() ? nullptr : &*found;
}

void LV2Plugin::EndGestures() {
    for (auto& parameter : parameters)
        parameter.echo.EndGesture();
}

// Judges by the start of the last block: once 500 ms have passed without a new one, the host
// counts as stopped.
bool LV2Plugin::IsRunning() const {
    constexpr std::chrono::milliseconds longestBlock(500);
    return Clock::now() - lastRun.load() < longestBlock;
}

// Stands in for Run while the host processes no audio, as nobody reads the ports then. During
// playback it leaves the value to SendParameters.
void LV2Plugin::TakePortValue(std::uint32_t port, float value, bool hostHadItsTime) {
    auto* const parameter = FindParameter(port);
    if (!parameter || IsRunning() || parameter->echo.IsBusy(hostHadItsTime))
        return;
    // An equal value isn't sent again, but the echo learns of it either way.
    if (!PortEcho::IsSame(value, core.GetValue(parameter->index)))
        core.SetParameter(CoreInstance::UI, parameter->index, value);
    parameter->echo.Restore(value, HasRun());
}

// Stores the address alone. What it points to is read or written in Run, and hosts may change the
// connection between blocks.
void LV2Plugin::ConnectPort(std::uint32_t port, void* buffer) {
    using namespace LV2Ports;
    auto* const samples = static_cast<float*>(buffer);
    switch (port) {
    case InputLeft:
    // Relies on the right port following the left one directly: the difference is 0 or 1.
    case InputRight: inputs[port - InputLeft] = samples; break;
    case OutputLeft:
    case OutputRight: outputs[port - OutputLeft] = samples; break;
    case Events: events = static_cast<const LV2_Atom_Sequence*>(buffer); break;
    case Latency: latencyPort = samples; break;
    case Notifications: eventOutput.SetPort(static_cast<LV2_Atom_Sequence*>(buffer)); break;
    case Enabled: enabledPort = samples; break;
    default:
        // Port numbers that belong to nothing are ignored.
        if (auto* const parameter = FindParameter(port))
            parameter->value = samples;
    }
}

void LV2Plugin::Run(std::uint32_t frames) {
    // Comes first, so that IsRunning already holds for other threads while this block is being
    // processed.
    lastRun = Clock::now();
    // Time and parameters have to be in place before the audio, which is processed with them. A
    // block of 0 frames skips the audio, but still updates parameters, latency and events.
    time.BeginBlock(events);
    SendParameters(frames);
    ProcessAudio(frames);
    if (latencyPort)
        *latencyPort = static_cast<float>(core.GetLatency());
    // Taking the change also clears it, so it stays with the core while there is no port to report
    // it at.
    if (eventOutput.HasPort())
        eventOutput.Write(core.TakeStateChange());
}

// Only what the host has moved: the rest may have changed in the core itself.
void LV2Plugin::SendParameters(std::uint32_t frames) {
    // The value is a pointer to the host's buffer, and null until the port is connected.
    for (auto& [index, port, echo, value] : parameters)
        if (value && echo.IsNews(*value, frames, echoPatience))
            core.SetParameter(CoreInstance::Audio, index, *value);
}

// GStreamer 1.22 starts every switch at 0, without wanting the dry sound.
bool LV2Plugin::IsHostBypassing() {
    if (!enabledPort)
        return false;
    // An off value counts once the port has been on, or once Restore has said so. The values 0, 0,
    // 1, 0 in a new instance give false, false, false, true.
    const bool isOff = *enabledPort <= 0;
    if (!isOff)
        isEnabledPortUsed = true;
    return isOff && isEnabledPortUsed;
}

void LV2Plugin::ProcessAudio(std::uint32_t frames) {
    float* const channels[] = {audio[0].data(), audio[1].data()};
    const bool isBypassing = IsHostBypassing();
    // The core gets at most chunkSize frames at once. If that were 512, a block of 1200 would go
    // through as 512, 512 and 176.
    for (std::uint32_t done = 0; done < frames;) {
        const auto count = std::min(frames - done, chunkSize);
        // Both channels are copied before either output is written, so the host may use the same
        // buffers for input and output.
        for (std::size_t c = 0; c < audio.size(); ++c)
            std::copy_n(inputs[c] + done, count, channels[c]);
        core.Process(count, channels, time.GetContext(), isBypassing);
        for (std::size_t c = 0; c < audio.size(); ++c)
            std::copy_n(channels[c], count, outputs[c] + done);
        // Gives the next piece its own position instead of the block's start.
        time.Advance(count);
        done += count;
    }
}

LV2_State_Status LV2Plugin::Save(LV2_State_Store_Function store, LV2_State_Handle handle) {
    // Done before the core saves: a change that comes in meanwhile is still reported later.
    core.TakeStateChange(); // no news for a host that is saving it right now
    const auto chunk = core.Save();
    // Nothing has been stored yet at this point, so the host gets an error and no half state.
    if (chunk.empty())
        return LV2_STATE_ERR_UNKNOWN;
    constexpr std::uint32_t flags = LV2_STATE_IS_POD | LV2_STATE_IS_PORTABLE;
    // An atom Int is signed. Restore casts it back, which gives the same 32 bits.
    const auto version = static_cast<std::int32_t>(core.GetStateVersion());
    // Success is 0, so any other status ends the saving and goes to the host.
    if (const auto status = store(handle, versionKey, &version, sizeof(version), intType, flags))
        return status;
    return store(handle, stateKey, chunk.data(), chunk.size(), chunkType, flags);
}

// The core is left alone unless both properties are there with the right types. The echoes follow
// after it has accepted the chunk.
LV2_State_Status LV2Plugin::Restore(LV2_State_Retrieve_Function retrieve, LV2_State_Handle handle) {
    // Projects are restored before the first block, and a 0 of theirs counts. GStreamer loads presets later,
    // with a 0 that it doesn't mean.
    if (!HasRun())
        isEnabledPortUsed = true;
    // A property of another type counts as absent, so the casts below get what Save has written.
    const auto read = [&](LV2_URID key, LV2_URID wantedType, std::size_t& size) -> const void* {
        std::uint32_t type = 0;
        std::uint32_t flags = 0;
        const void* value = retrieve(handle, key, &size, &type, &flags);
        return value && type == wantedType ? value : nullptr;
    };
    std::size_t size = 0;
    const auto* version = static_cast<const std::int32_t*>(read(versionKey, intType, size));
    // The size is compared before the number is read, and before the next call overwrites it with
    // the chunk's.
    if (!version || size != sizeof(*version))
        return LV2_STATE_ERR_NO_PROPERTY;
    const auto versionNumber = static_cast<std::uint32_t>(*version);
    const void* chunk = read(stateKey, chunkType, size);
    if (!chunk)
        return LV2_STATE_ERR_NO_PROPERTY;
    if (!core.Restore(chunk, size, versionNumber))
        return LV2_STATE_ERR_UNKNOWN;
    // The core has its new values by now, and the echoes must start from these, or SendParameters
    // would judge the ports by the old ones.
    for (auto& parameter : parameters)
        parameter.echo.Restore(core.GetValue(parameter.index), HasRun());
    core.TakeStateChange(); // the host itself has just set it
    return LV2_STATE_SUCCESS;
}
