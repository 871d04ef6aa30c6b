/*
 * Answers the requests a host sends to a plug-in core, using one X11 window as the editor.
 * PluginCoreCallback casts the untyped record to the type its opcode implies, and passes editor
 * requests on to HandleEditor. The instance and the connection are globals shared by all the
 * functions here, so CreateInstance has to come before any request that reads the instance, and
 * Open before SetSize.
 */
#include "Host/Editor/FakeCore.h"

#include "PluginCore/PluginCoreCallback.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

// Defined empty so that one object can exist; only its address is handed out, as the handle of the
// instance.
class PluginCore {};

namespace {

FakeCore* instance = nullptr;
PluginCore core;
xcb_connection_t* connection = nullptr;

// The second parameter has a single value.
constexpr std::array<float, 3> maximums{100, 0, 100};

// The index is not checked, so the count must not exceed the three entries of maximums.
void Describe(const HostRecords::InfoList<HostParameterInfo>& list) {
    for (std::size_t i = 0; i < list.count; ++i) {
        list.infos[i] = {};
        list.infos[i].maximum = maximums[i];
    }
}

std::uint32_t OpenWindow(std::uintptr_t parent) {
    connection = xcb_connect(nullptr, nullptr);
    const auto window = xcb_generate_id(connection);
    const auto root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
    // With hasDeadWindow set, the caller gets an id that was generated but that no window was
    // created for.
    if (!instance->hasDeadWindow) {
        const auto pixels = instance->GetPixels(instance->size);
        const std::int32_t quarters = instance->scale.GetQuarters();
        xcb_create_window(connection, XCB_COPY_FROM_PARENT, window,
                          parent ? static_cast<xcb_window_t>(parent) : root, 0, 0,
                          static_cast<std::uint16_t>(pixels.width), static_cast<std::uint16_t>(pixels.height),
                          0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, 0, nullptr);
        xcb_change_property(connection, XCB_PROP_MODE_REPLACE, window, XCB_ATOM_RESOLUTION, XCB_ATOM_CARDINAL,
                            32, 1, &quarters);
    }
    // Requests are buffered, so without the flush the server might not know the window when
    // another connection uses its id.
    xcb_flush(connection);
    return window;
}

void SetWindowSize(const HostRecords::EditorSize& size) {
    instance->size = size;
    const auto pixels = instance->GetPixels(size);
    const std::int32_t values[] = {pixels.width, pixels.height};
    xcb_configure_window(connection, instance->window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         values);
    // The server handles a connection's requests in order, so this reply shows that the resize has
    // been processed. The reply is allocated by xcb and freed here.
    std::free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr)); // waits
}

// The size is recorded as stored only if the host answers 0. If the host sends SetSize during the
// call, the nested call resizes the window but returns here at once, which stops endless
// recursion.
void AskToStore(HostRecords::EditorSize size) {
    static bool isAsking = false; // which may set the size again
    if (std::exchange(isAsking, true))
        return;
    if (instance->CallHost(HostCall::ResizeEditor, &size) == 0)
        instance->stored = size;
    isAsking = false;
}

unsigned HandleEditor(HostRecords::Editor& request) {
    auto& window = instance->window;
    switch (request.request) {
    case HostRecords::Editor::Open:
        // One window at a time: a second Open is refused until Close has zeroed the id.
        if (window)
            return HostStatusNoEditor;
        instance->size = instance->stored = instance->initial;
        if (instance->hasEditor)
            window = OpenWindow(reinterpret_cast<std::uintptr_t>(request.parentView));
        return HostStatusOk;
    case HostRecords::Editor::Close:
        // Zeroing the id first makes a repeated Close, or one without a window, do nothing.
        if (std::exchange(window, 0))
            xcb_disconnect(connection); // the window goes with it
        return HostStatusOk;
    case HostRecords::Editor::GetView:
        request.nativeView = reinterpret_cast<void*>(std::uintptr_t(window));
        return HostStatusOk;
    case HostRecords::Editor::SetSize:
        // Emptied before it runs, so it fires once, ahead of the resize, even if it leads to
        // another SetSize.
        if (const auto beforeSize = std::exchange(instance->beforeSize, {}))
            beforeSize();
        SetWindowSize({request.width, request.height});
        AskToStore(instance->size);
        return HostStatusOk;
    case HostRecords::Editor::ConstrainSize:
        // Edits the record in place, each dimension on its own; smallest must not exceed largest.
        request.width = std::clamp(request.width, instance->smallest.width, instance->largest.width);
        request.height = std::clamp(request.height, instance->smallest.height, instance->largest.height);
        return HostStatusOk;
    default: return HostStatusNotServed;
    }
}

} // namespace

// The one instance of the process.
extern "C" __attribute__((visibility("default"))) FakeCore* GetFakeCore() { return instance; }

unsigned PluginCoreCallback(unsigned, unsigned opcode, unsigned, PluginCore*, void* record) {
    switch (HostOperation{opcode}) {
    case HostOperation::GetStaticInfo: {
        auto& info = *static_cast<PluginStaticInfo*>(static_cast<CoreStaticInfoParams*>(record)->result);
        // Read from a static member, so this works before an instance exists.
        info.editorWidth = FakeCore::initial.width;
        info.editorHeight = FakeCore::initial.height;
        return HostStatusOk;
    }
    case HostOperation::CreateInstance: {
        const auto& request = *static_cast<CreateInstanceRecord*>(record);
        instance = new FakeCore;
        instance->hook = request.hook;
        instance->host = request.hostInstance;
        *static_cast<PluginCore**>(request.staticInfo.result) = &core;
        return HostStatusOk;
    }
    case HostOperation::DeleteInstance: delete std::exchange(instance, nullptr); return HostStatusOk;
    case HostOperation::CountParameters:
        *static_cast<std::uint32_t*>(record) = maximums.size();
        return HostStatusOk;
    case HostOperation::DescribeParameters:
        Describe(*static_cast<HostRecords::InfoList<HostParameterInfo>*>(record));
        return HostStatusOk;
    case HostOperation::GetParameter: {
        auto& value = *static_cast<HostRecords::Value*>(record);
        value.value = instance->values.at(value.index);
        return HostStatusOk;
    }
    case HostOperation::SetParameter: {
        const auto& value = *static_cast<HostRecords::Value*>(record);
        // Writes are only logged in order; values stays as it was, so GetParameter does not
        // reflect them.
        instance->written.emplace_back(value.index, value.value);
        return HostStatusOk;
    }
    case HostOperation::State: static_cast<HostRecords::State*>(record)->size = 1; return HostStatusOk;
    case HostOperation::Editor: return HandleEditor(*static_cast<HostRecords::Editor*>(record));
    // Other operations report success, unlike unknown editor requests, which report
    // HostStatusNotServed.
    default: return HostStatusOk;
    }
}
