/*
 * Builds and runs a tool panel that shows what is selected in the design frame and turns edits,
 * check boxes and buttons into calls on the Design and DesignAid behind it. The constructor makes
 * the controls, connects their signals and ends with UpdateStatus, which reads the selection from
 * aid and rewrites the fields and the enabled states. User input goes the other way: a handler
 * looks up the current Design, which may be null, and passes the change on. OnRectChanged then
 * stacks the controls from the top down, placing one relative to another, so it needs the arrays
 * of controls to be filled.
 */
#include "Canvas/UI/Design/DesignAidWindow.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Design/PixelZoom.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/PNGDecoder.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/Native/FileDialogs.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Canvas/UI/RedrawDiagnostics.h"
#include "Canvas/UI/Swirlent/SwirlentInterface.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Sliders/SimpleSliderGroup.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Controller/ReporterFunctions.h"
#include "Controller/StringParamConfigFile.h"
#include "VyxBase/Util/File.h"

#include <fmt/format.h>

#include <algorithm>

namespace UI {

namespace {

using namespace ToolControls;

constexpr unsigned black = 0xFF000000;
constexpr int margin = 5, pathWidth = 200;

String Number(int value) { return String::FromInt(value); }

// Pads to 16 hexadecimal digits, so the text has the same length for any address: 0x1A2B becomes
// 0x0000000000001A2B, and null becomes sixteen zeros.
String DescribeAddress(const void* object) {
    return String(fmt::format("0x{:016X}", reinterpret_cast<std::uintptr_t>(object)));
}

constexpr const char* guidesHelp =
    "Double click in your UI to add a vertical guide.\nAlt+double click to add a horizontal guide. Click and "
    "drag to move guides.\nPress delete or backspace to delete the highlighted guide.\nTurn this option on "
    "to snap to guides when moving and resizing windows,\nand to snap guides to selected windows when moving "
    "guides.\nThis will also enable snapping to the edges and centers of selected windows\nwhen dragging a "
    "single selected window (cmd/ctrl+drag).";

} // namespace

// The initialisers run in the order in which the members are declared, so aid is bound before
// loupe and the check boxes use it. The arrays of edits, buttons and engine boxes start as nulls
// and are filled in the body, which must happen before UpdateTabOrder and UpdateStatus use their
// elements.
DesignAidWindow::DesignAidWindow(Frame& toolFrame, DesignAid& designAid)
    : ToolWindow(toolFrame, "DesignAid"),
      aid(designAid),
      loupe(new PixelZoom(*this, aid)),
      message(MakeLabel(*this, "ObjectInfoText")),
      status(MakeLabel(*this, "Window Name Text")),
      windowLabel(MakeLabel(*this, "Window Ptr label", "&")),
      windowAddress(MakeEdit(*this, "Window ptr Edit")),
      propertiesLabel(MakeLabel(*this, "Window Property Ptr label", "PropertyHolder&")),
      propertiesAddress(MakeEdit(*this, "Window Property ptr Edit")),
      snapBox(MakeCheckBox(*this, "Snap To Guides CheckBox", "Snap to guides (G) [?]", &aid.snapToGuides)),
      forceBox(
          MakeCheckBox(*this, "Force Design Enabled CheckBox", "Force design mode on (D) [?]", &aid.forced)),
      hideBox(MakeCheckBox(*this, "Hide Window CheckBox", "Hide Window")),
      resourceFolder(MakePathRow({"Resource Path", "Resource Path Label", "Resource Override Path",
                                  "Resource Folder", "Resource Override folder"})),
      guideImage(MakePathRow({"GuideImage Path", "Guide Image Path Label", "Guide Image Path",
                              "Guide Image Path", "Guide Image path"})),
      opacitySlider(MakeSliderGroup(*this, "GuideImage Opacity Slider", "Guide Image Opacity",
                                    Orientation::Horizontal, &aid.guideImageOpacity)) {
    for (CheckBox* box : {snapBox, forceBox, hideBox})
        FixSize(*box, {14, 14});
    snapBox->GetLabel().SetToolTip(guidesHelp);
    forceBox->GetLabel().SetToolTip(
        "Forces live design mode to remain on while the checkbox is checked, so that caps lock "
        "can be turned off.");
    hideBox->GetUserToggledSignal().Connect(*this, [this] { HideSelected(); });
    // On a commit UpdateStatus writes the real address back over whatever was typed.
    for (SimpleEdit* edit : {windowAddress, propertiesAddress})
        edit->TextCommitted.Connect(*this, [this] { UpdateStatus(); }); // they only display
    FixSize(*opacitySlider, {200, 15});
    opacitySlider->SetUnitLabelText("%");
    opacitySlider->SetUnitLabelOffset({36, 0});
    opacitySlider->SetLabelOffset({-115, 1});
    MakeGeometryEdits();
    MakeButtons();
    MakeHotDrawBox();
    MakeEngineBoxes();
    ConnectPaths();
    UpdateTabOrder();
    UpdateStatus();
}

// Derives the control names from texts.name, so "Resource Path" gives "Resource Path Edit",
// "Resource Path Browse Button" and "Resource Path Clear Button". The braces guarantee that the
// controls are made from left to right. The row is only created here: ConnectPaths gives it its
// behaviour and PlacePathRow its position.
DesignAidWindow::PathRow DesignAidWindow::MakePathRow(const PathTexts& texts) {
    const String prefix = String(texts.name) + " ";
    const PathRow row{MakeLabel(*this, texts.labelName, texts.label),
                      MakeEdit(*this, (prefix + "Edit").GetCString()),
                      MakeButton(*this, (prefix + "Browse Button").GetCString(), "..."),
                      MakeButton(*this, (prefix + "Clear Button").GetCString(), "Clear")};
    row.edit->SetToolTip(texts.toolTip);
    row.browse->SetToolTip(String("Browse for ") + texts.buttonToolTip);
    row.clear->SetToolTip(String("Clear ") + texts.buttonToolTip);
    for (SimplePushButton* button : {row.browse, row.clear})
        SetWidth(*button, button->GetCaptionTextWidth() + 10);
    SetWidth(*row.edit, pathWidth);
    return row;
}

// Fills geometryEdits in the order of GeometryFields, which UpdateStatus and ApplyGeometry rely on
// when they pair fields and edits by index.
void DesignAidWindow::MakeGeometryEdits() {
    constexpr std::pair<const char*, const char*> names[] = {{"Geometry Edit X", "x"},
                                                             {"Geometry Edit Y", "y"},
                                                             {"Geometry Edit Width", "w"},
                                                             {"Geometry Edit Height", "h"}};
    for (std::size_t i = 0; i < geometryEdits.size(); ++i) {
        SimpleEdit*& edit = geometryEdits[i];
        edit = MakeEdit(*this, names[i].first);
        // The letter naming the field is a child of the edit and sits at its left end, so the
        // number is kept to the right, away from it.
        edit->justification = Justification::Right;
        FixWidth(*edit, 48);
        PlaceAt(*MakeLabel(*edit, (edit->GetName() + "Text").GetCString(), names[i].second), {3, 3});
        // A commit in one of the four edits submits the values of all four together.
        edit->TextCommitted.Connect(*this, [this] { ApplyGeometry(); });
    }
}

// The position in this table is the command number that RunButton switches on. UpdateSaveButtons
// also addresses the two save buttons as 1 and 2, so a new or moved entry means changing both
// methods.
void DesignAidWindow::MakeButtons() {
    constexpr std::pair<const char*, const char*> names[] = {
        {"Edit Properties Button", "Show/hide property editor (E)"},
        {"Save Layout Button", "Save All layout files (shift+S)"},
        {"Save Current Layout Button", "Save current layout file (Alt+shift+S)"},
        {"Reload Style Sheet Button", "Reload Style Sheet"},
        {"Toggle Visibility Button", "Show/hide design aid (H)"},
        {"More Options Button", "More options..."}};
    // The buttons share one width: that of the widest caption plus 10, but at least 190. With
    // captions of 150 and 230 the width becomes 240. It is known only after the last button is
    // made, hence the second loop.
    int width = 190;
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        buttons[i] = MakeButton(*this, names[i].first, names[i].second);
        buttons[i]->GetClickedSignal().Connect(*this, [this, i] { RunButton(i); });
        width = std::max(width, buttons[i]->GetCaptionTextWidth() + 10);
    }
    for (SimplePushButton* button : buttons)
        FixWidth(*button, width);
}

