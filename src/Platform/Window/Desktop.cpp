#include "Platform/Window/Desktop.h"

#include "Platform/Window/X11/X11Desktop.h"

#include <utility>

namespace Platform {

namespace {

std::unique_ptr<Desktop>& GetCurrent() {
    static auto& current = *new std::unique_ptr<Desktop>;
    return current;
}

} // namespace

Desktop* Desktop::Get() {
    auto& desktop = GetCurrent();
    if (!desktop)
        desktop = X11::X11Desktop::Open();
    return desktop.get();
}

void Desktop::Replace(std::unique_ptr<Desktop> desktop) { GetCurrent() = std::move(desktop); }

const Graphics::Font& Desktop::GetFont() {
    if (!font.typeface)
        font.typeface = Graphics::Typeface::FromName("sans-serif");
    return font;
}

} // namespace Platform
