// How large the editor opens at first, and how far it can be dragged, in points.
#pragma once

#include "PluginCore/PluginDefinition.h"

namespace OrvelReverb {

inline constexpr PluginDefinition::Size defaultEditorSize{788, 606};
inline constexpr PluginDefinition::Size smallestEditorSize{788, 561};
inline constexpr PluginDefinition::Size largestEditorSize{1000, 738};

} // namespace OrvelReverb
