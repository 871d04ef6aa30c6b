/*
 * Creates, shows and hides the tool windows of design mode and passes them what the design
 * reports. The aid's panel is made at once in the frame given to the constructor; the others get a
 * host window when first shown. ShowTool finds or makes a window, and HideTool keeps it for the
 * next time. Calls meant for a tool that doesn't exist yet mostly do nothing.
 */
#include "Canvas/UI/Design/DesignAidTools.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAidWindow.h"
#include "Canvas/UI/Design/PixelZoom.h"
#include "Canvas/UI/Design/PropertyEditor.h"
#include "Canvas/UI/Design/WindowMaker.h"
#include "Canvas/UI/Design/WindowTree.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/PlatformSupport.h"

namespace UI {

namespace {

struct ToolInfo {
    const char* hostName;
    ToolWindow::Place place;
    std::unique_ptr<ToolWindow> (*make)(Frame& frame, DesignAid& aid);
};

template <typename Window>
std::unique_ptr<ToolWindow> Make(Frame& frame, DesignAid& aid) {
    return std::make_unique<Window>(frame, aid);
}

// The enumeration's value is the index, so a new tool needs its entry at the same position.
// FindPanel and the window tree's functions cast to the type made here.
const ToolInfo& GetInfo(DesignAid::Tool tool) {
    // In the order of the enumeration. The canvas has made the aid's own host window.
    static const ToolInfo infos[] = {
        {nullptr, {"Design Aid", Rect::At(200, 200, 250, 550), {220, 0}}, Make<DesignAidWindow>},
        {"Property Editor Host Window",
         {"PropertyEditor", Rect::At(300, 300, 200, 200), {200, 200}},
         Make<PropertyEditor>},
        {"Window Maker Host Window",
         {"Window Maker", Rect::At(250, 325, 300, 150), {300, 150}},
         Make<WindowMaker>},
        {"Window Tree Host Window",
         {"Window Tree", Rect::At(75, 200, 650, 400), {320, 200}},
         Make<WindowTree>},
    };
    return infos[static_cast<std::size_t>(tool)];
}

} // namespace

DesignAidTools::DesignAidTools(Frame& aidFrame)
    : DesignAid(*aidFrame.GetCanvas()), canvas(*aidFrame.GetCanvas()) {
    AddTool(Tool::Aid, aidFrame);
}

// The tools hold a reference to this object, so they go while all its other members and its base
// still exist.
DesignAidTools::~DesignAidTools() { tools.clear(); }

ToolWindow* DesignAidTools::FindTool(Tool tool) const {
    const auto found = tools.find(tool);
    return found == tools.end() ? nullptr : found->second.get();
}

DesignAidWindow* DesignAidTools::FindPanel() const {
    return static_cast<DesignAidWindow*>(FindTool(Tool::Aid));
}

void DesignAidTools::ShowMessage(const String& text) {
    if (auto* panel = FindPanel())
        panel->ShowMessage(text);
}

void DesignAidTools::UpdateStatus() {
    if (auto* panel = FindPanel())
        panel->UpdateStatus();
}

ToolWindow* DesignAidTools::AddTool(Tool tool, Frame& frame) {
    auto window = GetInfo(tool).make(frame, *this);
    // The map's unique_ptr owns the window; the parent must not delete it as well.
    window->ownedByParent = false;
    // Closing the panel withdraws the forced design mode, and closing the property editor is
    // remembered as the user's choice. The other two tools have nothing to record.
    window->closedByUser.Connect(*window, [this, tool] {
        if (tool == Tool::Aid)
            forced.Set(false);
        else if (tool == Tool::PropertyEditor)
            propertyEditorVisible.Set(false);
    });
    return (tools[tool] = std::move(window)).get();
}

ToolWindow* DesignAidTools::MakeTool(Tool tool) {
    auto host = Native::GetPlatformSupportFactory().CreateHostWindow(&canvas, GetInfo(tool).hostName, {},
                                                                     canvas.GetSettings().get());
    // Without a host nothing is stored, so the next ShowTool tries again.
    if (!host)
        return nullptr;
    // The reference stays valid below: moving the unique_ptr doesn't move the host or its frame.
    Frame& frame = *host->GetFrame();
    hosts[tool] = std::move(host);
    return AddTool(tool, frame);
}

void DesignAidTools::ShowTool(Tool tool) {
    // The property editor needs an active design, so SetDesignFrame must come before this call.
    if (tool == Tool::PropertyEditor && !(GetDesign() && GetDesign()->IsActive()))
        return;
    ToolWindow* window = FindTool(tool);
    if (!window)
        window = MakeTool(tool);
    if (window)
        window->ShowTool(GetInfo(tool).place);
    if (tool != Tool::Aid)
        return;
    UpdateStatus();
    // The mouse may have entered a frame while the panel was hidden. Reporting it again gives the
    // loupe a frame to sample without waiting for the next entry.
    for (Frame* frame : canvas.GetFrames())
        if (frame->IsMouseInside())
            OnPointerEntered(*frame);
}

void DesignAidTools::HideTool(Tool tool) {
    // A tool that was never shown isn't created just to be hidden.
    if (ToolWindow* window = FindTool(tool))
        window->HideTool();
}

bool DesignAidTools::IsToolShown(Tool tool) const {
    const ToolWindow* window = FindTool(tool);
    return window && window->IsToolShown();
}

bool DesignAidTools::ToggleLoupeFreeze() {
    // Precondition: the panel exists. Design::HandleDesignAidShortcut makes sure of it with
    // IsToolShown.
    FindPanel()->GetLoupe().ToggleFreeze();
    return true;
}

// The loupe doesn't look at the tools.
void DesignAidTools::OnPointerEntered(Frame& frame) {
    // The tools' frames are recognized by their suppressed design mode.
    if (auto* panel = FindPanel(); panel && !frame.GetDesign()->IsSuppressed())
        panel->GetLoupe().SetSampledFrame(frame);
}

void DesignAidTools::SelectAdjacentRow(bool next) {
    // Without a window tree the key has no effect.
    if (auto* tree = static_cast<WindowTree*>(FindTool(Tool::WindowTree)))
        tree->SelectAdjacentRow(next);
}

void DesignAidTools::ExpandSelectedRow(bool expand) {
    if (auto* tree = static_cast<WindowTree*>(FindTool(Tool::WindowTree)))
        tree->ExpandSelectedRow(expand);
}

} // namespace UI
