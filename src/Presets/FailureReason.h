// Why a file operation failed, in words for the user.
#pragma once

#include "VyxBase/Util/ErrorVariant.h"
#include "VyxBase/Util/FileError.h"

namespace Scrivane {

// The system's own words, where it has any.
String GetReason(const Util::FileError& error);

inline String GetReason(const Util::Error& error) { return error.GetDescription(); }

template <typename... Kinds>
String GetReason(const Util::ErrorVariant<Kinds...>& error) {
    return error.Visit([](const auto& held) { return GetReason(held); });
}

} // namespace Scrivane
