// The bytes of meter results.
#pragma once

#include "IPC/MessageClientInterface.h"

namespace RemoteKVC {

// For the result types that instances exchange. Of the common part only a data stream's time travels.
// Malformed bytes give a default result.
template <typename Result>
IPC::Bytes EncodeResult(const Result& result);
template <typename Result>
Result DecodeResult(IPC::BytesView bytes);

} // namespace RemoteKVC
