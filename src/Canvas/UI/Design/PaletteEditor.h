// A tool window that lists the palette's entries and changes them, for all windows at once.
#pragma once

#include "Canvas/UI/Design/ToolWindow.h"
#include "Canvas/UI/Palette.h"
#include "Canvas/UI/Widgets/Color/ColorPicker.h"

#include <map>
#include <memory>
#include <vector>

namespace Util {
class ConfigFile;
}

namespace UI {

class Box;
class CheckBox;
class ListBox;
class ListBoxItem;
class SimpleTimer;

class PaletteEditor final : public ToolWindow {
public:
    PaletteEditor(Frame& toolFrame, std::shared_ptr<Util::ConfigFile> settingsStore);
    ~PaletteEditor() override;

    void OnRectChanged() override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;

private:
    struct Entry {
        enum class Kind { Color, Alpha, Switch, Integer };

        Kind kind;
        String name;
        std::uint32_t color = 0;
        // For entries that aren't colours.
        std::shared_ptr<Controller::FloatParam> number{};
        std::shared_ptr<Controller::BoolParam> flag{};
        std::shared_ptr<ListBoxItem> row{}; // null while the search leaves it out

        bool IsSelectedColor() const;
    };

    // What a drag over the screen does with the colour under the mouse.
    enum class ScreenTool { None, Find, Grab };

    void MakeList();
    void MakeButtons();
    void MakeSwatch();
    void MakeColorPicker();
    void MakeEntries();
    void FillList();

    void OnSelectionChanged();
    void SelectIdenticalColors();

    void SetEntryColor(Entry& entry, std::uint32_t argb);
    void SetSelectedColor(std::uint32_t argb);
    void OnParamChanged(const Entry& entry);
    void ResetEntries(bool onlySelected);
    void ResetAll();
    void ExportAsCode() const;
    void LoadSaved();
    void RefreshWindows() const;

    void ShowColorDialog();
    void ShowInPicker(std::uint32_t argb);
    void RestoreColors();

    void BeginScreenTool(ScreenTool tool, SimplePushButton& button);
    std::uint32_t FindColorAround(Point screenPoint);

    Palette& GetPalette() const;

    const std::shared_ptr<Util::ConfigFile> settings;
    const Palette defaults;                       // as they were when the editor was made
    std::vector<Entry> entries;                   // by name; none comes or goes
    std::map<Entry*, std::uint32_t> formerColors; // of those that the colour dialog changes
    bool paletteChanged = false;
    ScreenTool screenTool = ScreenTool::None;

    ListBox* list = nullptr;
    Text* searchLabel = nullptr;
    SimpleEdit* searchEdit = nullptr;
    SimplePushButton *setButton = nullptr, *resetButton = nullptr, *findButton = nullptr,
                     *grabButton = nullptr;
    SimplePushButton *resetAllButton = nullptr, *saveButton = nullptr, *loadButton = nullptr;
    Box* swatch = nullptr; // the colour under the mouse
    Text* swatchText = nullptr;
    CheckBox* identicalBox = nullptr;
    Text* countLabel = nullptr;

    ColorPickerWindow colorDialog;
    bool settingPicker = false; // its signals don't come from the user
    std::unique_ptr<SimpleTimer> refreshTimer;
};

} // namespace UI
