/*
 * Loads a picture's bitmaps and hands them out as a value that is copied on change. Load asks the
 * cache first, then the loader or the bundled resources, and gathers the bitmaps it gets in a
 * Body, whose size is computed before an Image is made of it. Setters go through Change, which
 * gives the image a Body of its own if others hold the same one. For drawing, GetImageForScale
 * picks a stored bitmap or rescales the largest, and sprite frames are subsets cut from each
 * stored bitmap.
 */
#include "Kelvane/Image.h"

#include "VyxBase/Util/ResourceRegistry.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <mutex>
#include <unordered_map>
#include <utility>

namespace Kelvane {

namespace {

using Platform::Graphics::ImagePointer;

// Load tries each of these and skips one without data, so a picture may exist at a single scale.
constexpr int Scales[] = {1, 2};

std::string DescribeError(Image::Exception::Kind kind, const std::string& path) {
    switch (kind) {
    case Image::Exception::NotFound:
        return fmt::format("Resource not found for path '{}' in bundled resources.", path);
    case Image::Exception::NotDecoded: return fmt::format("Failed to decode '{}'.", path);
    default: return fmt::format("Unknown error: {}", path);
    }
}

// Every bitmap that was ever loaded, by its path in lower case and its scale. [any thread]
class BitmapCache {
public:
    static BitmapCache& Get() {
        // Never deleted, so the cache can still be used while other static objects are destroyed
        // at exit.
        static BitmapCache& cache = *new BitmapCache;
        return cache;
    }

    ImagePointer Find(const std::string& key) {
        const std::lock_guard guard(mutex);
        const auto found = bitmaps.find(key);
        return found == bitmaps.end() ? nullptr : found->second;
    }

    void Add(const std::string& key, const ImagePointer& bitmap) {
        const std::lock_guard guard(mutex);
        // When two threads have decoded the same picture, the first bitmap stays in the cache and
        // the later thread goes on with its own.
        bitmaps.try_emplace(key, bitmap);
    }

private:
    std::mutex mutex; // not held while anything is read or decoded
    std::unordered_map<std::string, ImagePointer> bitmaps;
};

// "a/Knob.png" at scale 2 gives "2a/knob.png", so paths that differ only in case share an entry.
std::string MakeKey(const std::string& path, int scale) {
    return std::to_string(scale) + String(path).ToLower().GetBytes();
}

std::span<const std::uint8_t> LoadResource(const std::string& path) {
    return Util::ResourceRegistry::Instance().GetResourceData(String(path));
}

} // namespace

struct Image::Body {
    std::map<float, ImagePointer> bitmaps{}; // by scale
    // The scale last rescaled for and its bitmap. GetImageForScale writes it although it is const,
    // so all copies that share the body profit from it.
    std::pair<float, ImagePointer> rescaled{};
    Size size{};
    std::optional<Insets> insets{};
    std::optional<Color> tint{};

