// The plug-in as LV2 hosts see it: ports in place of calls.
#pragma once

#include "Host/LV2/CoreInstance.h"
#include "Host/LV2/EventOutput.h"
#include "Host/LV2/PortEcho.h"
#include "Host/LV2/Ports.h"
#include "Host/LV2/TimePosition.h"

#include <lv2/state/state.h>

#include <array>
#include <atomic>
#include <chrono>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

class Editor;

class LV2Plugin {
public:
    // Throws when the core can't be loaded, or makes no instance.
    LV2Plugin(double sampleRate, const std::string& bundleFolder, const LV2_URID_Map& map);
    ~LV2Plugin();
    LV2Plugin(const LV2Plugin&) = delete;
    LV2Plugin& operator=(const LV2Plugin&) = delete;

    void ConnectPort(std::uint32_t port, void* buffer);

    void Activate() {
        time.Restart();
        core.SetActive(true);
    }

    void Run(std::uint32_t frames);

    void Deactivate() { core.SetActive(false); }

    LV2_State_Status Save(LV2_State_Store_Function store, LV2_State_Handle handle);
    LV2_State_Status Restore(LV2_State_Retrieve_Function retrieve, LV2_State_Handle handle);

    // The link to the editor, which shares it: either side may be destroyed first.
    struct EditorLink {
        std::mutex mutex; // taken before every lock of the core
        LV2Plugin* plugin;
        Editor* editor = nullptr;
    };

    const std::shared_ptr<EditorLink>& GetEditorLink() const { return editorLink; }

    CoreInstance& GetCore() { return core; }

    // The port of a parameter, found by its index in the core; nothing when it has none.
    struct PortOfParameter {
        std::uint32_t index;
        PortEcho& echo;
    };

    std::optional<PortOfParameter> FindPort(std::uint32_t parameter);
    void EndGestures(); // once the editor has gone

    // Whether there has been a block lately. [any thread]
    bool IsRunning() const;

    // Takes a port's value that the host has told the editor. Ignored while audio runs, which reads the ports
    // itself. A host that has just been told a value may still report the one before. [main thread]
    void TakePortValue(std::uint32_t port, float value, bool hostHadItsTime);

private:
    using Clock = std::chrono::steady_clock;

    struct Parameter {
        std::uint32_t index; // in the core
        std::uint32_t port;
        PortEcho echo;
        const float* value = nullptr; // the host's
    };

    bool HasRun() const { return lastRun.load() != Clock::time_point(); }

    Parameter* FindParameter(std::uint32_t port); // null if no parameter has that port
    bool IsHostBypassing();
    void SendParameters(std::uint32_t frames);
    void ProcessAudio(std::uint32_t frames);

    static constexpr std::uint32_t chunkSize = 8192;

    const std::uint32_t echoPatience; // in frames
    const LV2_URID chunkType;
    const LV2_URID intType;
    const LV2_URID stateKey;
    const LV2_URID versionKey;
    CoreInstance core;
    TimePosition time;
    EventOutput eventOutput;
    std::atomic<Clock::time_point> lastRun{};
    std::vector<Parameter> parameters; // that have a port
    const std::shared_ptr<EditorLink> editorLink;
    std::array<const float*, 2> inputs{};
    std::array<float*, 2> outputs{};
    const LV2_Atom_Sequence* events = nullptr;
    float* latencyPort = nullptr;
    const float* enabledPort = nullptr;
    std::atomic<bool> isEnabledPortUsed = false;       // until then a 0 there means nothing
    std::array<std::array<float, chunkSize>, 2> audio; // a host may use one buffer for several ports
};
