/*
 * Keeps a copy of each band's values and tells the views which curves to redraw. A parameter's
 * signal updates the copy and then calls a handler, which emits the change of the band's own
 * curve, of its part in the composite curve, or both. When the views ask for coefficients, they
 * are designed from these copies. The composite part may differ from the band's own curve: it can
 * use the alternate frequency and gain, and a disabled band adds nothing to it.
 */
#include "Kelvane/Audio/Drovel/EQCurveViewReporterImpl.h"

#include <utility>

namespace Drovel {

namespace {

EQCurveViewOptions FillFunctions(EQCurveViewOptions options) {
    if (!options.alternateGainFunction)
        options.alternateGainFunction = [](float, unsigned) { return 1.0F; };
    if (!options.flatAtZeroGain)
        options.flatAtZeroGain = [](unsigned) { return false; };
    // Without a designer every curve gets an empty response.
    if (!options.coefficientDesigner)
        options.coefficientDesigner = [](const EQBandDesign&, DSP::IIRDesign&) {
            return DSP::FilterResponseSpec();
        };
    return options;
}

} // namespace

EQCurveViewReporterImpl::EQCurveViewReporterImpl(EQCurveViewOptions curveOptions,
                                                 EQController& bandController,
                                                 SelectedBandsController& selection,
                                                 std::function<bool()> alternateActive)
    : options(FillFunctions(std::move(curveOptions))),
      selectedBands(selection),
      isAlternateActive(std::move(alternateActive)) {
    for (int i = 0; i < bandController.GetBandCount(); ++i) {
        EQBandController& band = bandController.GetBand(i);
        const auto& params = band.GetOptions();
        // The values are matched to Band's fields by position, so their order must follow its
        // declaration.
        bands.push_back({band, band.GetFrequency(), band.GetGain(), band.GetQ(), band.GetShape(),
                         band.GetGainMode(), params.enabled.GetValue(), params.shown.GetValue(),
                         params.useAlternateFrequency.GetValue(), params.alternateUsesOwnGain.GetValue(),
                         band.GetAlternateFrequency(), band.GetAlternateGain()});
    }
    // Connected once all copies exist, since the handlers look up their band by index.
    for (int i = 0; i < GetNumBands(); ++i)
        Follow(i);
    selection.GetBandSelectionChangedSignal().Connect(
        *this, [this](int band, bool selected) { bandSelectionChanged(band, selected); });
}

template <typename Param, typename T>
void EQCurveViewReporterImpl::Follow(Param* param, int band, T Band::* field,
                                     void (EQCurveViewReporterImpl::*handler)(int)) {
    // A missing parameter can't change, so the copy keeps the value that stands for it.
    if (param)
        param->GetValueSignal().Connect(*this, [this, band, field, handler](const T& value) {
            // The copy is updated before the handler runs, because the handler and the views it
            // alerts read it. A signal that repeats the old value, such as 440 after 440, goes no
            // further.
            if (std::exchange(At(band).*field, value) != value)
                (this->*handler)(band);
        });
}

void EQCurveViewReporterImpl::Follow(int band) {
    using Self = EQCurveViewReporterImpl;
    EQBandController& controller = At(band).controller;
    const auto& params = controller.GetOptions();
    Follow(params.frequency.param, band, &Band::frequency, &Self::OnCurveChanged);
    Follow(params.gain.param, band, &Band::gain, &Self::OnCurveChanged);
    Follow(params.q.param, band, &Band::q, &Self::OnCurveChanged);
    Follow(params.shape.param, band, &Band::shape, &Self::OnCurveChanged);
    Follow(params.enabled.param, band, &Band::enabled, &Self::OnEnabledChanged);
    Follow(params.shown.param, band, &Band::shown, &Self::OnShownChanged);
    Follow(params.useAlternateFrequency.param, band, &Band::useAlternateFrequency,
           &Self::OnUseAlternateFrequencyChanged);
    Follow(params.alternateUsesOwnGain.param, band, &Band::alternateUsesOwnGain,
           &Self::OnAlternateUsesOwnGainChanged);
    Follow(params.gainMode.param, band, &Band::gainMode, &Self::OnGainModeChanged);
    // Has no copy to compare with, so every signal counts as a change of the curve.
    if (params.curveParam)
        params.curveParam->GetValueSignal().Connect(*this,
                                                    [this, band](const float&) { OnCurveChanged(band); });
    // The alternates play no part in the band's own curve, so only the composite is reported.
    controller.GetAlternateFrequencyChangedSignal().Connect(*this, [this, band](float frequency) {
        At(band).alternateFrequency = frequency;
        compositeChanged(band);
    });
    controller.GetAlternateGainChangedSignal().Connect(*this, [this, band](float gain) {
        At(band).alternateGain = gain;
        compositeChanged(band);
    });
}

void EQCurveViewReporterImpl::OnCurveChanged(int band) {
    bandChanged(band);
    // A disabled band is flat in the composite, whatever its values are.
    if (At(band).enabled)
        compositeChanged(band);
}

// Asks the parameters, not the copies, so the result doesn't depend on which copy has been updated
// already. The band controller's own alternate gain is left as it was.
void EQCurveViewReporterImpl::UpdateAlternateGain(Band& band) {
    band.alternateGain =
        options.alternateGainFunction(band.controller.GetGain(), band.controller.GetGainMode());
}

void EQCurveViewReporterImpl::OnEnabledChanged(int band) {
    Band& changed = At(band);
    const bool isEnabled = changed.enabled;
    // While the band was off, changes of the gain mode were skipped, so the alternates start
    // afresh from the current values. This comes before the signals, whose receivers may ask for
    // the composite at once.
    if (isEnabled && !changed.alternateUsesOwnGain)
        UpdateAlternateGain(changed);
    if (isEnabled && changed.useAlternateFrequency)
        changed.alternateFrequency = changed.controller.GetFrequency();
    bandChanged(band);
    // Needed in both directions: switching off takes the band out of the composite, switching on
    // puts it back.
    compositeChanged(band);
    bandActiveChanged(band, isEnabled);
}

void EQCurveViewReporterImpl::OnShownChanged(int band) { bandVisibilityChanged(band, At(band).shown); }

void EQCurveViewReporterImpl::OnUseAlternateFrequencyChanged(int band) {
    Band& changed = At(band);
    // Nothing to show yet; OnEnabledChanged sets the alternate frequency when the band is switched
    // on.
    if (!changed.enabled)
        return;
    // Switching on therefore moves nothing and needs no signal. Switching off may: with 440 Hz of
    // its own and an alternate of 600, the composite falls back to 440.
    if (changed.useAlternateFrequency) // the alternate starts at the band's own
        changed.alternateFrequency = changed.controller.GetFrequency();
    else
        compositeChanged(band);
}

void EQCurveViewReporterImpl::OnAlternateUsesOwnGainChanged(int band) {
    Band& changed = At(band);
    // The stored gain may be out of date, as OnGainModeChanged leaves it alone while the band's
    // own gain is in use.
    if (!changed.alternateUsesOwnGain)
        UpdateAlternateGain(changed);
    if (changed.enabled)
        compositeChanged(band);
}

void EQCurveViewReporterImpl::OnGainModeChanged(int band) {
    Band& changed = At(band);
    // In both cases the mode has no effect on the composite now, and the handlers that end them
    // compute the gain again. The band's own curve never depends on the mode, so bandChanged isn't
    // emitted.
    if (!changed.enabled || changed.alternateUsesOwnGain)
        return;
    UpdateAlternateGain(changed);
    compositeChanged(band);
}

bool EQCurveViewReporterImpl::IsBandFlat(int band) const {
    // Zero gain alone isn't enough: some shapes still filter at 0 dB, and the function tells which
    // don't.
    return At(band).gain == 0 && options.flatAtZeroGain(At(band).shape);
}

bool EQCurveViewReporterImpl::IsCompositeBandFlat(int band) const {
    return !At(band).enabled || (GetCompositeBandGain(band) == 0 && options.flatAtZeroGain(At(band).shape));
}

bool EQCurveViewReporterImpl::CompositeMatchesBand(int band) const {
    // Two flat curves are equal even if their frequencies differ, say 440 and 600 Hz, which the
    // comparison below would take for a difference.
    if (IsBandFlat(band) && IsCompositeBandFlat(band))
        return true;
    return GetCompositeBandGain(band) == GetBandGain(band) &&
           GetCompositeBandFrequency(band) == GetBandFrequency(band);
}

float EQCurveViewReporterImpl::GetCompositeBandFrequency(int band) const {
    const Band& asked = At(band);
    // Both the band's switch and the common state must allow the alternate; otherwise the
    // composite follows the band's own frequency.
    return asked.useAlternateFrequency && IsAlternateActive() ? asked.alternateFrequency : asked.frequency;
}

float EQCurveViewReporterImpl::GetCompositeBandGain(int band) const {
    const Band& asked = At(band);
    // Comes first because it holds whether or not the alternate is active.
    if (asked.alternateUsesOwnGain)
        return asked.gain;
    // An active alternate uses the stored gain, which may have been set from outside. Otherwise
    // the gain is computed anew from the copies, so it follows each change of gain or mode.
    return IsAlternateActive() ? asked.alternateGain
                               : options.alternateGainFunction(asked.gain, asked.gainMode);
}

DSP::FilterResponseSpec EQCurveViewReporterImpl::GetBandCoefficients(int band, DSP::IIRDesign& design) const {
    // A flat band gets the empty response without the designer being called.
    if (IsBandFlat(band))
        return {};
    return Design(band, GetBandFrequency(band), GetBandGain(band), design);
}

DSP::FilterResponseSpec EQCurveViewReporterImpl::GetCompositeBandCoefficients(int band,
                                                                              DSP::IIRDesign& design) const {
    if (IsCompositeBandFlat(band))
        return {};
    return Design(band, GetCompositeBandFrequency(band), GetCompositeBandGain(band), design);
}

// Own and composite curves share shape, Q and ranges; just the frequency and gain passed in set
// them apart.
DSP::FilterResponseSpec EQCurveViewReporterImpl::Design(int band, float frequency, float gain,
                                                        DSP::IIRDesign& design) const {
    const Band& asked = At(band);
    // Matched by position to EQBandDesign's fields, so the order matters. Frequency and gain are
    // both doubles, and the compiler wouldn't notice if they were swapped.
    return options.coefficientDesigner({asked.shape, static_cast<double>(design.GetSampleRate()),
                                        static_cast<double>(frequency), static_cast<double>(gain),
                                        static_cast<double>(asked.q), asked.alternateUsesOwnGain,
                                        asked.controller.GetGainRange(), asked.controller.GetQRange()},
                                       design);
}

} // namespace Drovel
