// The bar between two panes that the user drags. Whoever lays out the panes moves it.
#pragma once

#include "Canvas/UI/Orientation.h"
#include "Canvas/UI/Window.h"

namespace UI {

class Splitter : public Window {
public:
    // A horizontal splitter moves along x. A live one reports while it is dragged, others when they are
    // released.
    Splitter(Frame* windowFrame, Window* windowParent, String windowName, Orientation barOrientation,
             bool isLive);

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "Splitter"; }

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;

    // Where its left or top edge should be now, in the parent. No limits are applied.
    Signal<Splitter*, int> Moved;
    Signal<> Dragged; // right after Moved

private:
    virtual unsigned GetFillColor() const { return 0xFFFFFFFF; }

    void Report(Point point);

    const Orientation orientation;
    const bool live;
    int grabOffset = 0;
};

} // namespace UI
