// Shows a classic window as a toolkit view.
#pragma once

#include "Fennick/ViewDesignInterface.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/View.h"

#include <memory>
#include <utility>

namespace Fennick {

// Owns the window, whose properties are the view's too, and tells the views above of its focus.
template <typename W>
class View : public Kelvane::View, public Kelvane::HasPropertiesBase {
public:
    View(std::unique_ptr<W> hostedWindow, const Kelvane::Rect& viewFrame)
        : View(*hostedWindow, std::move(hostedWindow), viewFrame) {}

    void Init() override {
        const auto self = shared_from_this();
        window.GetFocusSignal().ConnectTracked(self, [this](bool gained) {
            if (gained)
                OnFocusGained();
            else
                OnFocusLost();
        });
    }

    W& GetHostedWindow() const { return window; }

private:
    // A reference, since the arguments are evaluated in any order.
    View(W& hosted, std::unique_ptr<W>&& owned, const Kelvane::Rect& viewFrame)
        : Kelvane::View(std::move(owned), viewFrame),
          HasPropertiesBase(static_cast<Util::PropertyHolder&>(hosted)),
          window(hosted) {
        window.SetDesignInterface(std::make_unique<internal::ViewDesignInterface>(&window, *this));
    }

    W& window;
};

// The view gets the window's size.
template <typename W>
std::shared_ptr<View<W>> HostWindow(std::unique_ptr<W> window) {
    const Kelvane::Rect viewFrame{0, 0, static_cast<float>(window->GetWidth()),
                                  static_cast<float>(window->GetHeight())};
    return Kelvane::MakeView<View<W>>(std::move(window), viewFrame);
}

} // namespace Fennick
