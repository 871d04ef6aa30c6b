// Tells the view that draws an equaliser's curves about its bands.
#pragma once

#include "DSP/Primitives/FilterDesign/IIRDesign.h"
#include "DSP/Primitives/Spectral/FilterResponseSpec.h"
#include "VyxBase/Util/Signal.h"

#include <vector>

namespace Kelvane {

// Bands count from 0, and their number never changes. A band's own curve shows it as the user set it; the
// composite is the sum of what is in effect, where a band may differ from its own curve. [main thread]
class EQCurveViewReporter {
public:
    EQCurveViewReporter() = default;
    virtual ~EQCurveViewReporter() = default;
    EQCurveViewReporter(const EQCurveViewReporter&) = delete;
    EQCurveViewReporter& operator=(const EQCurveViewReporter&) = delete;

    // Signals about a band are emitted with the band, and some with its new state.
    Connectable<int>& GetBandChangedSignal() { return bandChanged; }

    Connectable<int>& GetCompositeChangedSignal() { return compositeChanged; }

    Connectable<int, bool>& GetBandVisibilityChangedSignal() { return bandVisibilityChanged; }

    Connectable<int, bool>& GetBandSelectionChangedSignal() { return bandSelectionChanged; }

    Connectable<int, bool>& GetBandActiveChangedSignal() { return bandActiveChanged; }

    Connectable<>& GetGroupDelayOffsetChangedSignal() { return groupDelayOffsetChanged; }

    virtual int GetNumBands() const = 0;
    virtual const std::vector<int>& GetSelectedBands() const = 0;
    virtual bool IsBandVisible(int band) const = 0;
    virtual bool IsBandActive(int band) const = 0;

    // Whether the band has 0 dB everywhere, as far as known without its coefficients.
    virtual bool IsBandFlat(int band) const = 0;
    virtual float GetBandFrequency(int band) const = 0; // Hz
    virtual float GetBandGain(int band) const = 0;      // dB
    virtual DSP::FilterResponseSpec GetBandCoefficients(int band, DSP::IIRDesign& design) const = 0;

    virtual bool IsCompositeBandFlat(int band) const { return IsBandFlat(band); }

    // Whether the band gives the composite what its own curve shows.
    virtual bool CompositeMatchesBand(int /*band*/) const { return true; }

    virtual float GetCompositeBandFrequency(int band) const { return GetBandFrequency(band); }

    virtual float GetCompositeBandGain(int band) const { return GetBandGain(band); }

    virtual DSP::FilterResponseSpec GetCompositeBandCoefficients(int band, DSP::IIRDesign& design) const {
        return GetBandCoefficients(band, design);
    }

    // In seconds; subtracted from the group delays that are shown.
    virtual float GetGroupDelayOffset() const { return 0; }

protected:
    Signal<int> bandChanged;
    Signal<int> compositeChanged;
    Signal<int, bool> bandVisibilityChanged;
    Signal<int, bool> bandSelectionChanged;
    Signal<int, bool> bandActiveChanged;
    Signal<> groupDelayOffsetChanged;
};

} // namespace Kelvane
