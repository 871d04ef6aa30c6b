#include "DSP/Valdor/Tail/InterpolationTable.h"

#include "DSP/Primitives/PolyphaseInterpolator.h"

#include <algorithm>
#include <cassert>

namespace DSP::Valdor {

InterpolationTable::InterpolationTable() : rows(phaseCount) {
    const auto design =
        designPolyphaseInterpolator({.phases = phaseCount, .taps = {}, .cutoff = 1, .beta = 12});
    assert(design.length == margin);
    for (unsigned p = 0; p < phaseCount; ++p) {
        // The first phase has a tap more, which is as good as 0.
        const auto& [offset, taps] = design.table[p];
        std::copy_n(taps.begin() + (offset - int(firstTap)), tapCount, rows[p].taps);
    }
}

const InterpolationTable& InterpolationTable::Get() {
    static const InterpolationTable table;
    return table;
}

} // namespace DSP::Valdor
