/*
 * Lays the assistant out as a header, a body and a footer, then shows or hides their parts as the
 * assistant's state and the two learners' states change. The constructor makes what needs no
 * controller, SetController stores the controller and fills the sections, and ViewDidMoveToWindow
 * adds the animations and starts following the states. SetController has to come first, because
 * without a controller ViewDidMoveToWindow returns before it follows anything. From then on
 * updateForState decides what is on show; the Next button just writes the state, and the change
 * comes back along the same path.
 */
#include "Product/Views/Assistant/ReverbAssistantView.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Audio/ScrollGauge.h"
#include "Product/Context/ReverbAssistant.h"
#include "Product/DSP/Equalizer/LearnState.h"
#include "Product/Views/Assistant/ReverbAssistantViewController.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

using namespace Kelvane;
using UIStyle::DefaultViewFrame;

namespace {

// Shared by the header and the footer, so the body, which grows into the height left between them,
// stays centred in the view.
constexpr float bandHeight = 85;
constexpr float animationLayer = 100000; // above everything that covers the editor

std::shared_ptr<AnimationView> MakeAnimation(UI::Canvas& canvas, const char* file, float size) {
    auto view = MakeAnimationView(canvas, file, size);
    view->GetHostedWindow().SetLayerValue(animationLayer);
    return view;
}

// Switches the backing window and leaves the view's flex settings as they are, unlike the calls to
// SetInLayout below.
void SetVisible(const View& view, bool visible) { view.GetBackingWindow().SetVisible(visible); }

} // namespace

// Leaves the controller, the animations and the views inside both learners null; SetController and
// ViewDidMoveToWindow come later.
ReverbAssistantView::ReverbAssistantView(const Rect& viewFrame)
    : Pane(viewFrame),
      headerView(MakeView<View>(DefaultViewFrame)),
      bodyView(MakeView<View>(DefaultViewFrame)),
      footerView(MakeView<View>(DefaultViewFrame)),
      statusRow(MakeView<View>(DefaultViewFrame)),
      bodyContentContainer(MakeView<Pane>(DefaultViewFrame)),
      waitingSection(MakeView<Pane>(DefaultViewFrame)),
      learningSection(MakeView<Pane>(DefaultViewFrame)),
      dryWetGauge(MakeView<ScrollGauge>(DefaultViewFrame)),
      closeButton(UIStyle::MakeOutlinedTextButton("UI/png/assistant/close-x.png")),
      acceptButton(UIStyle::MakeFilledTextButton("")),
      nextButton(UIStyle::MakeFilledTextButton("")),
      stepImage(MakeView<ImageView>(DefaultViewFrame)) {
    GetFlex().SetFlexDirection(FlexDirection::Column);
    GetFlex().SetJustifyContent(JustifyContent::Center);
    GetFlex().SetAlignItems(FlexAlignment::Stretch);
    GetFlex().SetFlexGrow(1);

    for (const auto& band : {headerView, footerView}) {
        band->GetFlex().SetHeight(bandHeight);
        band->GetFlex().SetJustifyContent(JustifyContent::Center);
    }
    bodyView->GetFlex().SetFlexGrow(1);
    bodyView->GetFlex().SetFlexDirection(FlexDirection::Column);
    bodyView->GetFlex().SetAlignItems(FlexAlignment::Center);
    bodyView->GetFlex().SetJustifyContent(JustifyContent::Center);
    // The pane stretches its children across its width; this exempts the body, which is centred at
    // the width of its content instead.
    bodyView->GetFlex().SetAlignSelf(FlexAlignment::Center);

    bodyContentContainer->identifier = "Body Content Container";
    bodyContentContainer->GetFlex().SetWidth(335);
    bodyContentContainer->GetFlex().SetAlignItems(FlexAlignment::Center);
    waitingSection->GetFlex().SetFlexGrow(1);
    learningSection->GetFlex().SetFlexGrow(1);
    // The three sections are siblings that stay in the body for good. updateForState puts at most
    // one of them into the layout at a time.
    for (const auto& section : {bodyContentContainer, waitingSection, learningSection}) {
        section->GetFlex().SetFlexDirection(FlexDirection::Column);
        section->GetFlex().SetJustifyContent(JustifyContent::Center);
        bodyView->AddChild(section);
    }
    // The order matters: a column stacks its children from top to bottom as they are added.
    for (const auto& band : {headerView, bodyView, footerView})
        AddChild(band);

    statusRow->GetFlex().SetPadding(FlexEdge::Top, 47);
    statusRow->GetFlex().SetJustifyContent(JustifyContent::Center);
    statusRow->GetFlex().SetFlexDirection(FlexDirection::Row);
    statusRow->GetFlex().SetWidth(500);
    headerView->AddChild(statusRow);
    // Each left offset is fitted by hand to its text within the 500 wide row, from 22 for the
    // longest to 171 for the shortest, so a change of text or font needs a new offset.
    playAudioLabel = makeStatusLabel("Play audio & begin", 171);
    waitingLabel = makeStatusLabel("Waiting for you to play audio...", 88);
    workingLabel = makeStatusLabel("Assistant is working...", 132);
    suggestionLabel = makeStatusLabel("Here's a suggestion to help you get started", 22);

    setupCloseButton();
    setupFooter();
}

