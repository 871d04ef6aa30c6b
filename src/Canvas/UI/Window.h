// Base of every window of the editor: a rectangle in a tree of windows that draws, takes input and has
// properties.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/LayoutSaveMode.h"
#include "Canvas/UI/LazySignal.h"
#include "Canvas/UI/WindowReference.h"
#include "VyxBase/Property/PropertyHolder.h"
#include "VyxBase/Util/Object.h"

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <vector>

namespace Command {
class CommandInvocation;
}

namespace Controller {
class BoolParam;
}

namespace Fennick {
class DesignInterface;
}

namespace UI {

class Cursor;
class DrawContext;
class Frame;

namespace Native {
class DragInfo;
}

// A window's rectangle is relative to its parent, its position and the points of drags are relative to the
// frame, the points of all other input are relative to the window. Any signal and any hook may delete the
// window. [main thread]
class Window : public Object, public Util::PropertyHolder {
public:
    // Frame and parent may each be null. Until the derived class exists, hooks reach only this one.
    Window(Frame* windowFrame, Window* windowParent, String name);
    // For windows that the design tools see through an interface of their own.
    Window(Frame* windowFrame, Window* windowParent, String name,
           std::unique_ptr<Fennick::DesignInterface> windowDesignInterface);
    // Deletes the children that it owns; the others stay in the frame.
    ~Window() override;

    // The tree: children are listed back to front.
    Frame* GetFrame() const { return frame; }

    Window* GetParent() const { return parent; }

    const std::vector<Window*>& GetChildren() const { return children; }

    bool IsDescendantOf(const Window* ancestor) const;
    // Without a parent the window becomes a top-level window of its frame.
    void SetParent(Window* newParent);
    void SetParent(Window* newParent, Frame* newFrame);
    // Without a sibling, or with one of another parent, the window goes in front of or behind all others.
    void MoveInFrontOf(Window* sibling);
    void MoveBehind(Window* sibling);

    // Geometry.
    const Rect& GetRect() const { return rect; }

    int GetWidth() const { return rect.GetWidth(); }

    int GetHeight() const { return rect.GetHeight(); }

    Point GetPosition() const { return position; }

    // The whole window in the frame.
    Rect GetFrameRect() const { return rect.Moved(position - rect.GetPosition()); }

    // The part of the window that its ancestors don't cut off.
    Rect GetClippedFrameRect() const;
    void SetWindowRect(int x, int y, int width, int height);

    // Visibility, opacity and repainting.
    bool IsVisible() const { return visible; }

    bool AreAncestorsVisible() const;

    // Whether the window and all its ancestors are visible.
    bool IsEffectivelyVisible() const { return visible && AreAncestorsVisible(); }

    void Show();
    void Hide();
    void SetVisible(bool shown);
    // Nothing is repainted while the window or an ancestor is hidden, unless it is forced.
    void Invalidate();
    void Invalidate(const Rect& area, bool inFrameCoordinates = false, bool force = false);

    // The window's own opacity; its children don't share it.
    std::uint8_t GetAlpha() const { return alpha; }

    // The opacity that the window passes on to its children and shares with them.
    std::uint8_t GetGroupAlpha() const { return groupAlpha; }

    void SetGroupAlpha(std::uint8_t newGroupAlpha);

    std::uint8_t GetInheritedAlpha() const { return inheritedAlpha; }

    // What the window paints with; at 0 neither it nor its children are drawn, except overlays.
    std::uint8_t GetEffectiveAlpha() const { return effectiveAlpha; }

    void UpdateEffectiveAlpha(std::uint8_t parentInheritedAlpha);
    // Called after a change of the palette.
    void RefreshAppearance(bool recursive);

    // Input state.
    bool IsEnabled() const { return enabled; }

    bool AreAncestorsEnabled() const;
    // A window that is disabled loses the focus.
    void SetEnabled(bool enable);
    // The window enables itself with the parameter, or against it, as its properties say.
    void SetEnableDisableController(Controller::BoolParam* param);

    bool HasFocus() const { return hasFocus; }

    // Whether a descendant has the focus.
    bool ContainsFocus() const { return containsFocus; }

    // The cursor while the mouse is over the window; null stands for the arrow.
    const Cursor* GetCursor() const { return cursor.get(); }

    bool OwnsCursor() const { return ownsCursor; }

    void SetCursor(const Cursor& newCursor, bool force = false);
    // Shows the window's cursor on the screen.
    void ApplyCursor() const;
    void ResetCursor();

    const std::set<String>& GetAcceptedDragTypes() const { return acceptedDragTypes; }

    void SetAcceptedDragTypes(std::set<String> types);

