// One equaliser: its curve, with the learning controls above and the selected band's values below.
#pragma once

#include "Kelvane/View.h"
#include "VyxBase/Util/Trackable.h"

#include <memory>

namespace OrvelReverb {

class BandBar;
class EqualizerPanelController;
class EqualizerView;
class LearnControls;

class EqualizerPanel : public Kelvane::View {
public:
    explicit EqualizerPanel(const Kelvane::Rect& viewFrame = {});
    ~EqualizerPanel() override;

    void Init() override;

    // Called once, after the curve view has its spectrum.
    void SetController(const std::shared_ptr<EqualizerPanelController>& controller);

    EqualizerView& GetEqualizerView() const { return *equalizerView; }

    // Beside the learning controls, empty at first.
    Kelvane::View& GetLeftColumn() const { return *leftColumn; }

private:
    std::shared_ptr<Kelvane::View> leftColumn;
    std::shared_ptr<LearnControls> learnControls;
    std::shared_ptr<EqualizerView> equalizerView;
    std::shared_ptr<BandBar> bandBar;
    Tracker tracker;
};

} // namespace OrvelReverb
