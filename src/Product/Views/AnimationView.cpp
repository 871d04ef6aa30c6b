/*
 * Wraps an animation player in a view of the toolkit; the longer function builds on the shorter
 * one, then names the file and sets the size.
 */
#include "Product/Views/AnimationView.h"

#include "Canvas/UI/Canvas.h"

namespace OrvelReverb {

std::shared_ptr<AnimationView> MakeAnimationView(UI::Canvas& canvas) {
    return Fennick::HostWindow(
        std::make_unique<UI::AnimationPlayer>(canvas.GetOffscreenFrame(), nullptr, String("")));
}

std::shared_ptr<AnimationView> MakeAnimationView(UI::Canvas& canvas, const char* file, float size) {
    auto view = MakeAnimationView(canvas);
    // The view owns the player, so the reference holds only while the view lives.
    UI::AnimationPlayer& player = view->GetHostedWindow();
    player.SetProperty<String>("Animation File", file);
    player.SetProperty<float>("Playback Speed", 1);
    view->GetFlex().SetWidth(size);
    view->GetFlex().SetHeight(size);
    return view;
}

} // namespace OrvelReverb
