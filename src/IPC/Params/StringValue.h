// The bytes of a text parameter's value.
#pragma once

#include "IPC/MessageClient.h"

namespace RemoteKVC {

IPC::Bytes EncodeString(const String& value);

// Null when the bytes hold no text.
String DecodeString(IPC::BytesView bytes);

} // namespace RemoteKVC
