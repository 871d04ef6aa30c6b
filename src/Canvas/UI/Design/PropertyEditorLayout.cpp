// The upper part of the property editor: what is selected, and the layout files.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Design/PropertyEditor.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/LayoutSaveMode.h"
#include "Canvas/UI/Native/FileDialogs.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/StringParamConfigFile.h"

#include <boost/core/demangle.hpp>

#include <algorithm>

namespace UI {

namespace {

// The two strings that RefreshHeader shows for one mode, the name in the label and the tooltip
// over it. It indexes the table below with the numeric value of the mode, so the entries must keep
// the order and number of the enumerators.
struct ModeText {
    const char* name;
    const char* toolTip;
};

// By LayoutSaveMode.
constexpr ModeText modeTexts[] = {
    {"Save", "This window serializes the geometry of all its children to a layout file."},
    {"Save with root geometry",
     "This window serializes its own geometry and the geometry of all its children to a layout file."},
    {"Save children separately",
     "This window serializes its children's geometries to a different layout file than its own."},
    {"Save children only", "This window serializes its children's geometries, but not its own."},
    {"No save", "This window never serializes its geometry."}};

// Only ever widens the button. With a border of 10, a caption of 150 makes a button of 120 grow to
// 160, while a caption of 80 leaves it at 120, so the button does not shrink and jump as the
// selection changes.
void FitCaption(SimplePushButton& button, int border) {
    ToolControls::SetWidth(button, std::max(button.GetWidth(), button.GetCaptionTextWidth() + border));
}

} // namespace

// Creates the controls at fixed places. The texts, visibility and enabled states that depend on
// the selection are set later by OnSelectionChanged and RefreshHeader.
void PropertyEditor::AddHeader() {
    using namespace ToolControls;
    selectionLabel = MakeLabel(*this, "Selected Window Text");
    PlaceAt(*selectionLabel, {14, 12});
    layoutModeLabel = MakeLabel(*this, "Dynamic Layout Text");
    PlaceAt(*layoutModeLabel, {14, 32});
    PlaceAt(*MakeLabel(*this, "Layout Edit Text", "Layout Key"), {14, 52});
    layoutKeyEdit = MakeEdit(*this, "Layout Key Edit");
    layoutKeyEdit->SetToolTip("Layout File name");
    layoutKeyEdit->SetWindowRect(86, 50, 150, layoutKeyEdit->GetHeight());
    // Remembers whom the typing is for. ApplyLayoutKey compares this with the targets at the time
    // of the commit, since the selection can change in between.
    layoutKeyEdit->EditStarted.Connect(*this, [this] { editedTargets = GetTargets(); });
    layoutKeyEdit->TextCommitted.Connect(*this, [this] { ApplyLayoutKey(); });

    // The lambda holds this variable by reference and moves it to the button just made, so each
    // button lands 10 to the right of the previous one and the order of the calls is the order on
    // screen.
    const Window* left = layoutKeyEdit;
    const auto addButton = [&](const char* buttonName, const char* caption, auto action) {
        auto* const button = MakeButton(*this, buttonName, caption);
        SetWidth(*button, button->GetCaptionTextWidth() + 8);
        PlaceRightOf(*button, *left, 10);
        button->GetClickedSignal().Connect(*this, action);
        left = button;
        return button;
    };
    browseButton = addButton("Layout Browse Button", "...", [this] { BrowseLayoutFile(); });
    browseButton->SetToolTip("Browse for Layout File");
    loadButton = addButton("Load Layout Button", "Load Layout", [this] { ReloadLayout(); });
    loadButton->SetToolTip("Reload this and child layouts");
    saveButton = addButton("Save Layout Button", "Save Layout", [this] { SaveLayout(); });
    // Uses the parent of the first target for all of them, which works because RefreshHeader
    // enables the button only when they share one. Without a parent or a design, a click does
    // nothing.
    parentButton = addButton("Parent Text", "", [this] {
        const DesignItems targets = GetTargets();
        auto* const design = aid.GetDesign();
        if (DesignItem* above = design && !targets.empty() ? targets.front()->GetParent() : nullptr)
            design->SetSelection({above});
    });
    parentButton->SetToolTip("Click to select this parent window");
    PlaceAt(*parentButton, {14, 72});
    reparentButton = addButton("Reparent Button", "Reparent", [this] {
        if (auto* const design = aid.GetDesign())
            design->BeginReparent(GetTargets());
    });
    // Like the parent button, this one was first put at the end of the row of buttons by addButton
    // and is moved here to a line of its own.
    PlaceAt(*reparentButton, {14, 93});

    // Covers the same spot as selectionLabel. OnSelectionChanged shows one of the two: the label
    // for up to one window, the box for more.
    selectionBox = new ComboBox(GetFrame(), this, "Selected Windows ComboBox");
    selectionBox->SetColor(0xFF000000);
    selectionBox->SetWindowRect(10, 10, 180, 18);
    selectionBox->SelectionChanged.Connect(*this, [this] { Refresh(); });
}

void PropertyEditor::OnSelectionChanged() {
    const DesignItems& selected = aid.selectedWindows;
    if (selected.size() == 1) {
        DesignItem& item = *selected.front();
        selectionLabel->SetTextProperty(
            item.GetName() + "  (Type: " + String(boost::core::demangle(item.GetTypeInfo().name())) + ")");
    } else if (selected.empty()) {
        selectionLabel->SetTextProperty("No windows selected");
    } else {
        // Entry 0 stands for the whole selection, so the window at position i is entry i + 1:
        // three selected windows give four entries.
        std::vector<String> items{String("All selected windows (%1)")
                                      .Arg(String::FromUnsigned(static_cast<unsigned>(selected.size())))};
        std::ranges::transform(selected, std::back_inserter(items),
                               [](DesignItem* item) { return GetLabel(*item); });
        selectionBox->SetItems(std::move(items));
        selectionBox->SetSelectedIndex(0);
        ToolControls::SetWidth(*selectionBox, selectionBox->GetContentWidth());
    }
    selectionLabel->SetVisible(selected.size() < 2);
    selectionBox->SetVisible(selected.size() >= 2);
    // Comes last, when the box already holds the entries of the new selection.
    Refresh();
}

void PropertyEditor::UpdateLayoutButtons(const char* status, bool hasKey) {
    const bool hasFolder = !GetFrame()->GetCanvas()->GetResourceOverridePath().GetValue().IsEmpty();
    loadButton->SetEnabled(hasKey);
    // Loading needs only a key, but saving also needs a folder to write to. When the folder is not
    // set, the tooltip says so in place of the status passed in, whatever the state of the key.
    saveButton->SetEnabled(hasKey && hasFolder);
    saveButton->SetToolTip(hasFolder ? status
                                     : "Set Resource Override Folder to specify where to save layout files");
}

void PropertyEditor::RefreshHeader() {
    const DesignItems targets = GetTargets();
    const bool isEmpty = targets.empty();
    reparentButton->SetVisible(!isEmpty);
    // Null both for an empty selection and for a window without a parent. In the second case the
    // caption ends in "none", and several windows without parents count as having the same one.
    DesignItem* const above = isEmpty ? nullptr : targets.front()->GetParent();
    // Is false for an empty selection, although all_of alone would give true there. The code below
    // relies on this when it calls front() after testing only isSameParent.
    const bool isSameParent =
        !isEmpty && std::ranges::all_of(targets, [above](auto* item) { return item->GetParent() == above; });
    parentButton->SetCaption(isEmpty         ? String("")
                             : !isSameParent ? String("Multiple parents")
                                             : "Select Parent: " + (above ? GetLabel(*above) : "none"));
    FitCaption(*parentButton, 10);
    parentButton->SetEnabled(isSameParent);

    // No value means that there is no key to show: the field is emptied, and UpdateLayoutButtons
    // disables both loading and saving.
    const auto key = isSameParent ? targets.front()->GetLayoutKey() : std::nullopt;
    layoutKeyEdit->SetText(key.value_or(""));
    layoutKeyEdit->SetEnabled(isSameParent);
    UpdateLayoutButtons(isEmpty         ? "No Window selected"
                        : !isSameParent ? "Cannot Save layout with multiple windows selected"
                        : key           ? "Save Layout File"
                                        : "Set Layout Key to save layout file",
                        key.has_value());
    // Cleared before the early return, so that an empty selection does not keep the mode of the
    // windows selected before.
    layoutModeLabel->SetTextProperty("");
    if (isEmpty)
        return;

    const LayoutSaveMode mode = targets.front()->GetDynamicLayout();
    const bool isSameMode =
        std::ranges::all_of(targets, [mode](auto* item) { return item->GetDynamicLayout() == mode; });
    const bool isMovable = isSameMode && targets.front()->IsCreatedByFactory();
    // Describes the mode of the first target, so it is used below only if the others have the same
    // mode.
    const ModeText& text = modeTexts[static_cast<std::size_t>(mode)];
    layoutModeLabel->SetTextProperty(!isSameMode ? String("Multiple dynamic layouts")
                                                 : String("Dynamic layout: ") + text.name +
                                                       (isMovable ? " : Created From Layout" : ""));
    layoutModeLabel->SetToolTip(isSameMode ? text.toolTip : "");
    reparentButton->SetEnabled(isMovable);
    reparentButton->SetToolTip(isMovable ? "Reparent the chosen windows"
                                         : "Select one or more dynamically created windows to reparent them");
}

// Layout files.
void PropertyEditor::ApplyLayoutKey() {
    // A key typed for one window must not reach another that was selected meanwhile, and it is
    // applied to exactly one window. Callers must have set editedTargets beforehand.
    if (!AreTargetsUnchanged() || editedTargets.size() != 1)
        return;
    const String key = layoutKeyEdit->GetText();
    DesignItem& item = *editedTargets.front();
    item.SetLayoutKey(key);
    // An empty key returns the window to plain saving. Any other gives its children a layout file
    // of their own, apart from the one that holds the window itself.
    item.SetDynamicLayout(key.IsEmpty() ? LayoutSaveMode::Save : LayoutSaveMode::SaveChildrenSeparately);
    // The new key and mode change the label and which buttons are enabled.
    RefreshHeader();
}

// Empty when the user cancels. Otherwise the name as the program's resources have it, or the whole path of a
// file elsewhere.
String PropertyEditor::AskForResource(const char* title, const char* extension) const {
    Canvas& canvas = *GetFrame()->GetCanvas();
    String folder = canvas.GetResourceOverridePath().GetValue();
    if (!folder.IsEmpty()) // with a slash at its end, since other folders may begin with its name
        folder = FilePath::AsFolderPath(folder).ToPortable();
    const String sources = canvas.GetLayoutSourceFolder();
    const String path = Native::ShowOpenFileDialog({.folder = folder,
                                                    .extensions = extension,
                                                    .title = title,
                                                    .parent = GetFrame()->GetNativeView()})
                            .GetPath();
    // Also drops a slash that follows the removed part, so the source folder may be given with or
    // without one at its end.
    const auto after = [](const String& text, unsigned length) {
        return text.Mid(text.Mid(length).StartsWith("/") ? length + 1 : length);
    };
    // With the folder "C:/Override/" and the sources "assets", "C:/Override/assets/ui/Main.layout"
    // becomes "assets/ui/Main.layout" and then "ui/Main.layout". The test for an empty folder is
    // needed because every path starts with an empty text.
    if (!folder.IsEmpty() && path.StartsWith(folder, false)) {
        const String inFolder = after(path, folder.GetLength());
        const bool isSource = !sources.IsEmpty() && inFolder.StartsWith(sources, false);
        return isSource ? after(inFolder, sources.GetLength()) : inFolder;
    }
    // Outside the override folder, the source folder is looked for anywhere in the path: with
    // "assets", "D:/tree/assets/ui/Main.layout" gives "ui/Main.layout". A cancelled dialog's empty
    // path also ends up here and is returned as it is.
    const auto found = sources.IsEmpty() ? std::nullopt : path.Find(sources.GetCString(), 0, false);
    return found ? after(path, *found + sources.GetLength()) : path;
}

void PropertyEditor::BrowseLayoutFile() {
    // Choosing a file does not start an edit in the text field, so the targets that ApplyLayoutKey
    // checks are recorded here, before the dialog opens.
    editedTargets = GetTargets();
    // The editor may be deleted while the dialog is open. The reference is tested first after it
    // returns, before any member is touched.
    const WindowReference alive(this);
    const String extension = ".layout";
    String key = AskForResource("Select Layout file", extension.GetCString());
    if (!alive.Get() || key.IsEmpty())
        return;
    // A key has neither the layout folder nor the extension: with the folder "ui",
    // "ui/Main.layout" becomes "Main". The slash keeps a folder such as "ui2" from matching.
    const String folder = GetFrame()->GetCanvas()->GetLayoutFolder() + "/";
    if (key.StartsWith(folder))
        key = key.Mid(folder.GetLength());
    if (key.EndsWith(extension))
        key = key.Left(key.GetLength() - extension.GetLength());
    layoutKeyEdit->SetText(key);
    // Reads the key back from the text field, which is why the field is set first.
    ApplyLayoutKey();
}

// Prefers the file that describes the window itself, which is that of a window around it.
void PropertyEditor::SaveLayout() {
    const DesignItems targets = GetTargets();
    if (targets.size() != 1)
        return;
    // Climbs from the parent to the nearest window with a key. If A has a key and contains B,
    // which has none and contains the selected C, the file of A is written, even if C has its own
    // key.
    DesignItem* item = targets.front()->GetParent();
    while (item && !item->GetLayoutKey())
        item = item->GetParent();
    // Nothing around the target has a key, so its own is used. If it has none either, nothing is
    // saved and no message appears.
    if (!item)
        item = targets.front();
    if (item->GetLayoutKey() && !item->SaveLayout(true))
        aid.ShowMessage("SaveLayout failed");
    aid.layoutChanged();
}

void PropertyEditor::ReloadLayout() {
    const DesignItems targets = GetTargets();
    if (targets.size() != 1)
        return;
    // Acts on the selected window itself, whereas SaveLayout looks for one around it first.
    targets.front()->ReloadLayout();
    aid.layoutChanged();
}

} // namespace UI
