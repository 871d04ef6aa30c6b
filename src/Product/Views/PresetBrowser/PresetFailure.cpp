#include "Product/Views/PresetBrowser/PresetFailure.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Kelvane/View.h"
#include "Kelvane/Window.h"
#include "Platform/Base/RunLoop.h"

namespace OrvelReverb {

void TellOfFailure(const Kelvane::View& view, const Scrivane::LoadedFileActions::Outcome& outcome,
                   const std::string& preset, const char* whatWasTried) {
    const auto window = view.GetWindow().lock();
    if (outcome || !window)
        return;
    const UI::Canvas* const canvas = window->GetFrame().GetCanvas();
    const auto token = canvas ? canvas->GetCodeToken() : nullptr;
    Platform::RunLoop::Get().Post(
        [text = String("The preset \"%1\" couldn't be %2.\n%3.")
                    .Arg(String(preset))
                    .Arg(whatWasTried)
                    .Arg(outcome.GetError())] {
            UI::Native::ShowMessageBox(text, UI::Native::MessageStyle::Error);
        },
        token ? std::make_shared<UI::UICodeGuard>(token) : nullptr, view.weak_from_this());
}

} // namespace OrvelReverb
