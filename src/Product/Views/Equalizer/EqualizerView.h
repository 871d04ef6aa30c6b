// The display of one equaliser: its bands as nodes and curves over the spectrum of its output.
#pragma once

#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"
#include "VyxBase/Util/String.h"

#include <memory>

namespace Drovel {
class EQNodeViewDelegate;
}

namespace Fennick {
template <typename W>
class View;
}

namespace Kelvane {
class Pane;
}

namespace UI {
class FreqScale;
class MagScale;
class SmoothMultiSpectrumUI;
} // namespace UI

namespace OrvelReverb {

class EqualizerViewController;

// Call CreateSpectrumView, then SetController, each once, before the view is in a window. [main thread]
class EqualizerView final : public Kelvane::View, public Kelvane::ViewHierarchyListener {
public:
    explicit EqualizerView(const Kelvane::Rect& viewFrame = {});
    ~EqualizerView() override;

    // The streamer is the processing element whose audio the spectrum shows.
    void CreateSpectrumView(int channelCount, const String& streamerName, float sampleRate);
    void SetController(const std::shared_ptr<EqualizerViewController>& newController);

    // As large as the display, between the spectrum and the curves.
    Kelvane::View& GetSpectrumUnderlay() const { return *spectrumUnderlay; }

    // The cover dims the display and keeps the mouse from it.
    void SetCoverShown(bool isShown);

    void ViewDidMoveToWindow() override;

protected:
    void layoutChildren() override;

private:
    using SpectrumView = Fennick::View<UI::SmoothMultiSpectrumUI>;

    std::shared_ptr<Kelvane::View> MakeCurveView() const;
    std::shared_ptr<Kelvane::View> MakeNodeView();
    std::shared_ptr<Kelvane::View> MakeGrid() const;
    std::shared_ptr<Kelvane::View> MakeLevelRuler() const;
    std::shared_ptr<Kelvane::View> MakeFrequencyRuler() const;

    std::shared_ptr<EqualizerViewController> controller;
    const std::shared_ptr<UI::FreqScale> freqScale;
    const std::shared_ptr<UI::MagScale> curveMagScale;
    const std::shared_ptr<UI::MagScale> spectrumMagScale;
    std::shared_ptr<Drovel::EQNodeViewDelegate> nodeViewDelegate;
    const std::shared_ptr<Kelvane::Pane> coverPane;
    const std::shared_ptr<Kelvane::View> spectrumUnderlay;
    std::shared_ptr<SpectrumView> spectrumView; // holds the views that use all those above
    String streamer;
};

} // namespace OrvelReverb
