// Makes the factory presets at build time: presets BUNDLE/ TEXTS PRESETS
// A text says what differs from the defaults, one parameter per line: Reverb.PreDelay = 35
#include "Platform/Base/MainLock.h"
#include "Presets/Preset/KVCParamDelegates.h"
#include "Presets/Preset/Manager.h"
#include "Presets/Preset/Serializer.h"
#include "Product/Context/DSPKeyPaths.h"
#include "support/Instance.h"

#include <charconv>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <stdexcept>

namespace {

using Scrivane::Preset::Manager;
using Util::TypedDictionary;
using Util::TypedValue;

// Returns a value of the parameter's type.
TypedValue ReadValue(const std::string& text, const TypedValue& current) {
    // The current value only decides the type, and with it how the text is read.
    if (current.GetFloat()) {
        float value = 0;
        const auto* const end = text.data() + text.size();
        // The number must reach the end of the text: "35 ms" stops after 35 and is refused.
        if (std::from_chars(text.data(), end, value).ptr != end)
            throw std::runtime_error(text + " is no number");
        return value;
    }
    if (current.GetBool()) {
        if (text != "on" && text != "off")
            throw std::runtime_error(text + " is neither on nor off");
        return text == "on";
    }
    return String(text);
}

TypedDictionary ReadPreset(const std::filesystem::path& path, const TypedDictionary& defaults) {
    constexpr std::string_view separator = " = ";
    // Starting from a copy of the defaults gives each parameter that the text leaves out its
    // default value.
    TypedDictionary preset = defaults;
    TypedDictionary values = *preset.GetDictionary("data");
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        // "Reverb.PreDelay = 35" splits at 15: the key becomes "dsp.Reverb.PreDelay" and the value
        // starts at 18. A line without the separator, even an empty one, is an error.
        const auto split = line.find(separator);
        const auto found = values.find("dsp." + line.substr(0, split));
        if (split == std::string::npos || found == values.end())
            throw std::runtime_error("no parameter: " + line);
        // Only replaces values that the defaults have, so a misspelt name can't add a parameter.
        // If a name comes twice, the last line wins.
        found->second = ReadValue(line.substr(split + separator.size()), found->second);
    }
    // The values were changed in a copy, so they have to be put back.
    preset["data"].AssignDictionary(std::move(values));
    return preset;
}

void WritePreset(Manager& manager, const TypedDictionary& preset, const std::filesystem::path& path) {
    // Loads the preset into the plug-in and reads it back. A value that the plug-in changes, for
    // example by limiting it, makes the two differ, and then no file is written.
    if (!manager.ApplyPreset({}, preset) || manager.CapturePreset() != preset)
        throw std::runtime_error("the plug-in doesn't take a value");
    std::filesystem::create_directories(path.parent_path());
    const auto content = Scrivane::Preset::MakeSerializer().serialize(preset);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(content.data()), static_cast<std::streamsize>(content.size()));
    // Flushing brings out errors that buffering would hide until the file closes. It also fails if
    // the file couldn't be opened.
    if (!file.flush())
        throw std::runtime_error("can't write " + path.string());
}

} // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "Usage: %s BUNDLE/ TEXTS PRESETS\n", arguments[0]);
        return 2;
    }
    const std::filesystem::path texts = arguments[2];
    std::filesystem::path current;
    // Declared before the instance, so the lock is held until the instance is gone.
    const std::lock_guard mainThread(Platform::MainLock::Get()); // as a host's editor thread
    try {
        const Tools::Instance instance(arguments[1]);
        auto& values = instance.GetValues();
        Manager manager(
            Scrivane::Preset::MakeKVCParamDelegates(values, OrvelReverb::GetPresetKeyPaths(values)).value());
        // Has to be captured before the first preset is applied, or values of one preset would end
        // up in the next.
        const auto defaults = manager.CapturePreset();
        for (const auto& entry : std::filesystem::recursive_directory_iterator(texts)) {
            if (!entry.is_regular_file())
                continue;
            // Kept outside the try block, so that the message can name the text that failed.
            current = entry.path();
            // Keeps the subfolders: Halls/Big.txt in TEXTS becomes Halls/Big.preset in PRESETS.
            const auto name = std::filesystem::relative(current, texts).replace_extension("preset");
            WritePreset(manager, ReadPreset(current, defaults), arguments[3] / name);
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s: %s\n", current.c_str(), error.what());
        return 1;
    }
}
