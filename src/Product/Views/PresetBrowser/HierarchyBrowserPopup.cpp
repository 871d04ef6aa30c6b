#include "Product/Views/PresetBrowser/HierarchyBrowserPopup.h"

#include "Controller/ReporterFunctions.h"
#include "Kelvane/Audio/HierarchyBrowser/HierarchyBrowser.h"
#include "Product/Views/PresetBrowser/PresetFailure.h"
#include "Product/Views/PresetBrowser/PresetToolbar.h"
#include "Product/Views/UIStyle.h"

#include <algorithm>
#include <vector>

namespace OrvelReverb {

namespace {

namespace Buttons = Kelvane::ButtonProperties;
namespace Popup = Kelvane::PopupModalProperties;
namespace Alignment = Kelvane::PopupModalAlignmentProperties;
using Kelvane::Button;
using Kelvane::FlexEdge;
using Scrivane::LoadedFileState;
using VyxBase::Hierarchy::LeafPath;

constexpr float paneWidth = 255;

// Marks the loaded preset in the browser, and loads the one that is picked there.
class LoadedPresetSelection final : public KelvaneAudio::HierarchySelectionDelegate {
public:
    LoadedPresetSelection(const HierarchyBrowserPopupDelegate& delegate, const Kelvane::View& popup)
        : owner(popup.weak_from_this()),
          selectedLeaf(Controller::ApplyFunctionToReporters(HierarchyBrowserPopupDelegate::GetPreset,
                                                            delegate.fileState)),
          modified(Controller::ApplyFunctionToReporters(
              [](const LoadedFileState& state) { return state.Is<LoadedFileState::Modified>(); },
              delegate.fileState)),
          loadFile(delegate.loadFile) {}

    Controller::ValueReporter<std::optional<LeafPath>>* GetSelectedLeaf() override {
        return selectedLeaf.get();
    }

    Controller::ValueReporter<bool>* GetSelectionModified() override { return modified.get(); }

