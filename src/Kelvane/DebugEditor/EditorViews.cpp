/*
 * Makes the views for single values. The Make functions take the object that a value points to and
 * tie a view to it: readouts follow a reporter, while the knob, the pop-up and the toggle get the
 * address of their parameter, which must last as long as they use it. MakeStandardCreators wraps
 * these functions by type, so that a value of another type yields null and the next creator can be
 * asked.
 */
#include "Kelvane/DebugEditor/EditorViews.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Button.h"
#include "Kelvane/Knob.h"
#include "Kelvane/PopUpButton.h"
#include "Kelvane/Primitive/Label.h"

namespace KelvaneAudio {

namespace {

using Kelvane::MakeView, Kelvane::SetProperty, Kelvane::View;
using ViewPointer = std::shared_ptr<View>;
namespace Interactions = Kelvane::ButtonInteractions;

constexpr Kelvane::Color White{1, 1, 1, 1};

std::string FormatValue(const String& value) { return value.GetBytes(); }

std::string FormatValue(const std::string& value) { return value; }

template <typename Number>
std::string FormatValue(Number value) {
    // Floats get six decimals, 0.5 giving 0.500000, and a bool becomes 0 or 1.
    return std::to_string(value);
}

template <typename T>
class ValueReadout : public Kelvane::Primitive::Label {
public:
    explicit ValueReadout(Controller::ValueReporter<T>& reporter) : Label(Kelvane::DefaultFrame) {
        SetTextColor(White);
        Controller::Follow(tracker, &reporter, [this](const T& value) { SetText(FormatValue(value)); });
    }

private:
    // The callback above uses this, so the following has to end with the readout: as a member, the
    // tracker is destroyed before the Label base.
    Tracker tracker;
};

template <typename T>
ViewPointer MakeReadout(Controller::ValueReporter<T>& reporter) {
    return MakeView<ValueReadout<T>>(reporter);
}

ViewPointer MakeLabel(std::string& text) {
    const auto label = MakeView<Kelvane::Primitive::Label>(Kelvane::DefaultFrame);
    // A plain string reports no changes, so the text is set once and not followed.
    label->SetText(text);
    label->SetTextColor(White);
    return label;
}

ViewPointer MakeKnob(Controller::FloatParam& param) {
    namespace Properties = Kelvane::KnobProperties;
    const auto knob = MakeView<Kelvane::Knob>(Kelvane::DefaultFrame);
    // Without the image the knob still gets its parameter and its label colour.
    if (const auto image = Kelvane::Image::Load("UI/png/knobs/knob.png", Kelvane::ImageLoadMode::Immediate))
        SetProperty<Properties::SpriteSheet>(*knob, Kelvane::SpriteSheet{129, 43, 43, image.GetValue()});
    SetProperty<Properties::Controller>(*knob, &param);
    SetProperty<Properties::LabelTextColor>(*knob, White);
    return knob;
}

ViewPointer MakePopUp(Controller::EnumParam& param) {
    const auto button = MakeView<Kelvane::PopUpButton>(Kelvane::DefaultFrame);
    SetProperty<Kelvane::PopUpButtonProperties::Controller>(*button, &param);
    button->GetFlex().SetHeight(20);
    return button;
}

ViewPointer MakeButton(Kelvane::ButtonInteraction interaction) {
    const auto button = MakeView<Kelvane::Button>(Kelvane::DefaultFrame);
    SetProperty<Kelvane::ButtonProperties::Interaction>(*button, std::move(interaction));
    return button;
}

ViewPointer MakeToggle(Controller::BoolParam& param) { return MakeButton(Interactions::Toggle{&param}); }

ViewPointer MakeActionButton(const std::function<void()>& action) {
    auto button = MakeButton(Interactions::PushButton{action});
    // MakeButton returns a plain View pointer, but what it makes is a Button, so the cast holds.
    SetProperty<Kelvane::ButtonProperties::Text>(static_cast<Kelvane::Button&>(*button), "Engage");
    return button;
}

} // namespace

std::vector<EditorViewCreator> MakeStandardCreators() {
    using Controller::ValueReporter;
    // The list is asked from its end, so an object that is both a ValueReporter of float and a
    // FloatParam gets the knob, not the readout. Types held as plain pointers must match exactly,
    // which is why the const function has an entry of its own.
    return {MakeEditorViewCreator<std::string>(MakeLabel),
            MakeEditorViewCreator<ValueReporter<String>>(MakeReadout<String>),
            MakeEditorViewCreator<ValueReporter<std::string>>(MakeReadout<std::string>),
            MakeEditorViewCreator<ValueReporter<float>>(MakeReadout<float>),
            MakeEditorViewCreator<ValueReporter<bool>>(MakeReadout<bool>),
            MakeEditorViewCreator<ValueReporter<unsigned>>(MakeReadout<unsigned>),
            MakeEditorViewCreator<ValueReporter<int>>(MakeReadout<int>),
            MakeEditorViewCreator<Controller::FloatParam>(MakeKnob),
            MakeEditorViewCreator<Controller::EnumParam>(MakePopUp),
            MakeEditorViewCreator<Controller::BoolParam>(MakeToggle),
            MakeEditorViewCreator<std::function<void()>>(MakeActionButton),
            MakeEditorViewCreator<const std::function<void()>>(MakeActionButton)};
}

} // namespace KelvaneAudio
