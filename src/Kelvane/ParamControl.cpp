/*
 * Keeps the readout and the drawn position of a control in step with its parameter, and carries
 * typed texts, drags and keys back to it. Changes of the value, the format and the formatter meet
 * in UpdateReadoutFormat, which asks GetController anew each time. An edit runs from BeginEdit,
 * which remembers the text it offers, to CommitEdit, which compares the entry with it. A drag goes
 * through BeginGesture, MoveTo and EndGesture.
 */
#include "Kelvane/ParamControl.h"

#include "Canvas/UI/Window.h"
#include "Kelvane/ControlPosition.h"
#include "Kelvane/Primitive/EditText.h"
#include "Kelvane/View.h"

#include <algorithm>

namespace Kelvane {

using namespace ParamControlProperties;

void UpdatesReadout::Changed(ParamControl& control) { control.UpdateReadoutFormat(); }

// The class isn't derived from View, so this is a cross cast. It throws std::bad_cast if the
// derived class isn't a view as well.
View& ParamControl::GetView() { return dynamic_cast<View&>(*this); }

const HasPropertiesBase& ParamControl::GetProperties() const {
    return dynamic_cast<const HasPropertiesBase&>(*this);
}

bool ParamControl::GetShowUnits() const { return GetProperty<ShowUnits>(GetProperties()); }

void ParamControl::ConnectReadout() {
    GetReadout().SetHandlers(Primitive::EditText::Handlers{
        [this] { return BeginEdit(); }, [this](const std::string& text) { CommitEdit(text); },
        [this] { OnEditEnded(); }});
}

void ParamControl::BindController() {
    // Drop the old connection before looking at the new parameter: a null one makes no connection,
    // and the former parameter would go on updating the readout.
    controllerConnection.Disconnect();
    std::visit(
        [this](auto* param) {
            if (param)
                controllerConnection = param->GetValueSignal().Connect(
                    GetView().GetBackingWindow(), [this](const auto&) { UpdateReadoutFormat(); });
        },
        GetController());
    UpdateReadoutFormat();
}

void ParamControl::UpdateReadoutFormat() {
    const auto& properties = GetProperties();
    const ReadoutFormat format{GetProperty<DisplayLeadingPlus>(properties),
                               GetShowUnits(),
                               GetSpaceBeforeUnits(),
                               GetProperty<ReadoutDecimalPlaces>(properties),
                               GetProperty<ReadoutPrecision>(properties),
                               GetProperty<Scale>(properties),
                               readoutFormatter};
    // One call writes the text and yields the position, so both come from the same reading of the
    // parameter.
    ShowPosition(UpdateReadout(GetController(), &GetReadout(), format));
}

void ParamControl::SetReadoutFormatter(ReadoutFormatter formatter) {
    readoutFormatter = std::move(formatter);
    UpdateReadoutFormat();
}

void ParamControl::SetInlineEditTextProvider(EditTextProvider provider) {
    editTextProvider = std::move(provider);
    UpdateReadoutFormat();
}

// Needs no refresh, unlike the two setters above, since the interpreter is used only when an edit
// is committed.
void ParamControl::SetInlineEditInterpreter(EditInterpreter interpreter) {
    editInterpreter = std::move(interpreter);
}

void ParamControl::BeginGesture() {
    EndGesture(); // else the old handle would end the new gesture
    std::visit(
        [this](auto* param) {
            // With a null parameter the grab stays empty, as EndGesture has left it.
            if (param)
                grab = ::Controller::MakeSharedGrabbedParamHandle(*param);
        },
        GetController());
}

void ParamControl::MoveTo(float position) {
    SetPosition(GetController(), position, GetProperty<Scale>(GetProperties()));
}

// Measures with the decimal places of the editor, not those of the readout, because the result
// makes room for the text being edited. Without texts it is 0.
float ParamControl::MeasureWidestText() {
    float width = 0;
    for (const auto& text :
         GetTextsOfRange(GetController(), GetProperty<InlineEditDecimalPlaces>(GetProperties())))
        width = std::max(width, GetReadout().MeasureText(text));
    return width;
}

std::string ParamControl::BeginEdit() {
    OnEditBegan();
    GetReadout().SetRoomForText(MeasureWidestText());
    const auto controller = GetController();
    // The pointer from get_if points into the local controller, so the copy has to stay alive
    // while it is used. It is null when the controller isn't a number, and the parameter that it
    // points to may be null too; both are tested below.
    auto* const* number = std::get_if<::Controller::FloatParam*>(&controller);
    editOriginalText =
        editTextProvider && number && *number
            ? editTextProvider(static_cast<int>((*number)->GetValue()))
            : GetTextForEditing(controller, GetProperty<InlineEditDecimalPlaces>(GetProperties()));
    return editOriginalText;
}

void ParamControl::CommitEdit(const std::string& text) {
    // Setting the value may take the view out of its window and release the last reference to it.
    // This one keeps the object alive until OnEditEnded has returned.
    const auto keepAlive = GetView().shared_from_this();
    // Unchanged texts don't reach an interpreter, since it may set values itself.
    if (!IsSameEntry(text, editOriginalText)) {
        // An empty result sets nothing, which lets an interpreter that has set the values itself
        // return std::nullopt.
        const auto value = editInterpreter ? editInterpreter(text) : ReadTypedValue(GetController(), text);
        if (value)
            SetTypedValue(GetController(), *value);
    }
    OnEditEnded();
}

// Shares handledKeys with KeyUp, so that a release can be matched to the press that was used here.
bool ParamControl::KeyDown(const Event& event) {
    return HandleValueKeyDown(handledKeys, event, GetController());
}

bool ParamControl::KeyUp(const Event& event) { return HandleValueKeyUp(handledKeys, event, &GetReadout()); }

} // namespace Kelvane
