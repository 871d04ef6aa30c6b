// The options: switches, updates and the version, in a pane above the editor.
#pragma once

#include "Kelvane/Button.h"
#include "Kelvane/ImageView.h"
#include "Kelvane/Label.h"
#include "Kelvane/Pane.h"

#include <functional>
#include <memory>

namespace OrvelReverb {

class OptionsViewController;

// Shows what the controller knew at the last refresh. [main thread]
class OptionsView final : public Kelvane::Pane {
public:
    explicit OptionsView(const Kelvane::Rect& viewFrame = {});

    void Init() override;

    // The view doesn't keep the controller alive.
    void SetController(const std::shared_ptr<OptionsViewController>& newController);
    void SetCloseAction(std::function<void()> action);

private:
    std::shared_ptr<Kelvane::View> MakeFooter();
    std::shared_ptr<Kelvane::View> MakeGeneralSection();
    void AddUpdateRows(Kelvane::View& body);

    void Refresh();
    void RefreshUpdateRow();

    const std::shared_ptr<Kelvane::Label> versionLabel, updatesHeading;
    const std::shared_ptr<Kelvane::ImageView> updateIndicator;
    const std::shared_ptr<Kelvane::Button> updateButton, resetButton, closeButton;
    const std::shared_ptr<Kelvane::Button> tooltipsCheckbox, analyticsCheckbox;

    std::weak_ptr<OptionsViewController> controller;
    const Tracker tracker; // destroyed first
};

} // namespace OrvelReverb
