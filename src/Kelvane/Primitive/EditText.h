// A line of text that the user can click to edit it.
#pragma once

#include "Kelvane/Listeners.h"
#include "Kelvane/Primitive/Label.h"
#include "Kelvane/UIControl.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Kelvane {

enum class EditTrigger : std::uint32_t { SingleClick, DoubleClick };

namespace Primitive {

class EditText : public Label, public MouseListener, public UIControl {
public:
    // Any may be empty. With handlers the text changes only when their owner sets it.
    struct Handlers {
        std::function<std::optional<std::string>()>
            onEditStarted; // the text to start with, else the present one
        std::function<void(const std::string&)> onChanged;
        std::function<void()> onCancelled; // by the user, or as the view has left its window
    };

    using Label::Label;

    void SetHandlers(std::optional<Handlers> newHandlers) { handlers = std::move(newHandlers); }

    void SetEditTrigger(EditTrigger newTrigger) { trigger = newTrigger; }

    // Makes the text field wide enough for texts of this width, not only for the first one.
    void SetRoomForText(float width) { roomForText = width; }

    // Makes the text field cover the box that the text stands in, and not only the text.
    void SetEditedBox(const std::weak_ptr<View>& box) { editedBox = box; }

    // Returns when the user has finished.
    void BeginEditing();

    // The text field opens at the release.
    void MouseDown(const Event& event) override;
    void MouseUp(const Event& event) override;

    Platform::AccessibleControl Describe() override;

private:
    std::optional<Handlers> handlers;
    EditTrigger trigger = EditTrigger::SingleClick;
    bool isArmed = false;
    float roomForText = 0;
    std::weak_ptr<View> editedBox;
};

} // namespace Primitive

} // namespace Kelvane
