// A lens that moves over the blend pad and shows the pad's colours brighter.
#pragma once

#include "Fennick/View.h"
#include "Kelvane/Listeners.h"
#include "Product/Views/Pads/PadNode.h"

#include <memory>

namespace UI {
class OverlayWindow;
}

namespace OrvelReverb {

// Painted into a layer of its own, so that the pad isn't repainted while the node moves.
class BlendNode : public PadNode, public Kelvane::ViewHierarchyListener {
public:
    BlendNode();
    ~BlendNode() override;

    void ViewDidMoveToWindow() override;

    // Call after the node has moved.
    void UpdateLens();

private:
    std::shared_ptr<Kelvane::View> overlay; // while the node is in a window
};

} // namespace OrvelReverb
