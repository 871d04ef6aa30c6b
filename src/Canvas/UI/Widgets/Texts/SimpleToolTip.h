// The plain tool tip: dark text in a pale yellow box.
#pragma once

#include "Canvas/UI/Widgets/Texts/ToolTip.h"

namespace UI {

class SimpleToolTip final : public ToolTip {
public:
    using ToolTip::ToolTip;

    void Draw(DrawContext& context) override;

private:
    void ResizeToText() override;
};

} // namespace UI
