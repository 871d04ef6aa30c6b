// A vector animation as a view of the toolkit.
#pragma once

#include "Canvas/UI/Meters/AnimationPlayer.h"
#include "Fennick/View.h"

#include <memory>

namespace UI {
class Canvas;
}

namespace OrvelReverb {

using AnimationView = Fennick::View<UI::AnimationPlayer>;

// Shows nothing yet.
std::shared_ptr<AnimationView> MakeAnimationView(UI::Canvas& canvas);

// Square; the file is a resource.
std::shared_ptr<AnimationView> MakeAnimationView(UI::Canvas& canvas, const char* file, float size);

} // namespace OrvelReverb
