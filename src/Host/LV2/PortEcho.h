// Keeps a control port from setting back what the editor has just changed.
#pragma once

#include <atomic>
#include <cstdint>

// The host writes each value of the editor to the port, but late: until the last one has arrived there, the
// port tells nothing new.
class PortEcho {
public:
    PortEcho() = default;

    // For a vector that is filled before the audio starts.
    PortEcho(PortEcho&& other) noexcept : state(other.state.load()) {}

    // By the editor. [UI side]
    void BeginGesture() {
        Change([](State& next) { next.isGrabbed = true; });
    }

    void EndGesture() {
        Change([](State& next) { next.isGrabbed = false; });
    }

    void Expect(float value) {
        Change([value](State& next) {
            next.value = value;
            next.isExpected = true;
        });
    }

    // Whether the port's value is the host's own. [audio thread]
    bool IsNews(float portValue, std::uint32_t frames, std::uint32_t patience) {
        auto current = state.load();
        if (!current.isGrabbed && !current.isExpected) {
            waited = 0;
            return true;
        }
        if (current.isGrabbed) {
            waited = 0;
            return false;
        }
        // Some hosts round the value, or refuse it.
        waited += frames;
        if (portValue != current.value && waited < patience)
            return false;
        waited = 0;
        state.compare_exchange_strong(current, State{});
        return false;
    }

private:
    struct State {
        float value = 0;
        std::uint16_t isGrabbed = false;
        std::uint16_t isExpected = false; // the value hasn't been at the port yet
    };

    static_assert(std::atomic<State>::is_always_lock_free);

    template <typename Function>
    void Change(Function change) {
        auto current = state.load();
        auto next = current;
        do {
            next = current;
            change(next);
        } while (!state.compare_exchange_weak(current, next));
    }

    std::atomic<State> state{};
    std::uint32_t waited = 0; // frames
};
