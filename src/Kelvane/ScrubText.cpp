#include "Kelvane/ScrubText.h"

#include "Canvas/UI/Window.h"

#include <algorithm>
#include <cmath>

namespace Kelvane {

using namespace ScrubTextProperties;

namespace {

std::uint64_t GetModifiers(const Event& event) {
    const auto* keys = event.Get<ModifierEvent>();
    return keys ? keys->modifiers : 0;
}

} // namespace

void UpdatesReadout::Changed(ScrubText& view) { view.UpdateReadoutFormat(); }

void TextColor::Changed(ScrubText& view, const Color& color) { view.SetTextColor(color); }

void ScrubTextProperties::Font::Changed(ScrubText& view, const Typeface& font) { view.SetFont(font); }

Parsed<::Controller::FloatParam*> ScrubTextProperties::Controller::Default() {
    return FloatControllerPropertyType::Read("range(0,100)", nullptr)
        .value_or(Parsed<::Controller::FloatParam*>());
}

void ScrubTextProperties::Controller::Changed(ScrubText& view) { view.BindController(); }

ScrubText::ScrubText(const Rect& viewFrame)
    : Primitive::EditText(viewFrame),
      HasProperties<ScrubText, ScrubTextProperties::All>(*this),
      HasFlexItemProperties<ScrubText>(*this),
      HasUIControlProperties<ScrubText>(*this) {
    SetEditTrigger(EditTrigger::DoubleClick);
    SetTextColor(GetProperty<TextColor>(*this));
}

ScrubText::~ScrubText() { controllerConnection.Disconnect(); }

void ScrubText::Init() {
    SetHandlers(Handlers{
        [this] { return BeginEdit(); }, [this](const std::string& newText) { CommitEdit(newText); }, {}});
    BindController();
    GetBackingWindow().wantsMouseMoves = true;
}

::Controller::FloatParam* ScrubText::GetParam() const {
    return GetProperty<ScrubTextProperties::Controller>(*this);
}

void ScrubText::BindController() {
    controllerConnection.Disconnect();
    if (auto* param = GetParam())
        controllerConnection =
            param->GetValueSignal().Connect(GetBackingWindow(), [this](float) { UpdateReadoutFormat(); });
    UpdateReadoutFormat();
}

void ScrubText::UpdateReadoutFormat() {
    const ReadoutFormat format{GetProperty<DisplayLeadingPlus>(*this),
                               GetProperty<ShowUnits>(*this),
                               true,
                               GetProperty<ReadoutDecimalPlaces>(*this),
                               {},
                               GetProperty<Scale>(*this),
                               readoutFormatter};
    position = UpdateReadout(GetParam(), this, format);
}

void ScrubText::SetReadoutFormatter(ReadoutFormatter formatter) {
    readoutFormatter = std::move(formatter);
    UpdateReadoutFormat();
}

void ScrubText::SetInlineEditTextProvider(std::function<std::string(int)> provider) {
    editTextProvider = std::move(provider);
    UpdateReadoutFormat();
}

void ScrubText::SetInlineEditInterpreter(Interpreter newInterpreter) {
    interpreter = std::move(newInterpreter);
}

void ScrubText::Draw(DrawContext& context, const Rect& viewBounds) {
    DrawBackground(context, GetProperty<BackgroundColor>(*this), GetProperty<BorderColor>(*this));
    Primitive::EditText::Draw(context, viewBounds);
}

void ScrubText::MouseDown(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    auto* param = GetParam();
    if (mouse && mouse->clickCount == 2) {
        Primitive::EditText::MouseDown(event);
    } else if (!GetProperty<EnableScrub>(*this) || !param) {
        event.ignored = true;
    } else if (GetModifiers(event) & Modifiers::Option) {
        param->ResetToDefault();
    } else {
        dragAnchor = mouse ? std::optional(mouse->position) : std::nullopt;
        grab.reset(); // else it would end the new gesture
        grab = ::Controller::MakeSharedGrabbedParamHandle(*param);
    }
}

void ScrubText::MoveTo(float newPosition) {
    if (!std::isfinite(newPosition))
        return;
    position = std::clamp(newPosition, 0.f, 1.f);
    SetPosition(GetParam(), position, GetProperty<Scale>(*this));
}

void ScrubText::MouseMoved(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    if (!dragAnchor || !mouse || mouse->button != 0)
        return;
    // From the last move, so that past its end the value turns back at once.
    const float way = std::exchange(*dragAnchor, mouse->position).y - mouse->position.y;
    MoveTo(position + 0.01f * GetProperty<Sensitivity>(*this) * way);
}

void ScrubText::MouseUp(const Event& event) {
    const auto alive = weak_from_this();
    const bool wasDragged = std::exchange(dragAnchor, std::nullopt).has_value();
    grab.reset();
    if (wasDragged)
        ReportInteractionFinished(GetText());
    if (!alive.expired())
        Primitive::EditText::MouseUp(event); // may open the text field
}

void ScrubText::ScrollWheel(const Event& event) {
    if (!GetProperty<EnableScrub>(*this)) {
        event.ignored = true;
        return;
    }
    const auto* scroll = event.Get<ScrollEvent>();
    if (!scroll)
        return;
    const auto modifiers = GetModifiers(event);
    float step = scroll->deltaY * 0.0005f / GetProperty<Sensitivity>(*this);
    if (modifiers & Modifiers::Shift)
        step *= 10;
    if (modifiers & (Modifiers::Command | Modifiers::Control))
        step *= 0.1f;
    MoveTo(position + step);
}

std::string ScrubText::BeginEdit() {
    const auto* param = GetParam();
    editOriginalText = editTextProvider && param
                           ? editTextProvider(static_cast<int>(param->GetValue()))
                           : GetTextForEditing(GetParam(), GetProperty<InlineEditDecimalPlaces>(*this));
    return editOriginalText;
}

void ScrubText::CommitEdit(const std::string& newText) {
    std::optional<TypedValue> value;
    if (!interpreter)
        value = ReadTypedValue(GetParam(), newText);
    else if (const auto number = interpreter(newText))
        value = *number;
    if (value && !IsSameEntry(newText, editOriginalText))
        SetTypedValue(GetParam(), *value);
}

Platform::AccessibleControl ScrubText::Describe() {
    auto control = EditText::Describe();
    control.role = Platform::AccessibleRole::Slider;
    control.range = DescribeRange(GetParam());
    return control;
}

bool ScrubText::KeyDown(const Event& event) { return HandleValueKeyDown(handledKeys, event, GetParam()); }

bool ScrubText::KeyUp(const Event& event) { return HandleValueKeyUp(handledKeys, event, this); }

} // namespace Kelvane
