// Lets the blend pad's node set the levels of the reverb's three sections.
#pragma once

#include "Product/Views/Pads/BlendNodeViewControllers.h"
#include "Product/Views/Pads/PadNodeViewDelegate.h"

#include <functional>

namespace OrvelReverb {

class BlendNodeViewDelegate : public PadNodeViewDelegate {
public:
    // The callback, if there is one, hears of each press.
    explicit BlendNodeViewDelegate(const BlendNodeViewControllers& viewControllers,
                                   std::function<void()> touchedCallback = {});

    const BlendNodeViewControllers& GetControllers() const { return controllers; }

    Kelvane::Point GetNodePosition(Kelvane::NodeView& view, int index) override;

    Kelvane::Point GetDefaultNodePosition(Kelvane::NodeView&) override { return {0.5f, 0.5f}; }

    bool CanMoveNode(Kelvane::NodeView& view, Kelvane::Node& moved) override;
    void DidLayoutNodes(Kelvane::NodeView& view) override;

protected:
    Kelvane::Point MoveTo(Kelvane::Point point) override;

private:
    const BlendNodeViewControllers controllers;
    const std::function<void()> touched;
};

} // namespace OrvelReverb
