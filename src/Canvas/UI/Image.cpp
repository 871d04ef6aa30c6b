#include "Canvas/UI/Image.h"

#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/ImageBitmapCache.h"

#include <span>

namespace UI {

namespace {

std::span<std::uint32_t> GetPixels(DIBits& bitmap) {
    if (bitmap.width < 0 || bitmap.height < 0)
        return {};
    return {bitmap.pixels.get(),
            static_cast<std::size_t>(bitmap.width) * static_cast<std::size_t>(bitmap.height)};
}

void Tint(DIBits& bitmap, std::uint32_t color, bool scaleAlpha) {
    const float strength = static_cast<float>(color >> 24) * (1.0f / 255);
    for (auto& pixel : GetPixels(bitmap)) {
        auto alpha = pixel >> 24;
        if (scaleAlpha)
            alpha = static_cast<std::uint32_t>(static_cast<float>(alpha) * strength);
        pixel = alpha << 24 | (color & 0x00FFFFFF);
    }
    if (scaleAlpha && color < 0xFF000000)
        bitmap.hasAlpha = true;
}

// "Knob@1.5x.png" for "Knob.png", in every language; null for a name without an extension.
String GetVariantName(const String& name, float scale) {
    if (scale == 1)
        return name;
    const auto dot = name.FindLastChar('.');
    if (!dot || *dot == 0)
        return {};
    const String factor = String::FromDouble(scale, {}, 'g').NormalizeDecimalSeparator();
    return name.Left(*dot) + String("@%1x").Arg(factor) + name.Mid(*dot);
}

} // namespace

std::shared_ptr<Image> Image::Create(const String& name) { return std::make_shared<Image>(name); }

Image::Image(const String& resource) : name(resource) {
    if (const auto bitmap = LoadBitmap(name))
        size = bitmap->GetSize();
}

Image::Image(std::shared_ptr<DIBits> bitmap) {
    if (!bitmap)
        return;
    size = bitmap->GetSize();
    const float scale = bitmap->scale;
    bitmaps[scale] = std::move(bitmap);
}

std::shared_ptr<DIBits> Image::GetBitmapForScale(float scale) {
    if (const auto found = bitmaps.find(scale); found != bitmaps.end())
        return found->second;
    if (name.IsEmpty())
        return {};
    auto bitmap = LoadBitmap(GetVariantName(name, scale));
    if (bitmap && tint) {
        bitmap = bitmap->Copy(); // the loaded one is shared
        Tint(*bitmap, *tint, false);
    }
    if (bitmap)
        bitmap->scale = scale;
    bitmaps[scale] = bitmap;
    return bitmap;
}

void Image::SetTintColor(std::uint32_t color, bool scaleAlpha) {
    const bool ownsBitmaps = tint.has_value();
    tint = color;
    for (auto& [scale, bitmap] : bitmaps) {
        if (!bitmap)
            continue;
        if (!ownsBitmaps)
            bitmap = bitmap->Copy();
        Tint(*bitmap, color, scaleAlpha);
    }
}

std::shared_ptr<DIBits> Image::LoadBitmap(const String& name, std::optional<float> adjustment) {
    return ImageBitmapCache::Get().Load(name, adjustment);
}

} // namespace UI
