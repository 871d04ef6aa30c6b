#include "Canvas/UI/DynamicHelp.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Command/CommandManager.h"
#include "Canvas/UI/Command/SetDynamicHelpLayoutCommand.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"

namespace UI {

void DynamicHelp::Tick() {
    auto& commands = canvas.GetCommandManager();
    if (!commands.IsCommandRegistered(Command::SetDynamicHelpLayoutCommand::Name))
        return;
    Frame* frame = canvas.GetFrameUnderMouse();
    if (!frame || frame->IsDesignActive())
        return;
    Window* found = Canvas::SearchUnderMouse(*frame, Find);
    if (!found || found == last)
        return;
    last = found;
    const auto key = found->GetProperty<String>("HelpLayoutKey");
    if (!key.IsEmpty())
        commands.Invoke(Command::SetDynamicHelpLayoutCommand(found, key));
}

Window* DynamicHelp::Find(Window& window, Point point) {
    if (!window.GetClippedFrameRect().Contains(point))
        return nullptr;
    const auto& children = window.GetChildren();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if ((*child)->IsVisible())
            if (Window* found = Find(**child, point))
                return found;
    const auto& key = window.GetHelpLayoutKey();
    return key && !key->IsEmpty() ? &window : nullptr;
}

} // namespace UI