// Absolute positions take the labels out of the row's flow, so they can lie over one another at
// the same height. This works because updateForState shows no two of them together.
std::shared_ptr<Label> ReverbAssistantView::makeStatusLabel(const char* text, float left) {
    const auto label = UIStyle::MakeLabel(text, UIStyle::Light, UIStyle::DefaultFont24);
    statusRow->AddChild(label);
    label->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    label->GetFlex().SetPosition(FlexEdge::Left, left);
    label->GetFlex().SetPosition(FlexEdge::Top, 47);
    return label;
}

// The button is a child of the whole view, not of the header, and its absolute position keeps it
// out of the column. Its action arrives separately, through setCloseAction.
void ReverbAssistantView::setupCloseButton() {
    using enum Button::Mode;
    closeButton->SetBackgroundColor(UIStyle::NearBlack, Normal, Button::State::Inactive);
    closeButton->SetBorderColor(UIStyle::DarkGrey, Normal, Button::State::Inactive);
    SetProperty<ButtonProperties::CornerRadius>(*closeButton, 25.f);
    SetSize(*closeButton, 40, 40);
    closeButton->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    closeButton->GetFlex().SetPosition(FlexEdge::Right, 46);
    closeButton->GetFlex().SetPosition(FlexEdge::Top, 40);
    closeButton->SetToolTip("Discards all changes made in the assistant.");
    AddChild(closeButton);
}

// Only Next gets its action here; the one for Accept comes from outside through setAcceptAction.
void ReverbAssistantView::setupFooter() {
    for (const auto& button : {acceptButton, nextButton}) {
        SetSize(*button, 80, 30);
        button->GetFlex().SetFlexPosition(FlexPosition::Absolute);
        button->GetFlex().SetPosition(FlexEdge::Bottom, 35);
        SetProperty<ButtonProperties::CornerRadius>(*button, 15.f);
        footerView->AddChild(button);
    }
    UIStyle::SetText(*acceptButton, "Accept");
    acceptButton->SetToolTip("Accepts the choices made in the Reverb Assistant.");

    nextButton->GetFlex().SetPosition(FlexEdge::Right, 45);
    UIStyle::SetText(*nextButton, "Next");
    // If no image is loaded, the button simply keeps its text.
    if (const auto arrow = UIStyle::LoadImage("UI/png/assistant/arrow.png"))
        nextButton->SetImage(arrow, Button::Mode::Normal, Button::State::Inactive);
    nextButton->SetToolTip("Moves on to the next step of the assistant.");
    // The controller is looked up at the push, not captured, because the constructor runs this
    // before SetController has stored one. The state is checked too, as it is null when the
    // parameter is missing.
    UIStyle::SetPushAction(*nextButton, [this] {
        if (controller && controller->state)
            controller->state->Set(static_cast<unsigned>(AssistantState::Learning));
    });

    stepImage->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    stepImage->GetFlex().SetPosition(FlexEdge::Bottom, 46);
    footerView->AddChild(stepImage);
}

// The constructor leaves the learners' indicators null, and ViewDidMoveToWindow dereferences them,
// so the sections must be set up before the view enters a window.
void ReverbAssistantView::SetController(std::shared_ptr<ReverbAssistantViewController> newController) {
    controller = std::move(newController);
    setupStyleSection();
    setupSizeAndDryWetSection();
    setupToneSection();
    setupLearningSection();
}

void ReverbAssistantView::setCloseAction(std::function<void()> action) {
    UIStyle::SetPushAction(*closeButton, std::move(action));
}

void ReverbAssistantView::setAcceptAction(std::function<void()> action) {
    UIStyle::SetPushAction(*acceptButton, std::move(action));
}

