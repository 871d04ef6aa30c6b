// An alert as a menu, for systems where the program for dialogs doesn't run.
#pragma once

#include "Platform/Window/Dialogs.h"
#include "Platform/Window/Geometry.h"
#include "Platform/Window/Menu.h"

namespace Platform {

class Desktop;

struct AlertMenu {
    // In the middle of the owner's place on the screen.
    AlertMenu(Desktop& desktop, Rect owner, const AlertSpec& alert);

    Point at{};
    Menu menu{}; // the ids are the buttons' indexes
};

} // namespace Platform
