// The reverb assistant: asks for a style, size and tone, listens, and makes a suggestion.
#pragma once

#include "Kelvane/Button.h"
#include "Kelvane/ImageView.h"
#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"
#include "Product/Views/AnimationView.h"

#include <functional>
#include <memory>
#include <string>

namespace Kelvane {
class ScrollGauge;
}

namespace OrvelReverb {

enum class LearnState : unsigned;
enum class AssistantState : unsigned;
class ReverbAssistantViewController;

// Covers the editor, and keeps no step of its own: it follows the assistant's state and the learners. Until
// it is shown for the first time it has no animations. [main thread]
class ReverbAssistantView final : public Kelvane::Pane,
                                  public Trackable,
                                  public Kelvane::ViewHierarchyListener {
public:
    explicit ReverbAssistantView(const Kelvane::Rect& viewFrame = {});

    // Called once, before the view is shown: fills its sections.
    void SetController(std::shared_ptr<ReverbAssistantViewController> newController);

    void setCloseAction(std::function<void()> action);
    void setAcceptAction(std::function<void()> action);

    void ViewDidMoveToWindow() override;

private:
    // One equaliser's learner.
    struct Learner {
        std::shared_ptr<Kelvane::Label> description;
        std::shared_ptr<Kelvane::View> indicator;
        std::shared_ptr<AnimationView> spinner;
        std::shared_ptr<Kelvane::ImageView> checkImage;

        void Show(LearnState state) const;
    };

    std::shared_ptr<Kelvane::Label> makeStatusLabel(const char* text, float left);
    void setupCloseButton();
    void setupFooter();

    // The sections of the body.
    void setupStyleSection();
    void setupSizeAndDryWetSection();
    std::shared_ptr<Kelvane::View> MakeSizeColumn();
    void StyleDryWetGauge();
    void setupToneSection();
    void setupLearningSection();
    void SetUpLearner(Learner& learner, const char* title, const char* icon, float iconMargin,
                      const char* description);

    void connectStateLogic();
    void updateForState(AssistantState state, LearnState preLearnState, LearnState postLearnState);
    void ShowStep(const char* image);

    std::shared_ptr<Kelvane::View> headerView, bodyView, footerView, statusRow;
    std::shared_ptr<Kelvane::Pane> bodyContentContainer, waitingSection, learningSection;
    std::shared_ptr<Kelvane::ScrollGauge> dryWetGauge;
    std::shared_ptr<Kelvane::Button> closeButton, acceptButton, nextButton;
    std::shared_ptr<Kelvane::ImageView> stepImage;
    std::string shownStep; // its picture
    std::shared_ptr<Kelvane::Label> playAudioLabel, waitingLabel, workingLabel, suggestionLabel;
    std::shared_ptr<AnimationView> assistantAnimation, waitingAnimation;
    Learner autoCut, unmask;

    std::shared_ptr<ReverbAssistantViewController> controller;
};

} // namespace OrvelReverb
