// The background of the chorus pad: dots, with the names of the two directions at its edges.
#pragma once

#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"

#include <memory>

namespace OrvelReverb {

class NodeViewBackground : public Kelvane::Pane {
public:
    using Pane::Pane;

    void Init() override;
    void Draw(Kelvane::DrawContext& context, const Kelvane::Rect& area) override;

protected:
    void layoutChildren() override;

private:
    std::shared_ptr<Kelvane::Label> rate, depth;
};

} // namespace OrvelReverb
