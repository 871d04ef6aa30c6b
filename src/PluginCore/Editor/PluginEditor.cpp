/*
 * Opens, closes and rebuilds the editor window of one instance and passes events between window,
 * product and host. The canvas is made for the first window and kept, while windows come and go
 * through ReplaceWindow. Work that can't be done at once, because a question to the user is open
 * or the call came from the audio side, is posted to the run loop, and posted code checks the
 * window again before using it. When the elements are replaced, PrepareForNewElements either
 * closes the window or keeps the old elements alive until RebuildIfPending reopens it.
 */
#include "PluginCore/Editor/PluginEditor.h"

#include "Analytics/AnalyticsManager.h"
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Command/CommandManager.h"
#include "Canvas/UI/Command/EnableAnalyticsCommand.h"
#include "Canvas/UI/Command/PostEventCommand.h"
#include "Canvas/UI/InputMessages.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Canvas/UI/UICodeGuard.h"
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/Context/ContextBase.h"
#include "PluginCore/Editor/LiveReload.h"
#include "PluginCore/Editor/PluginUICodeToken.h"
#include "PluginCore/Editor/UILanguage.h"
#include "PluginCore/HostParameters/HostParameters.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/PluginFactory.h"
#include "PluginCore/StaticInfo.h"
#include "PluginCore/Trackers/Actions.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/CriticalSection.h"
#include "VyxBase/Util/File.h"
#include "VyxBase/Util/LaunchApplication.h"
#include "VyxBase/Util/ScopedGlobalOverride.h"
#include "VyxBase/Util/SpecialFolders.h"

#include <iterator>
#include <mutex>
#include <utility>

namespace {

#ifdef __aarch64__
// Appears in the version text. Whatever isn't built for ARM counts as Intel.
constexpr const char* processor = "ARM";
#else
constexpr const char* processor = "Intel";
#endif

} // namespace

PluginEditor::PluginEditor(Plugin& owner, std::shared_ptr<PluginUICodeToken> uiToken)
    : plugin(owner), token(std::move(uiToken)) {}

PluginEditor::~PluginEditor() = default;

bool PluginEditor::Open(const EditorPlacement& placement) {
    if (window)
        return false;
    // Comes first, so that the canvas and the window are both made under the UI lock.
    const UI::CanvasUICodeToken::Stretch stretch(*token);
    Util::ScopedGlobalOverride::Marker().Restore();
    // Declared after the stretch and so destroyed before it: the guard still runs under the UI
    // lock.
    const Util::ScopeGuard made([] { Util::ScopedGlobalOverride::Empty().Restore(); });
    if (!canvas)
        MakeCanvas();
    // The window is built while the argument is evaluated, before ReplaceWindow takes the
    // processing lock, so a slow construction doesn't hold up the audio side.
    ReplaceWindow(PluginFactory::Instance().CreateMainWindow(plugin, placement));
    if (window) {
        // The order matters: the parameters are refreshed before drawing is allowed, so the first
        // picture can show current values.
        window->OnCreated();
        window->GetOpenedSignal()();
        window->OnParametersRefreshed();
        window->AllowDrawing();
        canvas->SetMasterUpdatePeriod(window->GetUpdateInterval());
        // The timer belongs to the canvas, which outlives the window. A second opening finds it
        // there and only sets the period.
        if (!canvas->HasMasterUpdateTimer())
            canvas->CreateMasterUpdateTimer();
        window->OnOpened();
    }
    plugin.PostAction(VyxPluginCore::NotifyUIOpened());
    return true;
}

void PluginEditor::MakeCanvas() {
    const auto& product = plugin.GetDefinition();
    canvas = std::make_shared<UI::Canvas>(
        product.productCode, product.versionNumber, 0, "", "UI/Layout", product.canvasOption,
        UI::FontCacheOptions{.enabled = true, .cacheFile = plugin.GetDataFolder().ToPortable()});
    canvas->SetCodeToken(token);

    using Command::CommandManager;
    auto& commands = canvas->GetCommandManager();
    CommandManager::ConnectCommand(commands.RegisterCommand(Command::EnableAnalyticsCommand::Name), *this,
                                   [this](const auto& invocation) {
                                       // The handler gets the general command type. If it isn't
                                       // the expected one, the cast gives null, the setting stays
                                       // as it is and the result is false.
                                       const auto* request =
                                           dynamic_cast<const Command::EnableAnalyticsCommand*>(&invocation);
                                       if (request)
                                           plugin.GetAnalyticsManager().SetEnabled(request->enable);
                                       return request != nullptr;
                                   });
    // Takes the command without acting on it; the result depends on its type alone.
    CommandManager::ConnectCommand(
        commands.RegisterCommand(Command::PostEventCommand::Name), *this, [](const auto& invocation) {
            return dynamic_cast<const Command::PostEventCommand*>(&invocation) != nullptr;
        });
    // The callback may use this, since the editor owns the LiveReload. It only asks the host for a
    // new instance and destroys nothing itself. The request lives on the stack, for the length of
    // the call.
    liveReload = std::make_unique<LiveReload>(*canvas, [this] {
        HostRecords::Selector request{HostRecords::Selector::Reinstantiate, 0, nullptr};
        plugin.CallHost(HostCall::Message, 1, &request);
    });
    plugin.GetContext().RegisterViews(*canvas);
}

