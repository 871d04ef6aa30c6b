// Live design mode: while it is active in a frame, mouse and keys edit the frame's windows.
#pragma once

#include "Canvas/UI/Design/DesignGeometry.h"
#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/WindowReference.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <functional>
#include <set>

namespace UI {

class DesignAid;
class Image;
class SimpleTimer;

namespace Native {
class HostWindow;
}

// Windows may go at any time: OnWindowLeft forgets them. [main thread]
class Design final : public FrameDesign, noncopyable {
public:
    // The commands that wait for a second key, a number or a click.
    enum class Command { AlignToMinimum, AlignToMaximum, Space, SpaceByX, SpaceByY, Place, Reparent };

    explicit Design(Frame& designedFrame);
    ~Design() override;

    // For the frame.
    bool IsActive() const override { return active; }

    bool IsSuppressed() const override { return suppressed; }

    void SetSuppressed(bool suppress) override;
    void ReadSettings() override;
    void Tick() override;
    void HandleMouse(MouseMessage message, Point point) override;
    void HandleKey(bool keyUp, unsigned keyCode, bool repeat) override;
    bool HandleDesignAidShortcut() override;
    void DrawOverlay(DrawContext& context) override;
    void OnPointerEntered() override;
    void OnWindowLeft(Window& window) override;
    void OnFrameGone() override;

    std::optional<Rect> GetCaptureRect() const override { return captureRect; }

    std::optional<Rect> captureRect; // set by the loupe

    // The selection, in its order: the first item is the reference of several commands.
    const DesignItems& GetSelection() const { return selection; }

    void SelectWindow(DesignItem* item);
    void Deselect();
    void SetSelection(const DesignItems& items);
    void SelectSibling(bool forward);
    void SelectFirstChild();
    void SelectParent();
    void DeselectAll(); // guides too

    // Emitted after each mouse message, key, menu command and SetSelection while something is selected, even
    // if that hasn't changed. The aid's signal of this name reports every change.
    Signal<> selectionChanged;

    // Commands, for the keys and for the tool windows.
    std::optional<Command> GetPendingCommand() const { return pending; }

    void BeginAlign(bool toMaximum);
    void BeginSpace();
    void BeginReparent(const DesignItems& items);
    // The next click makes a window of that class there.
    void BeginPlacement(const String& className, const String& windowName, DesignItem* parent);

    void Undo() { SwapGeometry(undoStack, redoStack); }

    void Redo() { SwapGeometry(redoStack, undoStack); }

    // Switches between the geometry at the first selection and the current one.
    void ToggleOriginalGeometry(bool ofAll);
    void DeleteCreatedWindows();
    // Saves the layout file of the nearest window that has one, or of the outermost.
    void SaveSelectionLayout(bool nearest);
    void ReloadLayout();
    void ToggleNoSelect();
    void ClearNoSelect();
    void FindWindowByName();
    void DumpWindowTree();
    void ToggleDesignAidVisible();
    // Shows what the current command waits for, else what is selected.
    void ShowPrompt();

    // Opens a menu at the mouse, over a tool, with the commands that the design aid's panel lacks.
    void ShowMenu(Frame& caller);

    // Left, top, width and height as typed, nothing for a text that isn't a number. Left and top move the
    // selected items together, or else the selected guides.
    void SetSelectedGeometry(const std::array<std::optional<int>, 4>& typed);
    // Gives an item another rectangle in its parent: within it, or with Option held within the frame. A
    // dragged edge stops at the opposite one.
    void SetRect(DesignItem& item, const Rect& wanted, DesignHandle handle = {});
    void OnGeometryChanged();
    // Repaints what the overlay draws around the item.
    void InvalidateOutline(DesignItem& item) const;

    // Lines across the frame that windows snap to, by the axis on which they mark a position.
    std::vector<int> GetSelectedGuidePositions(Axis axis) const; // ascending
    void MoveSelectedGuidesTo(int position, Axis axis);          // position is for the lowest
    void DeleteSelectedGuides();
    void ToggleSnapToGuides();

    // Drawn under the overlay; null for none.
    void SetGuideImage(std::shared_ptr<Image> image);
    void SetGuideImageOpacity(float percent);

    void ToggleSelectionOutlines();
    void ToggleCenterLines();
    void ToggleEdgeLines();
    void ToggleCrosshair();

private:
    struct Guides {
        std::vector<int> positions;
        std::set<std::size_t> selected; // by index
        std::optional<std::size_t> dragged;
    };

    struct Geometry {
        Rect rect;
        bool isSelected;
    };

    using GeometrySnapshot = std::map<DesignItem*, Geometry>;
    using GeometrySnapshots = std::vector<GeometrySnapshot>; // the last is the newest

    struct KeyCommand;
    struct Alignment;

    struct TreeEntry {
        DesignItem* item;
        unsigned depth;
    };

    // Whether it is active.
    void UpdateActive();
    bool IsShown() const;
    void Activate();
    void Deactivate(bool hideTools);
    void ResetEditing();
    void EndPendingCommand();

    void MarkOnScreen();

    void Begin(Command command);
    void ShowMessage(const String& text);
    // Shows the prompt after the command, unless that has shown a message.
    void Run(const std::function<void()>& command);
    String DescribeSelection() const;