void DesignAidWindow::MakeHotDrawBox() {
    hotDrawBox = new ComboBox(GetFrame(), this, "Hotdraw ComboBox", "Hotdraw");
    hotDrawBox->SetColor(black);
    if (hotDrawBox->GetLabel())
        hotDrawBox->GetLabel()->SetColor(black);
    hotDrawBox->SetItems({"Off", "On via CAPS Lock", "On via cursor in [0,0 20,20]", "On"});
    // The index of an item is the value of RedrawDiagnostics::mode, so the order of the items
    // above matters: 0 is "Off" and 3 is "On". The handler is connected after this initial choice,
    // so making it doesn't write the mode back. Having no selection counts as 0.
    hotDrawBox->SetSelectedIndex(RedrawDiagnostics::Get().mode);
    hotDrawBox->SelectionChanged.Connect(
        *this, [this] { RedrawDiagnostics::Get().mode = hotDrawBox->GetSelectedIndex().value_or(0); });
}

namespace {

// Ties a check box to one flag of the engine's options through a pointer to member, so that one
// handler and one update loop serve all the switches. The table is indexed together with
// engineBoxes and needs an entry for each of its elements.
struct EngineSwitch {
    const char* name;
    const char* label;
    bool Swirlent::DebugOptions::* option;
};

// From top to bottom.
constexpr EngineSwitch engineSwitches[] = {
    {"Smooth FPS Hotdraw Checkbox", "Smooth Animation Hotdraw", &Swirlent::DebugOptions::flashUpdates},
    {"Smooth FPS Display Checkbox", "Smooth Animation FPS Display", &Swirlent::DebugOptions::showStatistics},
    {"Smooth FPS Layer Checkbox", "Smooth Animation Explode Layers", &Swirlent::DebugOptions::explodedView}};

// Gives null while aid has no design frame, so callers must test the result.
Swirlent::SwirlentInterface* FindEngine(const DesignAid& aid) {
    return aid.GetDesignFrame() ? aid.GetDesignFrame()->GetSwirlent() : nullptr;
}

} // namespace

