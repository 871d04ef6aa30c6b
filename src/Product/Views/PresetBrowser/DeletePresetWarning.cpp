#include "Product/Views/PresetBrowser/DeletePresetWarning.h"

#include "Canvas/UI/Window.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

void DeletePresetWarning::Init() {
    GetFlex().SetFlexPosition(Kelvane::FlexPosition::Absolute);
    GetFlex().SetPosition(Kelvane::FlexEdge::All, 0);
    GetFlex().SetAlignItems(Kelvane::FlexAlignment::Center);
    GetFlex().SetJustifyContent(Kelvane::JustifyContent::Center);
}

// Layouts need a window.
void DeletePresetWarning::ViewDidMoveToWindow() {
    if (isLoaded || GetWindow().expired())
        return;
    isLoaded = true;
    GetBackingWindow().LoadLayout("Layout_DeletePresetWarning");
}

void DeletePresetWarning::OnLayoutLoaded() {
    Connect("OK Button", confirmed);
    Connect("Cancel Button", cancelled);
}

void DeletePresetWarning::Connect(const char* buttonName, Signal<>& signal) {
    if (const auto button = Kelvane::FindDescendantWithIdentifier<Kelvane::Button>(*this, buttonName))
        UIStyle::SetPushAction(*button, [&signal] { signal.Emit(); });
}

} // namespace OrvelReverb
