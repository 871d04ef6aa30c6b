/*
 * Holds what the design tools of a canvas share: the designed frame, the overlay grids and the
 * user's choices. A new frame or grid is stored before its signal is emitted, so listeners read
 * the new state.
 */
#include "Canvas/UI/Design/DesignAid.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Frame.h"

#include <utility>

namespace UI {

using Controller::SavePolicy;

DesignAid::DesignAid(Canvas& canvas)
    : snapToGuides(true, canvas.GetSettings().get(), "DesignSnapToGuides", SavePolicy::OnDestruction),
      propertyEditorVisible(false, canvas.GetSettings().get(), "DesignAidPropertyEditorVisible",
                            SavePolicy::OnDestruction),
      guideImageOpacity(canvas.GetSettings().get(), "DesignAidGuideImageOpacity", SavePolicy::OnChange, 20,
                        {0, 100}) {}

void DesignAid::SetDesignFrame(Frame* frame) {
    // Setting the same frame again keeps the selection. The exchange comes first, so GetDesign
    // below already answers for the new frame, and gives null when there is none.
    if (std::exchange(designFrame, frame) == frame)
        return;
    selectedWindows.clear();
    if (Design* design = GetDesign())
        design->SetGuideImageOpacity(guideImageOpacity.GetValue());
    designFrameChanged.Emit();
    UpdateStatus();
}

Design* DesignAid::GetDesign() const {
    return designFrame ? static_cast<Design*>(designFrame->GetDesign()) : nullptr;
}

void DesignAid::TogglePropertyEditor() {
    // The choice is stored even where ShowTool shows nothing, and Design::Activate applies it
    // later.
    propertyEditorVisible.Set(!propertyEditorVisible.GetValue());
    if (propertyEditorVisible.GetValue())
        ShowTool(Tool::PropertyEditor);
    else
        HideTool(Tool::PropertyEditor);
}

void DesignAid::SetOverlayGrids(std::vector<Grid> newGrids, std::uint8_t newOpacity) {
    overlayGrids = std::move(newGrids);
    gridOpacity = newOpacity;
    gridsChanged.Emit();
}

} // namespace UI
