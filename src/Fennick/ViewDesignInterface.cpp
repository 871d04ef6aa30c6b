/*
 * Answers design and layout queries by combining the parent's layout mode with the window's own
 * settings, and sorts added children by kind: views go into the view, classic windows into the
 * window.
 */
#include "Fennick/ViewDesignInterface.h"

#include "Kelvane/View.h"

namespace Fennick::internal {

UI::LayoutSaveFlags ViewDesignInterface::GetSaveFlags() {
    auto flags = GetParentLayoutMode() != FlexLayout ? ReadSaveFlags() : UI::LayoutSaveFlags();
    flags.properties = GetPropertyHolder() != nullptr;
    return flags;
}

bool ViewDesignInterface::IsFixed(bool windowIsFixed) {
    // Having no parent layout counts as flex here, so the size is fixed; GetSaveFlags reads the
    // flags in that case.
    return GetParentLayoutMode().value_or(FlexLayout) == FlexLayout || windowIsFixed;
}

void ViewDesignInterface::AddChild(DesignInterface* child) {
    if (auto* viewInterface = dynamic_cast<Kelvane::ViewDesignInterface*>(child)) {
        // Gives null for a view that no shared_ptr owns, which is then not added.
        if (const auto added = viewInterface->GetView().weak_from_this().lock())
            view.AddChild(added);
    } else if (auto* windowInterface = dynamic_cast<UI::WindowDesignInterface*>(child)) {
        windowInterface->GetWindow()->SetParent(window);
    }
}

UI::LayoutSaveMode ViewDesignInterface::GetDynamicLayout() {
    return GetName().IsEmpty() ? window->layoutSaveMode : Kelvane::ViewDesignInterface::GetDynamicLayout();
}

} // namespace Fennick::internal
