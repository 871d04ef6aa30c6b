/*
 * Shows the controls that suit the state of learning: the learn button, a progress pane under a
 * cancel button, or the result with a button that removes it. Init makes them all and ShowState
 * only switches which can be seen, so Init must run before SetController. A click just calls the
 * panel controller; the view changes when the controller's display state does, which SetController
 * makes ShowState follow. The animations come later, in ViewDidMoveToWindow, as they need a
 * canvas.
 */
#include "Product/Views/Equalizer/LearnControls.h"

#include "Canvas/UI/FocusNavigation.h"
#include "Canvas/UI/Frame.h"
#include "Controller/ReporterFunctions.h"
#include "Fennick/CanFocus.h"
#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"
#include "Product/DSP/Equalizer/LearnState.h"
#include "Product/Views/AnimationView.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/Placement.h"
#include "Product/Views/Slider/OrvelReverbSlider.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

using Kelvane::FlexEdge, Kelvane::FlexPosition, Kelvane::MakeView, Kelvane::SetProperty;

// The radius is more than half of the pill's height of 24, so its ends are fully round.
constexpr float Width = 210, PillRadius = 30;

// Places the learn button, and what takes its place during and after learning.
void PlacePill(Kelvane::View& view) {
    auto& place = view.GetFlex();
    // Out of the flow and at the same edges, the pills lie on one another, and one can replace
    // another without moving anything.
    place.SetFlexPosition(FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Right, 4);
    place.SetPosition(FlexEdge::Top, 6);
    SetSize(view, 136, 24);
}

std::shared_ptr<Kelvane::Pane> MakeProgressPane() {
    const auto pane = MakeView<Kelvane::Pane>();
    SetProperty<Kelvane::PaneProperties::CornerRadius>(*pane, PillRadius);
    SetProperty<Kelvane::PaneProperties::BorderColor>(*pane, UIStyle::Slate);
    // The pane is empty for now. This centres the animation and the label that ViewDidMoveToWindow
    // adds.
    pane->GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
    pane->GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
    PlacePill(*pane);
    return pane;
}

// Has no text yet: SetController names the learn button, and the remove button has a picture
// instead.
std::shared_ptr<Kelvane::Button> MakeDarkButton() {
    const auto button = UIStyle::MakeOutlinedTextButton("");
    UIStyle::StyleDarkButton(*button);
    return button;
}

std::shared_ptr<Kelvane::OrvelReverbSlider> MakeAmountSlider() {
    namespace Properties = Kelvane::OrvelReverbSliderProperties;
    const auto slider = std::make_shared<Kelvane::OrvelReverbSlider>(UIStyle::DefaultViewFrame);
    slider->readoutShownWhenIdle = false;
    slider->Init();
    SetProperty<Properties::LabelText>(*slider, "Amount");
    SetProperty<Properties::LabelFont>(*slider, UIStyle::DefaultFont12);
    SetProperty<Properties::LabelTextColor>(*slider, UIStyle::Silver);
    SetProperty<Properties::ReadoutDecimalPlaces>(*slider, 0);
    SetProperty<Properties::TextImageSpacing>(*slider, 0);
    SetProperty<Properties::Length>(*slider, 99);
    // Without its pictures the slider keeps its drawn look.
    auto track = UIStyle::LoadImage("UI/png/eqs/slider/amount-track.png");
    auto fill = UIStyle::LoadImage("UI/png/eqs/slider/amount-fill.png");
    // Track and fill are used as a pair, so if one can't be loaded the other isn't used either.
    // The handle further down doesn't depend on them.
    if (track && fill) {
        // Goes through pointers because a list of the images themselves would hold copies, and the
        // insets would be lost with them.
        for (auto* const image : {&*track, &*fill})
            image->SetStretchInsets(Kelvane::Image::Insets{5, 0, 5, 0});
        SetProperty<Properties::Track>(*slider, Kelvane::ImageTrack{*track, *fill});
    }
    if (const auto handle = UIStyle::LoadImage("UI/png/common/slider-handle.png"))
        SetProperty<Properties::Handle>(*slider, Kelvane::ImageHandle{*handle, *handle});

    auto& place = slider->GetFlex();
    place.SetPadding(FlexEdge::All, 0);
    place.SetFlexPosition(FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Right, 0);
    place.SetPosition(FlexEdge::Vertical, 8);
    place.SetWidth(185);
    return slider;
}

} // namespace

LearnControls::LearnControls(const Kelvane::Rect& viewFrame) : View(viewFrame) {
    GetFlex().SetWidth(Width);
    GetFlex().SetHeightPercent(100);
}

LearnControls::~LearnControls() = default;

