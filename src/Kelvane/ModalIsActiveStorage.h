// A switch that shows a view above its window and reads whether it is shown.
#pragma once

#include "Controller/ParamStorage.h"
#include "Kelvane/Color.h"
#include "VyxBase/Util/Trackable.h"

#include <functional>
#include <memory>
#include <optional>

namespace Kelvane {

class View;
class Window;

// Escape and a click beside the view switch it off again.
class ModalIsActiveStorage final : public Controller::ParamStorage<bool> {
public:
    using WindowSource = std::function<std::weak_ptr<Window>()>;

    ModalIsActiveStorage(WindowSource windowSource, std::shared_ptr<View> modalView,
                         std::optional<Color> overlayBackground = {});

    // Does nothing while there is no window.
    void Set(bool active) override;

    bool Get() const override { return shown.has_value(); }

private:
    void Announce();

    WindowSource getWindow;
    std::shared_ptr<View> view;
    std::optional<Color> background;
    std::optional<Tracker> shown; // scopes the connection to the overlay
};

} // namespace Kelvane
