// The design aid with its tool windows, each made when it is first shown.
#pragma once

#include "Canvas/UI/Design/DesignAid.h"

#include <map>
#include <memory>

namespace UI {

class DesignAidWindow;
class ToolWindow;

namespace Native {
class HostWindow;
}

class DesignAidTools final : public DesignAid {
public:
    // The frame is that of the aid's own window.
    explicit DesignAidTools(Frame& aidFrame);
    ~DesignAidTools() override;

    void ShowMessage(const String& text) override;
    void UpdateStatus() override;
    void ShowTool(Tool tool) override;
    void HideTool(Tool tool) override;
    bool IsToolShown(Tool tool) const override;
    void SelectAdjacentRow(bool next) override;
    void ExpandSelectedRow(bool expand) override;
    bool ToggleLoupeFreeze() override;
    void OnPointerEntered(Frame& frame) override;

private:
    ToolWindow* FindTool(Tool tool) const;
    DesignAidWindow* FindPanel() const; // null only while the tools are created or destroyed
    // Makes the tool in a host window of its own; null where the platform support makes none.
    ToolWindow* MakeTool(Tool tool);
    ToolWindow* AddTool(Tool tool, Frame& frame);

    Canvas& canvas;
    std::map<Tool, std::unique_ptr<Native::HostWindow>> hosts;
    std::map<Tool, std::unique_ptr<ToolWindow>> tools; // destroyed before their hosts
};

} // namespace UI
