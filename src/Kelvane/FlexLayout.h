// Calls the flexbox library, and keeps it from aborting the process over what it can't lay out.
#pragma once

#include "Kelvane/Geometry.h"

#include <yoga/Yoga.h>

namespace Kelvane::FlexLayout {

// One for all nodes: web defaults, and results in whole points.
YGConfigRef GetConfig();

// Lays out a whole tree. A view that can't be laid out keeps its place, with all in it, until something
// changes.
void Calculate(YGNodeRef root, const Size& size);

} // namespace Kelvane::FlexLayout
