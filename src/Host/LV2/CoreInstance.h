// One instance of the plug-in core, called in the order that it expects.
#pragma once

#include "Host/LV2/CoreLibrary.h"
#include "Host/LV2/EditorListener.h"

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

class CoreInstance {
public:
    // The sides of an instance: the index of a call names the lock that it takes.
    enum Side : unsigned { Audio = 0, UI = 1 };

    // Throws when the core does, or makes no instance.
    CoreInstance(const CoreLibrary& coreLibrary, const std::string& bundleFolder, double sampleRate);
    ~CoreInstance();
    CoreInstance(const CoreInstance&) = delete;
    CoreInstance& operator=(const CoreInstance&) = delete;

    // [main thread]
    std::vector<HostParameterInfo> GetParameters() const;
    float GetValue(std::uint32_t index) const;
    void SetActive(bool active);
    // Empty when it fails.
    std::vector<std::uint8_t> Save() const;
    bool Restore(const void* chunk, std::size_t size, std::uint32_t version);
    std::uint32_t GetStateVersion() const;

    // The editor calls the listener until that is replaced, or taken away with null. [main thread]
    void SetEditorListener(EditorListener* newListener);
    // The native view in that window; null if there is no editor, or it is open already.
    void* OpenEditor(void* parentWindow);
    void CloseEditor();
    void SetEditorSize(const HostRecords::EditorSize& size) const; // [any thread]
    HostRecords::EditorSize ConstrainEditorSize(const HostRecords::EditorSize& size) const;

    // [the thread of the side]
    void SetParameter(Side side, std::uint32_t index, float value);

    // [audio thread]
    void Process(std::uint32_t frames, float* const* channels, const HookMusicalContext& context,
                 bool isHostBypassing);

    std::uint32_t GetLatency() const { return latency; }

    // Whether anything that is saved, but has no port, has changed since the last call. [any thread]
    bool TakeStateChange() { return stateHasChanged.exchange(false); }

private:
    static int Hook(unsigned magic, unsigned call, unsigned index, PluginHookInstance* host, void* record);

    std::uint32_t GetParameterCount() const;
    HostRecords::Editor AskEditor(HostRecords::Editor::Request wanted,
                                  const HostRecords::EditorSize& size = {}) const;
    int HandleEditorCall(HostCall call, void* record);

    const CoreLibrary& library;
    PluginCore* core = nullptr;
    std::atomic<std::uint32_t> latency = 0;
    std::atomic<bool> stateHasChanged = false;
    std::mutex listenerMutex; // never held while the core is called
    EditorListener* listener = nullptr;
};
