// The editor, and what it asks of the instance.
#include "Canvas/UI/RedrawDiagnostics.h"
#include "Canvas/UI/UICodeGuard.h"
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/Editor/PluginUICodeToken.h"
#include "PluginCore/Editor/UILanguage.h"
#include "PluginCore/HostText.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginCoreCallback.h"
#include "PluginCore/PluginFactory.h"
#include "PluginCore/StaticInfo.h"
#include "PluginCore/Trackers/Actions.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/File.h"
#include "VyxBase/Util/LaunchApplication.h"
#include "VyxBase/Util/SpecialFolders.h"

#include <iterator>

// Opens, closes and rebuilds the editor window, and answers what the host or the editor asks of
// the instance: selectors, diagnostics, language, help file and version text. The window pointer
// is the shared state: while it is null no editor is open, and methods that need a window check it
// first. A rebuild is a close followed by an open at the same placement. Refreshes don't run at
// once but are posted to the run loop, at most one at a time.
bool Plugin::OpenEditor(const EditorPlacement& placement) {
    if (mainWindow)
        return false;
    // Lives until the method returns, so that both making the window and posting the action fall
    // inside it.
    const UI::CanvasUICodeToken::Stretch stretch(*uiCodeToken);
    mainWindow = PluginFactory::Instance().CreateMainWindow(*this, placement);
    PostAction(VyxPluginCore::NotifyUIOpened());
    return true;
}

void Plugin::CloseEditor(bool savesSettings) {
    if (!mainWindow)
        return;
    const UI::CanvasUICodeToken::Stretch stretch(*uiCodeToken);
    PostAction(VyxPluginCore::NotifyUIClosed());
    if (savesSettings)
        SaveElementSettings();
    // Only now does the window go: the closing notice and the element settings are dealt with
    // while it still exists.
    mainWindow.reset();
    transform->GetDSPSet().OnIdle();
    CancelPendingCommands();
}

// After a change of the audio configuration that came from another thread than the editor's.
void Plugin::RebuildEditor() {
    // Lowered before the early return, so that it doesn't stay up when there is no window to
    // rebuild.
    editorRebuildPending = false;
    if (!mainWindow) {
        formerElements.clear();
        return;
    }
    // A copy, because closing destroys the window that it comes from.
    const auto placement = mainWindow->GetPlacement();
    // The window is only being replaced, so the element settings aren't saved. It must be gone
    // before OpenEditor, which refuses to work while one exists.
    CloseEditor(false);
    formerElements.clear();
    OpenEditor(placement);
}

void Plugin::RefreshEditor() {
    // The exchange raises the flag and yields its former value: of three calls before the run loop
    // gets its turn, the first posts and the other two return. Without a window the flag isn't
    // touched.
    if (!mainWindow || std::exchange(editorRefreshPosted, true))
        return;
    Platform::RunLoop::Get().Post(
        [this] {
            // Lowered before the refresh, so that a change made during it can post another. The
            // window is checked again because it may have closed since the post.
            editorRefreshPosted = false;
            if (mainWindow)
                mainWindow->OnParametersRefreshed();
        },
        std::make_shared<UI::UICodeGuard>(uiCodeToken), GetToken());
}

unsigned Plugin::HandleSelector(Side side, const HostRecords::Selector& request) {
    constexpr std::uint32_t nothing = 0x8070A002;
    constexpr std::uint32_t textForEditor = 0x800523BC;
    if (request.selector == nothing)
        return HostStatusOk;
    if (request.selector == textForEditor) {
        if (side == Side::Audio || !mainWindow)
            return HostStatusNoEditor;
        mainWindow->OnHostText(String(static_cast<const char*>(request.data), request.size));
        return HostStatusOk;
    }
    // Null data gives an empty span, whatever size the host claims.
    const std::span data(static_cast<std::uint8_t*>(request.data), request.data ? request.size : 0);
    return transform->HandleSelector(side, request.selector, data) ? HostStatusOk : HostStatusNotServed;
}

unsigned Plugin::HandleDiagnostics(HostRecords::Diagnostics& request) {
    // The values are the host's request numbers, counted from 0 in this order: inserting one in
    // the middle would shift those after it.
    enum : std::uint32_t { CountElements, DescribeElement, FollowResets, RedrawMode, RedrawFlag, RedrawText };

    const auto& elements = transform->GetDSPSet().GetElements();
    switch (request.request) {
    case CountElements:
        request.elementCount = static_cast<std::uint32_t>(elements.size());
        return HostStatusOk;
    case DescribeElement: {
        // The host passes back the count it was given, and another count means that the set has
        // changed since. With 12 elements, index 11 is the last one served.
        if (request.elementCount != elements.size() || request.elementIndex >= elements.size())
            return HostStatusNotServed;
        const auto& [name, element] = *std::next(elements.begin(), request.elementIndex);
        CopyHostText(request.elementName, name.GetView());
        // A plain pointer: the element still belongs to the set.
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

String Plugin::GetUILanguageCode() const {
    const String code = productSettings->GetString("Lang", GetSystemUILanguage());
    // A stored or system language that the editor has no index for falls back to English.
    return UI::GetLanguageIndex(code) ? code : "en";
}

FilePath Plugin::GetHelpFilePath() const {
    const auto& product = GetDefinition();
    // A fixed path wins over a file name, and no placeholder is replaced in it.
    if (!product.helpFilePath.IsEmpty())
        return product.helpFilePath;
    // With the language "de", "Guide %LANGUAGE.pdf" becomes "Guide de.pdf".
    const String name = product.helpFileName.ReplaceAll("%LANGUAGE", GetUILanguageCode());
    if (name.IsEmpty())
        return {};
    // Such a name is a whole path already: "%FULLPATH%/Docs/Guide.pdf" gives "/Docs/Guide.pdf".
    // Other names are looked for in the manufacturer's folder below.
    if (name.StartsWith("%FULLPATH%"))
        return name.ReplaceAll("%FULLPATH%", "");
    const auto folder = String("%1/%2")
                            .Arg(Util::GetSharedApplicationSupportFolder().ToPortable())
                            .Arg(product.manufacturerName);
    return FilePath::Combine(FilePath::AsFolderPath(folder), name);
}

bool Plugin::OpenHelpFile() const {
    const auto path = GetHelpFilePath();
    // The path is null for a product without help, and the file may not be installed: both give
    // false without trying to open anything.
    return !path.IsNull() && Util::File::Exists(path) && Util::OpenFileURL(path);
}

String Plugin::GetVersionText(bool twoLines) const {
    // Version "2.1" and build 45 give "v2.1.45.OSX64.Intel." and the format's name. With two
    // lines, a line break replaces the dot after the build number.
    return String("v%1.%2%3OSX64.Intel.%4")
        .Arg(GetDefinition().versionText)
        .Arg(String::FromUnsigned(GetDefinition().buildNumber))
        .Arg(twoLines ? "\n" : ".")
        .Arg(GetHostFormatName(GetHostFormat()));
}
