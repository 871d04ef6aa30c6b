// Who has named a plug-in instance.
#pragma once

namespace OrvelReverb {

// A later one outranks those before it. Saved by number.
enum class PluginNameOrigin : unsigned { DefaultName, DAWTrackName, UserSetName };

} // namespace OrvelReverb
