/*
 * Shows the notices that may appear as the editor opens: a warning that a shared bundle isn't
 * loaded, and a question about sharing usage data. Both take a weak owner that tells whether the
 * window still exists. The store hears that the question is settled either at once, when it
 * needn't be asked, or after an answer.
 */
#include "Product/Views/MainWindowNotices.h"

#include "Analytics/ServiceSettings.h"
#include "Canvas/UI/Native/MessageBox.h"
#include "Controller/BoolParam.h"
#include "IPC/Transport/Library.h"
#include "Platform/Base/RunLoop.h"
#include "PluginCore/Trackers/Actions.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/Views/AnalyticsOptInDialog.h"
#include "VyxBase/Util/ConfigFile.h"

#include <chrono>

namespace OrvelReverb {

namespace {

constexpr const char* makerSettingsID = "com.quellmark";
constexpr int daysBetweenQuestions = 5;
constexpr float backdropOpacity = 0.8f;

int GetToday() {
    const auto now = std::chrono::system_clock::now();
    return static_cast<int>(std::chrono::floor<std::chrono::days>(now).time_since_epoch().count());
}

} // namespace

void WarnOfMissingBundle(OrvelReverbContext& context, std::weak_ptr<const void> owner,
                         std::shared_ptr<Platform::RunLoopGuard> guard) {
    // The context is asked for permission only if the bundle really is missing.
    if (SharedDataMux::IsBundleLoaded() || !context.MayWarnOfMissingBundle())
        return;
    // Posted to the run loop, so that the message box doesn't open inside the window's
    // constructor.
    Platform::RunLoop::Get().Post(
        [] {
            UI::Native::ShowMessageBox("Ombrel 3.bundle was not found on your system. Inter-plugin "
                                       "communication will not function properly. Please reinstall Halvern.",
                                       UI::Native::MessageStyle::Plain);
        },
        std::move(guard), std::move(owner));
}

bool ShouldAskForUsageData(const Util::ConfigFile& productSettings, const Util::ConfigFile& makerSettings,
                           int today) {
    // In 64 bits, so that an extreme stored value can't overflow the subtraction.
    const auto lastChange = std::int64_t(makerSettings.GetInt("LastChangedOptInDaysSinceEpoch", 0));
    // A change on day 20000 blocks the question up to day 20004, and day 20005 allows it. Without
    // a stored day, 0 counts as long ago. A stored day in the future blocks it too.
    return today - lastChange >= daysBetweenQuestions &&
           !productSettings.GetBool("AnalyticsDecisionMade", false) &&
           !Analytics::HasUserAgreed(makerSettings);
}

void AskForUsageData(OrvelReverbContext& context, const std::shared_ptr<Kelvane::Window>& window,
                     std::weak_ptr<const void> owner, const Util::ConfigFile& productSettings) {
    auto& store = context.GetStore();
    if (!ShouldAskForUsageData(productSettings, Util::ConfigFile(makerSettingsID), GetToday())) {
        store.Post(Analytics::NotifyOptInDialogSeen());
        return;
    }
    // Makes one handler for each answer, with its own copy of the owner. A handler whose window is
    // gone does nothing, not even report the dialog as seen.
    const auto answer = [&context, &store, owner = std::move(owner)](bool shares) {
        return [&context, &store, owner, shares] {
            if (owner.expired())
                return;
            // A change of the value carries out the decision.
            if (auto* const enabled = context.GetValues().GetBoolParam("options.analyticsEnabled"))
                enabled->Set(shares);
            if (!shares)
                store.Post(Analytics::DisableAnalytics());
            store.Post(Analytics::NotifyOptInDialogSeen());
        };
    };
    ShowAnalyticsOptInDialog(window, answer(true), answer(false), backdropOpacity);
}

} // namespace OrvelReverb
