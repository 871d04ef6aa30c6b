// A tool of design mode: all windows of the designed frame as a tree.
#pragma once

#include "Canvas/UI/Design/ToolWindow.h"
#include "Controller/BoolParamConfigFile.h"

#include <map>

namespace UI {

class DesignAid;
class Legend;
class TreeList;

class WindowTree final : public ToolWindow {
public:
    WindowTree(Frame& toolFrame, DesignAid& designAid);

    // Rows of the list.
    void SelectAdjacentRow(bool next);
    void ExpandSelectedRow(bool expand);

    void OnRectChanged() override;

private:
    void FollowDesign();
    void Rebuild();
    void AddItems(const std::vector<Fennick::DesignInterface*>& items);
    void SelectInDesign(const std::vector<unsigned>& ids);
    void SelectFromDesign();
    void Forget(Window& window);
    void ShowSelectionOnly(bool isOn);
    void FilterByValue();

    DesignAid& aid;
    Controller::BoolParamConfigFile selectionOnly;
    TreeList* tree;
    Legend* legend;
    Text* searchLabel;
    SimpleEdit* searchEdit;
    Text* propertyLabel;
    SimpleEdit* propertyEdit;
    CheckBox* selectionOnlyBox;
    CheckBox* valueBox;
    SimpleEdit* valueEdit;
    std::map<unsigned, Fennick::DesignInterface*> items; // by their entries in the list
};

} // namespace UI
