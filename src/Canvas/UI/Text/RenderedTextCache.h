// Keeps the texts of some windows as pictures, so that each is drawn from its glyphs only once.
#pragma once

#include "Canvas/UI/Text/FontDescription.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <unordered_map>

namespace UI {

struct DIBits;
class Window;

// [main thread]
class RenderedTextCache : noncopyable {
public:
    struct Key {
        FontDescription description;
        float scale;
        String text;
        std::uint32_t color;

        friend bool operator==(const Key&, const Key&) = default;
    };

    // Switching caching off drops the window's pictures.
    void SetWindowCaching(const Window* window, bool on);

    // The window itself or the nearest around it that caches; null when none does.
    const Window* FindCachingWindow(const Window* window) const;

    // Null when there is none.
    std::shared_ptr<DIBits> Find(const Window* window, const Key& key) const;
    // Ignored for an empty picture and for windows that don't cache.
    void Insert(const Window* window, Key key, std::shared_ptr<DIBits> picture);

private:
    struct Hash {
        std::size_t operator()(const Key& key) const;
    };

    std::unordered_map<const Window*, std::unordered_map<Key, std::shared_ptr<DIBits>, Hash>> windows;
};

} // namespace UI