// The locks can be free while the questions end, so the window may be gone afterwards even if the
// result is true. Callers must check it again.
bool PluginEditor::EndQuestions() { return Platform::RunLoop::Get().EndWaits(*token); }

void PluginEditor::Close(bool savesSettings) {
    if (!window)
        return;
    if (!EndQuestions()) {
        // Tries the same call again from the run loop, as often as needed, until the question has
        // returned.
        Platform::RunLoop::Get().Post([this, savesSettings] { Close(savesSettings); },
                                      std::make_shared<UI::UICodeGuard>(token), GetToken());
        return;
    }
    if (!window) // closed while the locks were free
        return;
    const UI::CanvasUICodeToken::Stretch stretch(*token);
    plugin.PostAction(VyxPluginCore::NotifyUIClosed());
    // Done while the window still exists; the next step destroys it.
    if (savesSettings)
        plugin.SaveElementSettings();
    ReplaceWindow(nullptr);
    // Lets the next window post a refresh of its own, even if one posted for this window hasn't
    // run yet.
    isRefreshPosted = false;
    plugin.GetTransform().GetDSPSet().OnIdle();
    plugin.CancelPendingCommands();
}

// Unlike Close, it posts no action, saves nothing and doesn't wait for questions. The window goes
// before the former elements, because it may still use them.
void PluginEditor::Discard() {
    ReplaceWindow(nullptr);
    formerElements.clear();
}

// Swaps under the lock with which the audio side calls the window; the former one is destroyed without it.
void PluginEditor::ReplaceWindow(std::unique_ptr<EditorWindow> newWindow) {
    const std::lock_guard lock(*plugin.GetProcessingLock());
    // The parameter now holds the former window. It outlives the local lock, so the window's
    // destructor runs after the unlocking.
    window.swap(newWindow);
}

void PluginEditor::Refresh() {
    // Joins many calls into one refresh: the first sets the flag, and the others return until the
    // posted code has run. Without a window the flag isn't touched.
    if (!window || std::exchange(isRefreshPosted, true))
        return;
    Platform::RunLoop::Get().Post(
        [this] {
            // Cleared before the refresh, so that a change made during it posts another one.
            isRefreshPosted = false;
            if (window)
                window->OnParametersRefreshed();
        },
        std::make_shared<UI::UICodeGuard>(token), GetToken());
}

void PluginEditor::OnProcessingActiveChanged(DSP::ElementThreadID side, bool active, bool withReset) {
    if (!window)
        return;
    if (side == DSP::ElementThreadID::UI) {
        window->OnProcessingActiveChanged(active, withReset);
        return;
    }
    // The audio side's call reaches the window twice: here at once, and later from the run loop
    // for the part that belongs to the UI side. The state is captured by value, so each change
    // arrives with its own.
    window->OnProcessingActiveChangedImmediate(active);
    Platform::RunLoop::Get().Post(
        [this, active] {
            if (window)
                window->OnProcessingActiveChanged(active, false);
        },
        std::make_shared<UI::UICodeGuard>(token), GetToken());
}

std::optional<EditorPlacement> PluginEditor::PrepareForNewElements(bool isMainThread) {
    // Off the main thread the questions aren't touched, as the second operand is then not
    // evaluated.
    const bool mayClose = isMainThread && EndQuestions();
    if (!window) // perhaps closed while the locks were free
        return {};
    if (mayClose) {
        // Read before Close, which destroys the window.
        const auto placement = window->GetPlacement();
        Close(false);
        return placement;
    }
    isRebuildPending = true;
    // Adds to what earlier calls have stored. If the elements are replaced twice before the
    // rebuild, both former sets stay alive.
    for (const auto& [name, element] : plugin.GetTransform().GetDSPSet().GetElements())
        formerElements.push_back(element);
    return {};
}

void PluginEditor::RebuildIfPending() {
    // Inside a question the flag stays set, and a later pass tries again.
    if (!isRebuildPending || (window && !EndQuestions()))
        return;
    // Cleared before reopening, because the UI token reports the UI as gone while a rebuild is
    // pending.
    isRebuildPending = false;
    if (!window) {
        formerElements.clear();
        return;
    }
    const auto placement = window->GetPlacement();
    // The old window must be gone before its elements are released, and both before Open, which
    // refuses while a window exists.
    Close(false);
    formerElements.clear();
    Open(placement);
}

