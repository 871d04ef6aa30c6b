// The latencies that the host has been told, one for each side of the instance.
#pragma once

#include "DSP/Element/ElementThreadID.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <atomic>
#include <cstdint>
#include <optional>

class LatencyReport : noncopyable {
public:
    // What the user's settings make of the elements' latency.
    struct Policy {
        bool isCompensated = true;
        std::optional<std::uint32_t> frozen{};
    };

    explicit LatencyReport(const Policy& latencyPolicy) : policy(latencyPolicy) {}

    // [any thread]
    std::uint32_t Get(DSP::ElementThreadID side) const { return reported[Index(side)]; }

    // Takes the sum of the elements' latencies. True when the host has to hear of it. [the thread of the
    // side]
    bool Update(DSP::ElementThreadID side, std::uint32_t latency) {
        const auto value = policy.isCompensated ? policy.frozen.value_or(latency) : 0;
        return reported[Index(side)].exchange(value) != value;
    }

    // Asks the given side to check its elements again; each request is taken once.
    void RequestCheck(DSP::ElementThreadID side) { checkRequested[Index(side)] = true; }

    bool TakeCheckRequest(DSP::ElementThreadID side) { return checkRequested[Index(side)].exchange(false); }

private:
    static std::size_t Index(DSP::ElementThreadID side) { return static_cast<std::size_t>(side); }

    const Policy policy;
    std::array<std::atomic<std::uint32_t>, 2> reported{};
    std::array<std::atomic<bool>, 2> checkRequested{};
};
