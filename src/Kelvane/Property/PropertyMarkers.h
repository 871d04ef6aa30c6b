// What a property's change means for its view, as a second base of the property.
#pragma once

namespace Kelvane {

class View;

// The view is drawn anew.
struct DisplayProperty {
    static void Changed(View& view);
};

// The view and its parent are laid out anew, and the view is drawn.
struct LayoutProperty {
    static void Changed(View& view);
};

} // namespace Kelvane
