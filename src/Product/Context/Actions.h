// What the user does with the product that is worth counting. Views post it to the context's store.
#pragma once

namespace OrvelReverb {

struct OpenReverbAssistant {};

struct AcceptReverbAssistant {};

struct CancelReverbAssistant {};

struct NotifyBlendControlTouched {};

} // namespace OrvelReverb
