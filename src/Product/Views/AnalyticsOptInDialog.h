// Asks whether crash and usage data may be shared.
#pragma once

#include <functional>
#include <memory>

namespace Kelvane {
class Window;
}

namespace OrvelReverb {

// Shown above the window's content, which backdropOpacity dims. One of the functions is called when the user
// has decided and the dialog has gone; neither if the window closes first.
void ShowAnalyticsOptInDialog(const std::shared_ptr<Kelvane::Window>& window, std::function<void()> accept,
                              std::function<void()> decline, float backdropOpacity);

} // namespace OrvelReverb