// The steps.
void ReverbAssistantView::ViewDidMoveToWindow() {
    // Without a window there is no canvas to make animations with. The assistantAnimation pointer
    // doubles as the mark that this has been done, so a later move to another window neither adds
    // animations nor follows the states twice.
    if (GetWindow().expired() || assistantAnimation || !controller)
        return;
    UI::Canvas& canvas = *GetBackingWindow().GetFrame()->GetCanvas();
    assistantAnimation = MakeAnimation(canvas, "UI/png/animation/assistant.json", 32);
    // At size 32 the animation reaches from 132 to 164, which leaves a gap of 7 before the "Play
    // audio & begin" label at 171. Both are shown in the same state.
    assistantAnimation->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    assistantAnimation->GetFlex().SetPosition(FlexEdge::Left, 132);
    assistantAnimation->GetFlex().SetPosition(FlexEdge::Top, 47);
    statusRow->AddChild(assistantAnimation, 0);
    waitingAnimation = MakeAnimation(canvas, "UI/png/animation/waiting-large.json", 225);
    waitingSection->AddChild(waitingAnimation);
    for (Learner* learner : {&autoCut, &unmask}) {
        learner->spinner = MakeAnimation(canvas, "UI/png/animation/spinner.json", 16);
        learner->indicator->AddChild(learner->spinner);
    }
    // Has to stay last: updateForState dereferences all the animations, spinners included, so they
    // must exist before the first update arrives.
    connectStateLogic();
}

// Follows the three parameters as one group, so updateForState gets all three values together,
// cast from plain numbers back to their enums.
void ReverbAssistantView::connectStateLogic() {
    Controller::Follow(*this,
                       std::tuple(controller->state, controller->preLearnState, controller->postLearnState),
                       [this](unsigned state, unsigned pre, unsigned post) {
                           updateForState(AssistantState(state), LearnState(pre), LearnState(post));
                       });
}

// The text stays dim until learning is under way. WaitingForAudio already brightens it, but the
// spinner appears only with Learning.
void ReverbAssistantView::Learner::Show(LearnState state) const {
    SetProperty<LabelProperties::TextColor>(*description, state == LearnState::NotLearned ? UIStyle::Slate
                                                                                          : UIStyle::Light);
    SetInLayout(*spinner, state == LearnState::Learning);
    SetInLayout(*checkImage, IsFinished(state));
}

// The flags asks, waits and learns exclude one another, and suggests is a special case of learns.
// With Closed all four are false, which hides everything switched here except the step image.
void ReverbAssistantView::updateForState(AssistantState state, LearnState preLearnState,
                                         LearnState postLearnState) {
    const bool asks = state == AssistantState::Params;
    // Only the learner before the reverb decides this. If the other one alone waits for audio, the
    // learning section is shown.
    const bool waits = state == AssistantState::Learning && preLearnState == LearnState::WaitingForAudio;
    const bool learns = state == AssistantState::Learning && !waits;
    // Both learners must have finished: with one done and the other still learning, the working
    // label stays and Accept remains hidden.
    const bool suggests = learns && IsFinished(preLearnState) && IsFinished(postLearnState);

    SetInLayout(*bodyContentContainer, asks);
    SetInLayout(*waitingSection, waits);
    SetInLayout(*learningSection, learns);
    SetVisible(*waitingAnimation, waits); // its layer would shine through otherwise
    SetVisible(*assistantAnimation, asks);
    SetVisible(*nextButton, asks);
    SetVisible(*acceptButton, suggests);
    SetVisible(*stepImage, !suggests);
    SetVisible(*playAudioLabel, asks);
    SetVisible(*waitingLabel, waits);
    SetVisible(*workingLabel, learns && !suggests);
    SetVisible(*suggestionLabel, suggests);
    if (learns) {
        autoCut.Show(preLearnState);
        unmask.Show(postLearnState);
    } else {
        // Dropping the learning section from the layout isn't enough, since the spinners have the
        // same raised layer as the waiting animation.
        SetVisible(*autoCut.spinner, false);
        SetVisible(*unmask.spinner, false);
    }
    // Closed belongs to no step, so the last picture is kept.
    if (state != AssistantState::Closed)
        ShowStep(asks    ? "UI/png/assistant/step1.png"
                 : waits ? "UI/png/assistant/step2.png"
                         : "UI/png/assistant/step3.png");
}

// Updates also arrive when the step stays the same, and comparing the paths avoids loading the
// picture again. The comparison is by characters, as shownStep is a std::string.
void ReverbAssistantView::ShowStep(const char* image) {
    if (shownStep == image)
        return;
    shownStep = image;
    SetProperty<ImageViewProperties::Image>(*stepImage, UIStyle::LoadImage(shownStep));
}

} // namespace OrvelReverb
