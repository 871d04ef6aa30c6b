// The decoded pictures of the process by name, so that each is decoded once and shared.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <cstddef>
#include <list>
#include <memory>
#include <optional>
#include <unordered_map>

namespace UI {

struct DIBits;

// Keeps the pictures asked for last alive, and knows all others that somebody still holds, but of each name
// only the last adjustment. [main thread]
class ImageBitmapCache : noncopyable {
public:
    static constexpr std::size_t Capacity = 1500;

    static ImageBitmapCache& Get();

    // Null when there is no such resource or it isn't a picture.
    std::shared_ptr<DIBits> Load(const String& name, std::optional<float> adjustment);

private:
    struct Known {
        std::weak_ptr<DIBits> bitmap;
        float adjustment;
    };

    struct Recent {
        String name;
        std::shared_ptr<DIBits> bitmap;
    };

    std::shared_ptr<DIBits> Find(const String& name, std::optional<float> adjustment);
    void KeepFirst(const String& name, std::shared_ptr<DIBits> bitmap);

    std::unordered_map<String, Known> known;
    std::list<Recent> recent; // the last asked for first
    std::unordered_map<String, std::list<Recent>::iterator> recentByName;
};

} // namespace UI
