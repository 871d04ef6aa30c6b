// User actions that are counted. Views post them to the context's store.
#pragma once

namespace OrvelReverb {

struct OpenReverbAssistant {};

struct AcceptReverbAssistant {};

struct CancelReverbAssistant {};

struct NotifyBlendControlTouched {};

} // namespace OrvelReverb
