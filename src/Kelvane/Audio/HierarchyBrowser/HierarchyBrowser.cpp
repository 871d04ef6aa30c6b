/*
 * Builds the views for browsing a directory tree and keeps them in step with four values: the
 * current path, its entries, the selected leaf and whether the selection is modified. A click on
 * the header or on a directory only sets the path; the storage lists the directory, and the views
 * that follow the values are rebuilt. A click on a leaf goes to the delegate, and its answer comes
 * back through the copies that FollowDelegate keeps. Property handlers can run before Init has
 * made the views, so those that touch a view check for null.
 */
#include "Kelvane/Audio/HierarchyBrowser/HierarchyBrowser.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Button.h"
#include "Kelvane/Pane.h"
#include "Kelvane/ScrollView.h"

#include <algorithm>
#include <utility>

namespace KelvaneAudio {

namespace Properties = HierarchyBrowserProperties;

using Controller::Follow;
using Kelvane::FlexEdge;
using Kelvane::GetProperty;
using Kelvane::Image;
using Kelvane::MakeView;
using Kelvane::SetProperty;
using Mode = Kelvane::Primitive::Button::Mode;
using State = Kelvane::Primitive::Button::State;
using OptionalColor = std::optional<Kelvane::Color>;

namespace {

// Four modes in two states make eight looks of a button, each with its own colours.
constexpr Mode Modes[]{Mode::Normal, Mode::Hover, Mode::Pressed, Mode::HoverPressed};
constexpr State States[]{State::Inactive, State::Active};
constexpr float HeaderPadding = 11, ItemPadding = 10, IconGap = 5, ChevronMargin = 12;

// A missing picture leaves a gap.
Image LoadImage(const char* path, const OptionalColor& tint = {}) {
    auto loaded = Image::Load(path);
    if (!loaded)
        return {};
    loaded.GetValue().SetTint(tint);
    return loaded.GetValue();
}

void RemoveChildren(Kelvane::View& view) {
    // Each removal changes the view's children, so the loop relies on GetChildren returning a
    // copy.
    for (const auto& child : view.GetChildren())
        child->RemoveFromParent();
}

void SetAction(Kelvane::Primitive::Button& button, std::function<void()> action) {
    button.SetHandlers({{}, std::move(action), {}});
}

std::shared_ptr<Kelvane::Primitive::ImageView> MakeImageView(const Image& image) {
    auto view = MakeView<Kelvane::Primitive::ImageView>();
    view->SetImage(image);
    return view;
}

} // namespace

// Members are initialized in the order of their declaration, not of this list. The header must
// therefore keep pathStorage before currentPath, which takes ownership of what it points to. The
// raw pointer stays for what a Param doesn't offer: the entries, the provider and Refresh.
HierarchyBrowser::HierarchyBrowser(const Kelvane::Rect& viewFrame)
    : FlexView(viewFrame),
      HasProperties<HierarchyBrowser, Properties::All>(*this),
      pathStorage(new CurrentPathStorage),
      currentPath(std::unique_ptr<Controller::ParamStorage<CurrentPath>>(pathStorage)),
      selectedLeaf(Controller::MakeParamMemoryStorage<std::optional<LeafPath>>({})),
      selectionModified(Controller::MakeParamMemoryStorage(false)),
      separatorImage(LoadImage("UI/png/kvctool/arrow-right-small.png", Properties::LightGrey)),
      backImage(LoadImage("UI/png/kvctool/back-arrow.png")),
      folderImage(LoadImage("UI/png/kvctool/folder.png", Properties::White)),
      chevronImage(LoadImage("UI/png/kvctool/chevron-right.png")),
      backButton(MakeBackButton()) {}

HierarchyBrowser::~HierarchyBrowser() = default;

void HierarchyBrowser::Init() {
    FlexView::Init();
    GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
    // A leaf that is chosen elsewhere brings its directory into view. If that is on display
    // already, the storage ignores the call.
    selectedLeaf.GetValueSignal().Connect(tracker, [this](const std::optional<LeafPath>& leaf) {
        if (leaf)
            currentPath.Set(leaf->directories);
    });

    headerView = MakeView<FlexView>();
    headerView->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Row);
    headerView->GetFlex().SetPadding(FlexEdge::Horizontal, HeaderPadding);
    // Neither grows nor shrinks, so the header keeps the height from its property and the list
    // gets the rest.
    headerView->GetFlex().SetFlexGrow(0);
    headerView->GetFlex().SetFlexShrink(0);
    headerView->GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
    ApplyHeaderGeometry();
    Follow(tracker, &currentPath, [this](const CurrentPath&) { refreshHeader(); });
    AddChild(headerView);

