// Which bands of an equaliser the user has selected.
#pragma once

#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <vector>

namespace Drovel {

// [main thread]
class SelectedBandsController : public Trackable, noncopyable {
public:
    // The band, and whether it is selected now.
    Connectable<int, bool>& GetBandSelectionChangedSignal() { return bandSelectionChanged; }

    // Emitted after the signals for single bands, and even if nothing has changed.
    Connectable<>& GetSelectionChangedSignal() { return selectionChanged; }

    // In ascending order.
    const std::vector<int>& GetSelectedBands() const { return selectedBands; }

    void SetSelectedBands(std::vector<int> bands);

private:
    Signal<int, bool> bandSelectionChanged;
    Signal<> selectionChanged;
    std::vector<int> selectedBands;
};

} // namespace Drovel
