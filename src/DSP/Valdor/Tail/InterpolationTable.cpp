#include "DSP/Valdor/Tail/InterpolationTable.h"

#include "DSP/Primitives/PolyphaseInterpolator.h"

#include <algorithm>
#include <cassert>

namespace DSP::Valdor {

InterpolationTable::InterpolationTable() : rows(rowCount + 1) {
    const auto design =
        designPolyphaseInterpolator({.phases = rowCount, .taps = {}, .cutoff = 1, .beta = 12});
    assert(design.length == margin && design.table.size() == rows.size());
    for (std::size_t r = 0; r < rows.size(); ++r) {
        // The first and the last filter have a tap more, which is as good as 0.
        const auto& [offset, taps] = design.table[r];
        std::copy_n(taps.begin() + (offset - int(firstTap)), tapCount, rows[r].taps);
    }
}

const InterpolationTable& InterpolationTable::Get() {
    static const InterpolationTable table;
    return table;
}

} // namespace DSP::Valdor
