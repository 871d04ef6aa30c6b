/*
 * Checks how the product builds and judges its web addresses, when it looks for updates, how the
 * options page passes clicks to its parameters, and when and how it asks for usage data. The
 * settings live in config files under test names, and times and days are passed in as numbers, so
 * that no result hangs on the clock. The options page and the consent dialog are shown in an
 * editor without a user, clicked at fixed positions, and judged by parameter values, callbacks and
 * pixels.
 */
#include "Controller/BoolParam.h"
#include "Product/Views/AnalyticsOptInDialog.h"
#include "Product/Views/MainWindowNotices.h"
#include "Product/Views/Options/OptionsView.h"
#include "Product/Views/Options/OptionsViewController.h"
#include "Product/Views/Options/WebAddresses.h"
#include "Product/Views/ProductEditor.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/LoopbackServer.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace OrvelReverb {
namespace {

TEST(WebAddresses, AskForUpdatesOfThisVersion) {
    // The first expectation counts on neither override being set, which is why both are removed
    // again further down.
    Util::ConfigFile settings("com.quellmark.test.addresses");
    EXPECT_EQ(WebAddresses::GetUpdateCheck(settings, "VYHL"),
              "https://updates.invalid/public/updates/v1/VYHL/1/0/0/");
    EXPECT_TRUE(WebAddresses::IsDummy(WebAddresses::GetUpdateCheck(settings, "VYHL")));
    // This value takes the place of "public" in the path.
    settings.SetString("api magic", "beta");
    EXPECT_TRUE(WebAddresses::GetUpdateCheck(settings, "VYHL").StartsWith("https://updates.invalid/beta/"));
    settings.SetString("UpdateCheckURL", "http://127.0.0.1/a.invalid");
    EXPECT_FALSE(WebAddresses::IsDummy(WebAddresses::GetUpdateCheck(settings, "VYHL")));
    settings.Remove("api magic");
    settings.Remove("UpdateCheckURL");
    for (const char* const address : {"", "file:///etc/passwd", "--version", "ftp://x"})
        EXPECT_FALSE(WebAddresses::IsWebPage(address)) << address;
    // The scheme counts in capitals, too.
    EXPECT_TRUE(WebAddresses::IsWebPage("HTTPS://example.com"));
}

// A check that failed counts, too.
TEST(OptionsViewController, AsksForUpdatesOnceADay) {
    constexpr std::int64_t now = 2'000'000'000;
    const TestSupport::LoopbackServer server(
        [](const auto&, const auto& connection) { connection.Answer(200, ""); });
    // The server serves all the cases, so this is a running total: 1, 1, 2, 2.
    std::size_t requests = 0;

    struct Case {
        std::int64_t lastCheck;
        bool asks;
    };

    // A day is 86400 seconds, and exactly one day isn't enough: it takes 86401. A time in the
    // future, as after the clock was set back, doesn't lead to a request either.
    for (const auto& [lastCheck, asks] :
         {Case{0, true}, Case{now - 86400, false}, Case{now - 86401, true}, Case{now + 1000, false}}) {
        Util::ConfigFile settings("com.quellmark.test.options");
        settings.SetUInt("LastUpdateCheckTime", std::uint32_t(lastCheck));
        const OptionsViewController controller(settings, nullptr,
                                               {.updateCheckURL = String(server.GetURL()), .now = now}, {});
        EXPECT_TRUE(server.WaitForRequests(requests += asks));
        // The time moves to now only if a request went out; otherwise the stored one stays as it
        // was.
        EXPECT_EQ(settings.GetUInt("LastUpdateCheckTime", 0), std::uint32_t(asks ? now : lastCheck));
    }
}

class OptionsViewTest : public testing::Test {
protected:
    OptionsViewTest() {
        view->SetController(controller);
        editor.Show(view);
    }

