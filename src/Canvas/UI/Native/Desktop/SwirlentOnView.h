// The OpenGL compositor on a view of the desktop, with the thread that draws.
#pragma once

#include "Canvas/UI/Swirlent/SwirlentImpl.h"

#include <memory>

namespace Platform {
class View;
}

namespace UI {
class CanvasUICodeToken;
}

namespace Swirlent {

// Covers the whole view. [main thread]
class SwirlentOnView final : public SwirlentImpl {
public:
    ~SwirlentOnView() override;

    // Called after the view's size, scale or monitor has changed; not when the view is gone.
    void UpdateView();

private:
    friend std::unique_ptr<SwirlentOnView>
    InitializeSwirlentOnView(Platform::View&, std::shared_ptr<UI::CanvasUICodeToken>, bool);
    class RenderThread;

    SwirlentOnView(Platform::View& shownView, std::shared_ptr<UI::CanvasUICodeToken> token, float rate);

    const Platform::View& view;
    std::unique_ptr<RenderThread> thread;
};

// Null where no graphics card draws for OpenGL: in software it would take processor time from the sound.
std::unique_ptr<SwirlentOnView> InitializeSwirlentOnView(Platform::View& view,
                                                         std::shared_ptr<UI::CanvasUICodeToken> token,
                                                         bool allowSoftware = false);

} // namespace Swirlent
