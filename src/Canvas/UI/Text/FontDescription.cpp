#include "Canvas/UI/Text/FontDescription.h"

#include "VyxBase/Util/CRC16.h"
#include "VyxBase/Util/FilePath.h"

namespace UI {

std::uint32_t FontDescription::ComputeHash() const {
    std::uint16_t hash = 0;
    const auto addText = [&](const String& text) {
        Util::CRC16::Update(hash, text.GetCString(), text.GetLength());
    };
    const auto add = [&](auto value) { Util::CRC16::Update(hash, &value, sizeof value); };
    if (!path.IsEmpty())
        addText(FilePath(path).ToPortableNoTrailingSlash());
    add(faceIndex.value_or(0xFFFFFFFF));
    addText(name);
    add(size);
    for (const std::uint32_t value : {systemRenderer, antialias, rendererKind})
        add(value);
    for (const bool flag : {forceAutoHint, bold, italic, underline})
        add(static_cast<std::uint8_t>(flag));
    return std::uint32_t(hash) << 16;
}

} // namespace UI
