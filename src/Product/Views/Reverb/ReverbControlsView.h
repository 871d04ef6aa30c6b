// The reverb's three sections in a column, with a second column for details that opens beside it.
#pragma once

#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"
#include "Product/Views/Reverb/ReverbSection.h"

#include <memory>

namespace Kelvane {
class Button;
class Pane;
} // namespace Kelvane

namespace OrvelReverb {

class AdvancedPanel;

class ReverbControlsView : public Kelvane::View, public Kelvane::ViewHierarchyListener {
public:
    ReverbControlsView(const Kelvane::Rect& viewFrame, const ReverbSections& reverbSections);

    // The window's canvas says whether the second column is open.
    void ViewDidMoveToWindow() override;

private:
    void SetAdvancedPanelVisible(bool visible);

    const ReverbSections sections;
    const std::shared_ptr<Kelvane::Pane> mainPanel;
    const std::shared_ptr<AdvancedPanel> advancedPanel;
    const std::shared_ptr<Kelvane::Button> expandButton, collapseButton;
    std::shared_ptr<Kelvane::View> advancedOverlay; // with the panel and its button, once there is a frame
    bool isPanelLoaded = false;
};

} // namespace OrvelReverb
