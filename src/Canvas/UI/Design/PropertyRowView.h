// One property in the property editor: its name, its two values, and what helps to choose one.
#pragma once

#include "Canvas/UI/Design/PropertyTable.h"
#include "Canvas/UI/Window.h"

namespace UI {

class ComboBox;
class PushButton;
class SimpleEdit;
class SimplePushButton;
class Text;

// Any slot may delete it. [main thread]
class PropertyRowView : public Window {
public:
    static constexpr int height = 19;

    using Column = PropertyTable::Column;

    struct ColumnWidths {
        int name, value, variable;
    };

    PropertyRowView(Frame* windowFrame, Window* windowParent, unsigned index);

    struct Content {
        PropertyRow saved;
        PropertyRow live;
        std::vector<String> choices{}; // of an enumeration
        std::vector<String> variables{};
        bool takesKeyPath = false;
    };

    void SetContent(const Content& newContent);

    const PropertyRow& GetProperty() const { return property; }

    SimpleEdit* GetEdit(Column column) const { return column == Column::Live ? live.edit : saved.edit; }

    // What this row needs.
    ColumnWidths MeasureColumns() const;
    void LayOut(const ColumnWidths& widths);

    Signal<> EditStarted;
    Signal<const String&, Column> ValueEntered;
    Signal<> Cleared, ColorClicked, ImageClicked, KeyPathClicked, ReporterClicked;
    Signal<const std::optional<String>&> VariableChosen;

private:
    // A text field, or a box for an enumeration.
    struct ValueField {
        SimpleEdit* edit;
        ComboBox* choice;

        Window& GetShown(bool isChoice) const;
    };

    ValueField AddField(const char* fieldName, Column column);
    SimplePushButton* AddButton(const char* buttonName, const char* caption, Signal<>& clicked);
    static void Fill(const ValueField& field, const PropertyRow& row, const std::vector<String>& choices);

    PropertyRow property;
    bool isChoice = false;
    Text* const nameLabel;
    const ValueField saved, live;
    SimplePushButton* const clearButton;
    ComboBox* const variableBox;
    PushButton* const colorSwatch;
    SimplePushButton *const imageButton, *const keyPathButton, *const reporterButton;
};

} // namespace UI
