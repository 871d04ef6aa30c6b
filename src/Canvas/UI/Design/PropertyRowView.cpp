/*
 * Builds the controls of one row once and then refills them, so that the same row can show
 * different properties in turn. SetContent stores the saved property and decides which controls
 * are visible and enabled; MeasureColumns and LayOut work from that content, so they belong after
 * it. In the other direction, the signals of the controls are passed on as signals of the row,
 * which changes no property itself. Each of the two values has a text field and a box at the same
 * place, of which one is visible.
 */
#include "Canvas/UI/Design/PropertyRowView.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/ToolWindow.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "VyxBase/Property/Color.h"

#include <algorithm>

namespace UI {

namespace {

constexpr unsigned black = 0xFF000000;
constexpr int gap = 4, buttonSize = 16, smallestWidth = 50;
// The first entry of the variable box. SetContent selects it when the property has no variable,
// and the handler in the constructor turns it back into an empty optional.
constexpr const char* NoVariable = "[NONE]";

ComboBox* MakeBox(Window& parent, const char* name) {
    auto* const box = new ComboBox(parent.GetFrame(), &parent, name);
    box->SetColor(black);
    box->SetBorderColor(black);
    return box;
}

// The index refers to the new items, so these are set first. A wanted text that is not among them
// leaves nothing selected; if it is the mark for mixed values, it appears as the placeholder
// instead.
void Select(ComboBox& box, const std::vector<String>& items, const String& wanted) {
    box.SetItems(items);
    const auto found = std::ranges::find(items, wanted);
    box.SetPlaceholderText(wanted == PropertyTable::mixed ? wanted : String(""));
    box.SetSelectedIndex(found == items.end() ? std::nullopt
                                              : std::optional(static_cast<unsigned>(found - items.begin())));
}

// The reverse of Select: no selection reads as the mark for mixed values.
String GetSelectedText(const ComboBox& box) {
    const auto index = box.GetSelectedIndex();
    return index ? box.GetItems()[*index] : String(PropertyTable::mixed);
}

} // namespace

// The cast gives both branches a common type, since the two controls are of different classes.
Window& PropertyRowView::ValueField::GetShown(bool isChoice) const {
    return isChoice ? static_cast<Window&>(*choice) : *edit;
}

// The initializers already connect controls to the signals of the row. This works because the
// header declares the signals before these members, and members are constructed in the order of
// declaration.
PropertyRowView::PropertyRowView(Frame* windowFrame, Window* windowParent, unsigned index)
    : Window(windowFrame, windowParent, String("Property Row %1").Arg(String::FromUnsigned(index))),
      nameLabel(ToolControls::MakeLabel(*this, "Property Name")),
      saved(AddField("Property", Column::Serialized)),
      live(AddField("Live Property", Column::Live)),
      clearButton(AddButton("Clear Property Button", "X", Cleared)),
      variableBox(MakeBox(*this, "Variable ComboBox")),
      colorSwatch(new PushButton(windowFrame, this, "Color Swatch")),
      imageButton(AddButton("Resource Browse Button", "...", ImageClicked)),
      keyPathButton(AddButton("KVC Menu Button", ">", KeyPathClicked)),
      reporterButton(AddButton("Value Reporter Button", "$", ReporterClicked)) {
    colorSwatch->SetWindowRect(0, 0, buttonSize, buttonSize);
    colorSwatch->GetClickedSignal().Connect(ColorClicked);
    variableBox->SelectionChanged.Connect(*this, [this] {
        // A copy, so the text does not depend on the box, which goes away if a slot deletes the
        // row.
        const String chosen = GetSelectedText(*variableBox);
        VariableChosen(chosen == NoVariable ? std::nullopt : std::optional(chosen));
    });
}

PropertyRowView::ValueField PropertyRowView::AddField(const char* fieldName, Column column) {
    const ValueField field{ToolControls::MakeEdit(*this, (String(fieldName) + " Edit").GetBytes().c_str()),
                           MakeBox(*this, (String(fieldName) + " ComboBox").GetBytes().c_str())};
    field.edit->EditStarted.Connect(EditStarted);
    // The lambda holds the two pointers by value because the local variable ends with this method.
    // The text is copied before the signal is sent, since a slot may delete the row and with it
    // the text field.
    field.edit->TextCommitted.Connect(
        *this, [this, field, column] { ValueEntered(String(field.edit->GetText()), column); });
    field.choice->SelectionChanged.Connect(
        *this, [this, field, column] { ValueEntered(GetSelectedText(*field.choice), column); });
    return field;
}

SimplePushButton* PropertyRowView::AddButton(const char* buttonName, const char* caption, Signal<>& clicked) {
    auto* const button = ToolControls::MakeButton(*this, buttonName, caption);
    // At least square, and wider if the caption needs it: a caption of 6 gives 16, one of 20 gives
    // 28.
    button->SetWindowRect(0, 0, std::max(buttonSize, button->GetCaptionTextWidth() + 8), buttonSize);
    button->GetClickedSignal().Connect(clicked);
    return button;
}

// Content.
void PropertyRowView::Fill(const ValueField& field, const PropertyRow& row,
                           const std::vector<String>& choices) {
    // No choices means free text. Both controls are filled either way, and only the visibility
    // tells them apart.
    const bool isChoice = !choices.empty();
    field.edit->SetText(row.value);
    field.edit->SetToolTip(row.value);
    Select(*field.choice, choices, row.value);
    field.edit->SetVisible(!isChoice);
    field.choice->SetVisible(isChoice);
}

void PropertyRowView::SetContent(const Content& content) {
    // The name, type, variable and own value all come from the saved row; the live row supplies
    // only its value.
    property = content.saved;
    isChoice = !content.choices.empty();
    nameLabel->SetTextProperty(property.name + " (" + property.typeName + ")");
    Fill(saved, content.saved, content.choices);
    Fill(live, content.live, content.choices);

    std::vector<String> variables{NoVariable};
    variables.insert(variables.end(), content.variables.begin(), content.variables.end());
    Select(*variableBox, variables, property.variable.value_or(NoVariable));
    // A property bound to a variable takes its value from there, so its saved field and clear
    // button are disabled and the helper buttons hidden. Targets with mixed variables still accept
    // a value. The live field is not affected.
    const bool isFree = !property.variable || *property.variable == PropertyTable::mixed;
    saved.GetShown(isChoice).SetEnabled(isFree);
    clearButton->SetEnabled(isFree);
    clearButton->SetVisible(property.hasOwnValue);

    const auto isType = [&](const char* type) { return isFree && property.typeName == type; };
    colorSwatch->SetVisible(isType("Color"));
    if (const auto argb = Util::ColorFromHexString(property.value))
        colorSwatch->SetProperty<unsigned>("Fill Color", argb.Get());
    imageButton->SetVisible(isType("Image"));
    keyPathButton->SetVisible(isFree && content.takesKeyPath);
    reporterButton->SetVisible(isFree);
}

// Sizes and positions.
PropertyRowView::ColumnWidths PropertyRowView::MeasureColumns() const {
    constexpr int margin = 12;
    // Without a font the text counts as 0 wide, and the column falls back to the smallest width.
    const Font* const font = GetFrame()->GetCanvas()->GetFont();
    // Bypasses the editor's cache of widths, which these texts would fill.
    const int valueWidth = font ? font->MeasureString(property.value, 1) : 0;
    // A text of 30 needs 42 and so gets 50, one of 100 gets 112. Only the saved value is measured,
    // and LayOut gives the live column the same width.
    return {std::max(nameLabel->GetWidth() + margin, smallestWidth),
            std::max(isChoice ? saved.choice->GetContentWidth() : valueWidth + margin, smallestWidth),
            std::max(variableBox->GetContentWidth(), smallestWidth)};
}

// The widths may be larger than this row needs, which lets several rows share them and line up.
void PropertyRowView::LayOut(const ColumnWidths& widths) {
    int x = 0;
    // Places a control at the current x without moving on, so those that share a spot are placed
    // one after another before a single advance. A height of 16 in a row of 19 starts at 1.
    const auto place = [&x](Window& window, int width, int windowHeight = height) {
        window.SetWindowRect(x, (height - windowHeight) / 2, width, windowHeight);
    };
    const auto advance = [&x](int width) { x += width + gap; };
    ToolControls::PlaceAt(*nameLabel, {x, 2});
    advance(widths.name);
    place(*saved.edit, widths.value);
    place(*saved.choice, widths.value);
    advance(widths.value);
    place(*clearButton, clearButton->GetWidth(), buttonSize);
    // Hidden controls keep their space too, so that the later columns begin at the same x in each
    // row.
    advance(clearButton->GetWidth());
    place(*variableBox, widths.variable);
    advance(widths.variable);
    // At most one of these shows.
    place(*colorSwatch, buttonSize, buttonSize);
    place(*imageButton, imageButton->GetWidth(), buttonSize);
    place(*keyPathButton, keyPathButton->GetWidth(), buttonSize);
    // The shared spot is as wide as the image button, whichever of the three is visible.
    advance(imageButton->GetWidth());
    place(*reporterButton, reporterButton->GetWidth(), buttonSize);
    advance(reporterButton->GetWidth());
    place(*live.edit, widths.value);
    place(*live.choice, widths.value);
    advance(widths.value);
    // Keeps the position of the row and sets only its size; the width includes the gap after the
    // last column.
    SetWindowRect(GetRect().left, GetRect().top, x, height);
}

} // namespace UI
