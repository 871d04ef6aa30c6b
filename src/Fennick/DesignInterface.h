// Lets layouts and design tools read and change a window or view.
#pragma once

#include "Canvas/UI/LayoutSaveMode.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <optional>
#include <typeinfo>
#include <vector>

namespace UI {
class Frame;
struct Point;
struct Rect;
} // namespace UI

namespace Util {
class PropertyHolder;
}

namespace Fennick {

// Owned by its window. Rectangles are those in the parent. [main thread]
class DesignInterface {
public:
    // How a window places its children.
    enum ChildLayoutMode : std::uint32_t { ViewLayout = 0, FlexLayout = 1, ClassicLayout = 2 };

    virtual ~DesignInterface() = default;

    // What a saved layout contains.
    virtual Util::PropertyHolder* GetPropertyHolder() = 0; // may be null
    virtual UI::LayoutSaveFlags GetSaveFlags() = 0;

    // The designed object: a window or a view.
    virtual const std::type_info& GetTypeInfo() = 0;
    virtual void* GetObject() = 0;
    virtual String GetDisplayName() = 0; // never empty
    virtual String GetName() = 0;

    virtual void SetVisible(bool visible) = 0;
    virtual bool IsVisible() = 0;
    virtual bool IsEnabled() = 0;
    virtual bool IsHiddenByLayout() = 0;
    virtual void SetHiddenByLayout(bool hidden) = 0;

    virtual UI::Rect GetRect() = 0;
    virtual UI::Point GetAbsolutePosition() = 0; // in the frame
    virtual void SetRect(const UI::Rect& rect) = 0;
    virtual void SetDesignRect(const UI::Rect& rect) = 0;
    virtual bool IsPositionLocked() = 0;
    virtual bool IsWidthFixed() = 0;
    virtual bool IsHeightFixed() = 0;

    virtual UI::Frame* GetFrame() = 0;
    virtual DesignInterface* GetParent() = 0; // null at the top
    virtual std::vector<DesignInterface*> GetChildren() = 0;
    virtual void AddChild(DesignInterface* child) = 0;

    // The layout file that describes the children, without its extension.
    virtual std::optional<String> GetLayoutKey() = 0;
    virtual void SetLayoutKey(const String& key) = 0;
    virtual void ReloadLayout() = 0;
    virtual UI::LayoutSaveMode GetDynamicLayout() = 0;
    virtual void SetDynamicLayout(UI::LayoutSaveMode mode) = 0;
    virtual bool IsCreatedByFactory() = 0;
    virtual void SetCreatedByFactory(bool created) = 0;
    virtual bool IsSubLayoutLinked() = 0; // the parent's layout names this one's layout file
    // False when a file could not be written.
    virtual bool SaveLayout(bool withoutRootGeometry) = 0;
    virtual void OnCreatedInDesign() = 0;

    virtual ChildLayoutMode GetChildLayoutMode() = 0;
    virtual void SetChildFlexLayout(bool flex) = 0;

    virtual bool IsControl() = 0;
    virtual bool IsDialog() = 0;
    // Destroys a window, takes a view out of its parent.
    virtual void Delete() = 0;
};

} // namespace Fennick
