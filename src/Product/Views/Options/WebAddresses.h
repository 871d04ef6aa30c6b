// The maker's pages and services that the editor refers to, as the build knows them.
#pragma once

#include "VyxBase/Util/String.h"

namespace Util {
class ConfigFile;
}

namespace OrvelReverb::WebAddresses {

// Of the application that installs updates.
String GetProductManagerPage();
// What anonymous usage data is, and what it is good for.
String GetAnalyticsPage();

// The question for updates of this version. The product's settings may name another service.
String GetUpdateCheck(const Util::ConfigFile& productSettings, const String& productCode);
String GetUpdateCheckKey();

// A build without a service of its own asks nobody.
bool IsDummy(const String& address);

// For what a service has sent: only pages, neither files nor anything that a program might take for an
// option.
bool IsWebPage(const String& address);

} // namespace OrvelReverb::WebAddresses
