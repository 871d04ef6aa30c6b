// Requests that only particular hosts make.
#include "Canvas/UI/RedrawDiagnostics.h"
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/HostText.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginCoreCallback.h"

#include <iterator>

// Serves requests from the host for selectors, for binding an ARA extension and for diagnostics,
// each answered with a HostStatus. A selector goes through a chain: the two that are handled here,
// then the transform, then the window of an open editor. Binding keeps the extension's object in
// the instance and writes its number into the request. Diagnostics either read the transform's
// elements or set callbacks and redraw options.
unsigned Plugin::HandleSelector(Side side, const HostRecords::Selector& request) {
    if (request.selector == HostRecords::Selector::Nothing)
        return HostStatusOk;
    if (request.selector == HostRecords::Selector::TextForEditor) {
        if (side == Side::Audio || !editor->IsOpen())
            return HostStatusNoEditor;
        editor->GetWindow()->OnHostText(String(static_cast<const char*>(request.data), request.size));
        return HostStatusOk;
    }
    // The size counts only if there is data: a null pointer with size 64 still gives an empty
    // span.
    const std::span data(static_cast<std::uint8_t*>(request.data), request.data ? request.size : 0);
    // The window is asked only if the transform declines, and never from the audio side.
    const bool isServed = transform->HandleSelector(side, request.selector, data) ||
                          (side == Side::UI && editor->IsOpen() &&
                           editor->GetWindow()->HandleHostMessage(request.selector, data));
    return isServed ? HostStatusOk : HostStatusNotServed;
}

unsigned Plugin::BindARAExtension(ARABindPluginExtensionData& request) {
    const auto& bind = GetDefinition().bindARAExtension;
    // An empty function means that the product offers no ARA extension.
    if (!bind)
        return HostStatusNoExtension;
    // While this is set, parameter changes aren't reported to the host either.
    initialising = true; // elements may reserve memory for it
    // Lowers the flag on every way out, even if binding throws. Left up, it would silence later
    // parameter changes.
    const Util::ScopeGuard end([this] { initialising = false; });
    const auto extension = bind(*this, request);
    if (!extension)
        return HostStatusNoExtension;
    // Shared ownership keeps the object alive for as long as the instance holds it; the host gets
    // only the number.
    araExtension = extension->object;
    request.extensionInstance = extension->instance;
    return HostStatusOk;
}

unsigned Plugin::HandleDiagnostics(HostRecords::Diagnostics& request) {
    using enum HostRecords::Diagnostics::Request;
    const auto& elements = transform->GetDSPSet().GetElements();
    switch (request.request) {
    case CountElements:
        request.elementCount = static_cast<std::uint32_t>(elements.size());
        return HostStatusOk;
    case DescribeElement: {
        // A count that no longer matches means that the host's indices are out of date, so it has
        // to count again.
        if (request.elementCount != elements.size() || request.elementIndex >= elements.size())
            return HostStatusNotServed;
        // The index is a position in the container's own order, reached by stepping from its
        // beginning.
        const auto& [name, element] = *std::next(elements.begin(), request.elementIndex);
        CopyHostText(request.elementName, name.GetView());
        request.element = element.get();
        return HostStatusOk;
    }
    case FollowResets:
        transform->SetElementResetCallback(
            {request.resetFunction, request.resetContext, request.forcesReset != 0});
        return HostStatusOk;
    case RedrawMode: UI::RedrawDiagnostics::Get().mode = request.redrawMode; return HostStatusOk;
    case RedrawFlag: UI::RedrawDiagnostics::Get().flag = request.redrawFlag != 0; return HostStatusOk;
    case RedrawText:
        UI::RedrawDiagnostics::Get().report = {request.redrawFunction, request.redrawContext};
        return HostStatusOk;
    default: return HostStatusNotServed;
    }
}
