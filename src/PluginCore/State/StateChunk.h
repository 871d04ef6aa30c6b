// The bytes in which a host keeps an instance's state: the text's length, then the text, compressed.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Empty when the text can't be compressed.
std::vector<std::uint8_t> EncodeStateChunk(std::string_view text);

// Nothing for what isn't whole, or is larger than any state: a project may come from a stranger.
std::optional<std::string> DecodeStateChunk(std::span<const std::uint8_t> chunk);