    // Must exist before the values are followed, as ShowItems uses it without a check.
    itemListView = MakeView<View>();
    // A move to another directory is reported twice, first by the entries and then by the path.
    // The storage has its new path by the first report, so the second one finds equal items and
    // causes no rebuild.
    Follow(tracker, std::tuple(&currentPath, &pathStorage->GetEntries(), &selectedLeaf, &selectionModified),
           [this](const auto&... values) {
               // One choice sets several of these values, some to what they were.
               if (Items now{values...}; now != items)
                   ShowItems(std::move(now));
           });
    itemListView->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
    itemListView->GetFlex().SetMargin(FlexEdge::Top, 2);

    scrollView = MakeView<Kelvane::ScrollView>();
    scrollView->SetContentView(itemListView);
    scrollView->GetFlex().SetFlexGrow(1);
    SetProperty<Kelvane::ScrollViewProperties::HandleWidth>(*scrollView, 4);
    SetProperty<Kelvane::ScrollViewProperties::HandleMargin>(*scrollView, 3);
    // The handler skips a colour that is set before the scroll view exists, so it is run again
    // here.
    Properties::ScrollBarColor::Changed(*this);
    // Tied to the path alone: a new selection or a new listing of the same directory doesn't send
    // the user back to the top.
    currentPath.GetValueSignal().Connect(tracker,
                                         [this](const CurrentPath&) { scrollView->ScrollToStart(); });

    listPane = MakeView<Kelvane::Pane>();
    SetProperty<Kelvane::PaneProperties::BorderColor>(*listPane, Properties::Grey);
    SetProperty<Kelvane::PaneProperties::BorderWidth>(*listPane, 1);
    // As wide as the border, so that the rows don't cover it.
    listPane->GetFlex().SetPadding(FlexEdge::All, 1);
    listPane->GetFlex().SetFlexGrow(1);
    listPane->AddChild(scrollView);
    AddChild(listPane);
}

// What the properties change.

void Properties::HeaderProperty::Changed(HierarchyBrowser& browser) { browser.refreshHeader(); }

void Properties::ItemProperty::Changed(HierarchyBrowser& browser) { browser.refreshItemList(); }

void Properties::HierarchyProvider::Changed(HierarchyBrowser& browser) {
    browser.pathStorage->SetProvider(GetProperty<HierarchyProvider>(browser));
}

void Properties::SelectionDelegate::Changed(HierarchyBrowser& browser) { browser.FollowDelegate(); }

void Properties::HeaderHeight::Changed(HierarchyBrowser& browser) { browser.ApplyHeaderGeometry(); }

void Properties::PaneBorderColor::Changed(HierarchyBrowser& browser) {
    if (browser.listPane)
        SetProperty<Kelvane::PaneProperties::BorderColor>(*browser.listPane,
                                                          GetProperty<PaneBorderColor>(browser));
}

void Properties::ScrollBarColor::Changed(HierarchyBrowser& browser) {
    if (browser.scrollView)
        SetProperty<Kelvane::ScrollViewProperties::HandleColor>(*browser.scrollView,
                                                                GetProperty<ScrollBarColor>(browser));
}

// Goes through the property, so that a provider set either way reaches the storage by the same
// handler.
void HierarchyBrowser::SetProvider(VyxBase::Hierarchy::Provider* provider) {
    SetProperty<Properties::HierarchyProvider>(*this, provider);
}

void HierarchyBrowser::SetSelectionDelegate(std::shared_ptr<HierarchySelectionDelegate> delegate) {
    SetProperty<Properties::SelectionDelegate>(*this, std::move(delegate));
}

// Copies the delegate's values into the browser's own, so the views can follow the same two
// objects whichever delegate is set, or none.
void HierarchyBrowser::FollowDelegate() {
    // Lets go of the old delegate before anything is taken from the new one, or both would write
    // to the same copies.
    delegateTracker = nullptr;
    const auto delegate = GetProperty<Properties::SelectionDelegate>(*this);
    if (!delegate) {
        // Without a delegate no row may stay marked, so the copies go back to their initial
        // values.
        selectedLeaf.Set({});
        selectionModified.Set(false);
        return;
    }
    // Separate from the browser's tracker, since these connections end with the delegate and the
    // others with the browser.
    delegateTracker = std::make_unique<Tracker>();
    // Holds the copy by reference, which is sound because the copies are members declared before
    // delegateTracker and so outlive its connections.
    const auto mirror = [this](auto* source, auto& copy) {
        Follow(*delegateTracker, source, [&copy](const auto& value) { copy.Set(value); });
    };
    mirror(delegate->GetSelectedLeaf(), selectedLeaf);
    // A delegate may have no such value. Its selection then counts as unmodified, which also
    // clears a true left by the delegate before it.
    if (auto* modified = delegate->GetSelectionModified())
        mirror(modified, selectionModified);
    else
        selectionModified.Set(false);
}