void DesignAidWindow::MakeEngineBoxes() {
    for (std::size_t i = 0; i < engineBoxes.size(); ++i) {
        const EngineSwitch& engineSwitch = engineSwitches[i];
        CheckBox* const box = MakeCheckBox(*this, engineSwitch.name, engineSwitch.label);
        engineBoxes[i] = box;
        FixSize(*box, {14, 14});
        // The engine is looked up at each toggle instead of being captured, because the design
        // frame may be another one by then, or none.
        box->GetUserToggledSignal().Connect(*this, [this, box, option = engineSwitch.option] {
            if (auto* const engine = FindEngine(aid)) {
                // Changes one flag in a copy of the current options and hands the whole set back,
                // so the flags of the other boxes keep their values.
                Swirlent::DebugOptions options = engine->GetDebugOptions();
                options.*option = box->IsChecked();
                engine->SetDebugOptions(options);
            }
        });
    }
}

// Without an engine the boxes are disabled and show the values of default-constructed options.
void DesignAidWindow::UpdateEngineBoxes() {
    const auto* const engine = FindEngine(aid);
    const auto options = engine ? engine->GetDebugOptions() : Swirlent::DebugOptions();
    for (std::size_t i = 0; i < engineBoxes.size(); ++i) {
        engineBoxes[i]->SetEnabled(engine != nullptr);
        engineBoxes[i]->SetChecked(options.*engineSwitches[i].option);
    }
}

