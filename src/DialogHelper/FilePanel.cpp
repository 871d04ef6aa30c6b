/*
 * Builds a GTK file chooser from a JSON description, runs it and reports to the plug-in over the
 * channel. The constructor sets up folder, name, filter and extra widgets; while Run waits, signal
 * handlers report changes of selection, check boxes and format. Run ends with the chosen URIs or a
 * cancellation. ApplyExtensions sets `extensions`, which the filter uses to choose what is shown
 * and CompleteName to finish a name. The description is held by reference and must outlive the
 * panel, whose own address the filter and the format handler keep.
 */
#include "DialogHelper/FilePanel.h"

#include "DialogHelper/Channel.h"
#include "DialogHelper/OwnerWindow.h"

#include <algorithm>

namespace DialogHelper {

namespace {

// Indexed by Kind, like the labels below, so the order of the three must agree.
constexpr GtkFileChooserAction actions[] = {GTK_FILE_CHOOSER_ACTION_OPEN, GTK_FILE_CHOOSER_ACTION_SAVE,
                                            GTK_FILE_CHOOSER_ACTION_SELECT_FOLDER};
constexpr const char* acceptLabels[] = {"_Open", "_Save", "_Open"};
constexpr int spacing = 12;

// Takes ownership of a GLib string. Null becomes an empty string, which is how failed conversions
// show up in the functions below.
std::string Take(char* text) {
    const std::string taken = text ? text : "";
    g_free(text);
    return taken;
}

std::string GetURI(const std::string& path) {
    return Take(g_filename_to_uri(path.c_str(), nullptr, nullptr));
}

std::string GetPath(const std::string& uri) {
    return Take(g_filename_from_uri(uri.c_str(), nullptr, nullptr));
}

// Returns the part behind the last dot, without the dot: "/tmp/a.tar.gz" gives "gz". A leading dot
// doesn't count, so ".profile" has no extension, and dots in folder names are cut off first.
std::string GetExtension(const std::string& path) {
    const std::string name = path.substr(path.rfind('/') + 1);
    const auto dot = name.rfind('.');
    return dot == std::string::npos || dot == 0 ? "" : name.substr(dot + 1);
}

} // namespace

// The members are initialized in the order of their declaration: the dialog needs the description
// and the kind. It gets no GTK parent, because the owner belongs to another program and is set at
// the end.
FilePanel::FilePanel(const nlohmann::json& itsDescription)
    : description(itsDescription),
      kind(Kind(itsDescription.at("kind").get<int>() % 3)),
      dialog(gtk_file_chooser_dialog_new(description.at("title").get<std::string>().c_str(), nullptr,
                                         actions[int(kind)], "_Cancel", GTK_RESPONSE_CANCEL,
                                         acceptLabels[int(kind)], GTK_RESPONSE_ACCEPT, nullptr)),
      chooser(GTK_FILE_CHOOSER(dialog)) {
    gtk_dialog_set_default_response(GTK_DIALOG(dialog), GTK_RESPONSE_ACCEPT);
    gtk_file_chooser_set_select_multiple(chooser, description.at("multiple").get<bool>());
    gtk_file_chooser_set_create_folders(chooser, kind != Kind::Open);
    const std::string folder = GetPath(description.at("folder"));
    const std::string name = description.at("name");
    if (!folder.empty())
        gtk_file_chooser_set_current_folder(chooser, folder.c_str());
    // A file to be saved need not exist yet, so its name is just filled in; otherwise the existing
    // file is selected.
    if (kind == Kind::Save)
        gtk_file_chooser_set_current_name(chooser, name.c_str());
    else if (!name.empty())
        gtk_file_chooser_set_filename(chooser, (folder + "/" + name).c_str());
    // Comes before AddFormats, which replaces these extensions with those of the selected format.
    ApplyExtensions(description.at("extensions"));
    AddCheckBoxes();
    AddFormats();
    if (description.at("tellsSelection")) {
        const auto tell = +[](GtkFileChooser* source, void*) {
            // The path is empty when nothing with a local path is selected, and the plug-in is
            // then told an empty string.
            const std::string path = Take(gtk_file_chooser_get_filename(source));
            Channel::Write("selected", path.empty() ? "" : GetURI(path));
        };
        g_signal_connect(chooser, "selection-changed", G_CALLBACK(tell), nullptr);
    }
    SetOwner(dialog, description.at("owner").get<unsigned long>());
}

void FilePanel::AddCheckBoxes() {
    const auto& boxes = description.at("checkBoxes");
    if (boxes.empty())
        return;
    GtkWidget* const column = gtk_box_new(GTK_ORIENTATION_VERTICAL, spacing / 2);
    const auto tell = +[](GtkToggleButton* button, void* index) {
        Channel::Write(gtk_toggle_button_get_active(button) ? "ticked" : "cleared", GPOINTER_TO_UINT(index));
    };
    unsigned index = 0;
    for (const auto& box : boxes) {
        GtkWidget* const button = gtk_check_button_new_with_label(box.at("label").get<std::string>().c_str());
        // Set before the handler is connected, so that the initial state isn't reported as a
        // change by the user.
        gtk_toggle_button_set_active(GTK_TOGGLE_BUTTON(button), box.at("ticked").get<bool>());
        gtk_widget_set_sensitive(button, box.at("enabled").get<bool>());
        // The index itself travels in the handler's data pointer, so no memory has to be kept for
        // it.
        g_signal_connect(button, "toggled", G_CALLBACK(tell), GUINT_TO_POINTER(index++));
        gtk_container_add(GTK_CONTAINER(column), button);
    }
    gtk_widget_show_all(column);
    gtk_file_chooser_set_extra_widget(chooser, column);
}

void FilePanel::AddFormats() {
    const auto& formats = description.at("formats");
    if (formats.empty())
        return;
    GtkWidget* const row = gtk_box_new(GTK_ORIENTATION_HORIZONTAL, spacing);
    gtk_container_add(GTK_CONTAINER(row), gtk_label_new("File Format:"));
    GtkWidget* const choice = gtk_combo_box_text_new();
    for (const auto& format : formats)
        gtk_combo_box_text_append_text(GTK_COMBO_BOX_TEXT(choice),
                                       format.at("name").get<std::string>().c_str());
    const auto change = +[](GtkComboBox* source, FilePanel* panel) {
        const int index = gtk_combo_box_get_active(source);
        // The index is -1 while no entry is active.
        if (index < 0)
            return;
        panel->ApplyExtensions({panel->description.at("formats").at(std::size_t(index)).at("extension")});
        Channel::Write("format", unsigned(index));
    };
    const auto selected = description.at("selectedFormat").get<unsigned>();
    // An index past the end leaves the choice empty and the extensions of the description in
    // force.
    if (selected < formats.size()) {
        gtk_combo_box_set_active(GTK_COMBO_BOX(choice), int(selected));
        // The handler isn't connected yet, so the extensions must be applied here; the plug-in
        // isn't told of a choice that it made itself.
        ApplyExtensions({formats.at(selected).at("extension")});
    }
    g_signal_connect(choice, "changed", G_CALLBACK(change), this);
    gtk_container_add(GTK_CONTAINER(row), choice);
    const std::string label = description.at("optionsLabel");
    if (!label.empty()) {
        GtkWidget* const button = gtk_button_new_with_label(label.c_str());
        const auto tell = +[](GtkButton*, void*) { Channel::Write("options", true); };
        g_signal_connect(button, "clicked", G_CALLBACK(tell), nullptr);
        gtk_container_add(GTK_CONTAINER(row), button);
    }
    gtk_widget_show_all(row);
    gtk_file_chooser_set_extra_widget(chooser, row);
}

void FilePanel::ApplyExtensions(std::vector<std::string> newExtensions) {
    extensions = std::move(newExtensions);
    // Folders are not filtered, and without extensions no filter is set.
    if (kind == Kind::Folder || extensions.empty())
        return;
    GtkFileFilter* const filter = gtk_file_filter_new();
    const auto test = +[](const GtkFileFilterInfo* file, void* panel) -> gboolean {
        // GTK gives no file name for items without a local path; these are hidden.
        return file->filename && static_cast<const FilePanel*>(panel)->IsAllowed(file->filename);
    };
    // The filter calls back with this panel, so it reads the extensions that are current at that
    // time.
    gtk_file_filter_add_custom(filter, GTK_FILE_FILTER_FILENAME, test, this, nullptr);
    gtk_file_chooser_set_filter(chooser, filter);
}

bool FilePanel::IsAllowed(const std::string& name) const {
    // Letter case is ignored: "Kick.WAV" passes for "wav".
    const std::string extension = GetExtension(name);
    return std::ranges::any_of(extensions, [&](const std::string& allowed) {
        return g_ascii_strcasecmp(allowed.c_str(), extension.c_str()) == 0;
    });
}

void FilePanel::Run() {
    while (gtk_dialog_run(GTK_DIALOG(dialog)) == GTK_RESPONSE_ACCEPT) {
        auto paths = GetPaths();
        // Without a usable path, or when the user declines to replace a file, the same dialog runs
        // again. CompleteName changes the path in place, so the finished name is the one reported
        // below.
        if (paths.empty() || (kind == Kind::Save && !CompleteName(paths.front())))
            continue;
        for (const std::string& path : paths)
            Channel::Write("path", GetURI(path));
        return;
    }
    Channel::Write("cancelled", true); // or the plug-in would take it for a failure
}

std::vector<std::string> FilePanel::GetPaths() const {
    std::vector<std::string> paths;
    GSList* const names = gtk_file_chooser_get_filenames(chooser);
    // Take frees the strings and g_slist_free the list's nodes.
    for (const GSList* name = names; name; name = name->next)
        paths.push_back(Take(static_cast<char*>(name->data)));
    g_slist_free(names);
    return paths;
}

bool FilePanel::CompleteName(std::string& path) const {
    const bool isComplete =
        extensions.empty() || std::ranges::find(extensions, GetExtension(path)) != extensions.end();
    // "take.1" with "wav" allowed becomes "take.1.wav". This must precede the test for an existing
    // file, or the user would be asked about another name than the one reported.
    if (!isComplete)
        path += "." + extensions.front();
    return !g_file_test(path.c_str(), G_FILE_TEST_EXISTS) || ConfirmReplacing(path);
}

bool FilePanel::ConfirmReplacing(const std::string& path) const {
    // File names can have any encoding, and GTK needs UTF-8 for display.
    const std::string name = Take(g_filename_display_basename(path.c_str()));
    GtkWidget* const question =
        gtk_message_dialog_new(GTK_WINDOW(dialog), GTK_DIALOG_MODAL, GTK_MESSAGE_QUESTION, GTK_BUTTONS_NONE,
                               "\"%s\" already exists. Do you want to replace it?", name.c_str());
    gtk_dialog_add_buttons(GTK_DIALOG(question), "_Cancel", GTK_RESPONSE_CANCEL, "_Replace",
                           GTK_RESPONSE_ACCEPT, nullptr);
    // The Enter key thus cancels, and closing the question counts as a refusal too.
    gtk_dialog_set_default_response(GTK_DIALOG(question), GTK_RESPONSE_CANCEL);
    const bool replaces = gtk_dialog_run(GTK_DIALOG(question)) == GTK_RESPONSE_ACCEPT;
    gtk_widget_destroy(question);
    return replaces;
}

} // namespace DialogHelper
