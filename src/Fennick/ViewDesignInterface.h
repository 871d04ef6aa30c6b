// How design tools and layout files see a classic window that is shown as a toolkit view.
#pragma once

#include "Kelvane/ViewDesignInterface.h"

namespace Fennick::internal {

// Name, object and geometry are the toolkit view's, most of the rest is the window's.
class ViewDesignInterface final : public Kelvane::ViewDesignInterface {
public:
    using Kelvane::ViewDesignInterface::ViewDesignInterface;

    UI::LayoutSaveFlags GetSaveFlags() override;

    void SetDesignRect(const UI::Rect& rect) override { window->layoutRect = rect; }

    bool IsWidthFixed() override { return IsFixed(window->fixedWidth); }

    bool IsHeightFixed() override { return IsFixed(window->fixedHeight); }

    void AddChild(DesignInterface* child) override;

    UI::LayoutSaveMode GetDynamicLayout() override;

    void SetDynamicLayout(UI::LayoutSaveMode mode) override { window->layoutSaveMode = mode; }

    bool IsSubLayoutLinked() override { return window->writesLayoutAttribute; }

    bool IsControl() override { return window->IsControl(); }

    bool IsDialog() override { return window->IsDialog(); }

private:
    bool IsFixed(bool windowIsFixed);
};

} // namespace Fennick::internal
