// Keeps a dialog above a window that belongs to another program.
#pragma once

#include <gtk/gtk.h>

namespace DialogHelper {

// The owner is a window of the X server, or 0. Call it before the dialog shows.
void SetOwner(GtkWidget* dialog, unsigned long owner);

} // namespace DialogHelper
