// A small disc, lit while it is pressed.
#pragma once

#include "Product/Views/Pads/PadNode.h"

namespace OrvelReverb {

class ChorusNode : public PadNode {
public:
    ChorusNode();

    void Draw(Kelvane::DrawContext& context, const Kelvane::Rect& area) override;
    void MouseUp(const Kelvane::Event& event) override;
};

} // namespace OrvelReverb
