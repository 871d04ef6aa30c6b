// What the editor may tell or ask the user when it opens.
#pragma once

#include <memory>

namespace Kelvane {
class Window;
}

namespace Platform {
class RunLoopGuard;
}

namespace Util {
class ConfigFile;
}

namespace OrvelReverb {

class OrvelReverbContext;

// Warns once that this instance can't meet others, as the library for it is missing. Comes when the editor
// has opened, unless the owner has gone by then.
void WarnOfMissingBundle(OrvelReverbContext& context, std::weak_ptr<const void> owner,
                         std::shared_ptr<Platform::RunLoopGuard> guard);

// Asks for consent to usage data, or notes that the question is settled.
void AskForUsageData(OrvelReverbContext& context, const std::shared_ptr<Kelvane::Window>& window,
                     std::weak_ptr<const void> owner, const Util::ConfigFile& productSettings);

// False if the user has agreed, has decided in this product, or has changed the choice anywhere in the last 5
// days. The day counts from 1970.
bool ShouldAskForUsageData(const Util::ConfigFile& productSettings, const Util::ConfigFile& makerSettings,
                           int today);

} // namespace OrvelReverb
