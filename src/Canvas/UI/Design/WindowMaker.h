// A tool of design mode: shows an example of each kind of window, and makes new ones.
#pragma once

#include "Canvas/UI/Design/ToolWindow.h"

#include <vector>

namespace UI {

class ComboBox;
class DesignAid;
class ExampleWindowItem;
class ScrollView;

class WindowMaker final : public ToolWindow {
public:
    WindowMaker(Frame& toolFrame, DesignAid& designAid);

    void OnRectChanged() override;

private:
    void MakeExamples();
    void SelectClass(const String& name);
    void BeginPlacement();
    void EndPlacement();
    // The one selected window, if there is only one.
    Fennick::DesignInterface* GetChosenParent() const;
    void ShowParent();

    DesignAid& aid;
    Text* parentText;
    ComboBox* classBox;
    SimpleEdit* nameEdit;
    Text* nameLabel;
    SimplePushButton* createButton;
    ScrollView* list;
    std::vector<ExampleWindowItem*> examples;
    String className;
};

} // namespace UI