// The header.

void HierarchyBrowser::ApplyHeaderGeometry() {
    if (!headerView)
        return;
    headerView->GetFlex().SetHeight(GetProperty<Properties::HeaderHeight>(*this));
    headerView->GetFlex().SetMargin(FlexEdge::Top, GetProperty<Properties::HeaderTopMargin>(*this));
    headerView->GetFlex().SetMargin(FlexEdge::Bottom, GetProperty<Properties::HeaderBottomMargin>(*this));
}

void HierarchyBrowser::refreshHeader() {
    if (!headerView)
        return;
    const CurrentPath path = currentPath.GetValue();
    // The back button stays, for those who click it quickly.
    for (const auto& child : headerView->GetChildren())
        if (child != backButton || !path || path->empty())
            child->RemoveFromParent();
    if (!path)
        return;
    // If the back button was kept, it is the only child left by now, and whatever is added next
    // comes after it.
    if (!path->empty())
        ShowBackButton();
    // Clickable even when the root is the current directory: the click then sets the path that is
    // already there, and the storage ignores it.
    AddHeaderButton(GetProperty<Properties::RootFolderName>(*this), path->empty(), true, {});
    // Each name leads to the path up to and including itself. For a/b the header gets the root,
    // then a with the target a, then b, which is current and can't be clicked.
    for (auto name = path->begin(); name != path->end(); ++name) {
        const bool isLast = name + 1 == path->end();
        AddSeparator();
        AddHeaderButton(*name, isLast, !isLast, {path->begin(), name + 1});
    }
}

std::shared_ptr<HierarchyBrowser::DrawnButton> HierarchyBrowser::MakeBackButton() {
    auto button = MakeView<DrawnButton>();
    SetAction(*button, [this] {
        // Reads the path at the click, because this one button serves all directories: a/b becomes
        // a, and at the root or without a path nothing happens.
        if (CurrentPath path = currentPath.GetValue(); path && !path->empty()) {
            path->pop_back();
            currentPath.Set(std::move(path));
        }
    });
    for (const Mode mode : Modes)
        for (const State state : States)
            button->SetBackgroundColor({}, mode, state);
    button->GetFlex().SetPadding(FlexEdge::All, 0);
    button->GetFlex().SetPadding(FlexEdge::Top, 1);
    button->GetFlex().SetMargin(FlexEdge::Right, 6);
    button->GetFlex().SetFlexShrink(0);
    return button;
}

// Runs at each rebuild of the header, even if the button was kept, so that new colours reach it as
// well.
void HierarchyBrowser::ShowBackButton() {
    const auto setTint = [this](Mode mode, const Kelvane::Color& tint) {
        // Tints a copy, since one picture serves all four modes in different colours.
        Image image = backImage;
        image.SetTint(tint);
        backButton->SetImage(image, mode, State::Inactive);
    };
    setTint(Mode::Normal, GetProperty<Properties::HeaderUnselectedColor>(*this));
    setTint(Mode::Hover, GetProperty<Properties::HeaderHoverColor>(*this));
    setTint(Mode::Pressed, GetProperty<Properties::HeaderUnselectedColor>(*this));
    setTint(Mode::HoverPressed, GetProperty<Properties::HeaderSelectedColor>(*this));
    // A kept button isn't added again and so stays the same view under the pointer.
    if (!backButton->GetParent())
        headerView->AddChild(backButton);
}

void HierarchyBrowser::AddSeparator() {
    const auto place = MakeView<View>();
    place->GetFlex().SetMargin(FlexEdge::Top, 2);
    place->GetFlex().SetFlexShrink(0);
    const auto separator = MakeImageView(separatorImage);
    separator->GetFlex().SetMargin(FlexEdge::Left, 2);
    separator->GetFlex().SetMargin(FlexEdge::Right, 2);
    // The separators keep their width when the path is too long for the header.
    separator->GetFlex().SetFlexShrink(0);
    place->AddChild(separator);
    headerView->AddChild(place);
}

