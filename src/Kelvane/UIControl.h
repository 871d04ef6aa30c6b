// What a control derives from, besides View, to take the focus, to be disabled and to have a tool tip.
#pragma once

#include "Kelvane/Geometry.h"
#include "Platform/Window/AccessibleControl.h"

#include <string>

namespace Kelvane {

class CanFocus {
public:
    virtual ~CanFocus() = default;

    // In the frame.
    virtual Rect GetFocusRect() const;

    // Where Tab and Shift+Tab go, when not to the neighbour.
    virtual CanFocus* GetNextFocusView() { return nullptr; }

    virtual CanFocus* GetPreviousFocusView() { return nullptr; }

    // The view inside that takes the focus in place of this one.
    virtual CanFocus* GetFocusViewInDirection(bool /*backwards*/) { return nullptr; }

    // Whether the focus skips the views inside.
    virtual bool IsFocusLeaf() const { return false; }
};

class CanDisable {
public:
    virtual ~CanDisable() = default;

    // A disabled view is dimmed and loses the focus.
    void SetEnabled(bool enabled);
    bool IsEnabled() const;
};

class HasToolTip {
public:
    virtual ~HasToolTip() = default;

    // The area that the tool tip belongs to.
    virtual Rect GetToolTipFrame() const;
    // Whether the tool tip explains the point; usually wherever a press is for the view.
    virtual bool HasToolTipAt(const Point& point);

    // Through the "ToolTip" property where there is one.
    void SetToolTip(const std::string& text);

    int toolTipUpdateDepth = 0; // while the property forwards its value
};

class UIControl : public CanFocus, public CanDisable, public HasToolTip {
public:
    // For screen readers.
    virtual std::string GetBoundParameterName() const;

    virtual bool HasAccessibleChildren() const { return false; }

    // Named by its tool tip, unless it has a text of its own.
    virtual Platform::AccessibleControl Describe();

    std::string accessibleName; // for a control that says only in pictures what it is
};

} // namespace Kelvane