    void SelectLeaf(const LeafPath& leaf) override {
        TellOfFailure(owner, loadFile(leaf), leaf.name, "loaded");
    }

private:
    const std::weak_ptr<const Kelvane::View> owner;
    const std::unique_ptr<Controller::ValueReporter<std::optional<LeafPath>>> selectedLeaf;
    const std::unique_ptr<Controller::ValueReporter<bool>> modified;
    const Scrivane::LoadedFileActions::LoadFile loadFile;
};

void AppendPresets(VyxBase::Hierarchy::Provider& provider, const VyxBase::Hierarchy::DirectoryPath& directory,
                   std::vector<LeafPath>& presets) {
    for (const auto& entry : provider.GetEntries(directory).value_or(VyxBase::Hierarchy::EntryList())) {
        if (const auto* leaf = std::get_if<VyxBase::Hierarchy::Leaf>(&entry)) {
            presets.push_back({directory, leaf->name});
        } else {
            auto subdirectory = directory;
            subdirectory.push_back(std::get<VyxBase::Hierarchy::Directory>(entry).name);
            AppendPresets(provider, subdirectory, presets);
        }
    }
}

void StyleBrowser(KelvaneAudio::HierarchyBrowser& browser) {
    namespace Properties = KelvaneAudio::HierarchyBrowserProperties;
    using Kelvane::SetProperty;
    SetProperty<Properties::PaneBorderColor>(browser, {});
    SetProperty<Properties::ButtonHoverColor>(browser, UIStyle::DarkGrey);
    SetProperty<Properties::ButtonSelectedColor>(browser, UIStyle::Slate);
    SetProperty<Properties::ButtonModifiedColor>(browser, UIStyle::Modified);
    SetProperty<Properties::ButtonTextColor>(browser, UIStyle::Light);
    SetProperty<Properties::HeaderUnselectedColor>(browser, UIStyle::Silver);
    SetProperty<Properties::HeaderHoverColor>(browser, UIStyle::Light);
    SetProperty<Properties::HeaderSelectedColor>(browser, UIStyle::Accent);
    SetProperty<Properties::CurrentHeaderFont>(browser, UIStyle::DefaultFont12);
    SetProperty<Properties::HeaderFont>(browser, UIStyle::DefaultFont12);
    SetProperty<Properties::MenuFont>(browser, UIStyle::DefaultFont12);
    SetProperty<Properties::MenuFontItalic>(browser, UIStyle::ItalicFont12);
    SetProperty<Properties::ItemHeight>(browser, 30);
    SetProperty<Properties::HeaderHeight>(browser, 30);
    SetProperty<Properties::HeaderTopMargin>(browser, 5);
    SetProperty<Properties::HeaderBottomMargin>(browser, 0);
    SetProperty<Properties::ScrollBarColor>(browser, UIStyle::DarkGrey);
}

void StylePresetButton(Kelvane::Button& button) {
    Kelvane::SetProperty<Buttons::TextTruncation>(button, Kelvane::TextTruncationMode::EllipsizeEnd);
    Kelvane::SetProperty<Buttons::TextPosition>(button, Kelvane::ButtonTextPosition::Right);
    UIStyle::SetBackgroundColors(button, {});
    UIStyle::SetTextColors(button, UIStyle::Light);
    Kelvane::SetProperty<Buttons::CornerRadius>(button, 0.f);
    Kelvane::SetProperty<Buttons::BorderWidth>(button, 1);
    Kelvane::SetProperty<Buttons::Padding>(button, 7);
    Kelvane::SetProperty<Buttons::Justification>(button, Kelvane::JustifyContent::FlexStart);
    button.SetBorderColor(UIStyle::Slate, Button::Mode::Normal, Button::State::Inactive);
    button.SetBorderColor(UIStyle::Steel, Button::Mode::Hover, Button::State::Inactive);
    button.SetBorderColor(UIStyle::Slate, Button::Mode::Pressed, Button::State::Inactive);
    button.SetBorderColor(UIStyle::Accent, Button::Mode::HoverPressed, Button::State::Inactive);
    button.SetBorderColor(UIStyle::Accent, Button::Mode::Normal, Button::State::Active);
    const auto icon = UIStyle::LoadImage("UI/png/presets/preset-icon.png", UIStyle::Light);
    button.SetImage(icon, Button::Mode::Normal, Button::State::Inactive);
    button.SetImage(icon, Button::Mode::Normal, Button::State::Active);
}

UIStyle::ButtonPointer MakeArrowButton(const std::string& image, const std::string& toolTip,
                                       const Kelvane::Float4Dim& cornerRadius, std::function<void()> action) {
    const auto button = Kelvane::MakeView<Kelvane::Button>(UIStyle::DefaultViewFrame);
    button->GetFlex().SetWidth(30);
    Kelvane::SetProperty<Buttons::CornerRadius>(*button, cornerRadius);
    button->SetToolTip(toolTip);
    button->SetImage(UIStyle::LoadImage("UI/png/presets/" + image, UIStyle::Light), Button::Mode::Normal,
                     Button::State::Inactive);
    button->SetBackgroundColor(UIStyle::Accent, Button::Mode::HoverPressed, Button::State::Inactive);
    button->SetBackgroundColor(UIStyle::Accent, Button::Mode::Normal, Button::State::Active);
    UIStyle::SetPushAction(*button, std::move(action));
    return button;
}

} // namespace

HierarchyBrowserPopup::HierarchyBrowserPopup(const Kelvane::Rect& viewFrame)
    : FlexItemView(viewFrame),
      PopupModalMixin(*this),
      HasProperties<HierarchyBrowserPopup, HierarchyBrowserPopupProperties::All>(*this),
      browser(Kelvane::MakeView<KelvaneAudio::HierarchyBrowser>(UIStyle::DefaultViewFrame)),
      presetButton(Kelvane::MakeView<Kelvane::Button>(UIStyle::DefaultViewFrame)),
      toolbar(Kelvane::MakeView<PresetToolbar>(browser, presetButton)) {}

HierarchyBrowserPopup::~HierarchyBrowserPopup() = default;

void HierarchyBrowserPopup::Init() {
    FillPane();

    StylePresetButton(*presetButton);
    presetButton->GetFlex().SetWidth(195);
    presetButton->GetFlex().SetFlexGrow(1);
    Kelvane::SetProperty<Buttons::Interaction>(*presetButton,
                                               Kelvane::ButtonInteractions::Toggle{&GetModalIsActive()});
    AddChild(presetButton);
    AddChild(MakeArrowButton("arrow-left.png", "Selects previous preset from the list.", 0.f,
                             [this] { Step(true); }));
    AddChild(MakeArrowButton("arrow-right.png", "Selects next preset from the list.",
                             std::array<float, 4>{0, 15, 15, 0}, [this] { Step(false); }));
    GetFlex().SetFlexDirection(Kelvane::FlexDirection::Row);
}

void HierarchyBrowserPopup::FillPane() {
    StyleBrowser(*browser);
    browser->GetFlex().SetWidth(paneWidth);
    browser->GetFlex().SetMargin(FlexEdge::Bottom, -1);
    GetModalIsActive().GetValueSignal().Connect(tracker, [this](bool isOpen) {
        if (isOpen)
            browser->Refresh();
    });
    const auto line = UIStyle::MakeLine();
    line->GetFlex().SetHeight(1);
    line->GetFlex().SetMargin(FlexEdge::Horizontal, 1);

    const auto content = Kelvane::MakeView<View>(UIStyle::DefaultViewFrame);
    content->GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column);
    content->AddChild(browser);
    content->AddChild(line);
    content->AddChild(toolbar);
    SetModalContent(content);

