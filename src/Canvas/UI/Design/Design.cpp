// When design mode is active, and what it tells the user.
#include "Canvas/UI/Design/Design.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/Window.h"
#include "VyxBase/Util/ConfigFile.h"

#include <algorithm>

namespace UI {

namespace {

using Tool = DesignAid::Tool;

String Number(int value) { return String::FromInt(value); }

// The leading space lets the text follow a name or count directly: left 10, top 20, width 100 and
// height 50 give " [10,20 100x50]".
String DescribeRect(const Rect& rect) {
    return String(" [%1,%2 %3x%4]")
        .Arg(Number(rect.left))
        .Arg(Number(rect.top))
        .Arg(Number(rect.GetWidth()))
        .Arg(Number(rect.GetHeight()));
}

// An item counts as its own ancestor. A null item gives false.
bool IsAncestor(DesignItem* ancestor, DesignItem* item) {
    while (item && item != ancestor)
        item = item->GetParent();
    return item != nullptr;
}

// The texts for Place and Reparent have placeholders, which ShowPrompt fills in.
const char* GetPrompt(Design::Command command) {
    switch (command) {
    case Design::Command::AlignToMinimum:
        return "Align to minimum (L)eft, (R)ight, (T)op, (B)ottom, (W)idth, (H)eight, (V)ertical center, or "
               "horizontal (C)enter?";
    case Design::Command::AlignToMaximum:
        return "Align to maximum (L)eft, (R)ight, (T)op, (B)ottom, (W)idth, (H)eight, (V)ertical center, or "
               "horizontal (C)enter?";
    case Design::Command::Space:
        return "Space windows evenly (H)orizontally, evenly (V)ertically, by a specific (X) value, or by a "
               "specific (Y) value?";
    case Design::Command::SpaceByX: return "Enter the desired horizontal space between windows.";
    case Design::Command::SpaceByY: return "Enter the desired vertical space between windows.";
    case Design::Command::Place: return "Click to place the new %1 '%2'";
    case Design::Command::Reparent: return "Select a window to use as the new parent of %1";
    }
    return "";
}

} // namespace

Design::Design(Frame& designedFrame) : frame(designedFrame) {
    mouseProxy = new Window(&frame, nullptr, "Runtime Design Mouse Proxy Window");
    mouseProxy->layoutSaveMode = LayoutSaveMode::NoSave;
    mouseProxy->Hide();
    // Pop-up lists have frames by the hundred: the first one of a canvas reads the settings for all.
    if (frame.GetCanvas())
        for (const Frame* other : frame.GetCanvas()->GetFrames())
            if (const auto* known = other == &frame ? nullptr : static_cast<Design*>(other->GetDesign())) {
                // The other frames belong to the same canvas, so their answer holds here too.
                isAllowed = known->isAllowed;
                return;
            }
    ReadSettings();
}

// Defined here because the unique_ptr members need the complete types to delete, while the header
// only declares them.
Design::~Design() = default;

void Design::ReadSettings() {
    const Canvas* canvas = frame.GetCanvas();
    // Both settings default to false, and PreventRuntimeDesign wins over RuntimeDesignEnable.
    // Without a canvas or settings the mode isn't allowed.
    isAllowed = canvas && canvas->GetSettings() &&
                canvas->GetSettings()->GetBool("RuntimeDesignEnable", false) &&
                !canvas->GetSettings()->GetBool("PreventRuntimeDesign", false);
}

void Design::SetSuppressed(bool suppress) {
    suppressed = suppress;
    UpdateActive();
}

void Design::Tick() {
    UpdateActive();
    // Forget only sets the flag, since it can run inside a window's destructor. The follow-up work
    // waits for this tick. The flag is cleared first, so a loss during OnSelectionChanged is
    // handled at the next tick.
    if (!std::exchange(selectionIsStale, false))
        return;
    Invalidate(Rect::At({}, frame.GetSize())); // outlines of what has gone
    OnSelectionChanged();
}

void Design::UpdateActive() {
    const bool isEnabled = isAllowed && !suppressed;
    // Must come before the canvas is dereferenced: a frame without one isn't allowed design mode
    // and normally ends here.
    if (!isEnabled && !active)
        return;
    const Canvas& canvas = *frame.GetCanvas();
    const auto& tools = canvas.GetDesignAid();
    // liveDesignPermitted is a precondition for both ways of asking: the canvas's own request and
    // the aid's forced switch. The aid is null until something has created it.
    const bool isWanted =
        canvas.liveDesignPermitted && (canvas.liveDesignRequested || (tools && tools->forced.GetValue()));
    const bool becomesActive = isEnabled && isWanted && IsShown();
    if (becomesActive == active)
        return;
    active = becomesActive;
    // Runs on both transitions, so that no drag, selection or waiting command is carried from one
    // state into the other.
    ResetEditing();
    // The tools are hidden when the mode is no longer wanted. If the frame is merely hidden or
    // suppressed, they stay, because another frame may still use them.
    if (active)
        Activate();
    else
        Deactivate(isEnabled && !isWanted);
    Invalidate(Rect::At({}, frame.GetSize()));
}

bool Design::IsShown() const {
    const auto* host = frame.hostWindow;
    // A host that is embedded in another window, with a native view but no top-level window of its
    // own, counts as shown even if IsVisible says no.
    return host && frame.GetNativeView() &&
           (host->IsVisible() || (host->GetNativeView() && !host->OwnsTopLevelWindow()));
}

void Design::ResetEditing() {
    rubberBandStart.reset();
    dragStart.reset();
    dragHandle = {};
    selection.clear();
    OnSelectionChanged();
    EndPendingCommand();
}

void Design::EndPendingCommand() {
    // Cleared before the signal is emitted, so listeners already find no command waiting.
    // Placement is the one command whose end is announced, whether or not a window was made.
    const auto ended = std::exchange(pending, std::nullopt);
    if (ended == Command::Place && aid)
        aid->placementEnded.Emit();
}

void Design::Activate() {
    Canvas& canvas = *frame.GetCanvas();
    MarkOnScreen();
    // The aid is kept after deactivation, so this block connects the signal once and not at each
    // activation.
    if (!aid) {
        canvas.EnsureDesignAid();
        aid = canvas.GetDesignAid();
        if (aid)
            aid->gridsChanged.Connect(tracker, [this] { Invalidate(Rect::At({}, frame.GetSize())); });
    }
    if (aid) {
        // Must precede ShowTool: the property editor is shown only if the aid's design frame has
        // an active design. UpdateActive has set active for the same reason.
        aid->SetDesignFrame(&frame);
        if (canvas.GetSettings()->GetBool("DesignAidVisible", true)) {
            aid->ShowTool(Tool::Aid);
        } else {
            aid->HideTool(Tool::Aid);
            // From here on the mode lasts only if the canvas itself requests it; otherwise the
            // next UpdateActive ends it.
            aid->forced.Set(false);
        }
        if (aid->propertyEditorVisible.GetValue())
            aid->ShowTool(Tool::PropertyEditor);
        else
            aid->HideTool(Tool::PropertyEditor);
    }
    ShowPrompt();
    hoverTimer =
        std::make_unique<SimpleTimer>([this] { UpdateHoverTarget(); }, 100, false, canvas.GetCodeToken());
}

// Puts a tiny window below the frame, where tools that look at the desktop's windows find it.
void Design::MarkOnScreen() {
    auto& platform = Native::GetPlatformSupportFactory();
    screenMark = platform.CreateHostWindow(frame.GetCanvas(), "Runtime Design Host Window");
    if (!screenMark)
        return;
    screenMark->SetAccessible(false);
    screenMark->GetFrame()->contentReady = true;
    // Without this the mark's own frame could enter design mode and make a mark of its own.
    screenMark->GetFrame()->SetDesignSuppressed(true);
    screenMark->Create(nullptr, "Dynamic Layout", Rect::At(1, 1, 1, 1), false, false,
                       {.borderless = true, .resizable = false}, false);
    // Just below the lower left corner: a frame at 100,200 on the screen with a height of 600 puts
    // the mark at 100,800.
    const Point place = platform.GetScreenPosition(frame) + Point{0, frame.GetSize().m_yHeight};
    screenMark->SetWindowRect(place.m_x, place.m_y, 1, 1);
    screenMark->Show(false);
    screenMark->BringToFront(true, false);
}

void Design::Deactivate(bool hideTools) {
    screenMark.reset();
    if (hideTools && aid) {
        for (const Tool tool : {Tool::Aid, Tool::PropertyEditor, Tool::WindowMaker, Tool::WindowTree})
            aid->HideTool(tool);
        // The switch is shared by all frames of the canvas, so this withdraws the forced mode from
        // the others too.
        aid->forced.Set(false);
    }
    hoverTimer.reset();
    hoverTarget = nullptr;
    Cursor::ApplyArrow();
    // Another window's capture is left alone.
    if (frame.GetCaptureWindow() == mouseProxy)
        frame.ReleaseCapture();
}

bool Design::HandleDesignAidShortcut() {
    const auto tools = frame.GetCanvas() ? frame.GetCanvas()->GetDesignAid() : nullptr;
    // The order matters: ToggleLoupeFreeze relies on the panel, which IsToolShown has just
    // confirmed.
    return tools && tools->IsToolShown(Tool::Aid) && tools->ToggleLoupeFreeze();
}

void Design::OnPointerEntered() {
    if (const auto tools = frame.GetCanvas() ? frame.GetCanvas()->GetDesignAid() : nullptr)
        tools->OnPointerEntered(frame);
}

// Called from the window's destructor, too: its interface serves only as a key.
void Design::OnWindowLeft(Window& window) {
    if (!aid)
        return; // never been active
    // A window that leaves during a move may come back under its new parent, so it is put aside
    // instead of being forgotten at once. The signal below is emitted in both cases.
    if (movingWindows)
        movingWindows->emplace_back(window.GetDesignInterface(), &window);
    else
        Forget(window.GetDesignInterface());
    aid->windowLeft.Emit(&window);
}

// Compares and erases pointers without following them, since the item may be half destroyed. A new
// member that holds items must be added here, or it would keep a dangling pointer. The aid must
// exist, which OnWindowLeft has checked.
void Design::Forget(DesignItem* gone) {
    for (DesignRects* rects : {&originalRects, &currentRects, &allCurrentRects, &dragStartRects})
        rects->erase(gone);
    for (GeometrySnapshots* stack : {&undoStack, &redoStack})
        for (GeometrySnapshot& snapshot : *stack)
            snapshot.erase(gone);
    for (DesignItems* items : {&noSelectList, &reparentCandidates, &aid->selectedWindows})
        std::erase(*items, gone);
    // With |= the flag survives several calls between ticks: if a selected window goes first and
    // an unselected one next, it stays true.
    selectionIsStale |= std::erase(selection, gone) > 0;
    for (DesignItem** item : {&placeParent, &measureAnchor, &hoverTarget, &rubberBandContainer})
        if (*item == gone)
            *item = nullptr;
}

void Design::OnFrameGone() {
    hoverTimer.reset();
    screenMark.reset();
    // Another frame may have become the design frame since, and it must keep that place.
    if (aid && aid->GetDesignFrame() == &frame)
        aid->SetDesignFrame(nullptr);
    EndPendingCommand();
}

void Design::Run(const std::function<void()>& command) {
    const auto alive = frame.GetToken(); // the editor may be closed while a text is entered
    messageShown = false;
    command();
    // This object may have gone with its frame, so no member may be touched on this path.
    if (alive.expired())
        return;
    if (!messageShown)
        ShowPrompt();
    if (!selection.empty())
        selectionChanged.Emit();
}

void Design::Begin(Command command) {
    // Replacing a waiting placement still announces its end. What the prompt mentions, such as
    // placeClassName or reparentCandidates, must be set before Begin, since ShowPrompt reads it.
    EndPendingCommand();
    pending = command;
    ShowPrompt();
}

void Design::ShowMessage(const String& text) {
    messageShown = true;
    if (aid)
        aid->ShowMessage(text);
}

void Design::ShowPrompt() {
    if (!aid)
        return;
    // Goes to the aid directly, as this class's ShowMessage would mark the prompt as a message of
    // the command.
    if (pending)
        aid->ShowMessage(
            *pending == Command::Place ? String(GetPrompt(*pending)).Arg(placeClassName).Arg(placeWindowName)
            : *pending == Command::Reparent ? String(GetPrompt(*pending)).Arg(JoinNames(reparentCandidates))
                                            : String(GetPrompt(*pending)));
    else
        aid->ShowMessage(DescribeSelection());
}

String Design::DescribeSelection() const {
    // The hover target takes precedence over the selection. A single item is described by its own
    // rectangle, not by its place in the frame.
    if (DesignItem* one = hoverTarget ? hoverTarget : selection.size() == 1 ? selection[0] : nullptr)
        return one->GetDisplayName() + DescribeRect(one->GetRect());
    if (selection.empty())
        return "No windows selected";
    Rect around = GetFrameRect(*selection[0]);
    for (DesignItem* item : selection)
        around = around.United(GetFrameRect(*item));
    // Finds the nearest item that contains all selected ones. The test starts at each item's
    // parent, so if a window and its child are selected, the result lies above the window and
    // isn't the window itself.
    DesignItem* ancestor = selection[0]->GetParent();
    while (ancestor && !std::ranges::all_of(selection, [&](DesignItem* item) {
               return IsAncestor(ancestor, item->GetParent());
           }))
        ancestor = ancestor->GetParent();
    // Converts from the frame to that ancestor: a union at 150,80 under an ancestor at 100,50 is
    // shown at 50,30. Without a common ancestor the frame's coordinates stay.
    if (ancestor)
        around = around.Moved(Point() - ancestor->GetAbsolutePosition());
    return String::FromUnsigned(static_cast<unsigned>(selection.size())) + " windows" + DescribeRect(around);
}

} // namespace UI