void PluginEditor::FindParameterAtPoint(HostRecords::ParameterAtPoint& point) const {
    // Set first, so that each early return reports that nothing was found.
    point.found = 0;
    if (!window)
        return;
    const auto controls = window->GetControlsAt(point.x, point.y);
    // With several controls at the point the choice would be ambiguous, so the host gets no
    // answer, as with none.
    if (controls.size() != 1)
        return;
    if (const auto index =
            plugin.GetHostParameters().FindParameter(controls[0].element, controls[0].paramID)) {
        point.found = 1;
        point.index = *index;
    }
}

bool PluginEditor::SendParameterMouseEventToHost(std::uint32_t kind, std::uint32_t flags,
                                                 const std::vector<EditorWindow::Control>& controls) const {
    // The host's code and flag for each kind of mouse message. A move is only sent while the left or the
    // right button is held.
    struct Event {
        bool isSent;
        std::uint32_t code;
        std::uint32_t flag;
    };

    using UI::InputFlag::LeftButton, UI::InputFlag::RightButton;
    constexpr auto move = static_cast<std::uint32_t>(UI::MouseMessage::Move);
    // The message's number is the index of its row. A move with only the right button held gives
    // code 1 and flag 1; with the left button, alone or together with the right, it gives code 1
    // and flag 0.
    const Event events[] = {{true, 0, 0},
                            {true, 2, 0},
                            {false, 1, 0},
                            {true, 0, 1},
                            {true, 2, 1},
                            {false, 1, 0},
                            {(flags & (LeftButton | RightButton)) != 0, 1, (flags & LeftButton) == 0}};
    // Ties the table to the numbering: Move must be the last row, index 6 of 7.
    static_assert(std::size(events) == move + 1);
    if (kind > move || !events[kind].isSent)
        return false;

    HostRecords::ParameterMouseEvent record{events[kind].code,
                                            events[kind].flag,
                                            {flags & 0x10, flags & 0x08, flags & 0x40, flags & 0x20},
                                            {},
                                            0,
                                            0};
    // Controls whose parameter the host doesn't know are skipped, and those beyond the size of the
    // record are dropped.
    for (const auto& [element, paramID] : controls)
        if (const auto index = plugin.GetHostParameters().FindParameter(element, paramID);
            index && record.count < std::size(record.indices))
            record.indices[record.count++] = *index;
    // Without a known parameter the host isn't called. Otherwise it must both return 0 and set the
    // handled field.
    return record.count != 0 && plugin.CallHost(HostCall::ParameterMouseEvent, 1, &record) == 0 &&
           record.handled != 0;
}

String PluginEditor::GetLanguageCode() const {
    const String code = plugin.GetProductSettings().GetString("Lang", GetSystemUILanguage());
    // A stored code that isn't in the language list falls back to English.
    return Language::GetLanguageIndex(code) != Language::LanguageIndex::None ? code : "en";
}

// A complete path from the definition wins over the file name. The name may contain the language
// code, so "Help_%LANGUAGE.pdf" becomes "Help_de.pdf" for German.
FilePath PluginEditor::GetHelpFilePath() const {
    const auto& product = plugin.GetDefinition();
    if (!product.helpFilePath.IsEmpty())
        return product.helpFilePath;
    const String name = product.helpFileName.ReplaceAll("%LANGUAGE", GetLanguageCode());
    if (name.IsEmpty())
        return {};
    // What follows this mark is already a whole path and isn't put into the manufacturer's folder.
    if (name.StartsWith("%FULLPATH%"))
        return name.ReplaceAll("%FULLPATH%", "");
    const auto folder = String("%1/%2")
                            .Arg(Util::GetSharedApplicationSupportFolder().ToPortable())
                            .Arg(product.manufacturerName);
    return FilePath::Combine(FilePath::AsFolderPath(folder), name);
}

bool PluginEditor::OpenHelpFile(std::optional<std::uint32_t> page,
                                std::span<const Util::DocumentPage> pages) {
    const auto path = GetHelpFilePath();
    if (!path.IsNull() && Util::File::Exists(path))
        return Util::OpenFileURL(path, page, pages);
    if (window)
        // Later, since a host's call must not wait for the user.
        Platform::RunLoop::Get().Post(
            [message = String("The help file (%1) was not found. Please reinstall %2 in order to access its "
                              "help file.")
                           .Arg(path.ToPortableNoTrailingSlash())
                           .Arg(plugin.GetDefinition().productName)] {
                UI::Native::ShowMessageBox(message, UI::Native::MessageStyle::Error);
            },
            std::make_shared<UI::UICodeGuard>(token), GetToken());
    return false;
}

// Version text 2.1 and build number 345 on ARM give "v2.1.345.Linux64.ARM." and the format's name.
// With two lines, a line break replaces the dot before "Linux64".
String PluginEditor::GetVersionText(bool twoLines) const {
    return String("v%1.%2%3Linux64.%4.%5")
        .Arg(plugin.GetDefinition().versionText)
        .Arg(String::FromUnsigned(plugin.GetDefinition().buildNumber))
        .Arg(twoLines ? "\n" : ".")
        .Arg(processor)
        .Arg(GetHostFormatName(plugin.GetHostFormat()));
}
