// The toolkit's picture as a value, with a bitmap for each scale of the display.
#pragma once

#include "Kelvane/Color.h"
#include "Kelvane/Geometry.h"
#include "Platform/Graphics/Image.h"
#include "VyxBase/Util/Result.h"

#include <cstdint>
#include <exception>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>

namespace Kelvane {

// Deferred: decoded when first drawn.
enum class ImageLoadMode { Deferred = 0, Immediate = 1 };

// Copies share everything until one of them is changed. An empty image has the size 0 and draws nothing.
// [main thread]
class Image {
public:
    // In points, from the edges inwards.
    struct Insets {
        int left = 0;
        int top = 0;
        int right = 0;
        int bottom = 0;

        friend bool operator==(const Insets&, const Insets&) = default;
    };

    class Exception : public std::exception {
    public:
        enum Kind : std::uint32_t { NotFound = 0, NotDecoded = 1, Unknown = 2 };

        Exception(Kind errorKind, std::string errorPath);

        Kind GetKind() const { return kind; }

        const std::string& GetPath() const { return path; }

        const char* what() const noexcept override { return message.c_str(); }

    private:
        Kind kind;
        std::string path;
        std::string message;
    };

    using LoadResult = Util::Result<Image, Exception>;
    // The bytes of a resource, which have to stay until the process ends; empty when there is none.
    using Loader = std::function<std::span<const std::uint8_t>(const std::string& path)>;

    // Reads each picture only once, by default from the program's resources. The path is that of scale 1.
    static LoadResult Load(const std::string& path, ImageLoadMode mode = ImageLoadMode::Deferred,
                           const Loader& loader = {});

    Image();

    bool IsEmpty() const;
    // In points.
    Size GetSize() const;

    // The bitmap to draw at this scale, made from the largest when there is none; the last one made is kept.
    // Null for an empty image.
    Platform::Graphics::ImagePointer GetImageForScale(float scale) const;

    // Doesn't copy insets or tint.
    Image MakeSubset(const Rect& part) const;

    // With insets, the picture is drawn as a nine-patch: what lies inside them stretches.
    const std::optional<Insets>& GetStretchInsets() const;
    void SetStretchInsets(const std::optional<Insets>& insets);

    // The tint multiplies red, green and blue.
    const std::optional<Color>& GetTint() const;
    void SetTint(const std::optional<Color>& tint);

    // Whether both are copies of the same image, not changed since.
    friend bool operator==(const Image& a, const Image& b) { return a.body == b.body; }

private:
    struct Body;

    explicit Image(std::shared_ptr<Body> newBody) : body(std::move(newBody)) {}

    Body& Change();

    std::shared_ptr<Body> body; // never null; while shared, only the rescaled bitmap changes
};

// Frames of equal size in one picture, row after row.
struct SpriteSheet {
    int frameCount = 0;
    int frameWidth = 0; // points
    int frameHeight = 0;
    Image image{};

    // Empty when the picture has no such frame.
    Image GetFrame(int index) const;

    friend bool operator==(const SpriteSheet&, const SpriteSheet&) = default;
};

// "a/knob.png" at scale 2 is "a/knob@2x.png".
std::string ScaledResourcePath(const std::string& path, int scale);

} // namespace Kelvane
