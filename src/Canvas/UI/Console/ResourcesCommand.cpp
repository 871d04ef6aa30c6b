/*
 * Sets or clears the folder whose files override the built-in resources. An existing folder is
 * accepted as it is; for a missing one the user is asked, and on consent the folder is created and
 * filled from the resource registry. The setting changes only after that has succeeded, so a
 * refusal or an error leaves the former value.
 */
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Console/Commands.h"
#include "Canvas/UI/Console/Manager.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Controller/StringParamConfigFile.h"
#include "VyxBase/Util/Folder.h"
#include "VyxBase/Util/ResourceRegistry.h"

namespace ConsoleCommand {

namespace {

using UI::Native::MessageStyle;

// Returns the error that stopped it, if any.
std::optional<Util::File::Error> WriteResources(const FilePath& folder) {
    auto& registry = Util::ResourceRegistry::Instance();
    if (const auto made = Util::Folder::Create(folder); !made)
        return made.GetError();
    for (const String& name : registry.GetResourceNames()) {
        // A resource's name may contain folders, so the parent folder is made before each file is
        // written.
        const FilePath file = FilePath::Combine(folder, name);
        if (const auto made = Util::Folder::Create(file.GetParentFolder()); !made)
            return made.GetError();
        // The first error ends the work. Files written before it stay on the disk.
        if (const auto written = Util::File::WriteWholeFile(file, registry.GetResourceData(name)); !written)
            return written.GetError();
    }
    return {};
}

// Asks whether to create the folder and fill it with the resources. False if that wasn't done.
bool MakeFolder(const FilePath& folder) {
    const String path = folder.ToPortable();
    const String question = "The resource directory \"%1\" does not exist. Create it and dump all resource "
                            "files to it?";
    if (!UI::Native::ShowMessageBox(question.Arg(path), MessageStyle::Information, {.yesNo = true})) {
        const String message = "Because the directory \"%1\" was not created, the resources will not be "
                               "overridden.";
        UI::Native::ShowMessageBox(message.Arg(path), MessageStyle::Notice);
        return false;
    }
    const auto error = WriteResources(folder);
    if (!error)
        return true;
    const String message = "Could not create resource directory \"%1\". As a result, the resources will not "
                           "be overridden. Exception: \"%2\"";
    UI::Native::ShowMessageBox(message.Arg(path).Arg(error->GetDescription()), MessageStyle::Error);
    return false;
}

} // namespace

void RunResourceFolder(Manager& console, const String& line) {
    constexpr unsigned argumentStart = 12;                      // after "resourcedir "
    const auto canvas = console.GetCanvas().shared_from_this(); // the editor may be closed during a question
    // A reference into the canvas, so it stays valid only because the shared pointer above keeps
    // the canvas alive.
    auto& setting = canvas->GetResourceOverridePath();
    // A bare "resourcedir" has 11 characters and so clears the setting. With the space but nothing
    // after it, the line passes this test and the setting is left alone below.
    if (line.GetLength() < argumentStart) {
        setting.Set("");
        return;
    }
    const String argument = line.Mid(argumentStart).Trimmed();
    if (argument.IsEmpty())
        return;
    const FilePath folder = FilePath::AsFolderPath(argument);
    // MakeFolder runs only if the folder doesn't exist, so files in an existing folder are never
    // overwritten here.
    if (Util::Folder::Exists(folder) || MakeFolder(folder))
        setting.Set(folder.ToPortable());
}

} // namespace ConsoleCommand
