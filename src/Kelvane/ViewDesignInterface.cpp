#include "Kelvane/ViewDesignInterface.h"

#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/View.h"

#include <boost/core/demangle.hpp>
#include <fmt/format.h>

namespace Kelvane {

std::optional<Fennick::DesignInterface::ChildLayoutMode> ViewDesignInterface::GetParentLayoutMode() {
    auto* parent = GetParent();
    return parent ? std::optional(parent->GetChildLayoutMode()) : std::nullopt;
}

bool ViewDesignInterface::IsPlacedByParent() {
    return GetParentLayoutMode().value_or(FlexLayout) == FlexLayout;
}

Util::PropertyHolder* ViewDesignInterface::GetPropertyHolder() {
    auto* properties = dynamic_cast<HasPropertiesBase*>(&view);
    return properties ? &properties->GetPropertyHolder() : nullptr;
}

UI::LayoutSaveFlags ViewDesignInterface::GetSaveFlags() {
    const bool placesItself = GetParentLayoutMode() == ViewLayout;
    return {placesItself, placesItself, placesItself, placesItself, GetPropertyHolder() != nullptr};
}

const std::type_info& ViewDesignInterface::GetTypeInfo() { return typeid(view); }

void* ViewDesignInterface::GetObject() { return &view; }

String ViewDesignInterface::GetDisplayName() {
    const auto& label = view.designLabel;
    const auto& identifier = view.identifier;
    if (identifier.empty())
        return label.empty() ? String(boost::core::demangle(typeid(view).name())) : String(label);
    return String(label.empty() ? fmt::format("'{}'", identifier)
                                : fmt::format("{} '{}'", label, identifier));
}

String ViewDesignInterface::GetName() { return String(view.identifier); }

UI::Rect ViewDesignInterface::GetRect() { return Geometry::ToWindowRect(view.GetFrame()); }

UI::Point ViewDesignInterface::GetAbsolutePosition() {
    const Point origin = view.GetOriginInWindow();
    return {UI::RoundToInt(origin.x), UI::RoundToInt(origin.y)};
}

void ViewDesignInterface::SetRect(const UI::Rect& rect) {
    if (GetParent())
        view.SetFrame(Geometry::FromWindowRect(rect));
}

bool ViewDesignInterface::IsPositionLocked() { return IsPlacedByParent(); }

bool ViewDesignInterface::IsWidthFixed() { return IsPlacedByParent(); }

bool ViewDesignInterface::IsHeightFixed() { return IsPlacedByParent(); }

void ViewDesignInterface::AddChild(Fennick::DesignInterface* child) {
    if (auto* viewInterface = dynamic_cast<ViewDesignInterface*>(child))
        view.AddChild(viewInterface->view.shared_from_this());
    else if (auto* windowInterface = dynamic_cast<WindowDesignInterface*>(child))
        windowInterface->GetWindow()->SetParent(window);
}

void ViewDesignInterface::SetLayoutKey(const String& key) {
    using enum UI::LayoutSaveMode;
    SetDynamicLayout(key.IsEmpty() ? Save : SaveChildrenSeparately);
    WindowDesignInterface::SetLayoutKey(key);
}

UI::LayoutSaveMode ViewDesignInterface::GetDynamicLayout() {
    using enum UI::LayoutSaveMode;
    if (view.identifier.empty())
        return NoSave;
    if (IsSubLayoutLinked() && GetLayoutKey())
        return SaveChildrenSeparately;
    return GetParent() ? Save : SaveChildrenOnly;
}

bool ViewDesignInterface::IsSubLayoutLinked() { return !view.identifier.empty(); }

Fennick::DesignInterface::ChildLayoutMode ViewDesignInterface::GetChildLayoutMode() {
    return view.IsFlexEnabled() ? FlexLayout : ViewLayout;
}

void ViewDesignInterface::SetChildFlexLayout(bool flex) { view.SetFlexEnabled(flex); }

void ViewDesignInterface::Delete() { view.RemoveFromParent(); }

} // namespace Kelvane
