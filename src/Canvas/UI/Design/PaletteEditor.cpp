/*
 * Lists the entries of a canvas's palette and writes edits back to it by name. Colours go through
 * SetEntryColor, other values through parameters whose signals reach OnParamChanged; both only
 * mark the palette as changed, and a timer then refreshes the windows. Each run of
 * OnSelectionChanged records the selected colours in formerColors, from which the colour dialog's
 * Cancel restores them. Finding or grabbing a screen colour starts with a button press, goes on in
 * OnMouseMove while the editor holds the mouse capture, and ends in OnMouseUp.
 */
#include "Canvas/UI/Design/PaletteEditor.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Design/PaletteStore.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/Widgets/Scrolling/Box.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/WindowReference.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "VyxBase/Util/Clipboard.h"
#include "VyxBase/Util/ConfigFile.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <set>

namespace UI {

namespace {

using namespace ToolControls;

// The value opaque has the same bits as black but serves as a mask: or-ing it into a colour sets
// full alpha, so 0x80112233 becomes 0xFF112233 and comparisons ignore transparency.
constexpr unsigned black = 0xFF000000, white = 0xFFFFFFFF, lightGrey = 0xFFBBBBBB, opaque = 0xFF000000;

} // namespace

// An entry that the search leaves out has no row and so never counts as selected. Code that works
// on the selection therefore can't change a hidden entry.
bool PaletteEditor::Entry::IsSelectedColor() const { return kind == Kind::Color && row && row->selected; }

// The defaults are a copy of the palette, so later edits don't alter what a reset brings back. The
// controls come first, because FillList reads the search field and OnSelectionChanged uses the
// buttons, the check box and the count label.
PaletteEditor::PaletteEditor(Frame& toolFrame, std::shared_ptr<Util::ConfigFile> settingsStore)
    : ToolWindow(toolFrame, "PaletteEditor"),
      settings(std::move(settingsStore)),
      defaults(toolFrame.GetCanvas()->GetPalette()) {
    constexpr std::uint32_t refreshInterval = 250; // ms
    MakeList();
    MakeButtons();
    MakeSwatch();
    MakeEntries();
    FillList();
    OnSelectionChanged();
    PaletteEditor::OnRectChanged();
    SetTabOrder(
        {list, searchEdit, setButton, resetButton, identicalBox, resetAllButton, saveButton, loadButton});
    refreshTimer = std::make_unique<SimpleTimer>(
        [this] {
            // The flag is cleared before the refresh. Many changes within one interval, such as a
            // drag in the picker, lead to a single refresh, and a change made during the refresh
            // is kept for the next tick.
            if (std::exchange(paletteChanged, false))
                RefreshWindows();
        },
        refreshInterval, false, toolFrame.GetCanvas()->GetCodeToken());
}

// Defined here because the header only declares SimpleTimer, and the unique_ptr needs the complete
// type to delete it.
PaletteEditor::~PaletteEditor() = default;

// Returns the canvas's own palette, not a copy, so what is written through the reference takes
// effect for all who use that palette.
Palette& PaletteEditor::GetPalette() const { return GetFrame()->GetCanvas()->GetPalette(); }

// ---- Controls

void PaletteEditor::MakeList() {
    list = new ListBox(GetFrame(), this, "Color ListBox",
                       {.colors = {.text = black,
                                   .selectedText = black,
                                   .highlightBackground = lightGrey,
                                   .selectedBackground = lightGrey}});
    list->SetColor(white);
    list->selectsSeveral = true;
    list->SelectionChanged.Connect(*this, [this](const std::optional<unsigned>&) { OnSelectionChanged(); });
    list->ItemActivated.Connect(*this, [this](unsigned) { ShowColorDialog(); });

    searchLabel = MakeLabel(*this, "Search Label", "Show palette entries containing:");
    searchEdit = MakeEdit(*this, "Search Edit");
    for (auto* changed : {&searchEdit->TextCommitted, &searchEdit->TextChanged})
        changed->Connect(*this, [this] { FillList(); });

    identicalBox =
        MakeCheckBox(*this, "Auto-Select Similar CheckBox", "Automatically select identical colors");
    identicalBox->SetToolTip(
        "When checked, automatically selects palette entries with the colors matching the "
        "current selection");
    // Checked before the handler is connected, as OnSelectionChanged uses buttons that MakeButtons
    // creates only later.
    identicalBox->SetChecked(true);
    FixSize(*identicalBox, {14, 14});
    identicalBox->GetUserToggledSignal().Connect(*this, [this] { OnSelectionChanged(); });
    countLabel = MakeLabel(*this, "Num Colors Label");
}

void PaletteEditor::MakeButtons() {
    const auto make = [this](const char* buttonName, const char* caption, const char* toolTip) {
        SimplePushButton* button = MakeButton(*this, buttonName, caption);
        button->SetToolTip(toolTip);
        return button;
    };
    setButton =
        make("Color Set PushButton", "Set color", "Shows a dialog for setting selected palette entries");
    setButton->GetClickedSignal().Connect(*this, [this] { ShowColorDialog(); });
    resetButton = make("Color Reset PushButton", "Reset item",
                       "Resets selected palette entries to their default colors");
    resetButton->GetClickedSignal().Connect(*this, [this] { ResetEntries(true); });

    findButton = make("Color Find PushButton", "Find color",
                      "Click on this button and drag over the screen, to select palette entries matching the "
                      "color under the cursor");
    grabButton = make("Color Grab PushButton", "Grab color",
                      "Click on this button and drag over the screen, to set selected palette entries to the "
                      "color under the cursor");
    for (const auto& [button, tool] :
         {std::pair(findButton, ScreenTool::Find), std::pair(grabButton, ScreenTool::Grab)}) {
        // The click has to come at the press, since the tool runs while the mouse button is held
        // and ends when it is released.
        button->mode = Button::Mode::ClickOnPress;
        // The button and the tool are captured as copies, because the pairs they come from are
        // gone after the loop.
        button->GetClickedSignal().Connect(
            *this, [this, pressed = button, chosen = tool] { BeginScreenTool(chosen, *pressed); });
    }

    resetAllButton = make("Reset PushButton", "Reset all",
                          "Resets all colors to their default values and clears any saved palette entries");
    resetAllButton->GetClickedSignal().Connect(*this, [this] { ResetAll(); });
    saveButton =
        make("Save PushButton", "Save",
             "Saves all palette entries, they will be automatically loaded at startup time in the future");
    saveButton->GetClickedSignal().Connect(*this, [this] { PaletteStore::Save(GetPalette(), *settings); });
    saveButton->secondaryButtonEnabled = true;
    saveButton->GetSecondaryClickedSignal().Connect(*this, [this] { ExportAsCode(); });
    loadButton = make("Load PushButton", "Load", "Reverts to currently saved palette entries");
    loadButton->GetClickedSignal().Connect(*this, [this] { LoadSaved(); });
}

void PaletteEditor::MakeSwatch() {
    constexpr Size size{25, 25};
    swatch = new Box(GetFrame(), this, "Eyedropper Swatch", {.layoutSaveMode = LayoutSaveMode::NoSave});
    auto* border = new Box(GetFrame(), swatch, "Swatch Border",
                           {.filled = false, .layoutSaveMode = LayoutSaveMode::NoSave, .color = black});
    PlaceAt(*border, {});
    for (Box* box : {swatch, border})
        FixSize(*box, size);
    swatch->SetVisible(false);
    swatchText = MakeLabel(*this, "Eyedropper Color Text");
}

void PaletteEditor::OnRectChanged() {
    constexpr int margin = 10, gap = 6, bottomGap = 5;
    constexpr Size buttonSize{70, 20};
    // Without this check a call before the buttons exist would dereference null pointers. The
    // constructor therefore calls this method itself once the controls are made.
    if (!loadButton)
        return;
    const auto resize = [](Window& window, Size size) {
        window.SetWindowRect(window.GetRect().left, window.GetRect().top, size.m_xWidth, size.m_yHeight);
    };
    // The list gets the height that the rows below it leave. In a window 400 high it is 280 high
    // and ends at 290, while the bottom buttons start at 375.
    list->SetWindowRect(margin, margin, GetWidth() - 2 * margin, GetHeight() - 120);
    PlaceBelow(*searchLabel, *list, 8);
    resize(*searchEdit, {108, 20});
    PlaceRightOf(*searchEdit, *searchLabel, 5);
    CentreVertically(*searchEdit, *searchLabel);

    PlaceAt(*setButton, {margin, searchEdit->GetRect().bottom + gap});
    const Window* left = nullptr;
    for (SimplePushButton* button : {setButton, resetButton, findButton, grabButton}) {
        resize(*button, buttonSize);
        if (left)
            PlaceRightOf(*button, *left, gap);
        left = button;
    }
    PlaceRightOf(*swatch, *grabButton, gap);
    CentreVertically(*swatch, *grabButton);
    PlaceRightOf(*swatchText, *swatch, gap);
    CentreVertically(*swatchText, *swatch);

    PlaceBelow(*identicalBox, *setButton, 11);
    PlaceBelow(*countLabel, *identicalBox, 16);

    int right = GetWidth() - margin;
    // Placed from the right edge towards the left, so the order on screen is the reverse of this
    // list. With a width of 300 the left edges are 220 for Load, 145 for Save and 70 for Reset
    // all.
    for (SimplePushButton* button : {loadButton, saveButton, resetAllButton}) {
        resize(*button, buttonSize);
        PlaceAt(*button, {right - buttonSize.m_xWidth, GetHeight() - buttonSize.m_yHeight - bottomGap});
        right -= buttonSize.m_xWidth + bottomGap;
    }
}

// ---- Entries

// Of entries with the same name only one is listed.
void PaletteEditor::MakeEntries() {
    // 8388607 lies within the range in which a float holds whole numbers exactly, so an integer
    // entry isn't altered by its way through a float parameter.
    constexpr int largest = (1 << 23) - 1;
    const auto makeNumber = [](int value, value_range<float> range) {
        return std::make_shared<Controller::FloatParamMemory>("", static_cast<float>(value), range);
    };
    for (const auto& [entryName, argb] : defaults.colors)
        entries.push_back({Entry::Kind::Color, entryName, argb});
    for (const auto& [entryName, opacity] : defaults.alphas)
        entries.push_back({Entry::Kind::Alpha, entryName, 0, makeNumber(opacity, {0, 255})});
    for (const auto& [entryName, flag] : defaults.switches)
        entries.push_back({Entry::Kind::Switch, entryName, 0, nullptr,
                           std::make_shared<Controller::BoolParamMemory>(flag)});
    for (const auto& [entryName, number] : defaults.integers)
        entries.push_back({Entry::Kind::Integer, entryName, 0, makeNumber(number, {-largest, largest})});
    // Unique needs equal names side by side, and the stable sort keeps them in the order of the
    // loops above. A name used for both a colour and an integer therefore stays as the colour.
    std::ranges::stable_sort(entries, std::less<>(), &Entry::name);
    const auto repeated = std::ranges::unique(entries, {}, &Entry::name);
    entries.erase(repeated.begin(), repeated.end());

    // Connected only after sorting and erasing, since the handlers keep references to the entries,
    // as formerColors later keeps pointers. Adding, removing or reordering entries from here on
    // would leave these dangling or pointing at the wrong entry.
    for (const Entry& entry : entries) {
        if (entry.number)
            entry.number->GetValueSignal().Connect(*this, [this, &entry](float) { OnParamChanged(entry); });
        if (entry.flag)
            entry.flag->GetValueSignal().Connect(*this, [this, &entry](bool) { OnParamChanged(entry); });
    }
}

void PaletteEditor::FillList() {
    // Both sides are put in lower case, so the search ignores case.
    const String wanted = searchEdit->GetText().ToLower();
    list->Clear();
    list->Fill([&] {
        for (Entry& entry : entries) {
            // Reset before the search is applied, so that an entry left out doesn't hold on to a
            // row of the former list.
            entry.row = nullptr;
            if (!entry.name.ToLower().Find(wanted.GetCString()))
                continue;
            entry.row = list->InsertItem(entry.name);
            // Colours are shown as a swatch that is a copy and has to be kept up to date by
            // SetEntryColor. The other rows share the entry's parameter, so an edit in the row
            // arrives at OnParamChanged.
            if (entry.kind == Entry::Kind::Color)
                entry.row->swatchColor = entry.color;
            else if (entry.number)
                entry.row->AttachScrubText(entry.number);
            else
                entry.row->AttachCheckBox(entry.flag);
        }
    });
}

void PaletteEditor::OnSelectionChanged() {
    // Has to come first, so that the rows it adds to the selection are also recorded, counted and
    // restored by Cancel.
    if (identicalBox->IsChecked())
        SelectIdenticalColors();
    formerColors.clear();
    for (Entry& entry : entries)
        if (entry.IsSelectedColor()) {
            // With several colours selected, the picker is left with the last one by name.
            formerColors[&entry] = entry.color;
            ShowInPicker(entry.color);
        }
    const std::size_t count = formerColors.size();
    for (SimplePushButton* button : {setButton, grabButton})
        button->SetEnabled(count > 0);
    // Reset also works for entries that aren't colours, so it looks at any selected row, while
    // setting and grabbing need at least one colour.
    resetButton->SetEnabled(
        std::ranges::any_of(entries, [](const Entry& entry) { return entry.row && entry.row->selected; }));
    countLabel->SetTextProperty(count > 1 ? String(fmt::format("{} colors selected", count)) : String(""));
}

// Collects the selected colours first and then selects the listed rows that have one of them.
// Whole values are compared, alpha included, so 0x80FF0000 doesn't bring in 0xFFFF0000. The rows
// are changed directly, which is why the list is told to redraw.
void PaletteEditor::SelectIdenticalColors() {
    std::set<std::uint32_t> colors;
    for (const Entry& entry : entries)
        if (entry.IsSelectedColor())
            colors.insert(entry.color);
    for (const Entry& entry : entries)
        if (entry.kind == Entry::Kind::Color && entry.row && colors.contains(entry.color))
            entry.row->selected = true;
    list->Invalidate();
}

// Keeps the entry, its row and the palette in step; code that sets only one of them would let them
// drift apart. It leaves formerColors alone, so a colour changed repeatedly in the dialog can
// still go back to the one it had when it was selected.
void PaletteEditor::SetEntryColor(Entry& entry, std::uint32_t argb) {
    entry.color = argb;
    if (entry.row) {
        entry.row->swatchColor = argb;
        list->Invalidate();
    }
    GetPalette().colors[entry.name] = argb;
    paletteChanged = true;
}

void PaletteEditor::SetSelectedColor(std::uint32_t argb) {
    for (Entry& entry : entries)
        if (entry.IsSelectedColor())
            SetEntryColor(entry, argb);
}

void PaletteEditor::OnParamChanged(const Entry& entry) {
    const int number = entry.number ? static_cast<int>(std::lround(entry.number->GetValue())) : 0;
    // Limited before the cast, as a number such as 300 would otherwise wrap round to 44 in eight
    // bits.
    if (entry.kind == Entry::Kind::Alpha)
        GetPalette().alphas[entry.name] = static_cast<std::uint8_t>(std::clamp(number, 0, 255));
    else if (entry.kind == Entry::Kind::Integer)
        GetPalette().integers[entry.name] = number;
    else
        GetPalette().switches[entry.name] = entry.flag->GetValue();
    paletteChanged = true;
}

void PaletteEditor::ResetEntries(bool onlySelected) {
    for (Entry& entry : entries) {
        if (onlySelected && !(entry.row && entry.row->selected))
            continue;
        // Parameters are only set back here. Their value signals have to carry the default on to
        // the palette through OnParamChanged, whereas a colour is written directly.
        if (entry.number)
            entry.number->ResetToDefault();
        else if (entry.flag)
            entry.flag->ResetToDefault();
        else
            SetEntryColor(entry, defaults.colors.at(entry.name));
    }
    // Shows the dialog again so that the picker takes over the colour after the reset.
    if (colorDialog.host && colorDialog.host->IsVisible())
        ShowColorDialog();
}

void PaletteEditor::ResetAll() {
    ResetEntries(false);
    PaletteStore::Remove(*settings);
}

// For those who know: it has no button of its own.
void PaletteEditor::ExportAsCode() const {
    const auto& platform = Native::GetPlatformSupportFactory();
    // Runs on a secondary click on the Save button and does nothing unless all three keys are
    // held.
    if (platform.IsControlKeyDown() && platform.IsShiftKeyDown() && platform.IsOptionKeyDown())
        Util::Clipboard::Set(PaletteStore::ExportAsCode(GetPalette()));
}

void PaletteEditor::LoadSaved() {
    // Works on a copy, because setting the parameters below makes OnParamChanged write to the live
    // palette. Assigning the copy afterwards gives the loaded values the last word.
    Palette palette = GetPalette();
    PaletteStore::Load(palette, *settings);
    for (Entry& entry : entries)
        if (entry.kind == Entry::Kind::Color)
            entry.color = palette.colors[entry.name];
        else if (entry.flag)
            entry.flag->Set(palette.switches[entry.name]);
        else
            entry.number->Set(static_cast<float>(entry.kind == Entry::Kind::Alpha
                                                     ? palette.alphas[entry.name]
                                                     : palette.integers[entry.name]));
    GetPalette() = palette; // also numbers that the list can't hold
    FillList();
    OnSelectionChanged(); // nothing is selected any more, and Cancel has nothing to bring back
    // The loop sets colours without SetEntryColor, so paletteChanged may still be false and the
    // timer can't be relied on.
    RefreshWindows();
}

void PaletteEditor::RefreshWindows() const {
    for (Frame* shown : GetFrame()->GetCanvas()->GetFrames())
        for (const WindowReference& window : ReferToAll(shown->GetTopLevelWindows()))
            if (window.Get())
                window.Get()->RefreshAppearance(true);
}

// ---- Colour dialog

void PaletteEditor::MakeColorPicker() {
    std::map<std::uint32_t, std::size_t> counts;
    for (const Entry& entry : entries)
        if (entry.kind == Entry::Kind::Color)
            ++counts[entry.color];
    std::vector<std::uint32_t> colors;
    for (const auto& [argb, count] : counts)
        colors.push_back(argb);
    // The most frequent colours come first. The map yields them in ascending order and the sort is
    // stable, so equally frequent ones stay ascending: counts of 1, 3 and 3 for colours A, B and C
    // give B, C, A.
    std::ranges::stable_sort(colors, std::ranges::greater(),
                             [&](std::uint32_t argb) { return counts[argb]; });

    // The qualification is needed, as this method hides the free function of the same name.
    colorDialog = UI::MakeColorPicker(*GetFrame()->GetCanvas(), std::move(colors));
    if (!colorDialog.picker)
        return;
    colorDialog.picker->colorChanged.Connect(*this, [this](std::uint32_t argb) {
        if (!settingPicker)
            SetSelectedColor(argb);
    });
    // Accepting or closing the dialog keeps the new colours: with the record emptied,
    // RestoreColors has nothing to write.
    colorDialog.picker->accepted.Connect(*this, [this] { formerColors.clear(); });
    colorDialog.host->CloseRequested.Connect(*this, [this] { formerColors.clear(); });
    colorDialog.picker->cancelled.Connect(*this, [this] { RestoreColors(); });
}

void PaletteEditor::ShowInPicker(std::uint32_t argb) {
    if (!colorDialog.picker)
        return;
    // Without the flag, the picker's colorChanged signal could write this colour to the whole
    // selection. Merely selecting a red and a blue entry would then make both the same.
    settingPicker = true;
    colorDialog.picker->SetColor(argb);
    settingPicker = false;
}

void PaletteEditor::ShowColorDialog() {
    const auto selected = std::ranges::find_if(entries, &Entry::IsSelectedColor);
    if (selected == entries.end())
        return;
    // The picker is made when first needed, so the colours it is given are those in the entries at
    // that moment.
    if (!colorDialog.picker)
        MakeColorPicker();
    if (!colorDialog.picker)
        return;
    ShowInPicker(selected->color);
    colorDialog.Show();
}

// The keys point into entries, which keeps its elements in place, so they stay valid even when a
// new search has replaced the rows.
void PaletteEditor::RestoreColors() {
    for (const auto& [entry, argb] : formerColors)
        SetEntryColor(*entry, argb);
}

// ---- Colours of the screen

void PaletteEditor::BeginScreenTool(ScreenTool tool, SimplePushButton& button) {
    // Only one tool runs at a time, and a capture that another window holds isn't taken away.
    if (screenTool != ScreenTool::None || GetFrame()->GetCaptureWindow())
        return;
    screenTool = tool;
    // The capture sends the release to the editor instead of the button, so the pressed look is
    // set here and taken back in OnMouseUp.
    button.SetPressed(true);
    SetCursor(CursorShape::Cross);
    GetFrame()->SetCapture(this);
}

bool PaletteEditor::OnMouseMove(Point, unsigned) {
    if (screenTool == ScreenTool::None)
        return false;
    const auto& platform = Native::GetPlatformSupportFactory();
    // The position is asked for in screen coordinates, since the drag may leave the frame and the
    // colour is read from the screen.
    const Point mouse = platform.GetMouseScreenPosition();
    std::uint32_t argb;
    if (screenTool == ScreenTool::Find)
        argb = FindColorAround(mouse);
    else {
        argb = platform.GetScreenPixelColor(mouse);
        SetSelectedColor(argb);
        if (colorDialog.host && colorDialog.host->IsVisible())
            ShowInPicker(argb);
    }
    swatch->SetColor(argb);
    swatch->SetVisible(true);
    // The alpha byte is masked out, so 0xFF1A2B3C is shown as 0x1A2B3C.
    swatchText->SetTextProperty(String(fmt::format("0x{:06X}", argb & 0xFFFFFF)));
    return true;
}

// Selects the entries of the colour at the point, or else of one next to it. Returns the colour found, else
// that of the screen.
std::uint32_t PaletteEditor::FindColorAround(Point screenPoint) {
    const auto& platform = Native::GetPlatformSupportFactory();
    std::uint32_t shown = platform.GetScreenPixelColor(screenPoint);
    // The point itself comes first, then its eight neighbours, so that a narrow miss of a thin
    // line or a letter still finds its colour.
    for (const Point offset : std::initializer_list<Point>{
             {0, 0}, {-1, -1}, {-1, 0}, {-1, 1}, {0, -1}, {0, 1}, {1, -1}, {1, 0}, {1, 1}}) {
        const std::uint32_t argb = platform.GetScreenPixelColor(screenPoint + offset) | opaque;
        const ListBoxItem* first = nullptr;
        for (const Entry& entry : entries) {
            const bool matches = entry.kind == Entry::Kind::Color && (entry.color | opaque) == argb;
            // A match that the search leaves out changes the colour returned but has no row to
            // select, so the neighbours are tried as well.
            if (matches)
                shown = argb;
            if (!entry.row)
                continue;
            // Each pass sets the state of all listed rows, which also clears the selection of
            // earlier passes and mouse moves. If no point matches, nothing stays selected.
            entry.row->selected = matches;
            if (matches && !first)
                first = entry.row.get();
        }
        list->Invalidate();
        if (first) {
            // The row can be looked up by its text because MakeEntries leaves each name only once.
            list->EnsureItemVisible(list->FindItemByText(first->text));
            return shown;
        }
    }
    list->EnsureItemVisible(0);
    return shown;
}

bool PaletteEditor::OnMouseUp(Point, unsigned) {
    // The tool is ended before anything else, so a mouse move that arrives during the clean-up is
    // ignored.
    const ScreenTool ended = std::exchange(screenTool, ScreenTool::None);
    if (ended == ScreenTool::None)
        return false;
    for (SimplePushButton* button : {findButton, grabButton})
        button->SetPressed(false);
    swatch->SetVisible(false);
    swatchText->SetTextProperty("");
    ResetCursor();
    GetFrame()->ReleaseCapture();
    // FindColorAround selects rows without calling OnSelectionChanged, so the buttons, the count,
    // the picker and formerColors catch up once, at the end of the drag. Grabbing leaves the
    // selection as it is, and formerColors still has the colours from before the drag.
    if (ended == ScreenTool::Find)
        OnSelectionChanged();
    return true;
}

} // namespace UI
