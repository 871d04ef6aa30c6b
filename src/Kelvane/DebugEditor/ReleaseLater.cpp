/*
 * Posts a task to the run loop that holds the object until it is run.
 */
#include "Kelvane/DebugEditor/ReleaseLater.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Platform/Base/RunLoop.h"

namespace KelvaneAudio {

void ReleaseLater(std::shared_ptr<void> object, const UI::Canvas* canvas) {
    const auto token = canvas ? canvas->GetCodeToken() : nullptr;
    // The reset lets the object go while the task runs, not whenever the run loop destroys the
    // task.
    Platform::RunLoop::Get().Post([held = std::move(object)]() mutable { held.reset(); },
                                  token ? std::make_shared<UI::UICodeGuard>(token) : nullptr);
}

} // namespace KelvaneAudio
