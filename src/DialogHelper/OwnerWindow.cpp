/*
 * Makes a GTK dialog transient for an X window given by its ID.
 */
#include "DialogHelper/OwnerWindow.h"

#include <gdk/gdkx.h>

namespace DialogHelper {

void SetOwner(GtkWidget* dialog, unsigned long owner) {
    // Creates the dialog's window before it shows; without this there would be none to set hints
    // on.
    gtk_widget_realize(dialog);
    GdkWindow* const window = gtk_widget_get_window(dialog);
    GdkDisplay* const display = gdk_window_get_display(window);
    gdk_window_set_modal_hint(window, true);
    // Null for no owner or one that has gone; the dialog is then centred on the screen.
    if (GdkWindow* const host =
            owner != 0 ? gdk_x11_window_foreign_new_for_display(display, owner) : nullptr) {
        gdk_window_set_transient_for(window, host);
        gtk_window_set_position(GTK_WINDOW(dialog), GTK_WIN_POS_CENTER_ON_PARENT);
    } else {
        gtk_window_set_position(GTK_WINDOW(dialog), GTK_WIN_POS_CENTER);
    }
}

} // namespace DialogHelper
