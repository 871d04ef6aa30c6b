// The one node of a pad, which a double click or an Alt click resets.
#pragma once

#include "Kelvane/Audio/Nodes/Node.h"
#include "VyxBase/Util/Signal.h"

namespace OrvelReverb {

class PadNode : public Kelvane::Node {
public:
    using Node::Node;

    void MouseDown(const Kelvane::Event& event) override;

    Signal<> resetRequested;
};

} // namespace OrvelReverb