// The folder that overrides resources is the canvas's, and the field shows it.
void DesignAidWindow::ConnectPaths() {
    auto& folder = GetFrame()->GetCanvas()->GetResourceOverridePath();
    Controller::Follow(*this, &folder, [this](const String& path) {
        resourceFolder.edit->SetText(path);
        UpdateSaveButtons();
    });
    // Committing and clearing change only the canvas's setting. The field and the save buttons
    // then follow through the callback above, as they do when the setting is changed from
    // elsewhere.
    resourceFolder.edit->TextCommitted.Connect(
        *this, [this, &folder] { folder.Set(resourceFolder.edit->GetText()); });
    resourceFolder.browse->GetClickedSignal().Connect(*this, [this] { BrowseResourceFolder(); });
    resourceFolder.clear->GetClickedSignal().Connect(*this, [&folder] { folder.Set(""); });

    // These handlers are what loads the image: Browse and Clear below just replace the text of the
    // edit and count on them for the rest.
    for (auto* changed : {&guideImage.edit->TextCommitted, &guideImage.edit->TextChanged})
        changed->Connect(*this, [this] { LoadGuideImage(); });
    guideImage.browse->GetClickedSignal().Connect(*this, [this] { BrowseGuideImage(); });
    guideImage.clear->GetClickedSignal().Connect(*this, [this] { guideImage.edit->SetText(""); });
    // Without a design the percentage isn't passed on, though aid.guideImageOpacity still holds
    // it.
    aid.guideImageOpacity.GetValueSignal().Connect(*this, [this](float percent) {
        if (Design* design = aid.GetDesign())
            design->SetGuideImageOpacity(percent);
    });
}

// Copies pointers out of geometryEdits and buttons, so it has to run after MakeGeometryEdits and
// MakeButtons.
void DesignAidWindow::UpdateTabOrder() {
    std::vector<Window*> order;
    loupe->AppendTabOrder(order);
    order.insert(order.end(), {windowAddress, propertiesAddress});
    order.insert(order.end(), geometryEdits.begin(), geometryEdits.end());
    order.insert(order.end(), {hideBox, snapBox, forceBox});
    for (const PathRow& row : {resourceFolder, guideImage})
        order.insert(order.end(), {row.edit, row.browse, row.clear});
    order.insert(order.end(), buttons.begin(), buttons.end());
    SetTabOrder(order);
}

// Status.

void DesignAidWindow::ShowMessage(const String& text) { message->SetTextProperty(text); }

// The two address fields and their labels stand to the right of the status text, so they are
// placed anew whenever it changes. If the status ends at 100, the first label starts at 151 and is
// 10 wide, and the others follow at 163, 295 and 417, with gaps of 2.
void DesignAidWindow::ShowStatus(const String& text) {
    status->SetTextProperty(text);
    const Rect& first = status->GetRect();
    int left = first.right + 51;
    for (const auto& [window, width] : std::initializer_list<std::pair<Window*, int>>{
             {windowLabel, 10}, {windowAddress, 130}, {propertiesLabel, 120}, {propertiesAddress, 130}}) {
        window->SetWindowRect(left, first.top, width, first.GetHeight());
        left += width + 2;
    }
}

// Leaves text as it was when no guide is selected, so the caller's default stays. The width and
// height fields keep their defaults, disabled and empty, since a guide has only a position.
DesignAidWindow::GeometryFields DesignAidWindow::DescribeGuides(const Design& design, String& text) const {
    GeometryFields fields;
    std::size_t count = 0;
    const char* kind = "";
    for (const Axis axis : bothAxes) {
        const auto positions = design.GetSelectedGuidePositions(axis);
        if (positions.empty())
            continue;
        // A count above 0 means that the other axis has selected guides too, so neither word fits.
        // Two vertical guides give "2 vertical guides selected"; with a horizontal one added it is
        // "3 guides selected".
        kind = count > 0 ? "" : axis == Axis::X ? "vertical " : "horizontal ";
        count += positions.size();
        // With several guides on one axis the field shows the position of the first.
        fields[static_cast<std::size_t>(axis)] = {true, Number(positions[0])};
    }
    if (count == 1)
        text = String("One ") + kind + "guide selected";
    else if (count > 1)
        text = Number(static_cast<int>(count)) + " " + kind + "guides selected";
    return fields;
}

