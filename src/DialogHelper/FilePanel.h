// Chooses files to open, a folder, or the name of a file to write.
#pragma once

#include <gtk/gtk.h>
#include <nlohmann/json.hpp>

#include <string>
#include <vector>

namespace DialogHelper {

class FilePanel {
public:
    explicit FilePanel(const nlohmann::json& itsDescription);
    FilePanel(const FilePanel&) = delete;
    FilePanel& operator=(const FilePanel&) = delete;

    // Returns when the user has chosen or cancelled.
    void Run();

private:
    enum class Kind { Open, Save, Folder }; // in the plug-in's order

    void AddCheckBoxes();
    void AddFormats();
    void ApplyExtensions(std::vector<std::string> newExtensions);
    bool IsAllowed(const std::string& name) const;
    // Completes the name, then asks before a file is replaced. False when the user wants another name.
    bool CompleteName(std::string& path) const;
    bool ConfirmReplacing(const std::string& path) const;
    std::vector<std::string> GetPaths() const;

    const nlohmann::json& description;
    const Kind kind;
    GtkWidget* const dialog;
    GtkFileChooser* const chooser;
    std::vector<std::string> extensions;
};

} // namespace DialogHelper
