/*
 * Installs the default fonts, the property types and two gauge classes in a canvas.
 */
#include "Product/Views/RegisterViews.h"

#include "Canvas/UI/Canvas.h"
#include "Fennick/DefaultFonts.h"
#include "Kelvane/Audio/ScrollGauge.h"
#include "Kelvane/Property/PropertyType.h"
#include "Kelvane/ViewFactory.h"
#include "Product/Views/TempoSyncedScrollGauge.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

void RegisterViews(UI::Canvas& canvas) {
    UI::InstallDefaultFonts(&canvas, UIStyle::RegularFont);
    Kelvane::PropertyTypes::InstallInto(canvas.GetPropertySerializer());
    Kelvane::ViewFactory factory(canvas.GetWindowFactory());
    // A layout file has to use exactly these strings. AdvancedPanel looks for gauges of both
    // classes in its layout, by type and identifier.
    factory.Register<Kelvane::ScrollGauge>("Kelvane::ScrollGauge");
    factory.Register<TempoSyncedScrollGauge>("OrvelReverb::TempoSyncedScrollGauge");
}

} // namespace OrvelReverb
