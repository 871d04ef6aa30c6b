/*
 * Holds the one default set, built on the first call.
 */
#include "Canvas/UI/WidgetFactory.h"

namespace UI {

WidgetFactory& WidgetFactory::GetDefault() {
    static WidgetFactory defaults;
    return defaults;
}

} // namespace UI