// Needs at least one selected window, because items[0] is read without a test; UpdateStatus sees
// to that. Position is the smallest left and the smallest top, which may come from different
// windows. Windows at (10, 50) and (40, 20), sized 80 by 20 and 80 by 30, give x 10, y 20, w 80
// and h "[...]".
DesignAidWindow::GeometryFields DesignAidWindow::DescribeSelection(String& text) const {
    const DesignItems& items = aid.selectedWindows;
    text = items.size() == 1 ? items[0]->GetDisplayName()
                             : Number(static_cast<int>(items.size())) + " windows selected";
    const Rect first = items[0]->GetRect();
    int left = first.left, top = first.top;
    const auto all = [&items](auto test) { return std::ranges::all_of(items, test); };
    for (DesignItem* item : items) {
        left = std::min(left, item->GetRect().left);
        top = std::min(top, item->GetRect().top);
    }
    // A field can be edited only if every selected window permits it: one locked position disables
    // both x and y, and one fixed width disables w.
    const bool isFree = all([](DesignItem* item) { return !item->IsPositionLocked(); });
    const bool sameWidth =
        all([&](DesignItem* item) { return item->GetRect().GetWidth() == first.GetWidth(); });
    const bool sameHeight =
        all([&](DesignItem* item) { return item->GetRect().GetHeight() == first.GetHeight(); });
    return {{{isFree, Number(left)},
             {isFree, Number(top)},
             {all([](DesignItem* item) { return !item->IsWidthFixed(); }),
              sameWidth ? Number(first.GetWidth()) : String("[...]")},
             {all([](DesignItem* item) { return !item->IsHeightFixed(); }),
              sameHeight ? Number(first.GetHeight()) : String("[...]")}}};
}

// Brings the panel in line with aid and its design. Selected windows take precedence over selected
// guides, and guides are described only while the design is active. If there are neither windows
// nor an active design, the last message is cleared too.
void DesignAidWindow::UpdateStatus() {
    const DesignItems& items = aid.selectedWindows;
    const Design* design = aid.GetDesign();
    const bool isActive = design && design->IsActive();
    String text = isActive ? "No selection" : "No live design frame is active";
    GeometryFields fields;
    if (!items.empty())
        fields = DescribeSelection(text);
    else if (isActive)
        fields = DescribeGuides(*design, text);
    else
        ShowMessage("");

    // The address fields are filled for exactly one selected window and emptied otherwise, as
    // several windows have no single address to show.
    DesignItem* const one = items.size() == 1 ? items[0] : nullptr;
    windowAddress->SetText(one ? DescribeAddress(one->GetObject()) : String(""));
    propertiesAddress->SetText(one ? DescribeAddress(one->GetPropertyHolder()) : String(""));
    ShowStatus(text);
    for (std::size_t i = 0; i < fields.size(); ++i) {
        geometryEdits[i]->SetEnabled(fields[i].enabled);
        geometryEdits[i]->SetText(fields[i].text);
    }
    hideBox->SetEnabled(!items.empty());
    // The box is checked when none of the selected windows is visible, so a mixed selection leaves
    // it unchecked. The test for emptiness is needed because none_of is true for an empty list.
    hideBox->SetChecked(!items.empty() &&
                        std::ranges::none_of(items, [](DesignItem* item) { return item->IsVisible(); }));
    const bool isUsable = isActive || !items.empty();
    for (Window* control : std::initializer_list<Window*>{snapBox, forceBox})
        control->SetEnabled(isUsable);
    for (SimplePushButton* button : buttons)
        button->SetEnabled(isUsable);
    UpdateEngineBoxes();
    // Has to come after the loop over the buttons, which would otherwise enable the "save all"
    // button again although no override folder is set.
    UpdateSaveButtons();
}

void DesignAidWindow::UpdateSaveButtons() {
    constexpr const char* hint = "Set Resource Override Folder to specify where to save layout files";
    const bool hasFolder = !resourceFolder.edit->GetText().IsEmpty();
    // The button array holds nulls until MakeButtons has run, so a call before that does nothing
    // here.
    if (!buttons[1])
        return;
    buttons[1]->SetEnabled(hasFolder);
    buttons[1]->SetToolTip(hasFolder ? "Save all the layout files to Override Folder" : hint);
    buttons[2]->SetToolTip(hasFolder ? "Save current window's layout file to Override Folder" : hint);
}

