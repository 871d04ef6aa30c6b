// The developers' window that shows and changes the properties of the selected windows, and their layouts.
#pragma once

#include "Canvas/UI/Design/DesignGeometry.h"
#include "Canvas/UI/Design/PropertyTable.h"
#include "Canvas/UI/Design/ToolWindow.h"
#include "Canvas/UI/Widgets/Color/ColorPicker.h"

namespace UI {

class ComboBox;
class DesignAid;
class PropertyRowView;
class ScrollView;
enum class BindingKind;

// [main thread]
class PropertyEditor final : public ToolWindow {
public:
    static constexpr unsigned largestCount = 96; // of rows

    PropertyEditor(Frame& toolFrame, DesignAid& designAid);
    ~PropertyEditor() override;

    void OnRectChanged() override;

private:
    using Column = PropertyTable::Column;

    DesignItems GetTargets() const;
    // Whether the targets are the same as when the user began to type; if not, shows the new ones.
    bool AreTargetsUnchanged();

    void AddHeader();
    void OnSelectionChanged();
    void Refresh();
    void RefreshHeader();
    void RefreshRows();
    void LayOutRows();
    PropertyRowView* AddRow();
    void UpdateTabOrder();
    void ShowInPicker(std::uint32_t argb);

    void OnValueEntered(const PropertyRowView& row, const String& text, Column column);
    // Observers of the change may delete the editor.
    void Write(const DesignItems& targets, const PropertyRow& property, const String& text, Column column);
    void EditColor(const PropertyRowView& row);
    void WriteColor(std::uint32_t argb);
    void RestoreColors();
    void BrowseImage(const PropertyRowView& row);
    void ChooseKeyPath(const PropertyRowView& row, BindingKind kind);

    void ApplyLayoutKey();
    void BrowseLayoutFile();
    void SaveLayout();
    void ReloadLayout();
    void UpdateLayoutButtons(const char* status, bool hasKey);
    String AskForResource(const char* title, const char* extension) const;

    DesignAid& aid;
    PropertyTable table;
    DesignItems editedTargets;

    // An open edit of a colour, and what it began with.
    struct ColorEdit {
        DesignItems targets;
        PropertyRow property;
        std::vector<PropertyRow> before; // of each target
    };

    std::optional<ColorEdit> colorEdit;
    ColorPickerWindow colorPicker;

    // Children.
    Text *selectionLabel, *layoutModeLabel, *emptyLabel, *savedTitle, *liveTitle;
    ComboBox* selectionBox;
    SimpleEdit* layoutKeyEdit;
    SimplePushButton *browseButton, *loadButton, *saveButton, *parentButton, *reparentButton;
    ScrollView* scrollView;
    std::vector<PropertyRowView*> rows; // those without a property are hidden
    unsigned usedRows = 0;
};

} // namespace UI
