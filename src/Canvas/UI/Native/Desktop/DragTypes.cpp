/*
 * Converts names by adding or cutting a prefix: "Row" gains it going out and loses it coming in. A
 * foreign type comes in unchanged but would go out prefixed, so it does not survive the round
 * trip.
 */
#include "Canvas/UI/Native/Desktop/DragTypes.h"

#include "Platform/Base/Pasteboard.h"

namespace UI::Native {

namespace {

constexpr std::string_view textName = "String";
constexpr std::string_view prefix = "com.quellmark.datatype.";

} // namespace

std::string PasteboardTypeForTypeName(const String& name) {
    return name == textName ? Platform::Pasteboard::plainText : std::string(prefix) + name.GetBytes();
}

String TypeNameForPasteboardType(const std::string& type) {
    if (type == Platform::Pasteboard::plainText)
        return String(textName);
    return String(type.starts_with(prefix) ? type.substr(prefix.size()) : type);
}

} // namespace UI::Native