// What the user does.

void DesignAidWindow::ApplyGeometry() {
    Design* const design = aid.GetDesign();
    if (!design)
        return;
    // The values are optional because a field may hold no number, as when it is empty or shows
    // "[...]" for differing sizes.
    std::array<std::optional<int>, 4> typed;
    for (std::size_t i = 0; i < typed.size(); ++i)
        typed[i] = geometryEdits[i]->GetText().ToInt();
    design->SetSelectedGeometry(typed);
    // Reads the geometry back, so that the fields show what the windows really have now and not
    // what was typed.
    UpdateStatus();
}

void DesignAidWindow::HideSelected() {
    const bool isHidden = hideBox->IsChecked();
    // Goes through a copy of the selection, so the loop stays valid even if changing a window
    // alters the list.
    for (DesignItem* item : DesignItems(aid.selectedWindows)) {
        item->SetVisible(!isHidden);
        item->SetHiddenByLayout(isHidden);
    }
}

// The index is the position in the table of MakeButtons, with the last entry, "More options...",
// handled by default. Without a design no command runs, not even those that go through aid.
void DesignAidWindow::RunButton(std::size_t index) {
    Design* const design = aid.GetDesign();
    if (!design)
        return;
    switch (index) {
    case 0: return aid.TogglePropertyEditor();
    // The flag chooses which layout is saved: false takes the outermost window with a layout key,
    // true the nearest one, starting from the selection.
    case 1: return design->SaveSelectionLayout(false);
    case 2: return design->SaveSelectionLayout(true);
    case 3: return aid.GetDesignFrame()->GetCanvas()->ReloadStyleSheet();
    case 4: return design->ToggleDesignAidVisible();
    default: return design->ShowMenu(*GetFrame());
    }
}

void DesignAidWindow::BrowseResourceFolder() {
    const auto canvas = GetFrame()->GetCanvas()->shared_from_this(); // the user may take time to answer
    const FilePath folder = Native::ChooseFolder(FilePath::AsFolderPath(resourceFolder.edit->GetText()),
                                                 "Select Resource Directory", GetFrame()->GetNativeView());
    // This window may be gone once the dialog closes, so from here on only the local variables are
    // used. The field gets the new path through the setting that ConnectPaths follows.
    if (!folder.IsNull())
        canvas->GetResourceOverridePath().Set(folder.ToPortable());
}

void DesignAidWindow::BrowseGuideImage() {
    Native::OpenFileDialogOptions options;
    // Opens the dialog at the current image if there is one; with an empty field the options for
    // folder and name stay at their defaults.
    if (const FilePath current(guideImage.edit->GetText()); !current.IsNull()) {
        options.folder = current.GetParentFolder();
        options.defaultName = current.GetLastComponent();
    }
    options.extensions = ".png";
    options.title = "Select Guide Image";
    options.parent = GetFrame()->GetNativeView();
    // The token is taken before the dialog opens and tells afterwards whether this window still
    // exists. Without the test, guideImage.edit could be reached through a destroyed object.
    const std::weak_ptr<const void> alive = GetToken();
    const FilePath chosen = Native::ShowOpenFileDialog(options);
    if (!chosen.IsNull() && !alive.expired())
        guideImage.edit->SetText(chosen.GetPath());
}

// Replaces the design's guide image with the file named in the edit. Blank text removes the image
// without any message.
void DesignAidWindow::LoadGuideImage() {
    Design* const design = aid.GetDesign();
    if (!design)
        return;
    const String text = guideImage.edit->GetText().Trimmed();
    if (text.IsEmpty())
        return design->SetGuideImage(nullptr);
    const FilePath path(text);
    const auto content = Util::File::ReadWholeFile(path);
    const auto bitmap = content ? DecodePNGImage(content.GetValue()) : nullptr;
    // A failed load also clears the previous image, so the design doesn't go on showing one that
    // no longer matches the path.
    design->SetGuideImage(bitmap ? std::make_shared<Image>(bitmap) : nullptr);
    if (bitmap)
        return;
    // If the file could be read, the decoder must have rejected it; otherwise the reason is the
    // error from reading. Whether the file exists is checked only now, to choose the wording.
    const String reason =
        content ? String("It isn't a readable PNG file") : content.GetError().GetDescription();
    const String failure = Util::File::Exists(path)
                               ? String("The image %1 failed to load. (%2)").Arg(path.GetPath()).Arg(reason)
                               : String("The image %1 does not exist.").Arg(path.GetPath());
    Native::ShowMessageBox(failure, Native::MessageStyle::Plain);
}

