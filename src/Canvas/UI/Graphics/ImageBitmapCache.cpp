/*
 * Looks a picture up by name, decodes it on a miss and moves it to the front of a bounded list.
 * The map of weak references finds bitmaps that are still held somewhere, while the list holds
 * strong ones and so keeps the latest names alive.
 */
#include "Canvas/UI/Graphics/ImageBitmapCache.h"

#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/PNGDecoder.h"
#include "VyxBase/Util/ResourceRegistry.h"

namespace UI {

ImageBitmapCache& ImageBitmapCache::Get() {
    static auto& cache = *new ImageBitmapCache; // the run loop may draw until the process has ended
    return cache;
}

std::shared_ptr<DIBits> ImageBitmapCache::Load(const String& name, std::optional<float> adjustment) {
    auto bitmap = Find(name, adjustment);
    if (!bitmap) {
        const auto data = Util::ResourceRegistry::Instance().GetResourceData(name);
        if (!data.data())
            return {};
        bitmap = DecodePNGImage(data, adjustment.value_or(0));
        if (!bitmap)
            return {};
        known[name] = {bitmap, adjustment.value_or(0)};
    }
    // Done on a hit too: a bitmap found only through its weak reference is held again.
    KeepFirst(name, bitmap);
    return bitmap;
}

std::shared_ptr<DIBits> ImageBitmapCache::Find(const String& name, std::optional<float> adjustment) {
    const auto found = known.find(name);
    if (found == known.end())
        return {};
    // With 0.5 asked for and 0 known, the entry goes and Load decodes anew; holders of the old
    // bitmap keep it.
    if (!adjustment || *adjustment == found->second.adjustment)
        if (auto bitmap = found->second.bitmap.lock())
            return bitmap;
    known.erase(found);
    return {};
}

void ImageBitmapCache::KeepFirst(const String& name, std::shared_ptr<DIBits> bitmap) {
    if (const auto kept = recentByName.find(name); kept != recentByName.end()) {
        kept->second->bitmap = std::move(bitmap);
        // Splicing moves the node, so the iterator in recentByName stays valid.
        recent.splice(recent.begin(), recent, kept->second);
        return;
    }
    if (recent.size() >= Capacity) {
        // Must precede pop_back, which destroys the name used as the key here.
        recentByName.erase(recent.back().name);
        recent.pop_back();
    }
    recent.push_front({name, std::move(bitmap)});
    recentByName[name] = recent.begin();
}

} // namespace UI
