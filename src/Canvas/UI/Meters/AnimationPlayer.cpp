#include "Canvas/UI/Meters/AnimationPlayer.h"

#include "Canvas/UI/Graphics/BufferCanvas.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "VyxBase/Util/Types.h"

#include <cmath>

namespace UI {

AnimationPlayer::AnimationPlayer(Frame* windowFrame, Window* windowParent, String windowName)
    : SmoothAnimationWindow(windowFrame, windowParent, std::move(windowName)) {
    AddProperty<float>("Playback Speed", "Float", 1);
    AddProperty<String>("Animation File", "Image", String());
    GetPropertyChangedSignal("Animation File").Connect(*this, [this] { Load(); });
}

void AnimationPlayer::Load() {
    hasDrawn = false;
    const auto file = GetProperty<String>("Animation File");
    if (!file.IsEmpty())
        animation =
            Platform::Graphics::Lottie::Parse(Util::ResourceRegistry::Instance().GetResourceData(file));
}

void AnimationPlayer::Advance(float elapsed) {
    const double duration = animation->GetFrameCount() / animation->GetFrameRate();
    const float next =
        position + GetProperty<float>("Playback Speed", 1) * elapsed / static_cast<float>(duration);
    if (std::isfinite(next)) // else it stands still
        position = std::fmod(next, 1.0F);
}

SmoothAnimationWindow::FrameUpdate AnimationPlayer::DrawAnimationFrame(OffscreenMemoryDrawContext& context,
                                                                       float elapsed, SkipFrameHint) {
    if (!animation)
        return {};
    const Util::ScopeGuard advance([this, elapsed] { Advance(elapsed); });
    if (hasDrawn && lastDrawnPosition == position)
        return {};

    context.Clear();
    const Size size = GetRect().GetSize();
    BufferCanvas canvas({}, context.GetPixelBuffer());
    animation->Draw(*canvas, {0, 0, static_cast<float>(size.m_xWidth), static_cast<float>(size.m_yHeight)},
                    static_cast<double>(position));
    lastDrawnPosition = position;
    hasDrawn = true;
    return {{{{}, size.Scaled(context.GetScaleFactor()), {}}}, Point()};
}

} // namespace UI
