/*
 * Supplies addresses fixed by the build, lets the settings replace that of the update check, and
 * sorts addresses by their form.
 */
#include "Product/Views/Options/WebAddresses.h"

#include "VyxBase/Util/ConfigFile.h"

namespace OrvelReverb::WebAddresses {

String GetProductManagerPage() { return PRODUCT_MANAGER_PAGE; }

String GetAnalyticsPage() { return ANALYTICS_PAGE; }

String GetUpdateCheck(const Util::ConfigFile& productSettings, const String& productCode) {
    // With no entry for the second part, the path starts with "public/updates/v1/", followed by
    // the product code.
    const String standard = String("%1/%2/updates/v1/%3/1/0/0/")
                                .Arg(UPDATE_CHECK_SERVICE)
                                .Arg(productSettings.GetString("api magic", "public"))
                                .Arg(productCode);
    return productSettings.GetString("UpdateCheckURL", standard);
}

String GetUpdateCheckKey() { return UPDATE_CHECK_KEY; }

bool IsDummy(const String& address) {
    const auto host = address.Find("://");
    // With a scheme of five letters, "://" is at 5 and the search starts at 8, behind both
    // slashes. Thus only the host is compared, not the path.
    const auto path = address.FindChar('/', host ? *host + 3 : 0);
    return (path ? address.Left(*path) : address).EndsWith(".invalid");
}

bool IsWebPage(const String& address) {
    return address.StartsWith("https://", false) || address.StartsWith("http://", false);
}

} // namespace OrvelReverb::WebAddresses