void HierarchyBrowser::AddHeaderButton(const std::string& text, bool isCurrent, bool isClickable,
                                       DirectoryPath target) {
    const auto button = MakeView<Kelvane::Button>();
    SetProperty<Kelvane::ButtonProperties::Text>(*button, text);
    // Shows the whole name where the label is cut off.
    button->SetToolTip(text);
    // The current directory below the root gets no interaction, and its target goes unused.
    if (isClickable)
        SetProperty<Kelvane::ButtonProperties::Interaction>(
            *button, Kelvane::ButtonInteractions::PushButton{
                         [this, target = std::move(target)] { currentPath.Set(target); }});

    SetProperty<Kelvane::ButtonProperties::Font>(*button,
                                                 isCurrent ? GetProperty<Properties::CurrentHeaderFont>(*this)
                                                           : GetProperty<Properties::HeaderFont>(*this));
    SetProperty<Kelvane::ButtonProperties::Padding>(*button, 0);
    SetProperty<Kelvane::ButtonProperties::TextTruncation>(*button,
                                                           Kelvane::TextTruncationMode::EllipsizeEnd);
    const auto selected = GetProperty<Properties::HeaderSelectedColor>(*this);
    for (const Mode mode : Modes)
        for (const State state : States) {
            button->SetBackgroundColor({}, mode, state);
            // The same colour in all eight looks, so the current name doesn't react to the
            // pointer.
            if (isCurrent)
                button->SetTextColor(selected, mode, state);
        }
    if (!isCurrent) {
        const auto unselected = GetProperty<Properties::HeaderUnselectedColor>(*this);
        button->SetTextColor(unselected, Mode::Normal, State::Inactive);
        button->SetTextColor(GetProperty<Properties::HeaderHoverColor>(*this), Mode::Hover, State::Inactive);
        button->SetTextColor(unselected, Mode::Pressed, State::Inactive);
        button->SetTextColor(selected, Mode::HoverPressed, State::Inactive);
    }
    headerView->AddChild(button);
}

// The list.

// While the user goes through the list with the keys, a choice or the host's automation may change the look
// of its rows. The new row gets the keys that the old one had. After a click they are free for the host.
void HierarchyBrowser::ShowItems(Items now) {
    // Compared before items is overwritten. Only with the same path and entries does a row's
    // position still mean the same entry.
    const bool isSameList = now.path == items.path && now.entries == items.entries;
    // Has to be a copy: the rebuild empties the view, while hadKeys points into this list and is
    // needed afterwards.
    const auto rows = itemListView->GetChildren();
    UI::Frame* const uiFrame = itemListView->GetBackingWindow().GetFrame();
    const UI::Window* const inUse = uiFrame ? uiFrame->GetLastingFocusWindow() : nullptr;
    // Without a frame or a focus, inUse is null and equals no row's address, so the search yields
    // the end.
    const auto hadKeys =
        std::ranges::find_if(rows, [inUse](const auto& row) { return &row->GetBackingWindow() == inUse; });
    items = std::move(now);
    refreshItemList();
    // The order matters: a row can only have been found if there is a frame, so uiFrame isn't null
    // by the time it is used.
    if (!isSameList || hadKeys == rows.end() || !uiFrame->IsUsedByKeys())
        return;
    itemListView->LayoutIfNeeded(); // or the ring would fly in from elsewhere
    // Equal entries give equally many rows, so the old position is valid: if the third row had the
    // keys, the index is 2 and the new third row gets them.
    const auto row = itemListView->GetChildren()[static_cast<std::size_t>(hadKeys - rows.begin())];
    uiFrame->SetFocus(&row->GetBackingWindow());
}

// Works from items alone, so a property handler can restyle the rows without any new values.
void HierarchyBrowser::refreshItemList() {
    if (!itemListView)
        return;
    RemoveChildren(*itemListView);
    // No directory or no listing leaves the list empty.
    if (!items.path || !items.entries)
        return;
    for (const auto& entry : *items.entries) {
        if (const auto* leaf = std::get_if<VyxBase::Hierarchy::Leaf>(&entry)) {
            AddLeaf({*items.path, leaf->name});
            continue;
        }
        DirectoryPath inner = *items.path;
        inner.push_back(std::get<VyxBase::Hierarchy::Directory>(entry).name);
        // In directory a, the entry b gets the path a/b. The path is copied and not moved, because
        // the name is a reference to its last element. Anything but a leaf has to be a directory
        // here, as std::get throws otherwise.
        AddDirectory(inner.back(), inner);
    }
}

