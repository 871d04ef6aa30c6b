// The content of preset files: a typed document as JSON text.
#pragma once

#include "Presets/DataSerializer.h"
#include "VyxBase/Util/TypedDictionary.h"

namespace Scrivane::Preset {

DataSerializer<Util::TypedDictionary> MakeSerializer();

} // namespace Scrivane::Preset
