// Lets the blend pad's node set the levels of the reverb's three sections.
#pragma once

#include "Product/Views/Pads/PadNodeViewDelegate.h"
#include "Product/Views/Reverb/ReverbSection.h"

#include <functional>

namespace OrvelReverb {

class BlendNodeViewDelegate : public PadNodeViewDelegate {
public:
    // The callback, if there is one, is called at each press.
    explicit BlendNodeViewDelegate(const ReverbSections& reverbSections,
                                   std::function<void()> touchedCallback = {});

    const ReverbSections& GetSections() const { return sections; }

    Kelvane::Point GetNodePosition(Kelvane::NodeView& view, int index) override;

    Kelvane::Point GetDefaultNodePosition(Kelvane::NodeView&) override { return {0.5f, 0.5f}; }

    bool CanMoveNode(Kelvane::NodeView& view, Kelvane::Node& moved) override;
    void DidLayoutNodes(Kelvane::NodeView& view) override;

protected:
    Kelvane::Point MoveTo(Kelvane::Point point) override;

private:
    const ReverbSections sections;
    const std::function<void()> touched;
};

} // namespace OrvelReverb
