// How an application's data becomes the content of a file, and back.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace Scrivane {

template <typename Data>
struct DataSerializer {
    std::function<std::optional<Data>(std::span<const std::uint8_t>)> deserialize; // nothing if unusable
    std::function<std::vector<std::uint8_t>(const Data&)> serialize;
};

} // namespace Scrivane