void HierarchyBrowser::AddLeaf(const LeafPath& leaf) {
    // Compares the whole path, so a leaf of the same name in another directory isn't marked.
    // Without a selection no leaf is equal.
    const bool isSelected = items.selectedLeaf == leaf, isModified = items.isSelectionModified;
    // The modified flag belongs to the selection, not to the row, so it counts only together with
    // isSelected: a selected and modified Pad is shown as *Pad.
    const bool isChanged = isSelected && isModified;
    const std::string text = isChanged ? "*" + leaf.name : leaf.name;

    const auto button = MakeView<DrawnButton>();
    button->SetText(text);
    button->SetToolTip(text);
    StyleItem(*button,
              isChanged ? GetProperty<Properties::MenuFontItalic>(*this)
                        : GetProperty<Properties::MenuFont>(*this),
              isSelected, isModified);
    // Aligned with the names of directories.
    button->GetFlex().SetPadding(FlexEdge::Left, folderImage.GetSize().width + ItemPadding + IconGap);
    // The selected leaf gets no action while it is unmodified. Once modified, it can be chosen
    // again.
    if (!isSelected || isModified)
        SetAction(*button, [this, leaf] {
            // Asks for the delegate at the click, so the row needn't be rebuilt for a new one. The
            // local pointer keeps it alive during the call, even if the choice replaces it.
            if (const auto delegate = GetProperty<Properties::SelectionDelegate>(*this))
                delegate->SelectLeaf(leaf);
        });
    itemListView->AddChild(button);
}

void HierarchyBrowser::AddDirectory(const std::string& name, DirectoryPath path) {
    const auto button = MakeView<DrawnButton>();
    StyleItem(*button, GetProperty<Properties::MenuFont>(*this), false, false);
    button->SetImage(folderImage, Mode::Normal, State::Inactive);
    // Set after StyleItem, which clears the padding. With a folder picture 16 wide, the name
    // starts at 10 + 16 + 5 = 31, and a leaf's left padding comes to the same 31.
    button->GetFlex().SetPadding(FlexEdge::Left, ItemPadding);
    button->SetTextImageSpacing(IconGap);
    const auto chevron = MakeImageView(chevronImage);
    // Outside the flow of the row, so the chevron keeps its distance from the right edge however
    // long the name is.
    chevron->GetFlex().SetFlexPosition(Kelvane::FlexPosition::Absolute);
    chevron->GetFlex().SetPosition(FlexEdge::Right, ChevronMargin);
    button->AddChild(chevron);
    button->SetText(name);
    SetAction(*button, [this, path = std::move(path)] { currentPath.Set(path); });
    itemListView->AddChild(button);
}

// Shared by leaves and directories. The modified flag has an effect only if the row is selected,
// so callers can pass it as it is.
void HierarchyBrowser::StyleItem(DrawnButton& button, const Kelvane::Typeface& font, bool isSelected,
                                 bool isModified) const {
    auto& layout = button.GetFlex();
    layout.SetPadding(FlexEdge::All, 0);
    layout.SetJustifyContent(Kelvane::JustifyContent::FlexStart);
    layout.SetAlignItems(Kelvane::FlexAlignment::Baseline);
    layout.SetHeight(GetProperty<Properties::ItemHeight>(*this));
    button.SetTextPosition(Kelvane::ButtonTextPosition::Right);
    button.GetLabel().SetFont(font);
    button.GetLabel().SetTruncationMode(Kelvane::TextTruncationMode::EllipsizeEnd);
    button.SetCornerRadius(0.f);
    const auto textColor = GetProperty<Properties::ButtonTextColor>(*this);
    for (const Mode mode : Modes)
        button.SetTextColor(textColor, mode, State::Inactive);

    const auto selected = GetProperty<Properties::ButtonSelectedColor>(*this);
    // An ordinary row has no background until the pointer is over it. A selected row has the same
    // colour with and without the pointer: the modified colour if there are changes, else the
    // selected one.
    OptionalColor normal, hover = GetProperty<Properties::ButtonHoverColor>(*this);
    if (isSelected)
        normal = hover = isModified ? GetProperty<Properties::ButtonModifiedColor>(*this) : selected;
    button.SetBackgroundColor(normal, Mode::Normal, State::Inactive);
    button.SetBackgroundColor(hover, Mode::Hover, State::Inactive);
    button.SetBackgroundColor({}, Mode::Pressed, State::Inactive);
    button.SetBackgroundColor(selected, Mode::HoverPressed, State::Inactive);
    button.SetBackgroundColor(selected, Mode::HoverPressed, State::Active);
}

} // namespace KelvaneAudio