    // Items.
    static String JoinNames(const DesignItems& items);
    DesignItems GetTopLevelItems() const; // back to front
    DesignItem* FindItemAt(Point point) const;
    DesignItem* HitTest(DesignItem* item, Point point) const;
    DesignItem* FindSelectedAt(Point point) const;
    bool IsSelected(DesignItem* item) const;
    void ClearSelection(); // emits no signal
    void OnSelectionChanged();
    void ReparentTo(DesignItem& parent);
    void MoveInto(DesignItem& parent, DesignItem& item);
    void Forget(DesignItem* gone);
    std::vector<TreeEntry> ListWindowTree() const;

    // Repainting.
    void Invalidate(const Rect& area) const;
    void InvalidateSelection() const;
    void InvalidateRubberBand() const;
    void InvalidateMeasureLabels() const;
    void InvalidateGuides() const;
    void RefreshGuides();
    Span GetFrameSpan(Axis axis) const;
    // Across the whole frame, at these positions of the axis.
    Rect GetStrip(Axis axis, Span along) const;
    std::optional<Rect> GetRubberBand() const;

    Guides& GetGuides(Axis axis) { return guides[static_cast<std::size_t>(axis)]; }

    const Guides& GetGuides(Axis axis) const { return guides[static_cast<std::size_t>(axis)]; }

    // Mouse.
    void OnPress(Point point);
    void OnRelease();
    void OnMove(Point point);
    void PlaceWindow(Point point);
    void StartRubberBand(Point point);
    bool PressGuides(Point point);
    void PressWindow(Point point);
    void AddGuide();
    void CancelByMouse();
    void TakeCapture();
    void MoveCrosshair();
    void DragGuide(Axis axis, int position);
    void DragRubberBand(Point point);
    void DragWindows(Point point);
    int SnapDelta(const Rect& rect, Axis axis, int delta) const;
    std::vector<int> GetSnapPositions(Axis axis) const;
    void Hover(Point point);
    void UpdateHoverTarget();

    // Keys.
    static const std::vector<KeyCommand>& GetKeyCommands();
    void Nudge(Point direction);
    void RunPendingCommand(unsigned keyCode);
    void Align(const Alignment& alignment, bool toMaximum);
    void SpaceEvenly(Axis axis);
    void SpaceByValue(Axis axis);
    DesignItems SortSelection(Axis axis) const;
    bool EnterText(String& text);

    // Changes of geometry.
    GeometrySnapshot TakeSnapshot() const;
    void PushUndoSnapshot();
    void SwapGeometry(GeometrySnapshots& from, GeometrySnapshots& to);

    // Overlay.
    void DrawGuides(DrawContext& context) const;
    void DrawGrids(DrawContext& context) const;
    void DrawSelected(DrawContext& context, DesignItem& item) const;
    void DrawExtensionLines(DrawContext& context, const Rect& rect) const;
    void DrawMarkers(DrawContext& context, DesignItem& reference) const;
    void DrawMarker(DrawContext& context, Axis axis, const Rect& anchor, const Rect& other) const;
    void DrawRubberBand(DrawContext& context) const;

    Frame& frame;
    Window* mouseProxy = nullptr;   // holds the capture while something is dragged; the frame owns it
    std::shared_ptr<DesignAid> aid; // since the first activation
    const Tracker tracker;

    bool isAllowed = false; // by the settings
    bool suppressed = false;
    bool active = false;
    bool messageShown = false;     // by the last command
    bool selectionIsStale = false; // a selected window has gone
    std::unique_ptr<SimpleTimer> hoverTimer;
    std::unique_ptr<Native::HostWindow> screenMark; // while active

    DesignItems selection;
    DesignItems noSelectList;  // the mouse passes over them
    DesignRects originalRects; // of each item that was ever selected, at that moment
    // The geometry that ToggleOriginalGeometry has put aside, of the selection and of all.
    DesignRects currentRects, allCurrentRects;
    GeometrySnapshots undoStack, redoStack;

    std::optional<Command> pending;
    String placeClassName, placeWindowName;
    DesignItem* placeParent = nullptr;
    DesignItems reparentCandidates;
    // While an item moves to another parent: the windows that left the frame, though perhaps not for good.
    std::optional<std::vector<std::pair<DesignItem*, WindowReference>>> movingWindows;
    String windowSearchText;

    std::optional<Point> dragStart;
    DesignHandle dragHandle;
    DesignRects dragStartRects;          // in the frame
    DesignItem* measureAnchor = nullptr; // pressed with Command
    DesignItem* hoverTarget = nullptr;   // under the mouse with Command held
    bool anchorDragged = false, pressedOnSelected = false;
    std::optional<Point> rubberBandStart;
    Point rubberBandEnd;
    DesignItem* rubberBandContainer = nullptr;

    std::array<Guides, 2> guides;
    std::shared_ptr<Image> guideImage;
    std::uint8_t guideImageAlpha = 51;
    bool showSelectionOutlines = true;
    bool showCenterLines = false, showEdgeLines = false, showCrosshair = false;
    Point crosshair;
};

} // namespace UI
