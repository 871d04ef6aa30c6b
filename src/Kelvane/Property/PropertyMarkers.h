// Second bases of properties, which redraw or lay out the view when the property changes.
#pragma once

namespace Kelvane {

class View;

// Redraws the view.
struct DisplayProperty {
    static void Changed(View& view);
};

// Lays out the view and its parent again, and redraws the view.
struct LayoutProperty {
    static void Changed(View& view);
};

} // namespace Kelvane
