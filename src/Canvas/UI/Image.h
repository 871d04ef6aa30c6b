// A named picture in the sharpness that each display wants.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>

namespace UI {

struct DIBits;

// [main thread]
class Image : noncopyable {
public:
    static std::shared_ptr<Image> Create(const String& name);

    // Takes the name of a resource, such as "UI/png/ScrollBar_ArrowUp.png".
    explicit Image(const String& name);
    explicit Image(std::shared_ptr<DIBits> bitmap);

    const String& GetName() const { return name; }

    // In points, or in pixels for an image made from a bitmap; {-1, -1} when there is no such picture.
    Size GetSize() const { return size; }

    // Null when there is no variant for the factor ("Name@2x.png"), which is looked for only once.
    std::shared_ptr<DIBits> GetBitmapForScale(float scale);

    // Gives every pixel this colour. Its alpha counts only with scaleAlpha, and not in variants loaded later.
    void SetTintColor(std::uint32_t color, bool scaleAlpha);

    // Decoded pictures are shared by all who ask for the name. The adjustment makes them lighter (up to 100)
    // or darker (down to -100); without one a picture with any adjustment will do. Null when there is none or
    // it can't be read.
    static std::shared_ptr<DIBits> LoadBitmap(const String& name, std::optional<float> adjustment = {});

private:
    const String name;
    Size size{-1, -1};
    std::unordered_map<float, std::shared_ptr<DIBits>> bitmaps; // by scale factor
    std::optional<std::uint32_t> tint;
};

} // namespace UI
