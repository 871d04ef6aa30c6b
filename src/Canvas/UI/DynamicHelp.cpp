/*
 * On each tick this looks for a window with a non-empty help layout key under the mouse and passes
 * it, with that key, to the command manager. Nothing is looked up while the command has no handler
 * or the frame is in design mode.
 */
#include "Canvas/UI/DynamicHelp.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Command/CommandManager.h"
#include "Canvas/UI/Command/SetDynamicHelpLayoutCommand.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"

namespace UI {

void DynamicHelp::Tick() {
    auto& commands = canvas.GetCommandManager();
    if (!commands.IsCommandRegistered(Command::SetDynamicHelpLayoutCommand::Name))
        return;
    Frame* frame = canvas.GetFrameUnderMouse();
    if (!frame || frame->IsDesignActive())
        return;
    Window* found = Canvas::FindWindow(
        *frame, Native::GetPlatformSupportFactory().GetMousePosition(*frame),
        [](const Window& window) { return window.GetClippedFrameRect(); },
        [](const Window& window) {
            const auto& key = window.GetHelpLayoutKey();
            return key && !key->IsEmpty();
        });
    // With nothing found, last keeps its value, so leaving a window for empty space and coming
    // back sends no second command.
    if (!found || found == last)
        return;
    last = found;
    const auto key = found->GetProperty<String>("HelpLayoutKey");
    if (!key.IsEmpty())
        commands.Invoke(Command::SetDynamicHelpLayoutCommand(found, key));
}

} // namespace UI
