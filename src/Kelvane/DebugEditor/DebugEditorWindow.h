// A window with all values of the running plug-in, to be read and changed.
#pragma once

#include "Kelvane/DebugEditor/EditorViews.h"
#include "Kelvane/Window.h"

namespace KelvaneAudio {

// Hidden until its owner shows it. The creators are asked before the standard ones, later ones first.
std::shared_ptr<Kelvane::Window>
MakeDebugEditorWindow(const std::shared_ptr<UI::Canvas>& canvas,
                      const std::shared_ptr<Util::ConfigFile>& settings,
                      const std::variant<void*, std::shared_ptr<Kelvane::Window>>& parent,
                      const std::vector<EditorViewCreator>& creators, const Kelvane::Rect& frame);

} // namespace KelvaneAudio
