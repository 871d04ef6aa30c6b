// How the plug-in's state names the current preset.
#pragma once

#include "IPC/MessageClientInterface.h"
#include "VyxBase/Util/Hierarchy.h"

#include <optional>

namespace OrvelReverb {

IPC::Bytes EncodePresetRecord(const VyxBase::Hierarchy::LeafPath& path);
// Nothing for bytes that aren't such a record.
std::optional<VyxBase::Hierarchy::LeafPath> DecodePresetRecord(IPC::BytesView bytes);

} // namespace OrvelReverb
