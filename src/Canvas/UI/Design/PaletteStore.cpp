/*
 * Moves a palette's four maps of named values between memory and a flat group of settings, and
 * prints them as source lines. VisitMaps pairs each map with a name prefix, and the map's value
 * type then picks the overload of Write or Read, so saving, loading and removing share one naming
 * scheme. A flag in the same group tells whether the saved values count: Save sets it, Remove
 * clears it, and Load does nothing without it.
 */
#include "Canvas/UI/Design/PaletteStore.h"

#include "Canvas/UI/Palette.h"
#include "VyxBase/Property/Color.h"
#include "VyxBase/Util/ConfigFile.h"

#include <fmt/format.h>

namespace UI::PaletteStore {

namespace {

using Util::ConfigFile;

constexpr const char* group = "Palette";
// Lies in the same group as the values, but its name begins with none of the four prefixes, so
// Load and Remove pass over it when they walk the group.
constexpr const char* isInUseKey = "Palette/CustomPaletteEnable";

// Calls visit with each map and the prefix of its names in the settings.
template <typename Entries, typename Visit>
void VisitMaps(Entries& palette, Visit visit) {
    // No prefix is the start of another, so a saved name matches one map at most.
    visit("Color.", palette.colors);
    visit("Alpha.", palette.alphas);
    visit("Bool.", palette.switches);
    visit("Int.", palette.integers);
}

String GetKey(const String& name) { return String(group) + "/" + name; }

void Write(ConfigFile& settings, const String& key, std::uint32_t color) {
    settings.SetString(key, Util::ColorToHexString(color, true));
}

void Write(ConfigFile& settings, const String& key, std::uint8_t alpha) { settings.SetInt(key, alpha); }

void Write(ConfigFile& settings, const String& key, bool flag) { settings.SetBool(key, flag); }

void Write(ConfigFile& settings, const String& key, int number) { settings.SetInt(key, number); }

void Read(const ConfigFile& settings, const String& key, const String& name,
          std::map<String, std::uint32_t>& colors) {
    // Text that isn't a colour leaves the palette's entry as it was, whereas the other overloads
    // fall back to 0 or false.
    if (const auto color = Util::ColorFromHexString(settings.GetString(key, "")))
        colors[name] = *color;
}

void Read(const ConfigFile& settings, const String& key, const String& name,
          std::map<String, std::uint8_t>& alphas) {
    alphas[name] = static_cast<std::uint8_t>(settings.GetInt(key, 0));
}

void Read(const ConfigFile& settings, const String& key, const String& name, std::map<String, bool>& flags) {
    flags[name] = settings.GetBool(key, false);
}

void Read(const ConfigFile& settings, const String& key, const String& name, std::map<String, int>& numbers) {
    numbers[name] = settings.GetInt(key, 0);
}

std::string FormatBanner(const char* words) {
    const std::string line = "\t//- " + std::string(73, '-') + ";\n";
    return line + "\t//\t" + words + " pasted code from palette editor\n" + line;
}

// The text from format lacks its last bracket, which is added here together with the semicolon.
template <typename T, typename Format>
std::string FormatSection(const char* heading, const std::map<String, T>& entries, Format format) {
    std::string code = fmt::format("\t// {}\n", heading);
    for (const auto& [name, value] : entries)
        code += fmt::format("\tSet{} );\n", format(name.GetBytes(), value));
    return code + "\t\n";
}

} // namespace

void Save(const Palette& palette, ConfigFile& settings) {
    settings.SetBool(isInUseKey, true);
    VisitMaps(palette, [&settings](const char* prefix, const auto& entries) {
        for (const auto& [name, value] : entries)
            Write(settings, GetKey(prefix + name), value);
    });
}

void Load(Palette& palette, const ConfigFile& settings) {
    if (!settings.GetBool(isInUseKey, false))
        return;
    for (const String& saved : settings.GetValueNames(group))
        VisitMaps(palette, [&](const char* prefix, auto& entries) {
            // "Alpha.Panel" matches "Alpha.", is read from "Palette/Alpha.Panel" and sets the
            // entry "Panel". An entry that the palette lacks is created.
            if (saved.StartsWith(prefix))
                Read(settings, GetKey(saved), saved.Mid(String(prefix).GetLength()), entries);
        });
}

void Remove(ConfigFile& settings) {
    settings.SetBool(isInUseKey, false);
    // An empty palette is enough, since only the prefixes matter here.
    const Palette none;
    for (const String& saved : settings.GetValueNames(group))
        VisitMaps(none, [&](const char* prefix, const auto&) {
            if (saved.StartsWith(prefix))
                settings.Remove(GetKey(saved));
        });
}

String ExportAsCode(const Palette& palette) {
    std::string code = FormatBanner("Begin");
    code += FormatSection("Colors", palette.colors, [](const std::string& name, std::uint32_t color) {
        // 0xFF102030 under the name "Text" ends up as SetColor( "Text",
        // MakePixel(0x10,0x20,0x30,255) ); with alpha last and in decimal.
        return fmt::format("Color( \"{}\", MakePixel(0x{:02X},0x{:02X},0x{:02X},{})", name,
                           color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF, color >> 24);
    });
    code += FormatSection("Alphas", palette.alphas, [](const std::string& name, std::uint8_t alpha) {
        return fmt::format("Alpha( \"{}\", {}", name, alpha);
    });
    code += FormatSection("Bools", palette.switches, [](const std::string& name, bool flag) {
        return fmt::format("Bool( \"{}\", {}", name, flag);
    });
    code += FormatSection("Ints", palette.integers, [](const std::string& name, int number) {
        return fmt::format("Int( \"{}\", {}", name, number);
    });
    return String(code + FormatBanner("End"));
}

} // namespace UI::PaletteStore