    // The properties that code uses most.
    unsigned GetColor() const;
    void SetColor(unsigned argb);
    void SetAlpha(unsigned newAlpha);
    void SetToolTip(const String& text);
    // The tool tip of toolTipSource when there is one.
    String GetToolTip() const;
    // The "Text" property, which not every window has.
    std::optional<String> GetTextProperty() const;
    void SetTextProperty(const String& text);
    // Sets it as a style sheet would: only while nobody has set the property directly.
    bool SetBoolProperty(const String& name, bool value);
    // Whether layouts keep the window's size.
    void SetSaveSize(bool save);

    const std::optional<String>& GetHelpLayoutKey() const { return helpLayoutKey; }

    // The palette's colour of that name, if there is one.
    std::optional<unsigned> ResolvePaletteColor(const std::optional<String>& entry) const;

    // Layout files.
    Fennick::DesignInterface* GetDesignInterface() const { return designInterface.get(); }

    void SetDesignInterface(std::unique_ptr<Fennick::DesignInterface> newInterface);

    bool LoadLayout(const String& key);
    bool SaveLayoutFile(bool withRootGeometry);
    // Creates the children of the layout again. Without one it only deletes what layouts have created; one
    // that can't be read changes nothing.
    void ReloadLayout();
    // Called before a layout is loaded again.
    void DestroyLayoutCreatedChildren();

    // Commands; false when nobody took one.
    virtual bool ExecuteCommand(const Command::CommandInvocation& invocation);
    bool ExecuteCommand(const String& command, Window* subject = nullptr);
    virtual void RunCustomAction();

    // Signals.
    Connectable<>& GetDestroyingSignal() { return destroyingSignal.Get(); }

    Connectable<>& GetParentChangedSignal() { return parentChangedSignal.Get(); }

    Connectable<>& GetFrameChangedSignal() { return frameChangedSignal.Get(); }

    Connectable<bool>& GetVisibilitySignal() { return visibilitySignal.Get(); }

    Connectable<bool>& GetFocusSignal() { return focusSignal.Get(); }

    Connectable<>& GetRectChangedSignal() { return rectChangedSignal.Get(); }

    // For the position in the frame.
    Connectable<>& GetPositionChangedSignal() { return positionChangedSignal.Get(); }

    // Emitted by the canvas just before it shows the window's tool tip.
    Signal<Window*>& GetToolTipPendingSignal() { return toolTipPendingSignal.Get(); }

    // Emitted by controls with a text that describes what the user changed.
    Signal<const String&>& GetUndoSignal() { return undoSignal.Get(); }

    // Draws the visible children; a widget calls it where they belong in its own painting.
    virtual void Draw(DrawContext& context);
    static void DrawChild(DrawContext& context, Window& child);

    // What others ask of a window.
    virtual Rect GetClientRect() const { return {0, rect.GetWidth() - 1, 0, rect.GetHeight() - 1}; }

    // Whether the tool tip explains what is at the point.
    virtual bool HasToolTipAt(Point) const { return true; }

    virtual bool HasReversedChildOrder() const { return false; }

    virtual Rect GetFocusRect() const; // in the frame

    // The focus indicator glides between windows of equal styles.
    virtual unsigned GetFocusIndicatorStyle() const { return 0; }

    // A window that takes the focus instead.
    virtual Window* GetFocusTarget() { return nullptr; }

    virtual bool IsSlider() const { return false; }

    virtual bool IsTextEntry() const { return false; }

    // The design tools don't look inside controls, and layouts leave dialogs out.
    virtual bool IsControl() const { return false; }

    virtual bool IsDialog() const { return false; }

    // For screen readers.
    virtual String GetTypeName() const { return ""; }

    virtual String GetBoundParameterName() const { return ""; }

    virtual bool IsContainer() const { return true; }

    // The overlay that the window is painted into, if any.
    virtual Window* GetOverlayWindow() { return parent ? parent->GetOverlayWindow() : nullptr; }

    // Input hooks. Returning true ends the delivery.
    virtual bool OnMouseDown(Point, unsigned /*flags*/) { return false; }

    virtual bool OnMouseUp(Point, unsigned /*flags*/) { return false; }

    virtual bool OnDoubleClick(Point point, unsigned flags) { return OnMouseDown(point, flags); }

    virtual bool OnRightMouseDown(Point, unsigned /*flags*/) { return false; }

    virtual bool OnRightMouseUp(Point, unsigned /*flags*/) { return false; }

    virtual bool OnRightDoubleClick(Point point, unsigned flags) { return OnRightMouseDown(point, flags); }

    virtual bool OnMouseMove(Point, unsigned /*flags*/) { return false; }

    virtual void OnMouseEnter(Point, unsigned /*flags*/) {}

    virtual void OnMouseLeave(Point, unsigned /*flags*/) {}

