// The cursors that we draw ourselves, since desktops have none of their kind.
#pragma once

#include "Canvas/UI/Cursor.h"

namespace UI {

// Made at first use and then shared. Null for a shape without a picture; a badge is dropped where the shape
// has no place for it.
std::shared_ptr<const CustomCursorResource> GetCursorImage(CursorShape shape, Cursor::Badge badge);

} // namespace UI
