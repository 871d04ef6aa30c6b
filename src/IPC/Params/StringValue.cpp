/*
 * Turns text into bytes and back through the codec, with a default String for a failed decoding.
 */
#include "IPC/Params/StringValue.h"

#include "IPC/Codec/Record.h"

namespace RemoteKVC {

IPC::Bytes EncodeString(const String& value) { return IPC::Encode(value); }

String DecodeString(IPC::BytesView bytes) { return IPC::Decode<String>(bytes).value_or(String()); }

} // namespace RemoteKVC
