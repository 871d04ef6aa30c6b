/*
 * Shows a modal message box described by JSON and writes the index of the chosen button to the
 * channel. The indices double as GTK response IDs, which works because GTK's own IDs are negative.
 */
#include "DialogHelper/Alert.h"

#include "DialogHelper/Channel.h"
#include "DialogHelper/OwnerWindow.h"

#include <string>
#include <vector>

namespace DialogHelper {

namespace {

// In the order of the plug-in's styles.
constexpr GtkMessageType messageTypes[] = {GTK_MESSAGE_OTHER, GTK_MESSAGE_INFO, GTK_MESSAGE_WARNING,
                                           GTK_MESSAGE_ERROR};

} // namespace

void ShowAlert(const nlohmann::json& alert) {
    // The modulo keeps a style within the table: 5 becomes 1, an information box.
    const auto type = messageTypes[alert.at("style").get<std::size_t>() % std::size(messageTypes)];
    // Passing the text through "%s" keeps its percent signs from being read as formats.
    GtkWidget* const dialog = gtk_message_dialog_new(nullptr, GTK_DIALOG_MODAL, type, GTK_BUTTONS_NONE, "%s",
                                                     alert.at("text").get<std::string>().c_str());
    int index = 0;
    for (const auto& button : alert.at("buttons").get<std::vector<std::string>>())
        gtk_dialog_add_button(GTK_DIALOG(dialog), button.c_str(), index++);
    gtk_dialog_set_default_response(GTK_DIALOG(dialog), 0);
    SetOwner(dialog, alert.at("owner").get<unsigned long>());
    // Without this key closing yields -1, and the loop shows the dialog again.
    const int cancel = alert.value("cancel", -1);
    int answer = -1;
    while (answer < 0) { // closing is no answer unless it stands for a button
        const int response = gtk_dialog_run(GTK_DIALOG(dialog));
        answer = response >= 0 ? response : cancel;
    }
    Channel::Write("button", static_cast<unsigned>(answer));
}

} // namespace DialogHelper
