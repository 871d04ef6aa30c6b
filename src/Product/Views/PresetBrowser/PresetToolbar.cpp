/*
 * Builds a row of four buttons and turns a press into a file action of the current delegate.
 * SetDelegate and changes of the delegate's file state lead to Update, which decides what can be
 * pressed, and SetAction checks that again at the press. The actions therefore use the delegate at
 * their start without testing it. Those that wait for an answer check afterwards that the toolbar
 * and the delegate still exist and, for deleting and renaming, that the same preset is loaded.
 */
#include "Product/Views/PresetBrowser/PresetToolbar.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/FileDialogs.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Audio/HierarchyBrowser/HierarchyBrowser.h"
#include "Kelvane/Pane.h"
#include "Kelvane/Window.h"
#include "Product/Views/PresetBrowser/DeletePresetWarning.h"
#include "Product/Views/PresetBrowser/PresetFailure.h"
#include "Product/Views/UIStyle.h"
#include "VyxBase/Util/Folder.h"

#include <fmt/format.h>

#include <filesystem>

namespace OrvelReverb {

namespace {

namespace Properties = Kelvane::ButtonProperties;
using Kelvane::Button;
using Kelvane::FlexEdge;
using Scrivane::LoadedFileState;

UIStyle::ButtonPointer MakeActionButton(const std::string& image, const std::string& toolTip) {
    const auto button = UIStyle::MakeFilledTextButton("UI/png/presets/" + image);
    UIStyle::SetBackgroundColors(*button, {});
    button->SetBackgroundColor(UIStyle::DarkGrey, Button::Mode::Hover, Button::State::Inactive);
    button->SetBackgroundColor(UIStyle::Slate, Button::Mode::Pressed, Button::State::Inactive);
    Kelvane::SetProperty<Properties::TextPosition>(*button, Kelvane::ButtonTextPosition::Right);
    Kelvane::SetProperty<Properties::TextImageSpacing>(*button, 3);
    // Square by default; Init then rounds one corner of the first button and one of the last.
    Kelvane::SetProperty<Properties::CornerRadius>(*button, 0.f);
    button->GetFlex().SetMargin(FlexEdge::Bottom, 1);
    button->SetToolTip(toolTip);
    return button;
}

// The button may have been disabled during the press.
void SetAction(Kelvane::Button& button, std::function<void()> action) {
    // The lambda refers to the button that it is given to, so the reference is good for as long as
    // that button can be pressed.
    UIStyle::SetPushAction(button, [&button, act = std::move(action)] {
        if (button.IsEnabled())
            act();
    });
}

// Null while the view is in no window; a dialog then gets no parent.
void* GetNativeView(const Kelvane::View& view) {
    const auto window = view.GetWindow().lock();
    return window ? window->GetFrame().GetNativeView() : nullptr;
}

} // namespace

// The warning is declared before warningShown, which needs it here. The title is asked for its
// window only when the lambda runs, as it may not be in one yet.
PresetToolbar::PresetToolbar(std::shared_ptr<KelvaneAudio::HierarchyBrowser> presetBrowser,
                             std::shared_ptr<Kelvane::View> presetTitle)
    : View(UIStyle::DefaultViewFrame),
      browser(std::move(presetBrowser)),
      title(std::move(presetTitle)),
      deleteButton(MakeActionButton("delete.png", "Deletes the selected preset.")),
      updateButton(
          MakeActionButton("update.png", "Updates the selected preset with the current parameter settings.")),
      renameButton(MakeActionButton("edit.png", "Renames the selected preset.")),
      newButton(MakeActionButton("add.png", "Saves the current parameter settings as a new preset on disk.")),
      warning(Kelvane::MakeView<DeletePresetWarning>(UIStyle::DefaultViewFrame)),
      warningShown([this] { return title->GetWindow(); }, warning, UIStyle::Shade) {}

PresetToolbar::~PresetToolbar() = default;

void PresetToolbar::Init() {
    using Corners = std::array<float, 4>;
    GetFlex().SetMinHeight(41);
    GetFlex().SetWidth(255);

    Kelvane::SetProperty<Properties::CornerRadius>(*deleteButton, Corners{0, 0, 0, 3});
    deleteButton->GetFlex().SetMargin(FlexEdge::Left, 1);
    Kelvane::SetProperty<Properties::CornerRadius>(*newButton, Corners{0, 0, 3, 0});
    newButton->GetFlex().SetMargin(FlexEdge::Right, 1);
    const auto line = UIStyle::MakeLine();
    line->GetFlex().SetWidth(1);
    line->GetFlex().SetMargin(FlexEdge::Bottom, 1);

    AddChild(deleteButton);
    AddChild(line);
    // These three share the width that the delete button and the line leave.
    for (const auto& [button, text] : {std::pair(updateButton, "Update"), std::pair(renameButton, "Rename"),
                                       std::pair(newButton, "New")}) {
        UIStyle::SetText(*button, text);
        button->GetFlex().SetFlexGrow(1);
        AddChild(button);
    }

    SetAction(*deleteButton, [this] { AskToDelete(); });
    SetAction(*updateButton, [this] { Overwrite(); });
    SetAction(*renameButton, [this] { Rename(); });
    SetAction(*newButton, [this] { SaveNew(); });
    // The warning only reports the answer. The tracker is the last member and so is destroyed
    // first, while what these handlers use still exists.
    warning->confirmed.Connect(tracker, [this] { Delete(); });
    warning->cancelled.Connect(tracker, [this] { warningShown.Set(false); });
    // There is no delegate yet, so this disables all four buttons.
    Update();
}

void PresetToolbar::SetDelegate(const std::optional<HierarchyBrowserPopupDelegate>& newDelegate) {
    // Replaces the old tracker before the delegate, so that nothing still follows the former file
    // state when that delegate is overwritten.
    delegateTracker = std::make_unique<Tracker>();
    delegate = newDelegate;
    if (delegate)
        Controller::Follow(*delegateTracker, delegate->fileState,
                           [this](const LoadedFileState&) { Update(); });
    else
        Update();
}

void PresetToolbar::Update() {
    const auto preset = delegate ? delegate->GetLoadedPreset() : std::nullopt;
    // True only with a delegate, since there is no preset without one. That lets the update
    // button's line below use the delegate untested.
    const bool isWritable = preset && delegate->isDirectoryWritable(preset->directories);
    deleteButton->SetEnabled(isWritable);
    renameButton->SetEnabled(isWritable);
    // Updating also needs unsaved changes, while a new preset can be saved with none loaded.
    updateButton->SetEnabled(isWritable && delegate->fileState->GetValue().Is<LoadedFileState::Modified>());
    newButton->SetEnabled(delegate.has_value());
}

// ---- Actions. The host may load another preset, or close the editor, while the user answers.

void PresetToolbar::AskToDelete() {
    // Kept so that Delete can tell whether the loaded preset is still the one the user was asked
    // about.
    presetToDelete = delegate->GetLoadedPreset();
    if (!presetToDelete)
        return;
    warning->SetPreset(presetToDelete->name);
    warningShown.Set(true);
}

void PresetToolbar::Delete() {
    const auto alive = weak_from_this();
    // Starts as a failure that only a matching preset replaces. If the user was asked about A and
    // the host has loaded B since, no file is removed and this text is reported.
    Scrivane::LoadedFileActions::Outcome outcome = String("It is no longer loaded");
    if (delegate && presetToDelete && delegate->GetLoadedPreset() == presetToDelete)
        outcome = delegate->removeFile();
    // Removing the file may have ended this view, and then no member may be touched, not even to
    // hide the warning.
    if (alive.expired())
        return;
    warningShown.Set(false);
    TellOfFailure(title, outcome, presetToDelete ? presetToDelete->name : "", "deleted");
}

// Writes to the loaded preset's own path at once, without asking.
void PresetToolbar::Overwrite() {
    if (const auto preset = delegate->GetLoadedPreset())
        TellOfFailure(title, delegate->saveDataAsFile(*preset), preset->name, "saved");
}

void PresetToolbar::Rename() {
    const auto preset = delegate->GetLoadedPreset();
    const auto window = title->GetWindow();
    if (!preset || window.expired())
        return;
    const auto alive = weak_from_this();
    const Kelvane::Point origin = title->GetOriginInWindow();
    const Kelvane::Size size = title->GetBounds().GetSize();
    // The editor changes this copy, so the preset still has the old name for the comparison and
    // the message below.
    std::string name = preset->name;
    // Passes the middle of the title and its width: an origin of (100, 10) and a size of 200 by 30
    // give the point (200, 25).
    const bool isCommitted = window.lock()->RunTextEditor(
        {origin.x + size.width / 2, origin.y + size.height / 2}, name, {}, 0, static_cast<int>(size.width));
    // The order matters: whether the view lives has to be known before its delegate is read.
    if (isCommitted && !alive.expired() && delegate && delegate->GetLoadedPreset() == preset)
        TellOfFailure(title, delegate->renameFile(name), preset->name, "renamed");
}

void PresetToolbar::SaveNew() {
    const auto preset = delegate->GetLoadedPreset();
    // The loaded preset's directory comes before the one shown in the browser. Without either, or
    // without save info for it, no dialog opens.
    const auto directory = preset ? preset->directories : browser->GetCurrentPath().GetValue();
    const auto info = directory ? delegate->getFileSaveInfoForPath(*directory) : std::nullopt;
    if (!info)
        return;
    const auto alive = weak_from_this();
    // The dialog starts in this folder, so it is created first. If that fails, the dialog still
    // follows the message.
    if (!Util::Folder::Exists(info->folder))
        if (const auto created = Util::Folder::Create(info->folder); !created)
            UI::Native::ShowMessageBox(String(fmt::format("Failed to create new preset directory: {}",
                                                          created.GetError().GetDescription().GetBytes())),
                                       UI::Native::MessageStyle::Error);
    if (alive.expired())
        return;
    UI::Native::SaveFileDialogOptions options;
    options.folder = info->folder;
    options.defaultName = String("New Preset." + info->extension);
    options.filter = String("*." + info->extension);
    options.title = "Save Preset";
    options.parent = GetNativeView(*browser);
    const FilePath chosen = UI::Native::ShowSaveFileDialog(options);
    if (alive.expired())
        return;
    // An empty path means that nothing was chosen. The browser is refreshed even so, as the folder
    // may be new.
    if (chosen.IsEmpty())
        return browser->Refresh();
    const String path = chosen.ToPortableNoTrailingSlash(), ending("." + info->extension);
    if (!delegate)
        return;
    // With the extension "abc", "Hall" becomes "Hall.abc", while "Hall.abc" stays as it is. The
    // message then names just "Hall".
    const FilePath file = path.EndsWith(ending) ? chosen : FilePath(path + ending);
    const std::filesystem::path name = file.GetLastComponent().GetBytes();
    TellOfFailure(title, delegate->saveDataToDisk(file), name.stem(), "saved");
}

} // namespace OrvelReverb
