/*
 * Packs a text into a chunk with zlib and unpacks it again, with the uncompressed length in front
 * so that the reader can size its buffer before it starts.
 */
#include "PluginCore/State/StateChunk.h"

#include <zlib.h>

#include <limits>

namespace {

constexpr std::size_t lengthSize = 4; // little-endian

// A hundred times what an instance saves. Reading much more than this would hold up the host for minutes.
constexpr uLongf maxTextLength = 4 << 20;

} // namespace

std::vector<std::uint8_t> EncodeStateChunk(std::string_view text) {
    if (text.size() > std::numeric_limits<std::uint32_t>::max())
        return {};
    auto compressedSize = compressBound(text.size());
    std::vector<std::uint8_t> chunk(lengthSize + compressedSize);
    // A length of 300 is stored as the bytes 44, 1, 0, 0.
    for (std::size_t i = 0; i < lengthSize; ++i)
        chunk[i] = static_cast<std::uint8_t>(text.size() >> 8 * i);
    if (compress(chunk.data() + lengthSize, &compressedSize, reinterpret_cast<const Bytef*>(text.data()),
                 text.size()) != Z_OK)
        return {};
    chunk.resize(lengthSize + compressedSize);
    return chunk;
}

std::optional<std::string> DecodeStateChunk(std::span<const std::uint8_t> chunk) {
    if (chunk.size() < lengthSize)
        return {};
    uLongf length = 0;
    for (std::size_t i = 0; i < lengthSize; ++i)
        length |= uLongf{chunk[i]} << 8 * i;
    const auto compressed = chunk.subspan(lengthSize);
    if (length > maxTextLength)
        return {};
    std::string text(length, 0);
    // Going in, length is the room available; coming out, it is what was written. A text longer
    // than its stated length therefore fails, and a shorter one is cut to size below.
    if (uncompress(reinterpret_cast<Bytef*>(text.data()), &length, compressed.data(), compressed.size()) !=
        Z_OK)
        return {};
    text.resize(length);
    return text;
}
