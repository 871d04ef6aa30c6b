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

// All controls below the view. What a control consists of is left to it, or it would be dimmed twice.
void SetControlsEnabled(Kelvane::View& view, bool enabled);

} // namespace OrvelReverb
