// What the context does for an editor.
#include "Canvas/UI/Canvas.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"
#include "Product/Context/MaskingSource.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Context/ReverbAssistant.h"

namespace OrvelReverb {

// Until this has stored a canvas, ShowKeys, HideKeys and OpenDebugEditor do nothing.
void OrvelReverbContext::RegisterViews(UI::Canvas& editorCanvas) {
    canvas = &editorCanvas;
    if (editorFunctions.registerViews)
        editorFunctions.registerViews(editorCanvas);
}

void OrvelReverbContext::OnEditorOpened() {
    isEditorOpen = true;
    // Made when an editor first opens and kept when it closes, so later openings find the same
    // assistant.
    if (!assistant)
        assistant = std::make_unique<ReverbAssistant>(*values);
    // Needs the flag set above, or it would add nothing.
    ShowKeys();
    if (maskingSource)
        maskingSource->OnEditorOpened();
}

void OrvelReverbContext::OnEditorClosed() {
    isEditorOpen = false;
    HideKeys();
    if (maskingSource)
        maskingSource->OnEditorClosed();
}

// Adds all values except the elements, which the editor's window adds itself.
void OrvelReverbContext::ShowKeys() {
    if (!canvas || !isEditorOpen)
        return;
    for (const auto& [key, object] : *values)
        if (key != "dsp")
            canvas->AddKVCObject(key, object);
}

void OrvelReverbContext::HideKeys() {
    // Unlike ShowKeys, this doesn't ask whether the editor is open, because OnEditorClosed clears
    // that flag before it calls here. The keys skipped are the same as in ShowKeys, so what was
    // added is what gets removed.
    if (!canvas)
        return;
    for (const auto& [key, object] : *values)
        if (key != "dsp")
            canvas->RemoveKVCObjects(key);
}

void OrvelReverbContext::OpenDebugEditor() {
    if (canvas && GetPlugin()->GetEditor().IsOpen() && editorFunctions.openDebugEditor)
        editorFunctions.openDebugEditor(*canvas, *GetPlugin());
}

} // namespace OrvelReverb
