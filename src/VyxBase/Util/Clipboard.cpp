/*
 * Puts private data and text on the pasteboard together and reads them back by name. Private data
 * goes under the decimal digits of its type, so writer and readers must use the same number. Set
 * gathers both entries before its single SetContents call, since that call replaces what was
 * there.
 */
#include "VyxBase/Util/Clipboard.h"

#include "Platform/Base/Pasteboard.h"
#include "Platform/Base/Text.h"

namespace Util::Clipboard {

namespace {

using Platform::Pasteboard;

std::string GetTypeName(std::uint32_t type) { return std::to_string(type); }

} // namespace

void Set(std::optional<std::uint32_t> type, const Bytes& data, const String& text) {
    Pasteboard::Contents contents;
    if (type && !data.empty())
        contents[GetTypeName(*type)] = data;
    if (!text.IsEmpty()) {
        Bytes& plain = contents[Pasteboard::plainText];
        if (Platform::IsValidUTF8(text.GetView()))
            plain.assign(text.GetView().begin(), text.GetView().end());
    }
    if (!contents.empty())
        Pasteboard::Get().SetContents(std::move(contents));
}

bool HasData(std::uint32_t type) {
    const auto data = Pasteboard::Get().GetContent(GetTypeName(type));
    return data && !data->empty();
}

std::optional<Bytes> GetData(std::uint32_t type, std::uint32_t maxLength) {
    auto data = Pasteboard::Get().GetContent(GetTypeName(type));
    // Empty data counts as missing, as in HasData; exactly maxLength bytes are still accepted.
    if (data && (data->empty() || data->size() > maxLength))
        data.reset();
    return data;
}

String GetString() {
    const auto text = Pasteboard::Get().GetContent(Pasteboard::plainText);
    return text ? String(std::string(text->begin(), text->end())) : String();
}

} // namespace Util::Clipboard
