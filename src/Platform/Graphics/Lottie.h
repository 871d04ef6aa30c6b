// A vector animation, read from its JSON.
#pragma once

#include "Platform/Graphics/Geometry.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace rlottie {
class Animation;
}

namespace Platform::Graphics {

class Canvas;

// [main thread]
class Lottie {
public:
    // Null when it isn't an animation.
    static std::unique_ptr<Lottie> Parse(std::span<const std::uint8_t> json);

    ~Lottie();
    Lottie(const Lottie&) = delete;
    Lottie& operator=(const Lottie&) = delete;

    Size GetSize() const;

    // Frames per second.
    double GetFrameRate() const;

    // From the in point to the out point.
    double GetFrameCount() const;

    // Position 0 is the in point and 1 the out point; beyond them, the first or last frame is drawn.
    void Draw(Canvas& canvas, const Rect& target, double position);

private:
    explicit Lottie(std::unique_ptr<rlottie::Animation> newAnimation);

    const std::unique_ptr<rlottie::Animation> animation;
    std::vector<std::uint32_t> frame; // kept between drawings
};

} // namespace Platform::Graphics