void LearnControls::Init() {
    learnButton = MakeDarkButton();
    SetProperty<Kelvane::ButtonProperties::CornerRadius>(*learnButton, PillRadius);
    SetProperty<Kelvane::ButtonProperties::TextPosition>(*learnButton, Kelvane::ButtonTextPosition::Right);
    PlacePill(*learnButton);
    waitingPane = MakeProgressPane();
    SetProperty<Kelvane::PaneProperties::BackgroundColor>(*waitingPane, UIStyle::NearBlack);
    listeningPane = MakeProgressPane();

    // The cancel button lies over both panes.
    cancelButton = MakeView<Kelvane::Button>();
    UIStyle::SetBackgroundColors(*cancelButton, {});
    cancelButton->SetToolTip("Cancels learning.");
    // Covers this whole view and not just the pill, so a click beside the pill cancels too.
    CoverParent(*cancelButton);

    // The cancel button comes after the panes so that it lies over them. The list's type is
    // written out because the pointers are of different types.
    for (const std::shared_ptr<Kelvane::View>& child : std::initializer_list<std::shared_ptr<Kelvane::View>>{
             learnButton, waitingPane, listeningPane, cancelButton})
        AddChild(child);
    AddLearned();
    // Comes last because ShowState also uses what AddLearned makes. This state stays until the
    // controller brings its own.
    ShowState(0);
}

// Builds what is seen after learning: a box for the result, and the remove button to its right.
void LearnControls::AddLearned() {
    learned = MakeView<Kelvane::View>();
    CoverParent(*learned);
    const auto result = MakeView<Kelvane::View>();
    auto& place = result->GetFlex();
    place.SetFlexPosition(FlexPosition::Absolute);
    place.SetPosition(FlexEdge::Vertical, 0);
    place.SetPosition(FlexEdge::Left, 0);
    // Keeps the remove button's place free: its distance of 7 and its width of 25 make 32.
    place.SetPosition(FlexEdge::Right, 33);
    place.SetAlignItems(Kelvane::FlexAlignment::Center);
    place.SetJustifyContent(Kelvane::JustifyContent::Center);
    amountSlider = MakeAmountSlider();
    nothingLearnedLabel = UIStyle::MakeLabel("No significant masking detected", UIStyle::Light);
    // Slider and label share the box, and ShowState lets only one of them be seen.
    result->AddChild(amountSlider);
    result->AddChild(nothingLearnedLabel);
    learned->AddChild(result);

    removeButton = MakeDarkButton();
    UIStyle::SetButtonImageFromPath(*removeButton, "UI/png/eqs/x.png");
    removeButton->SetToolTip("Removes the learned EQ.");
    // Half of the button's size of 25, which makes it a circle.
    SetProperty<Kelvane::ButtonProperties::CornerRadius>(*removeButton, 12.5f);
    // Has to come before the next two lines, which replace the pill's right edge and size with the
    // button's own. The top edge is kept.
    PlacePill(*removeButton);
    removeButton->GetFlex().SetPosition(FlexEdge::Right, 7);
    SetSize(*removeButton, 25, 25);
    learned->AddChild(removeButton);
    AddChild(learned);
}

void LearnControls::SetController(const std::shared_ptr<EqualizerPanelController>& newController) {
    // Stored before the actions are set, since they reach the controller through this member.
    controller = newController;
    const bool isPre = controller->type == EQType::PreEqualizer;
    UIStyle::SetText(*learnButton, isPre ? "Auto Cut" : "Unmask");
    UIStyle::SetButtonImageFromPath(*learnButton,
                                    isPre ? "UI/png/eqs/auto-cut.png" : "UI/png/eqs/unmask.png");
    learnButton->SetToolTip(isPre ? "Learns Pre EQ parameters to reduce resonances in the input."
                                  : "Learns Reverb EQ parameters to unmask the dry signal from the "
                                    "reverberant signal.");
    amountSlider->SetToolTip(isPre ? "Scales the cut amount of the learned EQ parameters."
                                   : "Scales the unmask amount of the learned EQ parameters.");
    UIStyle::SetPushAction(*learnButton, [this] { controller->StartLearning(); });
    UIStyle::SetPushAction(*cancelButton, [this] { controller->CancelLearning(); });
    UIStyle::SetPushAction(*removeButton, [this] { controller->ClearLearnedBands(); });
    SetProperty<Kelvane::OrvelReverbSliderProperties::Controller>(*amountSlider,
                                                                  controller->learnedBandsAmount);
    // Only now, since the label's place depends on the width of the value.
    SetProperty<Kelvane::OrvelReverbSliderProperties::LabelAndReadoutPosition>(*amountSlider, 2);

    // Follows the display state and not the module's own, so that the slider and the remove button
    // stay while learned bands are on. The tracker holds the connection for this view.
    Controller::Follow(tracker, controller->learnDisplayState.get(),
                       [this](unsigned state) { ShowState(state); });
    Controller::Follow(tracker, controller->bypass, [this](bool isBypassed) { ShowBypass(isBypassed); });
}

