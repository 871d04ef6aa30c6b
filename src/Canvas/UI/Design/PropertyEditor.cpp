/*
 * Shows the properties of the selected windows in rows with a serialized and a live value, and
 * writes what the user enters back through the table. Changes of selection or layout and finished
 * edits lead to a refresh, which collects the values again and reuses the row views. Edits
 * remember the windows they began with and are dropped if others are shown by the time of writing.
 * A change may destroy the editor itself, so a WindowReference is checked before members are used
 * again. Colour edits last longer: colorEdit holds their state between the picker's signals.
 */
#include "Canvas/UI/Design/PropertyEditor.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Design/KeyPathMenu.h"
#include "Canvas/UI/Design/PropertyRowView.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/Menu.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/StringParamConfigFile.h"
#include "VyxBase/Property/Color.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"

#include <algorithm>

namespace UI {

namespace {

constexpr int headerHeight = 116, margin = 10;

} // namespace

PropertyEditor::PropertyEditor(Frame& toolFrame, DesignAid& designAid)
    : ToolWindow(toolFrame, "PropertyEditor"), aid(designAid), table(*toolFrame.GetCanvas()) {
    // Asks about the whole selection, even when the selection box narrows the rows to one window.
    table.isTarget = [this](DesignItem* item) {
        return std::ranges::find(aid.selectedWindows, item) != aid.selectedWindows.end();
    };
    // The change may move the window.
    for (auto* signal : {&table.WillChange, &table.DidChange})
        signal->Connect(*this, [this](DesignItem* item) {
            if (const Design* design = aid.GetDesign())
                design->InvalidateOutline(*item);
        });
    table.DidChange.Connect(*this, [this](DesignItem*) { aid.propertyEdited(); });

    toolFrame.backgroundColor = 0xFFDDDDDD;
    AddHeader();
    savedTitle = ToolControls::MakeLabel(*this, "Serialized Property Title", "Serialized");
    liveTitle = ToolControls::MakeLabel(*this, "Live Property Title", "Live");
    emptyLabel = ToolControls::MakeLabel(*this, "No Editable Properties Text", "(No editable properties)");
    ToolControls::PlaceAt(*emptyLabel, {14, headerHeight});
    scrollView = new ScrollView(&toolFrame, this, "PropertiesScrollView");
    aid.selectionChanged.Connect(*this, [this] { OnSelectionChanged(); });
    aid.layoutChanged.Connect(*this, [this] { Refresh(); });
    toolFrame.GetCanvas()->GetResourceOverridePath().GetValueSignal().Connect(
        *this, [this](const String&) { RefreshHeader(); });
    // Neither size nor selection has been reported yet, so both are handled once by hand. The
    // layout uses the scroll view and the titles, which therefore have to exist by now.
    PropertyEditor::OnRectChanged();
    OnSelectionChanged();
}

PropertyEditor::~PropertyEditor() = default;

// What is shown.
DesignItems PropertyEditor::GetTargets() const {
    const DesignItems& selected = aid.selectedWindows;
    // Entry 0 stands for all selected windows and entry n for the nth: with three selected, entry
    // 2 gives selected[1]. No choice, or one past the end, gives the first window. With fewer than
    // two selected, the box doesn't matter.
    const auto choice = selectionBox->GetSelectedIndex();
    if (selected.size() < 2 || choice == 0u)
        return selected;
    return {selected[choice && *choice <= selected.size() ? *choice - 1 : 0]};
}

void PropertyEditor::Refresh() {
    RefreshRows();
    RefreshHeader();
}

PropertyRowView* PropertyEditor::AddRow() {
    // Views are reused for other properties, so the handlers ask the row for its property when
    // they run instead of capturing it.
    auto* const row = new PropertyRowView(GetFrame(), scrollView, static_cast<unsigned>(rows.size()));
    row->EditStarted.Connect(*this, [this] { editedTargets = GetTargets(); });
    row->ValueEntered.Connect(
        *this, [this, row](const String& text, Column column) { OnValueEntered(*row, text, column); });
    row->Cleared.Connect(*this, [this, row] {
        // Passes a copy, since the change can lead to a refresh that gives the row other content
        // while the table still works.
        table.ClearOwnValue(GetTargets(), PropertyRow(row->GetProperty()));
        Refresh();
    });
    row->VariableChosen.Connect(*this, [this, row](const std::optional<String>& variable) {
        table.SetVariable(GetTargets(), PropertyRow(row->GetProperty()), variable);
        Refresh();
    });
    row->ColorClicked.Connect(*this, [this, row] { EditColor(*row); });
    row->ImageClicked.Connect(*this, [this, row] { BrowseImage(*row); });
    row->KeyPathClicked.Connect(*this, [this, row] { ChooseKeyPath(*row, BindingKind::KeyPath); });
    row->ReporterClicked.Connect(*this, [this, row] { ChooseKeyPath(*row, BindingKind::Reporter); });
    return row;
}

void PropertyEditor::RefreshRows() {
    const DesignItems targets = GetTargets();
    // Both lists are read with the same index below, so they must hold the same properties in the
    // same order.
    const auto saved = table.CollectRows(targets, Column::Serialized);
    const auto live = table.CollectRows(targets, Column::Live);
    const Canvas& canvas = *GetFrame()->GetCanvas();
    const auto variables = canvas.GetStyleSheet()->GetVariableNames();
    // Properties beyond largestCount aren't shown.
    usedRows = std::min(static_cast<unsigned>(saved.size()), largestCount);
    // Holds back the scroll view's layout while rows are added and moved; one layout follows at
    // the end.
    scrollView->layoutSuspended = true;
    // Views are only added here. Surplus ones stay for later and are left out by LayOutRows.
    if (rows.size() < usedRows) {
        while (rows.size() < usedRows) {
            rows.push_back(AddRow());
            scrollView->AppendItem(rows.back());
        }
        UpdateTabOrder();
    }
    for (unsigned i = 0; i < usedRows; ++i) {
        using KeyPaths = Util::PropertySerializer::DesignAidKVCPathInfo;
        // May be null for an unregistered type, which then takes a key path only if its name is
        // "KeyPath".
        const auto* const type =
            GetFrame()->GetCanvas()->GetPropertySerializer().FindTypeRegistration(saved[i].typeName);
        rows[i]->SetContent(
            {.saved = saved[i],
             .live = live[i],
             .choices = table.GetChoices(saved[i].typeName),
             .variables = variables,
             .takesKeyPath = saved[i].typeName == "KeyPath" ||
                             (type && std::holds_alternative<KeyPaths>(type->designAidInfo))});
        // The picker shows what was typed meanwhile.
        if (const auto argb = Util::ColorFromHexString(saved[i].value);
            argb && colorEdit && colorEdit->property.name == saved[i].name && colorEdit->targets == targets)
            ShowInPicker(argb.Get());
    }
    LayOutRows();
    scrollView->layoutSuspended = false;
    scrollView->LayoutItems();
    for (Text* title : {savedTitle, liveTitle})
        title->SetVisible(usedRows > 0);
    // An empty selection isn't the same as windows without properties: only the latter shows the
    // label and hides the scroll view.
    const bool isEmpty = usedRows == 0 && !targets.empty();
    emptyLabel->SetVisible(isEmpty);
    scrollView->SetVisible(!isEmpty);
}

void PropertyEditor::UpdateTabOrder() {
    std::vector<Window*> order;
    // Tabbing goes down the serialized column first and then down the live one, so two rows give
    // S0, S1, L0, L1.
    for (const Column column : {Column::Serialized, Column::Live})
        for (const PropertyRowView* row : rows)
            order.push_back(row->GetEdit(column));
    SetTabOrder(order);
}

void PropertyEditor::LayOutRows() {
    // Each column is as wide as its widest used row needs, so that the rows line up.
    PropertyRowView::ColumnWidths widths{};
    for (unsigned i = 0; i < usedRows; ++i) {
        const auto needed = rows[i]->MeasureColumns();
        widths.name = std::max(widths.name, needed.name);
        widths.value = std::max(widths.value, needed.value);
        widths.variable = std::max(widths.variable, needed.variable);
    }
    // With a scroll view 400 wide and names 120 wide, a value gets 260 at most. If nothing is
    // left, the width is 0 and not negative.
    widths.value = std::clamp(scrollView->GetWidth() - widths.name - 2 * margin, 0, widths.value);
    int width = 0;
    auto& items = scrollView->GetItems();
    // Items and rows share their index, because RefreshRows appends to both together. All rows get
    // the same widths, so the width of the last one can stand for the content.
    for (unsigned i = 0; i < items.size(); ++i) {
        items[i].included = i < usedRows;
        items[i].position = {0, static_cast<int>(i) * PropertyRowView::height};
        rows[i]->LayOut(widths);
        width = rows[i]->GetWidth();
    }
    scrollView->SetContentSize({width, static_cast<int>(usedRows) * PropertyRowView::height});
    const int top = scrollView->GetRect().top - savedTitle->GetHeight();
    ToolControls::PlaceAt(*savedTitle, {margin + widths.name, top});
    ToolControls::PlaceAt(*liveTitle, {margin + width - widths.value, top});
}

void PropertyEditor::OnRectChanged() {
    // Small windows give a size of 0 instead of a negative one. LayOutRows reads the scroll view's
    // width, so this has to come first.
    scrollView->SetWindowRect(margin, headerHeight, std::max(GetWidth() - 2 * margin, 0),
                              std::max(GetHeight() - margin - headerHeight, 0));
    LayOutRows();
    scrollView->LayoutItems();
}

// Changes.
bool PropertyEditor::AreTargetsUnchanged() {
    // On a mismatch the refresh throws away what was typed and shows the values of the windows now
    // selected.
    if (editedTargets == GetTargets())
        return true;
    Refresh();
    return false;
}

void PropertyEditor::OnValueEntered(const PropertyRowView& row, const String& text, Column column) {
    // A type with choices is entered through a box, so there is no earlier start of editing to
    // compare with, and the present targets are taken.
    if (!table.GetChoices(row.GetProperty().typeName).empty())
        editedTargets = GetTargets(); // boxes choose at once
    if (AreTargetsUnchanged())
        Write(editedTargets, row.GetProperty(), text, column);
}

void PropertyEditor::Write(const DesignItems& targets, const PropertyRow& property, const String& text,
                           Column column) {
    const WindowReference alive(this);
    // The arguments may refer to editedTargets, colorEdit or a row's own property, which can
    // change while the table writes. The copies last until the call is over.
    table.SetText(DesignItems(targets), PropertyRow(property), text, column);
    if (alive.Get())
        Refresh();
}

void PropertyEditor::EditColor(const PropertyRowView& row) {
    const DesignItems targets = GetTargets();
    if (targets.empty())
        return;
    std::vector<PropertyRow> before;
    // One entry per target in the same order, as RestoreColors pairs them by index.
    for (DesignItem* item : targets)
        before.push_back(table.GetRow(*item, row.GetProperty().name));
    // The picker is made once and kept, so its signals are connected only once. If none can be
    // made, no edit begins.
    if (!colorPicker.picker) {
        colorPicker = MakeColorPicker(*GetFrame()->GetCanvas(), {});
        if (!colorPicker.picker)
            return;
        colorPicker.picker->colorChanged.Connect(*this, [this](std::uint32_t argb) { WriteColor(argb); });
        colorPicker.picker->cancelled.Connect(*this, [this] { RestoreColors(); });
        // Accepting or closing just ends the edit, and the colours already written stay. Only
        // cancelling puts the old ones back.
        colorPicker.picker->accepted.Connect(*this, [this] { colorEdit.reset(); });
        colorPicker.host->CloseRequested.Connect(*this, [this] { colorEdit.reset(); });
    }
    // There is at least one entry, since an empty selection has returned above. The picker starts
    // with the first window's colour even if the others differ.
    ShowInPicker(Util::ColorFromHexString(before.front().value).Get());
    colorEdit = {targets, row.GetProperty(), std::move(before)};
    colorPicker.Show();
}

// Doesn't write the colour.
void PropertyEditor::ShowInPicker(std::uint32_t argb) {
    // With colorEdit empty, WriteColor returns at once if SetColor sends colorChanged. This also
    // stops a loop in which writing refreshes the rows, and the refresh sets the picker again.
    const auto edit = std::exchange(colorEdit, std::nullopt);
    colorPicker.picker->SetColor(argb);
    colorEdit = edit;
}

// Writes only into the windows that the edit began with.
void PropertyEditor::WriteColor(std::uint32_t argb) {
    if (!colorEdit)
        return;
    // Once other windows are shown, the edit is over and the picker is hidden, so later colour
    // changes find nothing to write to.
    if (colorEdit->targets != GetTargets()) {
        colorEdit.reset();
        colorPicker.host->Hide();
        return;
    }
    Write(colorEdit->targets, colorEdit->property, Util::ColorToHexString(argb, false), Column::Serialized);
}

void PropertyEditor::RestoreColors() {
    // Ends the edit before restoring, so the refresh below doesn't treat it as still running. The
    // local copy also outlives the editor.
    const auto edit = std::exchange(colorEdit, std::nullopt);
    if (!edit || edit->targets != GetTargets())
        return;
    const WindowReference alive(this);
    // Each restoring may destroy the editor, so its life is checked before the table, a member, is
    // used again.
    for (std::size_t i = 0; i < edit->targets.size() && alive.Get(); ++i)
        table.Restore(*edit->targets[i], edit->before[i]);
    if (alive.Get())
        Refresh();
}

void PropertyEditor::BrowseImage(const PropertyRowView& row) {
    // Copied before the dialog opens, as the row may show another property by the time it closes.
    const PropertyRow property = row.GetProperty();
    const DesignItems targets = GetTargets();
    const WindowReference alive(this);
    const String path = AskForResource("Select Image file", ".png");
    // Nothing is written if the editor is gone, no file was chosen or other windows are shown now.
    if (alive.Get() && !path.IsEmpty() && targets == GetTargets())
        Write(targets, property, path, Column::Serialized);
}

void PropertyEditor::ChooseKeyPath(const PropertyRowView& row, BindingKind kind) {
    Canvas& canvas = *GetFrame()->GetCanvas();
    const PropertyRow property = row.GetProperty();
    // Looks at the whole selection, whereas the result is written only to the windows chosen in
    // the selection box.
    const auto filter =
        MakeValueFilter(canvas.GetPropertySerializer(), aid.selectedWindows, property.name, kind);
    // The menu's action fills this local variable, which is read after PopUp returns. It stays
    // empty if nothing is chosen.
    String chosen;
    const auto menu = MakeKeyPathMenu(FindKeyPaths(canvas, filter), [&chosen, kind](const String& path) {
        chosen = GetBindingText(path, kind);
    });
    const DesignItems targets = GetTargets();
    const WindowReference alive(this);
    menu->PopUp(GetFrame()->GetNativeView(), Native::GetPlatformSupportFactory().GetMouseScreenPosition());
    if (alive.Get() && !chosen.IsEmpty() && targets == GetTargets())
        Write(targets, property, chosen, Column::Serialized);
}

} // namespace UI
