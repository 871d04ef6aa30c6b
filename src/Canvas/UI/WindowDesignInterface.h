// How design tools and layout files see a window.
#pragma once

#include "Canvas/UI/Window.h"
#include "Fennick/DesignInterface.h"

namespace UI {

// What all windows have in common, also those behind toolkit views. Lives as long as its window.
class WindowDesignInterface : public Fennick::DesignInterface {
public:
    explicit WindowDesignInterface(Window* designedWindow) : window(designedWindow) {}

    Window* GetWindow() const { return window; }

    void SetVisible(bool visible) override { window->SetVisible(visible); }

    bool IsVisible() override { return window->IsVisible(); }

    bool IsEnabled() override { return window->IsEnabled(); }

    bool IsHiddenByLayout() override { return window->hiddenByLayout; }

    // Only stores the flag; unlike SetVisible, it doesn't show or hide the window by itself.
    void SetHiddenByLayout(bool hidden) override { window->hiddenByLayout = hidden; }

    Frame* GetFrame() override { return window->GetFrame(); }

    DesignInterface* GetParent() override;
    std::vector<DesignInterface*> GetChildren() override;
    std::optional<String> GetLayoutKey() override;
    void SetLayoutKey(const String& key) override;

    void ReloadLayout() override { window->ReloadLayout(); }

    bool IsCreatedByFactory() override { return window->createdByLayout; }

    void SetCreatedByFactory(bool created) override { window->createdByLayout = created; }

    // The two flags have opposite senses: true here means that SaveLayoutFile gets false.
    bool SaveLayout(bool withoutRootGeometry) override {
        return window->SaveLayoutFile(!withoutRootGeometry);
    }

    void OnCreatedInDesign() override { window->OnLayoutLoaded(); }

protected:
    // Reads the window's properties.
    LayoutSaveFlags ReadSaveFlags() const;

    // Fixed at construction and not checked there. With null, ReadSaveFlags, GetPropertyHolder,
    // GetObject, IsControl and IsDialog still answer, but the plain forwards, such as IsVisible or
    // GetName, need a window.
    Window* const window;
};

// The interface that a window makes for itself. Without a window it has no properties and isn't a control.
class Window::DesignInterface final : public WindowDesignInterface {
public:
    using WindowDesignInterface::WindowDesignInterface;

    Util::PropertyHolder* GetPropertyHolder() override { return window; }

    LayoutSaveFlags GetSaveFlags() override { return ReadSaveFlags(); }

    // Dereferencing matters: for a polymorphic class, typeid then names the class of the actual
    // object, such as a derived window, and not the declared pointer type.
    const std::type_info& GetTypeInfo() override { return typeid(*window); }

    void* GetObject() override { return window; }

    String GetDisplayName() override { return window->GetName(); }

    String GetName() override { return window->GetName(); }

    Rect GetRect() override { return window->GetRect(); }

    Point GetAbsolutePosition() override { return window->GetPosition(); }

    // Turns edges into a position and a size, so left 10 and right 110 arrive as x 10 and width
    // 100.
    void SetRect(const Rect& rect) override {
        window->SetWindowRect(rect.left, rect.top, rect.GetWidth(), rect.GetHeight());
    }

    // Records the rectangle for the layout without moving the window, which is what SetRect does.
    void SetDesignRect(const Rect& rect) override { window->layoutRect = rect; }

    bool IsPositionLocked() override { return false; }

    bool IsWidthFixed() override { return window->fixedWidth; }

    bool IsHeightFixed() override { return window->fixedHeight; }

    void AddChild(Fennick::DesignInterface* child) override;

    LayoutSaveMode GetDynamicLayout() override { return window->layoutSaveMode; }

    void SetDynamicLayout(LayoutSaveMode mode) override { window->layoutSaveMode = mode; }

    bool IsSubLayoutLinked() override { return window->writesLayoutAttribute; }

    ChildLayoutMode GetChildLayoutMode() override { return ClassicLayout; }

    // Ignored, in step with GetChildLayoutMode, which reports ClassicLayout whatever is asked for
    // here.
    void SetChildFlexLayout(bool) override {}

    bool IsControl() override { return window && window->IsControl(); }

    bool IsDialog() override { return window && window->IsDialog(); }

    // The interface lives only as long as its window, so callers mustn't use this object, or
    // pointers got from GetWindow or GetObject, after the call.
    void Delete() override { delete window; }
};

} // namespace UI
