/*
 * Turns a modal view on and off through its window, with the tracker in shown serving both as the
 * state and as the lifetime of the connection to the overlay. A dismissal from outside comes back
 * through that connection and clears the state.
 */
#include "Kelvane/ModalIsActiveStorage.h"

#include "Kelvane/Window.h"

namespace Kelvane {

ModalIsActiveStorage::ModalIsActiveStorage(WindowSource windowSource, std::shared_ptr<View> modalView,
                                           std::optional<Color> overlayBackground)
    : getWindow(std::move(windowSource)), view(std::move(modalView)), background(overlayBackground) {}

void ModalIsActiveStorage::Set(bool active) {
    if (!view || active == Get())
        return;
    const auto window = getWindow().lock();
    if (!window)
        return;
    if (active) {
        shown.emplace();
        window->PresentEscapableModal(view, background).Connect(*shown, [this] {
            shown.reset();
            Announce();
        });
    } else {
        // Cut the connection first, so that the dismissal below doesn't run the lambda and
        // announce the change a second time.
        shown.reset();
        window->DismissTopModal();
    }
    Announce();
}

void ModalIsActiveStorage::Announce() { changed.Emit(Get()); }

} // namespace Kelvane
