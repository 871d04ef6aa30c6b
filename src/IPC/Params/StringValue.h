// The bytes of a text parameter's value.
#pragma once

#include "IPC/MessageClientInterface.h"

namespace RemoteKVC {

IPC::Bytes EncodeString(const String& value);

// Null when the bytes hold no text.
String DecodeString(IPC::BytesView bytes);

} // namespace RemoteKVC
