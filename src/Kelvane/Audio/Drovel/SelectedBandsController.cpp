/*
 * Replaces the selection, which is stored before any signal goes out, so a listener that reads it
 * back gets the new bands.
 */
#include "Kelvane/Audio/Drovel/SelectedBandsController.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Drovel {

void SelectedBandsController::SetSelectedBands(std::vector<int> bands) {
    // std::set_difference needs both lists sorted. Going from {1, 3} to {3, 2} adds 2 and removes
    // 1.
    std::sort(bands.begin(), bands.end());
    const std::vector<int> former = std::exchange(selectedBands, bands);
    std::vector<int> added, removed;
    std::set_difference(bands.begin(), bands.end(), former.begin(), former.end(), std::back_inserter(added));
    std::set_difference(former.begin(), former.end(), bands.begin(), bands.end(),
                        std::back_inserter(removed));
    for (const int band : added)
        bandSelectionChanged(band, true);
    for (const int band : removed)
        bandSelectionChanged(band, false);
    selectionChanged();
}

} // namespace Drovel
