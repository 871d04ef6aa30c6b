// The functions that LV2 hosts look up for the editor, each handed on to an Editor.
#include "Host/LV2/Editor.h"

#include <lv2/core/lv2_util.h>
#include <lv2/instance-access/instance-access.h>

#include <cstdio>
#include <cstring>
#include <exception>

namespace {

// Gives the host a null handle instead of an editor when the plug-in's instance isn't offered,
// when the URI is another plug-in's, or when the Editor's constructor throws. The widget is set on
// success alone.
LV2UI_Handle Instantiate(const LV2UI_Descriptor*, const char* pluginUri, const char*,
                         LV2UI_Write_Function write, LV2UI_Controller controller, LV2UI_Widget* widget,
                         const LV2_Feature* const* features) {
    auto* const plugin = static_cast<LV2Plugin*>(lv2_features_data(features, LV2_INSTANCE_ACCESS_URI));
    // The cast above checks nothing. That the host names this plug-in's URI is what tells that the
    // pointer is an LV2Plugin, so this comes before its first use.
    if (!plugin || std::strcmp(pluginUri, LV2Ports::uri) != 0)
        return nullptr;
    // lv2_features_data gives null for a feature that the host doesn't list, and EditorFeatures
    // passes that on.
    const EditorFeatures offered{
        write, controller, static_cast<const LV2UI_Resize*>(lv2_features_data(features, LV2_UI__resize)),
        static_cast<const LV2UI_Touch*>(lv2_features_data(features, LV2_UI__touch))};
    // The host calls through a C interface, which no exception may cross.
    try {
        auto* const editor =
            new Editor(plugin->GetEditorLink(), lv2_features_data(features, LV2_UI__parent), offered);
        *widget = editor->GetWidget();
        return editor;
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "%s: %s\n", LV2Ports::editorUri, exception.what());
        return nullptr;
    }
}

void CleanUp(LV2UI_Handle editor) { delete static_cast<Editor*>(editor); }

void OnPortEvent(LV2UI_Handle editor, std::uint32_t port, std::uint32_t size, std::uint32_t format,
                 const void* buffer) {
    // In LV2, format 0 stands for a single float at a control port. Anything else is ignored, and
    // the size is compared before the buffer is read.
    constexpr std::uint32_t plainFloat = 0;
    if (format == plainFloat && size == sizeof(float))
        static_cast<Editor*>(editor)->OnPortValue(port, *static_cast<const float*>(buffer));
}

int Idle(LV2UI_Handle editor) {
    // To the host, any result but 0 means that the window has been closed.
    constexpr int closed = 1;
    return static_cast<Editor*>(editor)->Idle() ? 0 : closed;
}

const void* GetExtension(const char* uri) {
    static constexpr LV2UI_Idle_Interface idle{Idle};
    return std::strcmp(uri, LV2_UI__idleInterface) == 0 ? &idle : nullptr;
}

constexpr LV2UI_Descriptor descriptor{LV2Ports::editorUri, Instantiate, CleanUp, OnPortEvent, GetExtension};

} // namespace

// Hosts count the index up from 0 until they get null, so this announces one editor.
LV2_SYMBOL_EXPORT const LV2UI_Descriptor* lv2ui_descriptor(std::uint32_t index) {
    return index == 0 ? &descriptor : nullptr;
}
