/*
 * Connects one node to a set of parameters in both directions. Changes of a parameter ask the
 * node's view for a new layout, while a drag goes through ConstrainNodePosition to the subclass's
 * MoveTo. CanMoveNode opens a gesture on each parameter, and DidEndMovingNode closes them.
 */
#include "Product/Views/Pads/PadNodeViewDelegate.h"

#include "Kelvane/Audio/Nodes/NodeView.h"

#include <algorithm>

namespace OrvelReverb {

PadNodeViewDelegate::PadNodeViewDelegate(std::shared_ptr<PadNode> padNode,
                                         std::vector<Controller::FloatParam*> padParams)
    : node(std::move(padNode)), params(std::move(padParams)) {
    // The pointers are used unchecked, so none may be null. Without a view there is nothing to lay
    // out.
    for (auto* param : params)
        param->GetValueSignal().Connect(tracker, [this](float) {
            if (const auto view = node->GetNodeView())
                view->SetNeedsLayout();
        });
    node->resetRequested.Connect(tracker, [this] { ResetParams(); });
}

void PadNodeViewDelegate::ResetParams() {
    for (auto* param : params)
        param->ResetToDefault();
}

std::shared_ptr<Kelvane::Node> PadNodeViewDelegate::MakeNode(Kelvane::NodeView& view, int) {
    // The same node is handed out each time, whatever the index, so a delegate can serve only one
    // view at a time.
    node->SetOwners(std::static_pointer_cast<Kelvane::NodeView>(view.shared_from_this()), view.GetDelegate());
    return node;
}

bool PadNodeViewDelegate::CanMoveNode(Kelvane::NodeView& view, Kelvane::Node& moved) {
    DidEndMovingNode(view, moved); // an old gesture must not end a new one
    for (auto* param : params)
        grabs.push_back(Controller::MakeSharedGrabbedParamHandle<float>(*param));
    return true;
}

void PadNodeViewDelegate::DidEndMovingNode(Kelvane::NodeView&, Kelvane::Node&) {
    for (auto& grab : grabs)
        grab.reset();
    grabs.clear();
}

Kelvane::Point PadNodeViewDelegate::ConstrainNodePosition(Kelvane::NodeView&, Kelvane::Node&,
                                                          Kelvane::Point position) {
    // MoveTo can rely on both coordinates being from 0 to 1, even when the pointer leaves the pad.
    return MoveTo({std::clamp(position.x, 0.f, 1.f), std::clamp(position.y, 0.f, 1.f)});
}

} // namespace OrvelReverb
