// The display of one equaliser: its bands as nodes and curves over the spectrum of what passes it.
#pragma once

#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MagScale.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"
#include "VyxBase/Util/String.h"

#include <memory>

namespace Drovel {
class EQCurveViewReporterImpl;
class EQNodeViewDelegate;
} // namespace Drovel

namespace Fennick {
template <typename W>
class View;
}

namespace Kelvane {
class EQCurveView;
class FloatScale;
class NodeView;
class Pane;
class SpectrumViewServices;
} // namespace Kelvane

namespace UI {
class Canvas;
class SmoothMultiSpectrumUI;
} // namespace UI

namespace OrvelReverb {

class EqualizerViewController;

// First comes CreateSpectrumView, then SetController, each once, then the window. [main thread]
class EqualizerView final : public Kelvane::View, public Kelvane::ViewHierarchyListener {
public:
    explicit EqualizerView(const Kelvane::Rect& viewFrame = {});
    ~EqualizerView() override;

    // The streamer is the processing element whose audio the spectrum shows.
    void CreateSpectrumView(UI::Canvas& canvas, int channelCount, const String& streamer, float sampleRate);
    void SetController(const std::shared_ptr<EqualizerViewController>& newController);

    // Between the spectrum and the curves; covers the whole display.
    Kelvane::View& GetSpectrumUnderlay() const { return *spectrumUnderlay; }

    // Dims the display and keeps the mouse from it.
    void SetCoverShown(bool shown);

    void ViewDidMoveToWindow() override;

protected:
    void layoutChildren() override;

private:
    using SpectrumView = Fennick::View<UI::SmoothMultiSpectrumUI>;

    void AddCurveView();
    std::shared_ptr<Kelvane::View> MakeGrid() const;
    std::shared_ptr<Kelvane::View> MakeLevelRuler() const;
    std::shared_ptr<Kelvane::View> MakeFrequencyRuler() const;

    std::shared_ptr<EqualizerViewController> controller;
    UI::FreqScale freqScale{"Freq Scale"};
    UI::MagScale curveMagScale{"Mag Scale Curve"};
    UI::MagScale spectrumMagScale{"Mag Scale Spectrum"};
};

} // namespace OrvelReverb
