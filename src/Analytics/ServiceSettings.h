// Who reports to which project of which analytics service.
#pragma once

#include <string>

namespace Util {
class ConfigFile;
}

namespace Analytics {

// Identifies the account of the user. Made when it is first needed, and kept.
std::string GetOrCreateDistinctID();

// Reads the settings again, as another process may have changed them.
bool HasUserAgreed();

// The settings are those that all products of the maker share.
bool HasUserAgreed(const Util::ConfigFile& makerSettings);
void SetUserAgreed(Util::ConfigFile& makerSettings, bool agrees);

// "AnalyticsTest" in a developer's settings chooses the test project, "AnalyticsEndpoint" another service.
std::string GetProjectToken();
std::string GetServiceEndpoint();

// A new random identity.
std::string CreateUUIDString();

} // namespace Analytics