    using Kelvane::FlexFloat;
    Kelvane::FlexEdgeValues padding{};
    padding[static_cast<std::size_t>(FlexEdge::Top)] = FlexFloat::Points(18);
    padding[static_cast<std::size_t>(FlexEdge::Bottom)] = FlexFloat::Points(8);
    padding[static_cast<std::size_t>(FlexEdge::Horizontal)] = FlexFloat::Points(10);
    auto ground = UIStyle::LoadImage("UI/png/presets/presets_pop-over.png");
    if (ground)
        ground->SetStretchInsets(Kelvane::Image::Insets{27, 27, 27, 27});
    using namespace Kelvane;
    SetProperty<Alignment::ModalViewAlignment>(*this, ModalViewAlignment::Center);
    SetProperty<Alignment::ModalViewAlignedEdgeOffset>(*this, -13);
    SetProperty<Popup::PopupPaneProperty<PopupModalPaneProperties::BackgroundImage>>(*this, ground);
    SetProperty<Popup::PopupPaneProperty<FlexItemProperties::Padding>>(*this, padding);
    SetProperty<Popup::PopupPaneProperty<PopupModalPaneProperties::UnclickableInset>>(*this, 10);
}

void HierarchyBrowserPopup::layoutChildren() {
    PlaceModal();
    FlexItemView::layoutChildren();
}

// The browser takes the room below, up to a limit.
void HierarchyBrowserPopup::WillLayoutModal() {
    const View* root = this;
    while (root->GetParent())
        root = root->GetParent();
    const float bottom = GetOriginInWindow().y + GetBounds().height;
    browser->GetFlex().SetHeight(std::clamp(root->GetBounds().height - bottom - 25, 0.f, 392.f));
}

// ---- The loaded preset

void HierarchyBrowserPopup::didSet(HierarchyBrowserPopupProperties::Delegate) {
    const auto delegate = GetProperty<HierarchyBrowserPopupProperties::Delegate>(*this);
    browser->SetProvider(delegate ? delegate->hierarchyProvider : nullptr);
    browser->SetSelectionDelegate(delegate ? std::make_shared<LoadedPresetSelection>(*delegate, *this)
                                           : nullptr);
    toolbar->SetDelegate(delegate);
    delegateTracker = std::make_unique<Tracker>();
    if (delegate)
        Controller::Follow(*delegateTracker, delegate->fileState,
                           [this](const LoadedFileState&) { UpdateCaption(); });
    else
        UpdateCaption();
}

void HierarchyBrowserPopup::didSet(HierarchyBrowserPopupProperties::RootFolderName) {
    using HierarchyBrowserPopupProperties::RootFolderName;
    Kelvane::SetProperty<RootFolderName>(*browser, GetProperty<RootFolderName>(*this));
}

void HierarchyBrowserPopup::UpdateCaption() {
    const auto delegate = GetProperty<HierarchyBrowserPopupProperties::Delegate>(*this);
    std::optional<std::string> caption;
    bool isModified = false;
    if (delegate) {
        const LoadedFileState state = delegate->fileState->GetValue();
        isModified = state.Is<LoadedFileState::Modified>();
        caption = state.GetPath() ? (isModified ? "*" : "") + state.GetPath()->name
                                  : GetProperty<HierarchyBrowserPopupProperties::UnloadedCaption>(*this);
    }
    UIStyle::SetFont(*presetButton, isModified ? UIStyle::ItalicFont12 : UIStyle::DefaultFont12);
    Kelvane::SetProperty<Buttons::Text>(*presetButton, caption);
}

void HierarchyBrowserPopup::Step(bool backwards) {
    const auto delegate = GetProperty<HierarchyBrowserPopupProperties::Delegate>(*this);
    if (!delegate)
        return;
    std::vector<LeafPath> presets;
    AppendPresets(*delegate->hierarchyProvider, {}, presets);
    const std::size_t count = presets.size();
    // Without a loaded preset, or if it is gone, this goes to the first or the last.
    std::size_t index = backwards ? 0 : count - 1;
    if (const auto loaded = delegate->GetLoadedPreset())
        if (const auto found = std::ranges::find(presets, *loaded); found != presets.end())
            index = static_cast<std::size_t>(found - presets.begin());
    // A damaged file must not stand in the way, unless there is no other.
    for (std::size_t tried = 1; tried <= count; ++tried) {
        index = (index + (backwards ? count - 1 : 1)) % count;
        const auto loaded = delegate->loadFile(presets[index]);
        if (loaded)
            return;
        if (tried == count)
            TellOfFailure(weak_from_this(), loaded, presets[index].name, "loaded");
    }
}

} // namespace OrvelReverb
