// Shows a control or a readout for one value of the running plug-in, if there is one for its type.
#pragma once

#include "Kelvane/DebugEditor/EditorViews.h"
#include "Kelvane/FlexView.h"
#include "Kelvane/Property/ControllerTypes.h"

namespace KelvaneAudio {

// A std::any can't hold another one as it is.
struct HeldValue {
    Controller::KVCAny value;
};

// Texts name a value by its key path.
struct KVCAnyPropertyType : Kelvane::ControllerType<KVCAnyPropertyType, HeldValue> {
    static std::string Key() { return "Controller::KVCAny"; }

    static std::optional<HeldValue> Find(const Controller::KVCAny& value) {
        return value.has_value() ? std::optional(HeldValue{value}) : std::nullopt;
    }

    static void AddDesignAid(Kelvane::PropertyTypeInfo&) {} // any value fits
};

class DebugEditor;

namespace DebugEditorProperties {

struct ShownValue : Kelvane::PropertyDefinition<ShownValue, KVCAnyPropertyType, "Value"> {
    static void Changed(DebugEditor& editor);
};

} // namespace DebugEditorProperties

class DebugEditor
    : public Kelvane::FlexItemView,
      public Kelvane::HasProperties<DebugEditor, Kelvane::PropertyList<DebugEditorProperties::ShownValue>> {
public:
    explicit DebugEditor(const Kelvane::Rect& viewFrame = {});

    void Init() override;

    void SetValue(const Controller::KVCAny& value);

    // The new creator is asked before the others.
    void AddEditorViewCreator(EditorViewCreator creator);

private:
    friend struct DebugEditorProperties::ShownValue;

    void UpdateEditorView();

    std::vector<EditorViewCreator> creators;
    std::shared_ptr<Kelvane::View> editorView;
    std::unique_ptr<Tracker> valueTracker;
};

} // namespace KelvaneAudio
