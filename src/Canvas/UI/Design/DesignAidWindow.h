// The panel of design mode: what is selected and where it is, and the commands as buttons.
#pragma once

#include "Canvas/UI/Design/ToolWindow.h"

#include <array>

namespace UI {

class ComboBox;
class Design;
class DesignAid;
class PixelZoom;

class DesignAidWindow final : public ToolWindow {
public:
    DesignAidWindow(Frame& toolFrame, DesignAid& designAid);

    void ShowMessage(const String& text);
    void UpdateStatus();

    PixelZoom& GetLoupe() const { return *loupe; }

    void OnRectChanged() override;

private:
    struct GeometryField {
        bool enabled = false;
        String text{""};
    };

    using GeometryFields = std::array<GeometryField, 4>; // left, top, width, height

    // The row of a path: its name, the path and two buttons.
    struct PathRow {
        Text* label;
        SimpleEdit* edit;
        SimplePushButton* browse;
        SimplePushButton* clear;
    };

    struct PathTexts {
        const char *name, *labelName, *label, *toolTip, *buttonToolTip;
    };

    PathRow MakePathRow(const PathTexts& texts);
    void PlacePathRow(const PathRow& row, int left) const;
    void MakeGeometryEdits();
    void MakeButtons();
    void MakeHotDrawBox();
    void MakeEngineBoxes();
    void UpdateEngineBoxes();
    void ConnectPaths();
    void UpdateTabOrder();

    GeometryFields DescribeGuides(const Design& design, String& status) const;
    GeometryFields DescribeSelection(String& status) const;
    void ShowStatus(const String& status);
    void ApplyGeometry();
    void UpdateSaveButtons();
    void HideSelected();
    void RunButton(std::size_t index);

    void BrowseResourceFolder();
    void BrowseGuideImage();
    void LoadGuideImage();

    DesignAid& aid;
    PixelZoom* loupe; // above all else, as high as there is room
    Text* message;
    Text* status;
    Text* windowLabel;
    SimpleEdit* windowAddress;
    Text* propertiesLabel;
    SimpleEdit* propertiesAddress;
    std::array<SimpleEdit*, 4> geometryEdits{};
    CheckBox* snapBox;
    CheckBox* forceBox;
    CheckBox* hideBox;
    PathRow resourceFolder, guideImage;
    SimpleSliderGroup* opacitySlider;
    std::array<SimplePushButton*, 6> buttons{};
    ComboBox* hotDrawBox = nullptr;
    std::array<CheckBox*, 3> engineBoxes{}; // what the animation engine shows to developers
};

} // namespace UI
