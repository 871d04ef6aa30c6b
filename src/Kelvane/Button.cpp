#include "Kelvane/Button.h"

#include "Controller/ReporterFunctions.h"

namespace Kelvane {

using namespace ButtonInteractions;
using ButtonProperties::GetLookName;
using ButtonProperties::Look;

Button::Button(const Rect& viewFrame)
    : FlexItemView(viewFrame),
      HasProperties<Button, ButtonProperties::All>(*this),
      HasUIControlProperties<Button>(*this),
      drawn(MakeView<Primitive::Button>(DefaultFrame)) {}

void Button::Init() {
    drawn->GetFlex().SetFlexGrow(1);
    ButtonProperties::Justification::Changed(*this, GetProperty<ButtonProperties::Justification>(*this));
    ButtonProperties::Padding::Changed(*this, GetProperty<ButtonProperties::Padding>(*this));
    AddChild(drawn);
    SetNeedsDisplay();
}

bool Button::SetImage(const std::optional<Image>& image, Mode mode, State state) {
    return GetPropertyHolder().SetProperty<std::optional<Image>>(GetLookName(Look::Image, mode, state),
                                                                 image);
}

bool Button::SetTextColor(const std::optional<Color>& color, Mode mode, State state) {
    return GetPropertyHolder().SetProperty<std::optional<Color>>(GetLookName(Look::TextColor, mode, state),
                                                                 color);
}

bool Button::SetBorderColor(const std::optional<Color>& color, Mode mode, State state) {
    return GetPropertyHolder().SetProperty<std::optional<Color>>(GetLookName(Look::BorderColor, mode, state),
                                                                 color);
}

bool Button::SetBackgroundColor(const std::optional<Color>& color, Mode mode, State state) {
    return GetPropertyHolder().SetProperty<std::optional<Color>>(
        GetLookName(Look::BackgroundColor, mode, state), color);
}

Platform::AccessibleControl Button::Describe() {
    auto control = drawn->Describe();
    if (control.name.empty())
        control.name = UIControl::Describe().name;
    control.isSelected.reset();
    const auto interaction = GetProperty<ButtonProperties::Interaction>(*this);
    const auto* const toggle = interaction ? std::get_if<Toggle>(&*interaction) : nullptr;
    const auto* const radio = interaction ? std::get_if<Radio>(&*interaction) : nullptr;
    if (toggle && toggle->param) {
        control.role = Platform::AccessibleRole::ToggleButton;
        control.isChecked = toggle->param->GetValue();
    } else if (radio && radio->param) {
        control.role = Platform::AccessibleRole::RadioButton;
        control.isChecked = radio->param->GetValue();
    }
    return control;
}

void Button::FollowState(Controller::BoolParam& param) {
    Controller::Follow(*paramTracker, &param, [this](bool isActive) { drawn->SetActive(isActive); });
}

template <typename Function>
std::function<void()> Button::MakeAction(Function act) {
    return [this, alive = weak_from_this(), act] {
        const std::string description = act();
        if (const auto button = alive.lock())
            ReportInteractionFinished(description);
    };
}

void Button::setInteraction(const std::optional<ButtonInteraction>& interaction, ButtonInteractionTime time) {
    Primitive::Button::Handlers handlers;
    if (!interaction) {
        drawn->SetHandlers(handlers);
        return;
    }
    paramTracker = std::make_unique<Tracker>(); // ends what was connected before
    auto& action = time == ButtonInteractionTime::MouseDown ? handlers.onInteractionStarted
                                                            : handlers.onPrimaryActionPerformed;
    if (const auto* toggle = std::get_if<Toggle>(&*interaction); toggle && toggle->param) {
        action = MakeAction([param = toggle->param] {
            param->Set(!param->GetValue());
            return param->GetValue() ? "On" : "Off"; // the change may have been refused
        });
        FollowState(*toggle->param);
    } else if (const auto* momentary = std::get_if<Momentary>(&*interaction); momentary && momentary->param) {
        handlers.onInteractionStarted = [param = momentary->param] { param->Set(true); };
        handlers.onInteractionEnded = [param = momentary->param] { param->Set(false); };
        FollowState(*momentary->param);
    } else if (const auto* radio = std::get_if<Radio>(&*interaction); radio && radio->param) {
        action = MakeAction([param = radio->param] {
            param->Set(true);
            return "";
        });
        FollowState(*radio->param);
    } else if (const auto* push = std::get_if<PushButton>(&*interaction)) {
        // Reported first, as the function may close the view.
        action = [report = MakeAction([] { return ""; }), act = push->action] {
            report();
            if (act)
                act();
        };
    }
    drawn->SetHandlers(std::move(handlers));
}

} // namespace Kelvane
