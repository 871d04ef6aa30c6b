// Stores in the settings file those of an element's parameters that outlive a project.
#pragma once

class String;

namespace Util {
class ConfigFile;
}

namespace DSP {

class Element;

// The prefix tells elements apart that have the same parameters. [main thread]
void SaveElementSettings(const String& prefix, const Element& element, Util::ConfigFile& settings);
// What the file doesn't hold is set to its default.
void LoadElementSettings(const String& prefix, const Element& element, const Util::ConfigFile& settings);

String MakeElementSettingsKey(const String& prefix, const String& id, const String& typeName);

} // namespace DSP
