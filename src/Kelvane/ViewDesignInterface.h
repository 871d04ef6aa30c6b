// How design tools and layout files see a toolkit view.
#pragma once

#include "Canvas/UI/WindowDesignInterface.h"

namespace Kelvane {

class View;

// Owned by the view's backing window.
class ViewDesignInterface : public UI::WindowDesignInterface {
public:
    ViewDesignInterface(UI::Window* backingWindow, View& designedView)
        : WindowDesignInterface(backingWindow), view(designedView) {}

    View& GetView() const { return view; }

    Util::PropertyHolder* GetPropertyHolder() override;
    UI::LayoutSaveFlags GetSaveFlags() override;

    const std::type_info& GetTypeInfo() override;
    void* GetObject() override;
    String GetDisplayName() override;
    String GetName() override;

    UI::Rect GetRect() override;
    UI::Point GetAbsolutePosition() override;
    void SetRect(const UI::Rect& rect) override;

    void SetDesignRect(const UI::Rect&) override {}

    bool IsPositionLocked() override;
    bool IsWidthFixed() override;
    bool IsHeightFixed() override;

    void AddChild(Fennick::DesignInterface* child) override;

    void SetLayoutKey(const String& key) override;
    UI::LayoutSaveMode GetDynamicLayout() override;

    void SetDynamicLayout(UI::LayoutSaveMode) override {}

    bool IsSubLayoutLinked() override;

    ChildLayoutMode GetChildLayoutMode() override;
    void SetChildFlexLayout(bool flex) override;

    bool IsControl() override { return false; }

    bool IsDialog() override { return false; }

    // Takes the view out of its parent.
    void Delete() override;

protected:
    // How the parent places the view; none at the top.
    std::optional<ChildLayoutMode> GetParentLayoutMode();

    View& view;

private:
    bool IsPlacedByParent();
};

} // namespace Kelvane