void DesignAidWindow::OnRectChanged() {
    // hotDrawBox is made after the edits and the buttons, so while it is null those may be missing
    // and nothing can be placed.
    if (!hotDrawBox)
        return;
    // The loupe gets the height that the rows below leave.
    int loupeHeight = GetHeight() - 56 - static_cast<int>(buttons.size()) * buttons[0]->GetHeight();
    // A panel 600 high with six buttons of 20 starts from 600 - 56 - 120 = 424; if these rows add
    // up to 150, the loupe gets 274.
    for (const Window* row :
         std::initializer_list<Window*>{status, geometryEdits[0], snapBox, forceBox, resourceFolder.edit,
                                        guideImage.edit, opacitySlider, message})
        loupeHeight -= row->GetHeight();
    // In a panel too low for the rows the loupe shrinks to nothing, and the rows below it keep
    // their heights.
    loupe->SetWindowRect(0, 0, GetWidth(), std::max(0, loupeHeight));
    PlaceBelow(*status, *loupe, 4);
    PlaceAt(*status, {margin, status->GetRect().top});
    // The text stays the same; the call is made to move the address fields along with the status.
    ShowStatus(status->GetText());
    PlaceBelow(*geometryEdits[0], *status, margin);
    Window* left = geometryEdits[0];
    for (Window* next :
         std::initializer_list<Window*>{geometryEdits[1], geometryEdits[2], geometryEdits[3], hideBox}) {
        PlaceRightOf(*next, *left, margin);
        left = next;
    }
    // Starts the column again from the first edit, as the loop above went along its row. The path
    // rows take part through their labels, and the rest of such a row is aligned to its label
    // further down.
    Window* above = geometryEdits[0];
    for (Window* next : std::initializer_list<Window*>{snapBox, forceBox, resourceFolder.label,
                                                       guideImage.label, opacitySlider, buttons[0]}) {
        PlaceBelow(*next, *above, margin);
        above = next;
    }
    // Both path rows and the slider start at the same left edge, taken from the label of the first
    // row.
    const int pathLeft = resourceFolder.label->GetRect().right + 4;
    PlacePathRow(resourceFolder, pathLeft);
    PlacePathRow(guideImage, pathLeft);
    PlaceAt(*opacitySlider, {pathLeft, opacitySlider->GetRect().top});
    for (std::size_t i = 1; i < buttons.size(); ++i)
        PlaceBelow(*buttons[i], *buttons[i - 1], 3);
    PlaceBelow(*message, *buttons.back(), margin);
    // The box has its label to the left.
    PlaceRightOf(*hotDrawBox, *buttons[0],
                 std::max(46, hotDrawBox->GetLabel() ? hotDrawBox->GetLabel()->GetWidth() + 10 : 0));
    ToolControls::SetWidth(*hotDrawBox, buttons[0]->GetWidth());
    // The engine boxes form a second column under hotDrawBox, beside the buttons.
    const Window* upper = hotDrawBox;
    for (CheckBox* box : engineBoxes) {
        PlaceBelow(*box, *upper, margin);
        upper = box;
    }
}

// The label must already be in place. The edit is set beside it first, because the buttons take
// their horizontal position from the edit and their vertical centre as well.
void DesignAidWindow::PlacePathRow(const PathRow& row, int left) const {
    PlaceAt(*row.edit, {left, row.label->GetRect().top});
    CentreVertically(*row.edit, *row.label);
    PlaceRightOf(*row.browse, *row.edit, 4);
    PlaceRightOf(*row.clear, *row.browse, 4);
    for (Window* button : {row.browse, row.clear})
        CentreVertically(*button, *row.edit);
}

} // namespace UI
