/*
 * Forwards a changed tool tip property to its control, and turns a finished interaction into one
 * line of text for the control's report function.
 */
#include "Kelvane/UIControlProperties.h"

#include "VyxBase/Util/Types.h"

#include <fmt/format.h>

namespace Kelvane {

void UIControlProperties::ToolTip::Changed(HasToolTip& control, const std::string& text) {
    ++control.toolTipUpdateDepth;
    // Lowered on every way out, also by an exception; a count left above 0 would cut the property
    // off from later calls of SetToolTip.
    const Util::ScopeGuard lower([&control] { --control.toolTipUpdateDepth; });
    control.SetToolTip(text);
}

void HasUIControlPropertiesBase::SetInteractionFinishedWithDesc(InteractionReport report) {
    SetProperty<UIControlProperties::InteractionFinishedWithDesc>(dynamic_cast<HasPropertiesBase&>(*this),
                                                                  std::move(report));
}

void HasUIControlPropertiesBase::ReportInteractionFinished(const std::string& description) {
    const auto& properties = dynamic_cast<const HasPropertiesBase&>(*this);
    // Name and report are copies, so the report may replace either property while it runs.
    const auto name = GetProperty<UIControlProperties::InteractionName>(properties);
    const auto report = GetProperty<UIControlProperties::InteractionFinishedWithDesc>(properties);
    if (!name.empty() && report)
        report(description.empty() ? name : fmt::format("{} : {}", name, description));
}

namespace {

const RegisterPropertyTypes<UIControlProperties::InteractionFinishedWithDescPropertyType> registration;

} // namespace

} // namespace Kelvane
