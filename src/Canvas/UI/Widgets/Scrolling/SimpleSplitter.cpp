/*
 * Makes SimpleSplitter the widget factory's default splitter during static initialization, through
 * the initializer of a constant whose value is not used.
 */
#include "Canvas/UI/Widgets/Scrolling/SimpleSplitter.h"

#include "Canvas/UI/WidgetFactory.h"

namespace UI {

namespace {

const bool isDefault = [] {
    WidgetFactory::GetDefault().createSplitter = [](Frame* frame, Window* parent, const String& name,
                                                    Orientation orientation, bool isLive) -> Splitter* {
        return new SimpleSplitter(frame, parent, name, orientation, isLive);
    };
    return true;
}();

} // namespace

} // namespace UI
