// Tells the user of a preset that couldn't be saved, loaded, renamed or deleted.
#pragma once

#include "Presets/LoadedFileActions.h"

#include <memory>
#include <string>

namespace Kelvane {
class View;
}

namespace OrvelReverb {

// Does nothing after a success. The alert comes later, since the host may have called, and only while the
// view lives.
void TellOfFailure(const std::weak_ptr<const Kelvane::View>& view,
                   const Scrivane::LoadedFileActions::Outcome& outcome, const std::string& preset,
                   const char* whatWasTried);

} // namespace OrvelReverb
