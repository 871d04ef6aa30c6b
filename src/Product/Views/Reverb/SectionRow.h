// One row of the reverb's controls: what the section is, whether it runs, and its size.
#pragma once

#include "Product/Views/Reverb/ReverbSection.h"

#include <memory>

namespace Kelvane {
class Pane;
class View;
} // namespace Kelvane

namespace OrvelReverb {

// The index is that of ReverbSections.
std::shared_ptr<Kelvane::Pane> MakeSectionRow(const ReverbSection& section, unsigned index);

// Enables or disables all controls below the view. A control's own parts are left alone, or they would be
// dimmed twice.
void SetControlsEnabled(Kelvane::View& view, bool enabled);

} // namespace OrvelReverb
