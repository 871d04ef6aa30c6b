// The detail controls of the reverb, which a layout file describes.
#pragma once

#include "Kelvane/Pane.h"
#include "Product/Views/Reverb/ReverbSection.h"

namespace OrvelReverb {

class AdvancedPanel : public Kelvane::Pane {
public:
    AdvancedPanel(const Kelvane::Rect& viewFrame, const ReverbSections& reverbSections);

    // Called once the panel is in a frame.
    void Load();

    // What the file lacks is left out.
    void OnLayoutLoaded() override;

private:
    const ReverbSections sections;
};

} // namespace OrvelReverb
