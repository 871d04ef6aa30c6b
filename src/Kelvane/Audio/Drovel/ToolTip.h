// The tool tip of the product's editor.
#pragma once

#include "Canvas/UI/Widgets/Texts/SimpleToolTip.h"

namespace Drovel {

using ToolTip = UI::SimpleToolTip;

} // namespace Drovel
