// Asks whether to delete the preset, in the middle of the window.
#pragma once

#include "Kelvane/FlexView.h"
#include "Kelvane/Listeners.h"
#include "VyxBase/Util/Signal.h"

#include <string>

namespace OrvelReverb {

// Its content comes from a layout file, with a "Question", an "OK Button" and a "Cancel Button".
class DeletePresetWarning : public Kelvane::FlexView, public Kelvane::ViewHierarchyListener {
public:
    using FlexView::FlexView;

    void Init() override;
    void OnLayoutLoaded() override;
    void ViewDidMoveToWindow() override;

    // The preset that the question names.
    void SetPreset(const std::string& name);

    Signal<> confirmed, cancelled;

private:
    void Connect(const char* buttonName, Signal<>& signal);
    void UpdateQuestion();

    std::string preset;
    bool isLoaded = false;
};

} // namespace OrvelReverb
