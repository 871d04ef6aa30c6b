/*
 * Plays Lottie animations with rlottie. Parse accepts only data that yields at least one frame,
 * and Draw renders the frame for a position from 0 to 1 into a buffer kept between calls, which
 * the canvas then draws into the target.
 */
#include "Platform/Graphics/Lottie.h"

#include "Platform/Base/BlockedSignals.h"
#include "Platform/Graphics/Canvas.h"

#include <rlottie.h>

#include <cmath>
#include <string>

namespace Platform::Graphics {

std::unique_ptr<Lottie> Lottie::Parse(std::span<const std::uint8_t> json) {
    if (json.empty())
        return {};
    auto parsed = rlottie::Animation::loadFromData(std::string(json.begin(), json.end()), "", "", false);
    // Draw relies on there being a frame: it subtracts 1 from the unsigned count.
    if (!parsed || parsed->totalFrame() == 0)
        return {};
    return std::unique_ptr<Lottie>(new Lottie(std::move(parsed)));
}

Lottie::Lottie(std::unique_ptr<rlottie::Animation> newAnimation) : animation(std::move(newAnimation)) {}

Lottie::~Lottie() = default;

Size Lottie::GetSize() const {
    std::size_t width = 0, height = 0;
    animation->size(width, height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

double Lottie::GetFrameRate() const { return animation->frameRate(); }

double Lottie::GetFrameCount() const { return static_cast<double>(animation->totalFrame()); }

void Lottie::Draw(Canvas& canvas, const Rect& target, double position) {
    const Matrix& matrix = canvas.GetMatrix();
    // The length of the transformed x axis, so turning doesn't change the resolution: a target 100
    // wide at scale 2 gets 200 columns.
    const double width = std::round(std::abs(target.GetWidth() * std::hypot(matrix.xx, matrix.yx)));
    const double height = std::round(std::abs(target.GetHeight() * std::hypot(matrix.xy, matrix.yy)));
    // Written as a negation so that NaN ends here too.
    if (!(width >= 1 && height >= 1 && width <= 8192 && height <= 8192))
        return;
    const auto columns = static_cast<std::size_t>(width), rows = static_cast<std::size_t>(height);
    frame.resize(columns * rows);
    const std::size_t last = animation->totalFrame() - 1;
    // Of 60 frames, 0.5 picks frame 30. Position 1 gives 60, which is brought back to the last,
    // 59.
    const double number = std::floor(std::clamp(position, 0.0, 1.0) * GetFrameCount());
    {
        const BlockedSignals blocked; // the first drawing starts threads
        animation->renderSync(std::min(static_cast<std::size_t>(number), last),
                              rlottie::Surface(frame.data(), columns, rows, columns * 4), false);
    }
    canvas.DrawPixels({frame.data(), int(columns), int(rows), int(columns)}, target);
}

} // namespace Platform::Graphics
