/*
 * Combines a drawn control, an editable readout and a label, and decides which display state they
 * are in. Mouse events set hovered, drags and edits set inUse, and UpdateDisplayState derives the
 * state from both and passes changes to the subclass through ApplyDisplayState. Timers delay most
 * of these changes. Init has to follow construction, because it connects the handlers and the
 * controller; the destructor undoes both.
 */
#include "Kelvane/ReadoutControl.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/Clock.h"

namespace Kelvane {

using namespace ReadoutControlProperties;

namespace {

using namespace std::chrono_literals;

// A mouse that passes over in less than the enter delay changes nothing, as leaving drops the
// pending enter timer.
constexpr auto EnterDelay = 250ms, ExitDelay = 100ms;

// Null as long as the window has no frame or the frame has no canvas.
std::shared_ptr<UI::CanvasUICodeToken> GetCodeToken(const View& view) {
    const auto* frame = view.GetBackingWindow().GetFrame();
    return frame && frame->GetCanvas() ? frame->GetCanvas()->GetCodeToken() : nullptr;
}

} // namespace

void TextImageSpacing::Changed(ReadoutControl& control, float spacing) {
    control.drawn->GetFlex().SetMargin(FlexEdge::Bottom, spacing);
}

void Sensitivity::Changed(ReadoutControl& control, float sensitivity) {
    control.drawn->SetSensitivity(sensitivity);
}

void LabelText::Changed(ReadoutControl& control, const std::string& text) {
    control.label->SetText(text);
    // UpdateDisplayState acts only when the state changes, so the current state is applied again
    // by hand for the new text.
    control.ApplyDisplayState(control.displayState);
}

void LabelTextColor::Changed(ReadoutControl& control) { control.ApplyTextColor(); }

void LabelFont::Changed(ReadoutControl& control) { control.ApplyFonts(); }

Parsed<EnumOrFloatController> ReadoutControlProperties::Controller::Default() {
    // If the range can't be read, the default is an empty controller value.
    return EnumOrFloatControllerPropertyType::Read("range(0,100)", nullptr)
        .value_or(Parsed<EnumOrFloatController>());
}

void ReadoutControlProperties::Controller::Changed(ReadoutControl& control) { control.BindController(); }

ReadoutControl::ReadoutControl(const Rect& viewFrame, std::shared_ptr<Primitive::ValueControl> drawnControl)
    : FlexItemView(viewFrame),
      drawn(std::move(drawnControl)),
      readout(MakeView<Primitive::EditText>(DefaultFrame)),
      label(MakeView<Primitive::Label>(DefaultFrame)) {
    readout->SetEditTrigger(EditTrigger::DoubleClick);
}

// The handlers of the drawn control hold a plain pointer to this object, so they have to be gone
// before it is.
ReadoutControl::~ReadoutControl() {
    UnbindController();
    // Others may hold these parts for a little longer.
    drawn->SetHandlers({});
    readout->SetHandlers({});
}

void ReadoutControl::Init() {
    // The lambdas capture this and not a shared pointer; since this object owns the drawn control,
    // a shared one would keep both alive forever.
    drawn->SetHandlers({[this] { BeginDrag(); }, [this](float position) { MoveTo(position); },
                        [this] { ResetValue(); }, [this] { EndDrag(); }});
    ConnectReadout();
    BindController();
    drawn->SetSensitivity(GetProperty<Sensitivity>(*this));
    label->SetText(GetProperty<LabelText>(*this));
    ApplyTextColor();
    GetBackingWindow().wantsMouseMoves = true;
    GetFlex().SetAlignItems(FlexAlignment::Center);
    GetFlex().SetJustifyContent(JustifyContent::Center);
    GetFlex().SetFlexDirection(FlexDirection::Column);
    drawn->GetFlex().SetMargin(FlexEdge::Bottom, GetProperty<TextImageSpacing>(*this));
    label->GetFlex().SetFlexGrow(0);
    readout->GetFlex().SetFlexGrow(0);
    // Only the drawn control becomes a child here. The label and the readout are left to
    // ApplyDisplayState.
    AddChild(drawn);
}

EnumOrFloatController ReadoutControl::GetController() const {
    return GetProperty<ReadoutControlProperties::Controller>(*this);
}

void ReadoutControl::ShowPosition(float position) {
    // The step comes from the current controller each time and is set before the value that
    // depends on it.
    drawn->SetSmallestStep(GetStepBetweenChoices(GetController()));
    drawn->SetValue(position);
}

void ReadoutControl::ApplyTextColor() {
    // The list needs one pointer type, hence the cast of the readout to its base.
    for (auto* text : {label.get(), static_cast<Primitive::Label*>(readout.get())})
        text->SetTextColor(GetProperty<LabelTextColor>(*this));
}

void ReadoutControl::ApplyFonts() {
    for (auto* text : {label.get(), static_cast<Primitive::Label*>(readout.get())})
        text->SetFont(GetProperty<LabelFont>(*this));
}

// The callback refers to the timer itself, so the timer passed in has to be a member and not a
// local variable.
void ReadoutControl::RunAfter(Timer& timer, std::chrono::milliseconds delay, std::function<void()> action) {
    // The first tick comes at once, the next one when the time is over.
    const auto start = Platform::Clock::GetMilliseconds();
    timer = std::make_unique<UI::SimpleTimer>(
        [&timer, delay, start, act = std::move(action)] {
            // Half the delay separates the two ticks: of 250 ms, a tick at 0 is below 125 and
            // ignored, while one near 250 passes even if it comes a little early.
            if (Platform::Clock::GetMilliseconds() - start < delay.count() / 2)
                return;
            // Resetting the timer destroys this lambda and its captures, so the action is copied
            // to a local first and nothing captured may be used afterwards. Running it last also
            // lets it start the same timer anew.
            const auto run = act;
            timer.reset(); // and with it what this holds
            run();
        },
        static_cast<std::uint32_t>(delay.count()), false, GetCodeToken(*this));
}

void ReadoutControl::UpdateDisplayState() {
    // Use outranks the mouse: a drag that leaves the control keeps it Active.
    const auto state = inUse ? DisplayState::Active : hovered ? DisplayState::Hover : DisplayState::Normal;
    // The new state is stored before ApplyDisplayState runs, so GetDisplayState already returns it
    // there.
    if (std::exchange(displayState, state) != state)
        ApplyDisplayState(state);
}

void ReadoutControl::MouseEntered(const Event&) {
    // A mouse that comes back within the exit delay keeps hovered set.
    exitTimer.reset();
    RunAfter(enterTimer, EnterDelay, [this] {
        hovered = true;
        UpdateDisplayState();
    });
}

void ReadoutControl::MouseExited(const Event&) {
    enterTimer.reset();
    RunAfter(exitTimer, ExitDelay, [this] {
        hovered = false;
        UpdateDisplayState();
    });
}

// No event says that the mouse has left when the view changes its window.
void ReadoutControl::ViewWillMoveToWindow(const std::shared_ptr<Window>&) {
    // Without these resets, a pending enter could set hovered again after the move. inUse isn't
    // touched, so a control in use stays Active.
    enterTimer.reset();
    exitTimer.reset();
    hovered = false;
    UpdateDisplayState();
}

void ReadoutControl::BeginUse() {
    inUse = true;
    // Drops the release still pending from an earlier use, which would otherwise end the Active
    // state in the middle of a new drag.
    releaseTimer.reset();
    UpdateDisplayState();
}

void ReadoutControl::EndUse() {
    // inUse stays true until the delay is over, so the readout can still be read after letting go.
    RunAfter(releaseTimer, releaseDelay, [this] {
        inUse = false;
        UpdateDisplayState();
    });
}

void ReadoutControl::BeginDrag() {
    // Holds the control until the method returns, in case the gesture makes its last owner let go.
    const auto keepAlive = shared_from_this();
    BeginGesture();
    BeginUse();
}

void ReadoutControl::EndDrag() {
    const auto keepAlive = shared_from_this();
    EndGesture();
    EndUse();
    // The text is read only after the gesture has ended, and the subclass is told while keepAlive
    // still holds the control.
    OnInteractionFinished(readout->GetText());
}

void ReadoutControl::ResetValue() {
    const auto keepAlive = shared_from_this();
    ResetToDefault(GetController());
    // Reports the text as after a drag, but this method calls neither BeginUse nor EndUse.
    OnInteractionFinished(readout->GetText());
}

Platform::AccessibleControl ReadoutControl::Describe() {
    auto control = UIControl::Describe();
    control.role = Platform::AccessibleRole::Slider;
    // With an empty label, the name from UIControl stays.
    if (!label->GetText().empty())
        control.name = label->GetText();
    control.valueText = readout->GetText();
    // Captures this without owning it, so it mustn't be called once the control is gone.
    control.press = [this] { readout->BeginEditing(); };
    control.range = DescribeRange(GetController());
    return control;
}

} // namespace Kelvane
