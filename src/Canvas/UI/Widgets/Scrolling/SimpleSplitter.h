// The grey splitter.
#pragma once

#include "Canvas/UI/Widgets/Scrolling/Splitter.h"

namespace UI {

// Supplies an opaque grey fill and leaves drawing and dragging to Splitter.
class SimpleSplitter final : public Splitter {
public:
    using Splitter::Splitter;

private:
    unsigned GetFillColor() const override { return 0xFFA0A0A0; }
};

} // namespace UI