void LearnControls::ShowState(unsigned state) {
    const auto current = static_cast<LearnState>(state);
    // Must be asked before anything is hidden. Afterwards a control that has just gone no longer
    // counts, and it couldn't be told that it had the keys.
    const bool hadKeys = HasKeys();
    // A view is visible if the current state is one of those listed. While learning, for instance,
    // the cancel button and the listening pane are shown, and the learn button is hidden.
    const auto showIn = [current](Kelvane::View& view, auto... states) {
        view.GetBackingWindow().SetVisible(((current == states) || ...));
    };
    showIn(*learnButton, LearnState::NotLearned);
    showIn(*waitingPane, LearnState::WaitingForAudio);
    showIn(*listeningPane, LearnState::Learning);
    showIn(*cancelButton, LearnState::WaitingForAudio, LearnState::Learning);
    showIn(*learned, LearnState::DidLearn, LearnState::CouldNotLearn);
    // The slider lies inside the learned view, so it needs hiding on its own when nothing could be
    // learned. The remove button then stays, as the way back to the learn button.
    showIn(*amountSlider, LearnState::DidLearn);
    SetInLayout(*nothingLearnedLabel, current == LearnState::CouldNotLearn);
    // True only if the change hid the control that had the keys. From waiting to learning the
    // cancel button stays visible, so it keeps them.
    if (hadKeys && !HasKeys())
        PassKeysOn();
}

// Also while the user starts the music in the host's window: the control in use gets them back after that.
bool LearnControls::HasKeys() const {
    const UI::Frame* const uiFrame = GetBackingWindow().GetFrame();
    const UI::Window* const window = uiFrame ? uiFrame->GetLastingFocusWindow() : nullptr;
    // Being inside this view isn't enough: a hidden remove button is still a descendant, but
    // ShowState has to see that it can't use the keys any more.
    return window && window->IsDescendantOf(&GetBackingWindow()) && window->IsEffectivelyVisible();
}

// The control in use has gone: the first of those that have taken its place gets the keys. After a click they
// stay free for the host, where Enter may start the music.
void LearnControls::PassKeysOn() {
    using enum UI::FocusDirection;
    UI::Frame* const uiFrame = GetBackingWindow().GetFrame();
    // Starts at this view's own window. By now ShowState has set what is visible, so the search
    // meets the new controls.
    auto* const control = UI::FindNextFocusWindow(Next, &GetBackingWindow());
    if (!uiFrame || !control || !uiFrame->IsUsedByKeys())
        return;
    // A control may name something inside it that should get the keys. If it names nothing, it
    // gets them itself.
    auto* const inner = control->GetFocusEntry(Next);
    auto* const window = dynamic_cast<UI::Window*>(inner ? inner : control);
    // The search may end outside this view if nothing in it takes the keys, and the focus mustn't
    // jump to another part of the editor.
    if (window && window->IsDescendantOf(&GetBackingWindow()))
        uiFrame->SetFocus(window);
}

// The cancel button needs no change, since a bypass ends the learning.
void LearnControls::ShowBypass(bool isBypassed) {
    // All three are set even while hidden, so they are right when ShowState brings them back.
    learnButton->SetEnabled(!isBypassed);
    amountSlider->SetEnabled(!isBypassed);
    removeButton->SetEnabled(!isBypassed);
}

void LearnControls::ViewDidMoveToWindow() {
    const UI::Frame* const uiFrame = GetBackingWindow().GetFrame();
    UI::Canvas* const canvas = uiFrame ? uiFrame->GetCanvas() : nullptr;
    // The view can enter a window more than once. Both panes are filled together, so a child in
    // one shows that neither needs filling again. The panes must exist by now, which takes a call
    // of Init.
    if (!canvas || !waitingPane->GetChildren().empty())
        return;
    const auto fill = [canvas](Kelvane::Pane& pane, const char* animation, const char* text) {
        pane.AddChild(MakeAnimationView(*canvas, animation, 22));
        pane.AddChild(UIStyle::MakeLabel(text, UIStyle::Light));
    };
    fill(*waitingPane, "UI/png/animation/waiting-small.json", "Waiting for audio...");
    fill(*listeningPane, "UI/png/animation/spinner.json", "Listening...");
}

} // namespace OrvelReverb
