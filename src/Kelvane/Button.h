// The toolkit's button, which acts on a parameter or runs a function.
#pragma once

#include "Kelvane/ButtonProperties.h"
#include "Kelvane/FlexView.h"
#include "Kelvane/UIControlProperties.h"

#include <memory>
#include <optional>

namespace Kelvane {

class Button : public FlexItemView,
               public UIControl,
               public HasProperties<Button, ButtonProperties::All>,
               public HasUIControlProperties<Button> {
public:
    using Mode = Primitive::Button::Mode;
    using State = Primitive::Button::State;

    explicit Button(const Rect& viewFrame = {});

    void Init() override;

    // Whether the value was stored. The state is active while the parameter is on.
    bool SetImage(const std::optional<Image>& image, Mode mode, State state);
    bool SetTextColor(const std::optional<Color>& color, Mode mode, State state);
    bool SetBorderColor(const std::optional<Color>& color, Mode mode, State state);
    bool SetBackgroundColor(const std::optional<Color>& color, Mode mode, State state);

    // Applies the properties "Interaction" and "Interaction Time". Without an interaction a press does
    // nothing, and the state still follows the former parameter.
    void setInteraction(const std::optional<ButtonInteraction>& interaction, ButtonInteractionTime time);

    CanFocus* GetFocusViewInDirection(bool) override { return drawn.get(); }

    Platform::AccessibleControl Describe() override;

    Primitive::Button& GetDrawnButton() const { return *drawn; }

private:
    // Calls the function, then reports the description that it returns, unless the button is gone by then.
    template <typename Function>
    std::function<void()> MakeAction(Function act);
    void FollowState(Controller::BoolParam& param);

    const std::shared_ptr<Primitive::Button> drawn;
    std::unique_ptr<Tracker> paramTracker; // of the connection to the bound parameter
};

} // namespace Kelvane
