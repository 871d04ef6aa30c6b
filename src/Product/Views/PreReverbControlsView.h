// The panel for what acts before the reverb: its delay and the smoothing of transients.
#pragma once

#include "Kelvane/Pane.h"

#include <memory>

namespace Controller {
class BoolParam;
class EnumParam;
class FloatParam;
} // namespace Controller

namespace Kelvane {
class Button;
class ScrollGauge;
} // namespace Kelvane

namespace OrvelReverb {

class TempoSyncedScrollGauge;

class PreReverbControlsView : public Kelvane::Pane {
public:
    explicit PreReverbControlsView(const Kelvane::Rect& viewFrame = {});

    // Null leaves a control without its parameter.
    void ConnectControllers(Controller::BoolParam* smoothingBypass, Controller::FloatParam* smoothingAmount,
                            Controller::BoolParam* preDelaySync, Controller::EnumParam* syncedPreDelay,
                            Controller::FloatParam* freePreDelay);

private:
    const std::shared_ptr<Kelvane::Button> smoothPowerButton;
    const std::shared_ptr<Kelvane::ScrollGauge> smoothGauge;
    const std::shared_ptr<TempoSyncedScrollGauge> preDelayGauge;
};

} // namespace OrvelReverb
