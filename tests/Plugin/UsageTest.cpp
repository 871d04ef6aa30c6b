/*
 * Checks that usage events are sent only with the user's consent. A loopback server takes the
 * place of the endpoint, set in a config file before an instance starts. The first instance must
 * stay silent; the second runs with the setting on, and its requests are decoded and matched.
 */
#include "Plugin/Instance.h"
#include "VyxBase/Util/Base64.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/LoopbackServer.h"

#include <dlfcn.h>
#include <gmock/gmock.h>

namespace {

using testing::Contains;
using testing::HasSubstr;
using TestSupport::Instance;
using TestSupport::LoopbackServer;

std::vector<std::string> GetMessages(const LoopbackServer& server) {
    std::vector<std::string> messages;
    for (const auto& request : server.GetRequests()) {
        // The data must come first in the query, as its end is taken at the first & of the line.
        const auto start = request.line.find("data=") + 5;
        const String data(request.line.substr(start, request.line.find('&') - start));
        // Base64 uses +, which arrives escaped and must be put back before decoding.
        const auto bytes = Util::Base64Decode(data.ReplaceAll("%2B", "+"));
        messages.emplace_back(bytes.begin(), bytes.end());
    }
    return messages;
}

TEST(Usage, IsReportedOnlyWhenTheUserHasAgreed) {
    const LoopbackServer server([](const auto&, const auto& connection) { connection.Answer(200, "1"); });
    Util::ConfigFile("com.quellmarkdev.config").SetString("AnalyticsEndpoint", String(server.GetURL()));
    Util::ConfigFile settings("com.quellmark");
    {
        const Instance silent;
        EXPECT_FALSE(server.WaitForRequests(1, std::chrono::seconds(1)));
    }
    EXPECT_FALSE(dlsym(dlopen(REVERB_BUNDLE "Halvern.so", RTLD_NOW), "SSL_new")) << "Slows every start";

    settings.SetBool("EnableAnalytics", true);
    const testing::Matcher<std::vector<std::string>> areExpected =
        AllOf(Contains(AllOf(HasSubstr("\"event\" : \"Product Started\""),
                             HasSubstr("\"Product Name\" : \"Halvern\""))),
              Contains(HasSubstr("\"Quellmark User\" : true")));
    {
        const Instance instance;
        // An earlier instance has left the event of its end, which arrives first.
        std::size_t count = 2;
        // Waits for one more request each round. A wait that fails ends the loop too, and the
        // check below then shows what has come.
        while (server.WaitForRequests(count) && !areExpected.Matches(GetMessages(server)))
            ++count;
    }
    // The first half needs this setting to be absent when the test runs again.
    settings.Remove("EnableAnalytics");
    EXPECT_THAT(GetMessages(server), areExpected);
}

} // namespace
