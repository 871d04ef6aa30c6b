// The maker's pages and services that the editor refers to, as the build knows them.
#pragma once

#include "VyxBase/Util/String.h"

namespace Util {
class ConfigFile;
}

namespace OrvelReverb::WebAddresses {

// The page of the application that installs updates.
String GetProductManagerPage();
// Explains what anonymous usage data is, and what it is good for.
String GetAnalyticsPage();

// The address that is asked for updates of this version. The product's settings may name another service.
String GetUpdateCheck(const Util::ConfigFile& productSettings, const String& productCode);
String GetUpdateCheckKey();

// Whether the address is that of a build without a service of its own, which asks nobody.
bool IsDummy(const String& address);

// For what a service has sent: only pages, neither files nor anything that a program might take for an
// option.
bool IsWebPage(const String& address);

} // namespace OrvelReverb::WebAddresses
