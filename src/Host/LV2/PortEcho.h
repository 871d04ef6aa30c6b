// What a control port and the core have last agreed on: keeps the port from setting back what the editor or a
// restored state has just changed.
#pragma once

#include <atomic>
#include <cmath>
#include <cstdint>

// The host writes the editor's values to the port late, and restored ones whenever it likes (in Ardour 7.3,
// after the state). Until the value has arrived, or is overdue, the port is out of date. After that, a
// different value there is the host's own. A restored value is awaited only until the port changes.
class PortEcho {
public:
    explicit PortEcho(float value) : agreed(value) {}

    // For a vector that is filled before the audio starts.
    PortEcho(PortEcho&& other) noexcept : state(other.state.load()), agreed(other.agreed) {}

    // For the editor. [UI side]
    void BeginGesture() {
        Change([](State& next) { next.isGrabbed = true; });
    }

    void EndGesture() {
        Change([](State& next) { next.isGrabbed = false; });
    }

    void Expect(float value) {
        Change([value](State& next) {
            next.value = value;
            next.wait = Wait::ForHost;
        });
    }

    // The host has been told this value: its time to write it to the port begins now.
    void HandOver(float value) {
        Change([value](State& next) {
            if (next.wait == Wait::ForHost && next.value == value)
                next.wait = Wait::ForPort;
        });
    }

    // The core has a value that the host knows already. Before the first block the host hardly needs time to
    // write it to the port: a different value that stays there is the start of a lane.
    void Restore(float value, bool hasRun) {
        Change([=](State& next) {
            next.value = value;
            next.wait = hasRun ? Wait::ForRestoredPort : Wait::ForFirstPort;
        });
    }

    // Whether the user holds the control, or the host might not have taken over its value yet.
    bool IsBusy(bool hostHadItsTime) const {
        const auto current = state.load();
        return current.isGrabbed || current.wait == Wait::ForHost ||
               (current.wait == Wait::ForPort && !hostHadItsTime);
    }

    // Whether the port has a value of the host's own. [audio thread]
    bool IsNews(float portValue, std::uint32_t frames, std::uint32_t patience) {
        auto current = state.load();
        if (current != seen)
            waited = 0;
        seen = current;
        if (current.wait == Wait::ForHost)
            return false;
        if (current.wait != Wait::No) {
            const bool hasArrived = IsSame(portValue, current.value);
            // Earlier values of a drag may come first.
            const bool isLate = current.wait == Wait::ForPort || portValue == agreed;
            waited += frames;
            if (current.wait == Wait::ForFirstPort)
                patience /= 50;
            if (!hasArrived && (current.isGrabbed || (isLate && waited < patience)))
                return false;
            if (!state.compare_exchange_strong(current, {.isGrabbed = current.isGrabbed}))
                return false;
            agreed = hasArrived ? portValue : current.value;
        }
        if (current.isGrabbed || portValue == agreed)
            return false;
        agreed = portValue;
        return true;
    }

    // Allows for rounding: hosts keep texts (of six digits in Qtractor 0.9), or fractions of the range.
    static bool IsSame(float a, float b) { return std::fabs(a - b) <= 1e-5f + 1e-4f * std::fabs(b); }

private:
    enum class Wait : std::uint16_t { No, ForHost, ForPort, ForRestoredPort, ForFirstPort };

    struct State {
        float value = 0; // that is waited for
        std::uint16_t isGrabbed = false;
        Wait wait = Wait::No;

        bool operator==(const State&) const = default;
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

    // [audio thread]
    State seen{};
    float agreed;
    std::uint32_t waited = 0; // frames
};
