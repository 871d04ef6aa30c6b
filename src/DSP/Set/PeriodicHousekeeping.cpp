/*
 * Calls Process with no frames on the elements in turn, at a pace set by their number and the
 * block's length. A countdown in frames leads to single visits, while a long block or a large map
 * earns several at once.
 */
#include "DSP/Set/PeriodicHousekeeping.h"

#include "DSP/Element/Element.h"

#include <algorithm>
#include <iterator>

namespace DSP {

namespace {

constexpr std::int32_t period = 81920;

void Visit(HousekeepingState& state, std::int32_t visits, const ElementMap& elements) {
    const auto count = static_cast<std::int32_t>(elements.size());
    // The map may have shrunk since the last block, and an old cursor would step past its end.
    state.cursor = std::min(state.cursor, count - 1);
    auto element = std::next(elements.begin(), state.cursor);
    for (; visits > 0; --visits) {
        element->second->Process(0, nullptr);
        state.cursor = (state.cursor + 1) % count;
        if (++element == elements.end())
            element = elements.begin();
    }
}

} // namespace

void RunPeriodicHousekeeping(HousekeepingState& state, std::uint32_t frames, const ElementMap& elements) {
    const auto count = static_cast<std::int32_t>(elements.size());
    if (count == 0) {
        state = {};
        return;
    }
    // With 40 elements and 512 frames this is 20480, so one visit falls due every 81920 / 40 =
    // 2048 frames, or four blocks.
    const auto total = static_cast<std::int32_t>(static_cast<std::uint32_t>(count) * frames);
    if (total < period) {
        state.countdown -= static_cast<std::int32_t>(frames);
        if (state.countdown > 0)
            return;
        state.countdown = period / count;
        Visit(state, 1, elements);
        return;
    }
    state.countdown = 0;
    const auto visits = total / period;
    if (visits < count) {
        Visit(state, visits, elements);
        return;
    }
    state.cursor = 0;
    Visit(state, count, elements);
}

} // namespace DSP