    ProductEditor editor{{400, 364}, 2};
    Util::ConfigFile settings{"com.quellmark.test.view"};
    // Its initializer uses the settings and the editor, so both must be declared above it. Names
    // under .invalid are reserved and don't resolve, so no real server can answer.
    const std::shared_ptr<OptionsViewController> controller = std::make_shared<OptionsViewController>(
        settings, editor.GetValues().GetNestedKeyValueCoding("options"),
        OptionsViewController::Configuration{.versionText = "v1.0.0.1",
                                             .updateCheckURL = "https://x.invalid/"},
        nullptr);
    const std::shared_ptr<OptionsView> view = Kelvane::MakeView<OptionsView>();
};

TEST_F(OptionsViewTest, SwitchesWhatTheUserMayChoose) {
    auto* const tooltips = controller->GetTooltipsEnabledParam();
    auto* const analytics = controller->GetAnalyticsEnabledParam();
    ASSERT_TRUE(tooltips && analytics);
    // The two start out opposite, so each click below has to change its own parameter to pass.
    tooltips->Set(true);
    analytics->Set(false);
    editor.Draw("options");
    editor.GetView().Click({50, 98});
    EXPECT_FALSE(tooltips->GetValue());
    editor.GetView().Click({190, 98});
    EXPECT_TRUE(analytics->GetValue());

    editor.GetView().Click({50, 339}); // resets the tool tips alone
    EXPECT_TRUE(tooltips->GetValue());
    EXPECT_TRUE(analytics->GetValue());
    int closed = 0;
    view->SetCloseAction([&] { ++closed; });
    editor.GetView().Click({350, 339});
    EXPECT_EQ(closed, 1);
}

TEST(Notices, AskForUsageDataUntilThatIsDecided) {
    struct Case {
        bool decided;
        bool enabled;
        int lastChange;
        bool asks;
    };

    // Today is day 100. Without a decision and with analytics off, the question comes back after
    // five days: 100 - 95 = 5 asks, 100 - 96 = 4 doesn't, nor does a day still to come. For the
    // smallest int, the plain difference would overflow.
    const Case cases[] = {{false, false, 0, true},
                          {false, false, 95, true},
                          {false, false, 96, false},
                          {false, false, 200, false},
                          {true, false, 0, false},
                          {false, true, 0, false},
                          {false, false, -2147483647 - 1, true}};
    for (const auto& [decided, enabled, lastChange, asks] : cases) {
        // The decision belongs to the product, the switch and its date to the maker. Each case
        // sets all three, so nothing is left over from the one before.
        Util::ConfigFile product("com.quellmark.test.product"), maker("com.quellmark.test.maker");
        product.SetBool("AnalyticsDecisionMade", decided);
        maker.SetBool("EnableAnalytics", enabled);
        maker.SetInt("LastChangedOptInDaysSinceEpoch", lastChange);
        EXPECT_EQ(ShouldAskForUsageData(product, maker, 100), asks) << lastChange;
    }
}

TEST(Notices, TheConsentDialogGoesBeforeItAnswers) {
    ProductEditor editor({788, 606}, 2);
    editor.Show(Kelvane::MakeView<Kelvane::View>());
    // Collects an "a" or a "d" for each answer, in order, so that a second or a wrong callback
    // shows.
    std::string answers;
    const auto show = [&] {
        ShowAnalyticsOptInDialog(editor.GetWindow(), [&] { answers += 'a'; }, [&] { answers += 'd'; }, 0.8f);
        editor.Draw("consent");
    };
    show();
    // Neither a click outside nor Escape may pass for an answer.
    editor.GetView().Click({20, 20}); // beside it
    editor.GetView().Press(Platform::KeyCharacters::Escape);
    EXPECT_EQ(answers, "");
    editor.GetView().Press(Platform::KeyCharacters::Tab);
    editor.Draw();
    // Tab has to make the focus visible, so many pixels must have exactly this color.
    constexpr std::uint32_t focusColor = 0xFF80CDE7;
    EXPECT_GT(std::ranges::count(editor.GetPicture().pixels, focusColor), 1000);
    editor.GetView().Click({480, 458});
    EXPECT_EQ(answers, "a");
    editor.GetView().Click({480, 458}); // it has gone
    show();
    editor.GetView().Click({300, 458});
    // Had the second click at the same place still met the dialog, this would be "aad".
    EXPECT_EQ(answers, "ad");
}

} // namespace
} // namespace OrvelReverb
