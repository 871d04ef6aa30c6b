// Base of the frame's dialogs, which close at once or in animated steps.
#pragma once

#include "Canvas/UI/ActiveDialog.h"

#include <array>
#include <optional>
#include <vector>

namespace UI::Dialog {

enum class Transition { SlideDown, SlideUp, CollapseToTop, ShrinkToPoint, None };

// A derived class sets the parts, and the state as it opens. Any slot or hook may delete it. [main thread]
class Base : public ActiveDialog {
public:
    using ActiveDialog::ActiveDialog;

    // First the controls fade, then the backdrop, the strip and the brackets go, and then the panels. With
    // SlideUp the second step comes first and takes no time; otherwise, without a backdrop, it coincides with
    // the third.
    void Dismiss(bool animated) override;

    bool IsModal() const override { return modal; }

    bool IsOpeningOrClosing() const override { return state == State::Opening || state == State::Closing; }

    bool HandleKeyDown(unsigned, char, unsigned, bool) override { return false; }

    bool HandleKeyUp(unsigned, char, unsigned) override { return false; }

    Signal<> closed;

protected:
    enum class State { Closed, Opening, Open, Closing };

    virtual void OnCloseStarted() {}

    virtual void OnClosed() {}

    virtual void OnCloseFinished() {}

    // Marks the dialog's animations.
    static constexpr unsigned animationTag = 1;

    State state = State::Closed;
    bool modal = false;
    Transition transition = Transition::None;
    std::optional<Point> shrinkPoint;
    unsigned fadeDuration = 0, secondDuration = 0, panelDuration = 0; // in milliseconds

    // Transitions need the panels and the strip.
    std::array<Window*, 3> panels{};
    Window* strip = nullptr;
    Window* backdrop = nullptr;
    std::vector<Window*> contents;      // whose controls fade
    std::vector<Window*> otherFadeOuts; // fade like controls

private:
    void Finish();
    void FadeOutControls(Window& window, unsigned& firstFade);
    void RemovePanels(unsigned after);
};

} // namespace UI::Dialog
