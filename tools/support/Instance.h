// One instance of the plug-in, for tools that are linked with it.
#pragma once

#include "PluginCore/HostRecords.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginCoreCallback.h"
#include "Product/Context/OrvelReverbContext.h"

#include <cstring>
#include <stdexcept>

namespace Tools {

// Plays the host's part: every request goes through Call to the plug-in's callback, with the core
// that CreateInstance stored. The constructor creates and starts the instance, and the destructor
// deletes it.
class Instance {
public:
    static constexpr float sampleRate = 48000;

    explicit Instance(const char* bundle) {
        // Zeroed, so the path stays terminated even when strncpy cuts it to the size less one.
        CreateInstanceRecord record{};
        record.hook = [](unsigned, unsigned, unsigned, PluginHookInstance*, void*) { return 0; };
        std::strncpy(record.bundlePath, bundle, sizeof(record.bundlePath) - 1);
        // CreateInstance reports the new instance by writing to this address.
        record.staticInfo.result = &core;
        record.sampleRate = sampleRate;
        record.channelConfig = 1;
        Call(HostOperation::CreateInstance, 1, &record);
        // After a throw here the destructor doesn't run, so no deletion is requested for a null
        // core.
        if (!core)
            throw std::runtime_error("the plug-in makes no instance");
        Call(HostOperation::Start, 1);
    }

    ~Instance() { Call(HostOperation::DeleteInstance, 1); }

    // A copy would delete the same core a second time.
    Instance(const Instance&) = delete;
    Instance& operator=(const Instance&) = delete;

    Plugin& GetPlugin() const { return static_cast<Plugin&>(*core); }

    OrvelReverb::OrvelReverbContext& GetContext() const {
        return static_cast<OrvelReverb::OrvelReverbContext&>(GetPlugin().GetContext());
    }

    Controller::KeyValueCodingMap& GetValues() const { return GetContext().GetValues(); }

    // In place, in stereo. [audio thread]
    void Process(std::uint32_t frames, float* left, float* right) {
        // This array and the record live on the stack, so they are valid only during the call.
        float* const channels[] = {left, right};
        HostRecords::Process block{};
        block.frames = frames;
        block.channels = channels;
        Call(HostOperation::Process, 0, &block);
    }

private:
    // The core is still null when CreateInstance is called.
    void Call(HostOperation operation, unsigned index, void* record = nullptr) {
        PluginCoreCallback(PluginCoreMagic, static_cast<unsigned>(operation), index, core, record);
    }

    PluginCore* core = nullptr;
};

} // namespace Tools
