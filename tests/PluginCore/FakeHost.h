// A host that owns one plug-in instance, calls it as hosts do, and records what it is told.
#pragma once

#include "PluginCore/Plugin.h"
#include "PluginCore/PluginCoreCallback.h"

#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

namespace TestSupport {

// Plays the host for one plug-in instance in the same process. Tests call the plug-in through
// Call; its calls back arrive in the static Hook, which finds its object through the hostInstance
// pointer, counts each opcode and copies some records for the tests to check. As the plug-in holds
// the object's own address, a FakeHost can't be copied. The destructor deletes the instance while
// the members that Hook uses still exist.
class FakeHost {
public:
    static constexpr unsigned audio = 0;
    static constexpr unsigned ui = 1;

    explicit FakeHost(float sampleRate = 48000, std::uint32_t channelConfig = 1, const char* options = "") {
        CreateInstanceRecord record{};
        record.hook = &FakeHost::Hook;
        record.hostInstance = reinterpret_cast<PluginHookInstance*>(this);
        std::strcpy(record.bundlePath, "/nowhere");
        std::strcpy(record.staticInfo.options, options);
        record.staticInfo.result = &instance;
        record.sampleRate = sampleRate;
        record.channelConfig = channelConfig;
        // All members are initialised by now, so the plug-in may call Hook from within its own
        // creation.
        EXPECT_EQ(PluginCoreCallback(PluginCoreMagic, 1, ui, nullptr, &record), HostStatusOk);
    }

    ~FakeHost() { Delete(); }

    FakeHost(const FakeHost&) = delete;
    FakeHost& operator=(const FakeHost&) = delete;

    unsigned Call(unsigned opcode, unsigned index, void* record = nullptr) {
        return PluginCoreCallback(PluginCoreMagic, opcode, index, instance, record);
    }

    // A test may delete the instance early; the null pointer then keeps the destructor from doing
    // it twice.
    void Delete() {
        if (instance)
            Call(7, ui);
        instance = nullptr;
    }

    // Not for use after Delete, which leaves no instance to refer to.
    Plugin& GetPlugin() { return static_cast<Plugin&>(*instance); }

    // For use while other threads may call the host.
    auto GetCalls(unsigned opcode) {
        // Reading needs the lock too, as looking up an opcode that was never called adds an entry
        // of 0 to the map.
        const std::lock_guard lock(mutex);
        return calls[opcode];
    }

    // A block of ones, processed in place.
    std::vector<float> Process(std::uint32_t frames, const HookMusicalContext* context = nullptr) {
        // Both channels are passed whatever the configuration, and only the left one is returned.
        std::vector<float> left(frames, 1), right(frames, 1);
        float* channels[] = {left.data(), right.data()};
        HostRecords::Process block{};
        block.frames = frames;
        block.channels = channels;
        block.context = context;
        EXPECT_EQ(Call(23, audio, &block), HostStatusOk);
        return left;
    }

    float GetValue(unsigned side, std::uint32_t parameter) {
        // The -1 remains if the plug-in writes no value.
        HostRecords::Value value{parameter, -1};
        EXPECT_EQ(Call(10, side, &value), HostStatusOk);
        return value.value;
    }

    unsigned SetValue(unsigned side, std::uint32_t parameter, float newValue) {
        HostRecords::Value value{parameter, newValue};
        // The status goes back unchecked, unlike in GetValue, so a test may also send what is
        // refused.
        return Call(11, side, &value);
    }

    // Empty when the plug-in refuses.
    std::vector<std::uint8_t> Save() {
        // The first call gets the size, the second fills a chunk of that size.
        HostRecords::State request{};
        Call(32, ui, &request);
        std::vector<std::uint8_t> chunk(request.size);
        request.request = 2;
        request.chunk = chunk.data();
        Call(32, ui, &request);
        return request.failed ? std::vector<std::uint8_t>() : chunk;
    }

    bool Restore(std::vector<std::uint8_t> chunk) {
        HostRecords::State request{};
        request.request = 3;
        request.size = static_cast<std::uint32_t>(chunk.size());
        request.chunk = chunk.data();
        // The status is HostStatusOk even for a state that is refused, which only the failed field
        // shows.
        EXPECT_EQ(Call(32, ui, &request), HostStatusOk);
        return !request.failed;
    }

    std::string trackName; // none while it is empty

    // Gives the editor the size that it asks for; without it the editor can't ask.
    std::function<void(HostRecords::EditorSize)> resizeEditor;
    bool isBusy = false; // and refuses any size

    // How often the plug-in has made each call, and the records of some.
    std::map<unsigned, int> calls;
    std::vector<HostRecords::ParameterNotification> notifications;
    std::vector<std::pair<unsigned, std::uint32_t>> latencies; // side, samples
    std::vector<HostRecords::ParameterMouseEvent> mouseEvents; // all taken
    std::vector<HostRecords::EditorSize> editorSizes;          // asked for

private:
    // Runs on whichever thread the plug-in calls from, so counting and recording happen under the
    // mutex.
    static int Hook(unsigned magic, unsigned opcode, unsigned index, PluginHookInstance* host, void* record) {
        EXPECT_EQ(magic, PluginCoreMagic);
        auto& self = *reinterpret_cast<FakeHost*>(host);
        std::unique_lock lock(self.mutex);
        ++self.calls[opcode];
        if (opcode == 1)
            self.notifications.push_back(*static_cast<HostRecords::ParameterNotification*>(record));
        if (opcode == 2)
            self.latencies.emplace_back(index, *static_cast<std::uint32_t*>(record));
        // Tells the plug-in whether the host can resize: 1 only when a test has set resizeEditor.
        if (opcode == 10)
            *static_cast<std::uint8_t*>(record) = self.resizeEditor != nullptr;
        if (opcode == 11)
            self.editorSizes.push_back(*static_cast<HostRecords::EditorSize*>(record));
        if (opcode == 15) {
            auto& event = *static_cast<HostRecords::ParameterMouseEvent*>(record);
            self.mouseEvents.push_back(event);
            event.handled = 1;
        }
        // The record points into trackName itself, so the name must stay unchanged while the
        // plug-in reads it. Without a name the record is left as it came.
        if (opcode == 14 && !self.trackName.empty())
            *static_cast<HostRecords::TrackName*>(record) = {
                1, static_cast<std::uint32_t>(self.trackName.size()), self.trackName.c_str()};
        // resizeEditor may call the plug-in, which may call Hook again on the same thread. The
        // mutex isn't recursive, so holding it here would deadlock.
        lock.unlock();
        // The size has been counted and recorded by now, so tests see the request of a busy host
        // as well.
        if (opcode == 11 && self.isBusy)
            return 1;
        if (opcode == 11 && self.resizeEditor)
            self.resizeEditor(*static_cast<HostRecords::EditorSize*>(record));
        return 0;
    }

    // Guards the counts and the recorded lists.
    std::mutex mutex;
    PluginCore* instance = nullptr;
};

} // namespace TestSupport
