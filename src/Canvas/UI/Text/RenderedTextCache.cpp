/*
 * Maps each caching window to its pictures, found by description, scale, text and color. Insert
 * and Find do nothing for a window that wasn't switched on. Pictures stay until caching is
 * switched off for their window, as nothing limits their number.
 */
#include "Canvas/UI/Text/RenderedTextCache.h"

#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Window.h"

namespace UI {

std::size_t RenderedTextCache::Hash::operator()(const Key& key) const {
    // Equal keys must hash alike, so this may use only fields that the comparison also uses.
    return std::hash<String>()(key.text) ^
           (std::size_t(key.description.ComputeHash()) << 16 | key.color) * 31 ^
           std::hash<float>()(key.scale);
}

void RenderedTextCache::SetWindowCaching(const Window* window, bool on) {
    if (on)
        windows.try_emplace(window);
    else
        windows.erase(window);
}

const Window* RenderedTextCache::FindCachingWindow(const Window* window) const {
    if (windows.empty())
        return nullptr;
    // Climbs through the parents and ends with null after the topmost window.
    while (window && !windows.contains(window))
        window = window->GetParent();
    return window;
}

std::shared_ptr<DIBits> RenderedTextCache::Find(const Window* window, const Key& key) const {
    const auto texts = windows.find(window);
    if (texts == windows.end())
        return {};
    const auto found = texts->second.find(key);
    return found == texts->second.end() ? nullptr : found->second;
}

void RenderedTextCache::Insert(const Window* window, Key key, std::shared_ptr<DIBits> picture) {
    const auto texts = windows.find(window);
    if (texts != windows.end() && picture && !picture->GetSize().IsEmpty())
        texts->second.insert_or_assign(std::move(key), std::move(picture));
}

} // namespace UI
