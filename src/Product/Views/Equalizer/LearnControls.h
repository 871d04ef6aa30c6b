// Makes an equaliser learn its bands, and shows its progress.
#pragma once

#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"
#include "VyxBase/Util/Trackable.h"

#include <memory>

namespace Kelvane {
class Button;
class Label;
class OrvelReverbSlider;
class Pane;
} // namespace Kelvane

namespace OrvelReverb {

class EqualizerPanelController;

class LearnControls : public Kelvane::View, public Kelvane::ViewHierarchyListener {
public:
    explicit LearnControls(const Kelvane::Rect& viewFrame = {});
    ~LearnControls() override;

    void Init() override;

    // Called once.
    void SetController(const std::shared_ptr<EqualizerPanelController>& newController);

    // Adds the animations, which need the editor's canvas.
    void ViewDidMoveToWindow() override;

private:
    void AddLearned();
    void ShowState(unsigned state);
    bool HasKeys() const;
    void PassKeysOn();
    void ShowBypass(bool isBypassed);

    std::shared_ptr<EqualizerPanelController> controller;
    std::shared_ptr<Kelvane::Button> learnButton, cancelButton, removeButton;
    std::shared_ptr<Kelvane::Pane> waitingPane, listeningPane;
    std::shared_ptr<Kelvane::View> learned; // contains the two below
    std::shared_ptr<Kelvane::OrvelReverbSlider> amountSlider;
    std::shared_ptr<Kelvane::Label> nothingLearnedLabel;
    Tracker tracker;
};

} // namespace OrvelReverb
