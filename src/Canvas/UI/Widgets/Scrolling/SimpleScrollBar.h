// The flat scroll bar: a rounded thumb in a rounded track, without arrows.
#pragma once

#include "Canvas/UI/Widgets/Scrolling/ScrollBar.h"

namespace UI {

class SimpleScrollBar final : public ScrollBar {
public:
    SimpleScrollBar(Frame* windowFrame, Window* windowParent, String windowName, Orientation barOrientation);

    void Draw(DrawContext& context) override;

private:
    Rect GetDecrementArrowRect() const override { return {}; }

    Rect GetIncrementArrowRect() const override { return {}; }

    Rect GetTrackRect() const override;

    int GetMinimumThumbLength() const override { return 12; }
};

} // namespace UI
