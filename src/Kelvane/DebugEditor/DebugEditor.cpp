/*
 * Keeps one child view that fits the value shown. SetValue only stores the value as a property;
 * the property's hook, Changed, then calls UpdateEditorView, which drops the former child, asks
 * the creators and adds the view of the first that takes the value. The value's destruction leads
 * along the same path with an empty value.
 */
#include "Kelvane/DebugEditor/DebugEditor.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/DebugEditor/ReleaseLater.h"
#include "VyxBase/Util/DestructorObserver.h"

#include <ranges>

namespace KelvaneAudio {

namespace {

const Kelvane::RegisterPropertyTypes<Kelvane::OptionalProperty<KVCAnyPropertyType>> registration;

} // namespace

void DebugEditorProperties::ShownValue::Changed(DebugEditor& editor) { editor.UpdateEditorView(); }

DebugEditor::DebugEditor(const Kelvane::Rect& viewFrame)
    : FlexItemView(viewFrame),
      HasProperties<DebugEditor, Kelvane::PropertyList<DebugEditorProperties::ShownValue>>(*this),
      creators(MakeStandardCreators()) {}

void DebugEditor::Init() { GetFlex().SetFlexDirection(Kelvane::FlexDirection::Column); }

void DebugEditor::SetValue(const Controller::KVCAny& value) {
    Kelvane::SetProperty<DebugEditorProperties::ShownValue>(*this, HeldValue{value});
}

void DebugEditor::AddEditorViewCreator(EditorViewCreator creator) {
    creators.push_back(std::move(creator));
    // The new creator may take the value that is already shown, so its view is chosen anew.
    UpdateEditorView();
}

void DebugEditor::UpdateEditorView() {
    if (editorView) {
        editorView->RemoveFromParent();
        const UI::Frame* const uiFrame = GetBackingWindow().GetFrame();
        ReleaseLater(std::exchange(editorView, nullptr), uiFrame ? uiFrame->GetCanvas() : nullptr);
    }
    // A new tracker ends the watch on the former value, whose later destruction would otherwise
    // empty the editor.
    valueTracker = std::make_unique<Tracker>();
    const Controller::KVCAny value = Kelvane::GetProperty<DebugEditorProperties::ShownValue>(*this).value;
    for (const EditorViewCreator& create : std::views::reverse(creators))
        if ((editorView = create(value)))
            break;
    if (!editorView)
        return;
    AddChild(editorView);
    // Others may destroy the value, as happens to those of another instance.
    if (auto* const object = Controller::GetKVCObject<DestructorObserver>(value))
        object->GetDestroyedSignal().Connect(*valueTracker, [this] { SetValue({}); });
}

} // namespace KelvaneAudio
