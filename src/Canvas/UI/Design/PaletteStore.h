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

// Values saved earlier stay if the palette lacks their names.
void Save(const Palette& palette, Util::ConfigFile& settings);
// Adds the saved values to the palette, unless they are out of use.
void Load(Palette& palette, const Util::ConfigFile& settings);
// Deletes the saved values and takes them out of use.
void Remove(Util::ConfigFile& settings);

// Lines that set every entry.
String ExportAsCode(const Palette& palette);

} // namespace PaletteStore

} // namespace UI
