#include "Product/Views/DebugEditorOpener.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Kelvane/DebugEditor/DebugEditorWindow.h"
#include "Kelvane/DebugEditor/ReleaseLater.h"
#include "PluginCore/Editor/EditorWindow.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"

namespace OrvelReverb {

std::function<void(UI::Canvas& canvas, Plugin& plugin)> MakeDebugEditorOpener() {
    return [window = std::shared_ptr<Kelvane::Window>()](UI::Canvas& canvas, Plugin& plugin) mutable {
        // The click that opens the new window may come from the old one.
        KelvaneAudio::ReleaseLater(std::exchange(window, nullptr), &canvas);
        // Over the editor, with room for a title bar.
        const UI::Point editor =
            UI::Native::GetPlatformSupportFactory().GetScreenPosition(*canvas.GetMainFrame());
        constexpr int inset = 40;
        window = KelvaneAudio::MakeDebugEditorWindow(
            canvas.shared_from_this(), canvas.GetSettings(), plugin.GetEditor().GetWindow()->GetNativeView(),
            {}, {static_cast<float>(editor.m_x + inset), static_cast<float>(editor.m_y + inset), 300, 500});
        window->GetHostWindow()->Show(true);
    };
}

} // namespace OrvelReverb
