// Lets the place of a pad's only node control some parameters.
#pragma once

#include "Controller/FloatParam.h"
#include "Controller/GrabbedParamHandle.h"
#include "Kelvane/Audio/Nodes/NodeViewDelegate.h"
#include "Product/Views/Pads/PadNode.h"

#include <memory>
#include <vector>

namespace OrvelReverb {

// The parameters belong to others and must outlive this object. The node follows them.
class PadNodeViewDelegate : public Kelvane::NodeViewDelegate {
public:
    PadNodeViewDelegate(std::shared_ptr<PadNode> padNode, std::vector<Controller::FloatParam*> padParams);

    int NumNodes(Kelvane::NodeView&) override { return 1; }

    std::shared_ptr<Kelvane::Node> MakeNode(Kelvane::NodeView& view, int index) override;

    // From press to release there is one gesture on each parameter.
    bool CanMoveNode(Kelvane::NodeView& view, Kelvane::Node& moved) override;
    void DidEndMovingNode(Kelvane::NodeView& view, Kelvane::Node& moved) override;
    Kelvane::Point ConstrainNodePosition(Kelvane::NodeView& view, Kelvane::Node& moved,
                                         Kelvane::Point position) final;

    // A click on the pad brings the node there.
    bool AllowsRubberBandSelection(Kelvane::NodeView&) override { return false; }

protected:
    // Sets the parameters from a point of the pad. Returns where the node really goes.
    virtual Kelvane::Point MoveTo(Kelvane::Point point) = 0;
    virtual void ResetParams();

private:
    const std::shared_ptr<PadNode> node;
    const std::vector<Controller::FloatParam*> params;
    std::vector<Controller::SharedGrabbedParamHandle<float>> grabs;
    const Tracker tracker;
};

} // namespace OrvelReverb
