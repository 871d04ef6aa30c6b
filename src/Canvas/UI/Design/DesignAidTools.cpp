#include "Canvas/UI/Design/DesignAidTools.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAidWindow.h"
#include "Canvas/UI/Design/WindowMaker.h"
#include "Canvas/UI/Design/WindowTree.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/PlatformSupport.h"

namespace UI {

namespace {

ToolWindow::Place GetPlace(DesignAid::Tool tool) {
    switch (tool) {
    case DesignAid::Tool::Aid: return {"Design Aid", Rect::At(200, 200, 520, 330), {220, 0}};
    case DesignAid::Tool::PropertyEditor:
        return {"Property Editor", Rect::At(200, 200, 600, 400), {300, 200}};
    case DesignAid::Tool::WindowMaker: return {"Window Maker", Rect::At(250, 325, 300, 300), {300, 150}};
    case DesignAid::Tool::WindowTree: return {"Window Tree", Rect::At(75, 200, 650, 400), {320, 200}};
    }
    return {};
}

constexpr const char* GetHostName(DesignAid::Tool tool) {
    return tool == DesignAid::Tool::PropertyEditor ? "Property Editor Host Window"
           : tool == DesignAid::Tool::WindowMaker  ? "Window Maker Host Window"
                                                   : "Window Tree Host Window";
}

} // namespace

DesignAidTools::DesignAidTools(Frame& aidFrame)
    : DesignAid(*aidFrame.GetCanvas()), canvas(*aidFrame.GetCanvas()) {
    auto window = std::make_unique<DesignAidWindow>(aidFrame, *this);
    window->ownedByParent = false;
    window->closedByUser.Connect(*window, [this] { forced.Set(false); });
    tools[Tool::Aid] = std::move(window);
}

DesignAidTools::~DesignAidTools() { tools.clear(); }

ToolWindow* DesignAidTools::FindTool(Tool tool) const {
    const auto found = tools.find(tool);
    return found == tools.end() ? nullptr : found->second.get();
}

void DesignAidTools::ShowMessage(const String& text) {
    static_cast<DesignAidWindow*>(FindTool(Tool::Aid))->ShowMessage(text);
}

void DesignAidTools::UpdateStatus() {
    if (auto* window = static_cast<DesignAidWindow*>(FindTool(Tool::Aid)))
        window->UpdateStatus();
}

ToolWindow* DesignAidTools::MakeTool(Tool tool) {
    if (tool == Tool::PropertyEditor)
        return nullptr;
    auto host = Native::GetPlatformSupportFactory().CreateHostWindow(&canvas, GetHostName(tool), {},
                                                                     canvas.GetSettings().get());
    if (!host)
        return nullptr;
    std::unique_ptr<ToolWindow> window;
    if (tool == Tool::WindowMaker)
        window = std::make_unique<WindowMaker>(*host->GetFrame(), *this);
    else
        window = std::make_unique<WindowTree>(*host->GetFrame(), *this);
    window->ownedByParent = false;
    hosts[tool] = std::move(host);
    return (tools[tool] = std::move(window)).get();
}

void DesignAidTools::ShowTool(Tool tool) {
    if (tool == Tool::PropertyEditor && !(GetDesign() && GetDesign()->IsActive()))
        return;
    ToolWindow* window = FindTool(tool);
    if (!window)
        window = MakeTool(tool);
    if (window)
        window->ShowTool(GetPlace(tool));
    if (tool == Tool::Aid)
        UpdateStatus();
}

void DesignAidTools::HideTool(Tool tool) {
    if (ToolWindow* window = FindTool(tool))
        window->HideTool();
}

bool DesignAidTools::IsToolShown(Tool tool) const {
    const ToolWindow* window = FindTool(tool);
    return window && window->IsToolShown();
}

void DesignAidTools::SelectAdjacentRow(bool next) {
    if (auto* tree = static_cast<WindowTree*>(FindTool(Tool::WindowTree)))
        tree->SelectAdjacentRow(next);
}

void DesignAidTools::ExpandSelectedRow(bool expand) {
    if (auto* tree = static_cast<WindowTree*>(FindTool(Tool::WindowTree)))
        tree->ExpandSelectedRow(expand);
}

} // namespace UI
