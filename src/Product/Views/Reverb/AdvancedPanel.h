// The detail controls of the reverb, which a layout file describes.
#pragma once

#include "Product/Views/Reverb/ReverbSection.h"

namespace Kelvane {
class View;
}

namespace OrvelReverb {

// Fills the panel, which is in a frame. What the file lacks is left out.
void LoadAdvancedPanel(Kelvane::View& panel, const ReverbSections& sections);

} // namespace OrvelReverb
