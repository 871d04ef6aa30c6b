// Lets the chorus pad's node set the rate, to the right, and the depth, upwards.
#pragma once

#include "Product/Views/Pads/PadNodeViewDelegate.h"

namespace OrvelReverb {

struct ChorusNodeViewControllers {
    Controller::FloatParam* depth = nullptr;
    Controller::FloatParam* rate = nullptr;
};

class ChorusNodeViewDelegate : public PadNodeViewDelegate {
public:
    explicit ChorusNodeViewDelegate(const ChorusNodeViewControllers& viewControllers);

    const ChorusNodeViewControllers& GetControllers() const { return controllers; }

    Kelvane::Point GetNodePosition(Kelvane::NodeView& view, int index) override;
    Kelvane::Point GetDefaultNodePosition(Kelvane::NodeView& view) override;

protected:
    Kelvane::Point MoveTo(Kelvane::Point point) override;
    void ResetParams() override;

private:
    const ChorusNodeViewControllers controllers;
};

} // namespace OrvelReverb
