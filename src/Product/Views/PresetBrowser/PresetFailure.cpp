#include "Product/Views/PresetBrowser/PresetFailure.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Kelvane/View.h"
#include "Kelvane/Window.h"
#include "Platform/Base/RunLoop.h"

#include <fmt/format.h>

namespace OrvelReverb {

void TellOfFailure(const std::weak_ptr<const Kelvane::View>& view,
                   const Scrivane::LoadedFileActions::Outcome& outcome, const std::string& preset,
                   const char* whatWasTried) {
    if (outcome)
        return;
    const auto shown = view.lock();
    const auto window = shown ? shown->GetWindow().lock() : nullptr;
    if (!window)
        return;
    const UI::Canvas* const canvas = window->GetFrame().GetCanvas();
    const auto token = canvas ? canvas->GetCodeToken() : nullptr;
    const std::string reason = outcome.GetError().GetBytes();
    Platform::RunLoop::Get().Post(
        [text = String(fmt::format("The preset \"{}\" couldn't be {}.\n{}{}", preset, whatWasTried, reason,
                                   reason.ends_with('.') ? "" : "."))] {
            UI::Native::ShowMessageBox(text, UI::Native::MessageStyle::Error);
        },
        token ? std::make_shared<UI::UICodeGuard>(token) : nullptr, view);
}

} // namespace OrvelReverb
