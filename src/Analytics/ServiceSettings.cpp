/*
 * Reads and writes the settings that reporting depends on. One file holds the user's ID and
 * consent, the other lets a developer redirect the reports. Functions without a settings argument
 * ask for their file at each call and keep nothing in between.
 */
#include "Analytics/ServiceSettings.h"

#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/VyxUUID.h"

namespace Analytics {

namespace {

constexpr const char* MakerDomain = "com.quellmark";
constexpr const char* DeveloperDomain = "com.quellmarkdev.config";
constexpr const char* ConsentKey = "EnableAnalytics";

} // namespace

std::string GetOrCreateDistinctID() {
    const auto settings = Util::ConfigFile::Create(MakerDomain);
    std::string id = settings->GetString("UserID", "").GetBytes();
    if (id.empty()) {
        id = CreateUUIDString();
        settings->SetString("UserID", String(id));
    }
    return id;
}

bool HasUserAgreed() { return HasUserAgreed(*Util::ConfigFile::Create(MakerDomain)); }

// Agreement has to be stored explicitly: a missing entry counts as a refusal.
bool HasUserAgreed(const Util::ConfigFile& makerSettings) { return makerSettings.GetBool(ConsentKey, false); }

void SetUserAgreed(Util::ConfigFile& makerSettings, bool agrees) {
    makerSettings.SetBool(ConsentKey, agrees);
}

std::string GetProjectToken() {
    // Every number but 0 chooses the test project; a missing entry counts as 0.
    const bool isTest = Util::ConfigFile::Create(DeveloperDomain)->GetInt("AnalyticsTest", 0) != 0;
    return isTest ? ANALYTICS_TEST_TOKEN : ANALYTICS_TOKEN;
}

std::string GetServiceEndpoint() {
    return Util::ConfigFile::Create(DeveloperDomain)
        ->GetString("AnalyticsEndpoint", ANALYTICS_ENDPOINT)
        .GetBytes();
}

std::string CreateUUIDString() { return Util::VyxUUID::MakeRandom().ToString().GetBytes(); }

} // namespace Analytics
