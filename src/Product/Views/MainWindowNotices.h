// What the editor tells or asks the user when it opens for the first times.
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

// Once an instance: that it can't meet others, as the library for that isn't installed. Comes when the editor
// has opened, unless the owner has gone by then.
void WarnOfMissingBundle(OrvelReverbContext& context, std::weak_ptr<const void> owner,
                         std::shared_ptr<Platform::RunLoopGuard> guard);

// Asks for consent to usage data, or notes that the question is settled.
void AskForUsageData(OrvelReverbContext& context, const std::shared_ptr<Kelvane::Window>& window,
                     std::weak_ptr<const void> owner, const Util::ConfigFile& productSettings);

// Not while anything was decided a short time ago. The day counts from 1970.
bool ShouldAskForUsageData(const Util::ConfigFile& productSettings, const Util::ConfigFile& makerSettings,
                           int today);

} // namespace OrvelReverb
