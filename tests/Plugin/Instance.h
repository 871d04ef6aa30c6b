// An instance of the built plug-in, called through its exported function as hosts do.
#pragma once

#include "Host/LV2/CoreLibrary.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <optional>
#include <vector>

namespace TestSupport {

using State = std::vector<std::uint8_t>;

// Drives the built plug-in through its exported entry point, one opcode at a time. The constructor
// creates an instance, sends opcode 5 and turns processing on; the destructor turns it off again
// and ends with opcodes 6 and 7. Requests in between go through Call, which adds the core pointer
// that creation has filled in, while small records carry arguments in and answers out.
struct Layout {
    float sampleRate = 48000;
    std::uint32_t channelConfig = 1; // 0 mono, 1 stereo, 47 no channels
};

class Instance {
public:
    enum Side : unsigned { Audio, UI };

    explicit Instance(const Layout& layout = {}) {
        CreateInstanceRecord record{};
        // Answers 0 to whatever the plug-in asks and leaves the record as it came.
        record.hook = [](unsigned, unsigned, unsigned, PluginHookInstance*, void*) { return 0; };
        std::strcpy(record.bundlePath, REVERB_BUNDLE);
        // Creation stores the new instance through this pointer, so Call has a core to pass only
        // after the next call.
        record.staticInfo.result = &core;
        record.sampleRate = layout.sampleRate;
        record.channelConfig = layout.channelConfig;
        EXPECT_EQ(library.Call(HostOperation::CreateInstance, UI, nullptr, &record), HostStatusOk);
        Call(5, UI);
        SetActive(true);
    }

    ~Instance() {
        SetActive(false);
        Call(6, UI);
        Call(7, UI);
    }

    Instance(const Instance&) = delete;
    Instance& operator=(const Instance&) = delete;

    unsigned Call(unsigned opcode, Side side, void* record = nullptr) {
#ifdef REVERB_REALTIME_SANITIZER // not in benchmarks
        // Lives until the call below has returned, so it covers all of an audio call; UI calls
        // leave it empty.
        std::optional<RealtimeGuard> guard;
        if (side == Audio)
            guard.emplace(true);
#endif
        return library.Call(HostOperation{opcode}, side, core, record);
    }

    void SetActive(bool active) {
        HostRecords::ProcessingActive flags{active, 0};
        Call(21, UI, &flags);
    }

    void SetLayout(const Layout& layout) {
        HostRecords::AudioConfiguration record{layout.sampleRate, layout.channelConfig};
        EXPECT_EQ(Call(17, UI, &record), HostStatusOk);
    }

    std::vector<HostParameterInfo> GetParameters() {
        std::uint32_t count = 0;
        // The count sizes the array that opcode 9 then fills.
        Call(8, UI, &count);
        std::vector<HostParameterInfo> infos(count);
        HostRecords::InfoList<HostParameterInfo> list{count, infos.data()};
        EXPECT_EQ(Call(9, UI, &list), HostStatusOk);
        return infos;
    }

    float GetValue(Side side, std::uint32_t index) {
        // NaN equals nothing, so a value that was never written fails a test's comparison.
        HostRecords::Value value{index, NAN};
        EXPECT_EQ(Call(10, side, &value), HostStatusOk);
        return value.value;
    }

    void SetValue(Side side, std::uint32_t index, float newValue) {
        HostRecords::Value value{index, newValue};
        EXPECT_EQ(Call(11, side, &value), HostStatusOk);
    }

    // In place, with as many channels as the layout has.
    void Process(std::uint32_t frames, float* const* channels, const HookMusicalContext* context = nullptr) {
        HostRecords::Process block{};
        block.frames = frames;
        block.channels = channels;
        block.context = context;
        EXPECT_EQ(Call(23, Audio, &block), HostStatusOk);
    }

    // Empty when the plug-in refuses.
    State Save() {
        // The zeroed request asks for the size, then request 2 fills a chunk of that size.
        HostRecords::State request{};
        Call(32, UI, &request);
        State state(request.size);
        request.request = 2;
        request.chunk = state.data();
        Call(32, UI, &request);
        return request.failed ? State() : state;
    }

    // Takes a copy, since the chunk field is one that the plug-in also writes through. A refused
    // state still returns HostStatusOk; only the failed field tells.
    bool Restore(State state) {
        HostRecords::State request{};
        request.request = 3;
        request.size = static_cast<std::uint32_t>(state.size());
        request.chunk = state.data();
        EXPECT_EQ(Call(32, UI, &request), HostStatusOk);
        return !request.failed;
    }

private:
    // Both members are set before the constructor's body runs, so the library is loaded by the
    // time it is first called.
    const CoreLibrary& library = *CoreLibrary::Load(REVERB_BUNDLE);
    PluginCore* core = nullptr;
};

} // namespace TestSupport