    // From the bitmap of scale 1, or else the smallest.
    void ComputeSize() {
        if (bitmaps.empty())
            return;
        const auto plain = bitmaps.find(1);
        // The map is sorted by scale, so its first entry is the smallest. Sizes are rounded up:
        // 101 pixels at scale 2 are 50.5 and become 51 points.
        const auto& [scale, bitmap] = plain == bitmaps.end() ? *bitmaps.begin() : *plain;
        size = {std::ceil(static_cast<float>(bitmap->GetWidth()) / scale),
                std::ceil(static_cast<float>(bitmap->GetHeight()) / scale)};
    }
};

// The message is built from the members, as errorPath has been moved from by then. This needs
// message to stay declared after kind and path.
Image::Exception::Exception(Kind errorKind, std::string errorPath)
    : kind(errorKind), path(std::move(errorPath)), message(DescribeError(kind, path)) {}

Image::LoadResult Image::Load(const std::string& path, ImageLoadMode mode, const Loader& loader) {
    using Platform::Graphics::Image;
    const auto decoding =
        mode == ImageLoadMode::Immediate ? Image::Decoding::Now : Image::Decoding::WhenDrawn;
    auto body = std::make_shared<Body>();
    try {
        for (const int scale : Scales) {
            const std::string key = MakeKey(path, scale);
            ImagePointer bitmap = BitmapCache::Get().Find(key);
            if (!bitmap) {
                const std::string scaledPath = ScaledResourcePath(path, scale);
                const auto data = loader ? loader(scaledPath) : LoadResource(scaledPath);
                // No data only skips this scale, while data that can't be decoded fails the whole
                // load, even if the other scale was fine.
                if (data.empty())
                    continue;
                bitmap = Image::Decode(data, decoding);
                if (!bitmap)
                    return Exception(Exception::NotDecoded, path);
                BitmapCache::Get().Add(key, bitmap);
            }
            body->bitmaps.emplace(static_cast<float>(scale), std::move(bitmap));
        }
    } catch (const std::exception&) {
        // An exception from the loader ends up here too, so the caller gets it as a result.
        return Exception(Exception::Unknown, path);
    }
    if (body->bitmaps.empty())
        return Exception(Exception::NotFound, path);
    body->ComputeSize();
    return Kelvane::Image(std::move(body));
}

Image::Image() {
    // Images made by default share this one body and so compare equal. The static pointer is never
    // released, which keeps the count above 1, so Change copies the body instead of writing to it.
    static const auto& empty = *new std::shared_ptr<Body>(std::make_shared<Body>());
    body = empty;
}

// Has to come before any write to insets or tint. The copy holds the same bitmaps by pointer, but
// from then on the image no longer equals its former copies.
Image::Body& Image::Change() {
    if (body.use_count() > 1)
        body = std::make_shared<Body>(*body);
    return *body;
}

bool Image::IsEmpty() const { return body->bitmaps.empty(); }

Size Image::GetSize() const { return body->size; }

ImagePointer Image::GetImageForScale(float scale) const {
    const auto& bitmaps = body->bitmaps;
    if (const auto exact = bitmaps.find(scale); exact != bitmaps.end())
        return exact->second;
    // Written as a negation so that NaN is turned away as well.
    if (bitmaps.empty() || !(scale > 0))
        return {};
    auto& [rescaledFor, rescaled] = body->rescaled;
    if (!rescaled || rescaledFor != scale) {
        const auto& [largestScale, largest] = *bitmaps.rbegin();
        // Rounds to the nearest pixel: from scale 2 to 1.5 the factor is 0.75, and 25 pixels
        // become 18.75, then 19.
        const auto rescale = [factor = scale / largestScale](int length) {
            return static_cast<int>(std::floor(static_cast<float>(length) * factor + 0.5F));
        };
        rescaled = largest->Rescale(rescale(largest->GetWidth()), rescale(largest->GetHeight()),
                                    Platform::Graphics::Image::Quality::Medium);
        rescaledFor = scale;
    }
    return rescaled;
}

Image Image::MakeSubset(const Rect& part) const {
    const auto toPixels = [](float points, float scale) {
        // The limit keeps the conversion to int and the sums below in range for huge rectangles.
        // Fractions are cut off: 10.5 points are 10 pixels at scale 1 and 21 at scale 2.
        return static_cast<int>(std::clamp(points * scale, -1e6F, 1e6F));
    };
    auto subset = std::make_shared<Body>();
    for (const auto& [scale, bitmap] : body->bitmaps) {
        const int left = toPixels(part.x, scale), top = toPixels(part.y, scale);
        const int width = toPixels(part.width, scale), height = toPixels(part.height, scale);
        // A scale whose cut is null is left out; with none left, the subset is an empty image.
        if (auto cut = bitmap->MakeSubset({left, top, left + width, top + height}))
            subset->bitmaps.emplace(scale, std::move(cut));
    }
    subset->ComputeSize();
    return Image(std::move(subset));
}

const std::optional<Image::Insets>& Image::GetStretchInsets() const { return body->insets; }

void Image::SetStretchInsets(const std::optional<Insets>& insets) { Change().insets = insets; }

const std::optional<Color>& Image::GetTint() const { return body->tint; }

void Image::SetTint(const std::optional<Color>& tint) { Change().tint = tint; }

Image SpriteSheet::GetFrame(int index) const {
    if (index < 0 || frameWidth <= 0 || frameHeight <= 0)
        return {};
    // Only whole frames count: a width of 210 with frames of 50 gives 4 columns, so index 6 is
    // column 2 of row 1, at x = 100.
    const int columns = static_cast<int>(image.GetSize().width / static_cast<float>(frameWidth));
    if (columns <= 0)
        return {};
    return image.MakeSubset({static_cast<float>(index % columns) * static_cast<float>(frameWidth),
                             static_cast<float>(index / columns) * static_cast<float>(frameHeight),
                             static_cast<float>(frameWidth), static_cast<float>(frameHeight)});
}

std::string ScaledResourcePath(const std::string& path, int scale) {
    if (scale == 1)
        return path;
    // Without a slash, npos + 1 wraps to 0, the start of the name. A dot in a folder's name, or
    // one that begins the file name, starts no extension: "a.b/knob" at scale 2 becomes
    // "a.b/knob@2x".
    const std::size_t name = path.find_last_of('/') + 1, dot = path.find_last_of('.');
    const std::size_t end = dot == std::string::npos || dot <= name ? path.size() : dot;
    return fmt::format("{}@{}x{}", path.substr(0, end), scale, path.substr(end));
}

} // namespace Kelvane
