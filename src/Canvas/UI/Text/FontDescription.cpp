/*
 * Hashes the fields that tell fonts apart, one after the other, with the path first brought into a
 * portable form.
 */
#include "Canvas/UI/Text/FontDescription.h"

#include "VyxBase/Util/FilePath.h"

#include <boost/crc.hpp>

namespace UI {

std::uint32_t FontDescription::ComputeHash() const {
    boost::crc_16_type hash;
    const auto addText = [&](const String& text) { hash.process_bytes(text.GetCString(), text.GetLength()); };
    const auto add = [&](auto value) { hash.process_bytes(&value, sizeof value); };
    if (!path.IsEmpty())
        addText(FilePath(path).ToPortableNoTrailingSlash());
    // A missing face index gets a value of its own, so it doesn't hash like face 0.
    add(faceIndex.value_or(0xFFFFFFFF));
    addText(name);
    add(size);
    for (const std::uint32_t value : {systemRenderer, antialias, rendererKind})
        add(value);
    for (const bool flag : {forceAutoHint, bold, italic, underline})
        add(static_cast<std::uint8_t>(flag));
    return std::uint32_t(hash.checksum()) << 16;
}

} // namespace UI