    virtual bool OnMouseWheel(Point point, unsigned flags, float deltaX, float deltaY);

    virtual bool OnScrollSteps(Point, int /*steps*/, unsigned /*flags*/) { return false; }

    virtual bool OnKeyDown(unsigned /*keyCode*/, unsigned /*flags*/, bool /*repeat*/) { return false; }

    virtual bool OnKeyUp(unsigned /*keyCode*/, unsigned /*flags*/) { return false; }

    // These two return a DragOperation.
    virtual unsigned OnDragEnter(Point framePoint, Native::DragInfo& drag);
    virtual unsigned OnDragOver(Point framePoint, Native::DragInfo& drag);

    virtual void OnDragLeave() {}

    virtual bool OnDrop(Point /*framePoint*/, Native::DragInfo&) { return false; }

    // Notifications.
    virtual void OnLayoutLoaded() {}

    virtual void OnAnimatedValueChanged() {}

    virtual void OnChildAdded(Window* /*child*/) {}

    virtual void OnChildRemoved(Window* /*child*/) {}

    virtual void OnShow() {}

    virtual void OnHide() {}

    virtual void OnEnableChanged() {}

    virtual void OnRectChanged() {}

    virtual void OnColorPropertyChanged();
    virtual void OnAlphaPropertyChanged();

    virtual void OnColorChanged() {}

    virtual void OnAlphaChanged() {}

    virtual void ApplyAppearance() {}

    virtual void OnSetFocus() {}

    virtual void OnKillFocus() {}

    virtual void OnFocusRingChanged() {}

    virtual void OnTimer(unsigned /*timerId*/) {}

    virtual void OnScaleFactorChanged() {}

    // Set freely by owners, widgets, layouts and design tools.
    bool ownedByParent = true;
    bool fixedWidth = false, fixedHeight = false;
    bool wantsMouseMoves = false;    // also without a pressed button
    bool keepsTabInside = false;     // Tab doesn't reach what a dialog covers: its siblings
    WindowReference messageRedirect; // is offered each mouse and key message first
    WindowReference toolTipSource;   // whose tool tip stands for this window's
    bool toolTipMarker = false;      // has a tool tip even without a text
    bool suppressToolTip = false;    // also for the windows behind it
    std::function<std::vector<Object*>(Point)> controllersAtPoint; // the parameters edited there
    std::function<void()> customAction;                            // run before each painting
    float animatedValue = 0;
    Rect layoutRect{0, 0, 0, 0}; // what the layout gave, for windows that fit their content
    LayoutSaveMode layoutSaveMode = LayoutSaveMode::SaveChildrenOnly;
    String layoutKey; // the layout file's name without ".layout"
    bool createdByLayout = false, hiddenByLayout = false;
    bool writesLayoutAttribute = true; // the parent's layout names this window's own

private:
    friend class Frame; // keeps the focus and the tree's top level
    class DesignInterface;

    void AddChild(Window* child);
    void RemoveChild(Window* child);
    void SetFrame(Frame* newFrame);
    void AddBaseProperties();
    void FollowHelpLayoutKey();
    void FollowCursor();
    void FollowEnableDisableController();
    static std::uint8_t CombineAlpha(int own, int inherited);
    void MarkAncestorsOfFocus(bool contain);
    void EndPress();

    // Changes of a whole subtree, which its windows hear of once it is complete.
    struct FrameChange;
    FrameChange ChangeFrame(Frame* newFrame);
    static void Announce(const FrameChange& change);
    std::vector<WindowReference> UpdatePositions();
    static void AnnouncePositions(const std::vector<WindowReference>& movedWindows);

    void Restack(Window* sibling, bool inFront);
    void InvalidateInFrame(const Rect& area);

    LazySignal<> destroyingSignal, parentChangedSignal, frameChangedSignal, rectChangedSignal,
        positionChangedSignal;
    LazySignal<bool> visibilitySignal, focusSignal;
    LazySignal<Window*> toolTipPendingSignal;
    LazySignal<const String&> undoSignal;

    std::set<String> acceptedDragTypes;
    Frame* frame;
    Window* parent;
    std::unique_ptr<Fennick::DesignInterface> designInterface;
    std::vector<Window*> children;
    std::optional<String> helpLayoutKey;
    std::unique_ptr<Cursor> cursor;
    Rect rect{0, 0, 0, 0};
    Point position;
    unsigned color;
    std::uint8_t alpha = 255, groupAlpha = 255, inheritedAlpha = 255, effectiveAlpha = 255;
    bool destroying = false;
    bool visible = true, enabled = true;
    bool hasFocus = false, containsFocus = false;
    bool ownsCursor = false;
    std::unique_ptr<Tracker> enableController; // scopes the connections to it
};

} // namespace UI
