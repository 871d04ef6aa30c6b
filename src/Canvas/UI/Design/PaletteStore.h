// The palette's entries in the settings and as source code.
#pragma once

#include "VyxBase/Util/String.h"

namespace Util {
class ConfigFile;
}

namespace UI {

class Palette;

// Saved values live in the group "Palette". [main thread]
namespace PaletteStore {

// Values saved before, of names that the palette lacks, stay.
void Save(const Palette& palette, Util::ConfigFile& settings);
// Adds what is saved to the palette, as long as it is in use.
void Load(Palette& palette, const Util::ConfigFile& settings);
// Nothing saved is in use any more.
void Remove(Util::ConfigFile& settings);

// Lines that set every entry.
String ExportAsCode(const Palette& palette);

} // namespace PaletteStore

} // namespace UI
