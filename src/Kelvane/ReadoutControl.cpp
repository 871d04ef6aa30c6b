#include "Kelvane/ReadoutControl.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/SimpleTimer.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/Clock.h"

#include <type_traits>

namespace Kelvane {

using namespace ReadoutControlProperties;

namespace {

using namespace std::chrono_literals;

constexpr auto EnterDelay = 250ms, ExitDelay = 100ms;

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
    control.ApplyDisplayState(control.displayState);
}

void LabelTextColor::Changed(ReadoutControl& control) { control.ApplyTextColor(); }

void LabelFont::Changed(ReadoutControl& control) { control.ApplyFonts(); }

void UpdatesReadout::Changed(ReadoutControl& control) { control.UpdateReadoutFormat(); }

Parsed<EnumOrFloatController> ReadoutControlProperties::Controller::Default() {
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

ReadoutControl::~ReadoutControl() {
    controllerConnection.Disconnect();
    // Others may hold these for a little longer.
    drawn->SetHandlers({});
    readout->SetHandlers({});
}

void ReadoutControl::Init() {
    drawn->SetHandlers(
        {[this] { BeginDrag(); },
         [this](float position) { SetPosition(GetController(), position, GetProperty<Scale>(*this)); },
         [this] {
             ResetToDefault(GetController());
             OnInteractionFinished(readout->GetText());
         },
         [this] { EndDrag(); }});
    readout->SetHandlers(Primitive::EditText::Handlers{[this] { return BeginEdit(); },
                                                       [this](const std::string& text) { CommitEdit(text); },
                                                       [this] { EndUse(); }});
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
    AddChild(drawn);
}

EnumOrFloatController ReadoutControl::GetController() const {
    return GetProperty<ReadoutControlProperties::Controller>(*this);
}

void ReadoutControl::BindController() {
    controllerConnection.Disconnect();
    std::visit(
        [this](auto* param) {
            if (param)
                controllerConnection = param->GetValueSignal().Connect(
                    GetBackingWindow(), [this](const auto&) { UpdateReadoutFormat(); });
        },
        GetController());
    UpdateReadoutFormat();
}

void ReadoutControl::UpdateReadoutFormat() {
    const ReadoutFormat format{GetProperty<DisplayLeadingPlus>(*this),
                               GetShowUnits(),
                               GetSpaceBeforeUnits(),
                               GetProperty<ReadoutDecimalPlaces>(*this),
                               GetProperty<ReadoutPrecision>(*this),
                               GetProperty<Scale>(*this),
                               readoutFormatter};
    drawn->SetValue(UpdateReadout(GetController(), readout.get(), format));
}

void ReadoutControl::SetReadoutFormatter(ReadoutFormatter formatter) {
    readoutFormatter = std::move(formatter);
    UpdateReadoutFormat();
}

void ReadoutControl::SetEditTextFormatter(std::function<std::string(unsigned)> formatter) {
    editTextFormatter = std::move(formatter);
}

void ReadoutControl::SetEditTextParser(std::function<std::optional<TypedValue>(const std::string&)> parser) {
    editTextParser = std::move(parser);
}

void ReadoutControl::ApplyTextColor() {
    for (auto* text : {label.get(), static_cast<Primitive::Label*>(readout.get())})
        text->SetTextColor(GetProperty<LabelTextColor>(*this));
}

void ReadoutControl::ApplyFonts() {
    for (auto* text : {label.get(), static_cast<Primitive::Label*>(readout.get())})
        text->SetFont(GetProperty<LabelFont>(*this));
}

bool ReadoutControl::GetShowUnits() const { return GetProperty<ShowUnits>(*this); }

void ReadoutControl::RunAfter(Timer& timer, std::chrono::milliseconds delay, std::function<void()> action) {
    // The first tick comes at once, the next one when the time is over.
    const auto start = Platform::Clock::GetMilliseconds();
    timer = std::make_unique<UI::SimpleTimer>(
        [&timer, delay, start, act = std::move(action)] {
            if (Platform::Clock::GetMilliseconds() - start < delay.count() / 2)
                return;
            const auto run = act;
            timer.reset(); // and with it what this holds
            run();
        },
        static_cast<std::uint32_t>(delay.count()), false, GetCodeToken(*this));
}

void ReadoutControl::UpdateDisplayState() {
    const auto state = inUse ? DisplayState::Active : hovered ? DisplayState::Hover : DisplayState::Normal;
    if (std::exchange(displayState, state) != state)
        ApplyDisplayState(state);
}

void ReadoutControl::MouseEntered(const Event&) {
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

void ReadoutControl::BeginUse() {
    inUse = true;
    releaseTimer.reset();
    UpdateDisplayState();
}

void ReadoutControl::EndUse() {
    RunAfter(releaseTimer, releaseDelay, [this] {
        inUse = false;
        UpdateDisplayState();
    });
}

void ReadoutControl::BeginDrag() {
    grab = {}; // else the old handle would end the new gesture
    std::visit(
        [this](auto* param) {
            if (param)
                grab = ::Controller::MakeSharedGrabbedParamHandle(*param);
        },
        GetController());
    BeginUse();
}

void ReadoutControl::EndDrag() {
    grab = {};
    EndUse();
    OnInteractionFinished(readout->GetText());
}

std::string ReadoutControl::BeginEdit() {
    BeginUse();
    const auto controller = GetController();
    auto* const* number = std::get_if<::Controller::FloatParam*>(&controller);
    editOriginalText = editTextFormatter && number && *number
                           ? editTextFormatter(static_cast<unsigned>(static_cast<int>((*number)->GetValue())))
                           : GetTextForEditing(controller, GetProperty<InlineEditDecimalPlaces>(*this));
    return editOriginalText;
}

void ReadoutControl::CommitEdit(const std::string& text) {
    const auto value = editTextParser ? editTextParser(text) : ReadTypedValue(GetController(), text);
    const auto alive = weak_from_this();
    if (value && !IsSameEntry(text, editOriginalText))
        SetTypedValue(GetController(), *value);
    if (!alive.expired())
        EndUse();
}

Platform::AccessibleControl ReadoutControl::Describe() {
    auto control = UIControl::Describe();
    control.role = Platform::AccessibleRole::Slider;
    if (!label->GetText().empty())
        control.name = label->GetText();
    control.valueText = readout->GetText();
    control.press = [this] { readout->BeginEditing(); };
    control.range = DescribeRange(GetController());
    return control;
}

bool ReadoutControl::KeyDown(const Event& event) {
    return HandleValueKeyDown(handledKeys, event, GetController());
}

bool ReadoutControl::KeyUp(const Event& event) { return HandleValueKeyUp(handledKeys, event, readout.get()); }

} // namespace Kelvane
