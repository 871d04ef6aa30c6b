#include "Product/Views/PresetBrowser/DeletePresetWarning.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/Label.h"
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
    GetBackingWindow().layoutKey = "Layout_DeletePresetWarning";
    GetBackingWindow().LoadLayout("Layout_DeletePresetWarning");
}

void DeletePresetWarning::OnLayoutLoaded() {
    Connect("OK Button", confirmed);
    Connect("Cancel Button", cancelled);
    UpdateQuestion();
}

void DeletePresetWarning::SetPreset(const std::string& name) {
    preset = name;
    UpdateQuestion();
}

// A long name ends in an ellipsis, with the rest of the question behind it.
void DeletePresetWarning::UpdateQuestion() {
    const auto question = Kelvane::FindDescendantWithIdentifier<Kelvane::Label>(*this, "Question");
    if (!question)
        return;
    const auto ask = [](const std::string& name) { return "Delete \"" + name + "\"?"; };
    const float width = Kelvane::GetProperty<Kelvane::FlexItemProperties::Width>(*question).value;
    question->SetText(preset);
    question->SetTruncationMode(Kelvane::TextTruncationMode::EllipsizeEnd);
    std::string shownName = preset;
    // Without its end the name may get another font, so the whole question is measured each time.
    for (float room = width; room > 0 && question->MeasureText(ask(shownName)) > width; --room)
        shownName = question->GetShownText(room);
    question->SetTruncationMode({});
    question->SetText(ask(shownName));
}

void DeletePresetWarning::Connect(const char* buttonName, Signal<>& signal) {
    if (const auto button = Kelvane::FindDescendantWithIdentifier<Kelvane::Button>(*this, buttonName))
        UIStyle::SetPushAction(*button, [&signal] { signal.Emit(); });
}

} // namespace OrvelReverb
