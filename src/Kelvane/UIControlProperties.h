// The properties of most controls: their tool tip, and how they report what the user has done.
#pragma once

#include "Kelvane/Property/CodeOnlyType.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/UIControl.h"

#include <functional>
#include <string>

namespace Kelvane {

// Called with "name : description" after an interaction, or with just the name.
using InteractionReport = std::function<void(const std::string&)>;

namespace UIControlProperties {

struct InteractionFinishedWithDescPropertyType
    : CodeOnlyType<InteractionFinishedWithDescPropertyType, InteractionReport> {
    static std::string Key() { return "InteractionFinishedWithDescProperty"; }
};

struct InteractionName : PropertyDefinition<InteractionName, StringPropertyType, "InteractionName"> {};

struct InteractionFinishedWithDesc
    : PropertyDefinition<InteractionFinishedWithDesc, InteractionFinishedWithDescPropertyType,
                         "InteractionFinishedWithDesc"> {};

struct ToolTip : PropertyDefinition<ToolTip, StringPropertyType, "ToolTip"> {
    static void Changed(HasToolTip& control, const std::string& text);
};

} // namespace UIControlProperties

// Marks the controls that have the tool tip as a property.
class HasToolTipPropertiesBase {
public:
    virtual ~HasToolTipPropertiesBase() = default;
};

template <typename T>
class HasToolTipProperties : public HasProperties<T, PropertyList<UIControlProperties::ToolTip>>,
                             public HasToolTipPropertiesBase {
protected:
    using HasProperties<T, PropertyList<UIControlProperties::ToolTip>>::HasProperties;
};

class HasUIControlPropertiesBase {
public:
    virtual ~HasUIControlPropertiesBase() = default;

    void SetInteractionFinishedWithDesc(InteractionReport report);
    // Reports nothing for a control without a name or without a listener.
    void ReportInteractionFinished(const std::string& description);
};

template <typename T>
class HasUIControlProperties
    : public HasUIControlPropertiesBase,
      public HasProperties<T, PropertyList<UIControlProperties::InteractionName,
                                           UIControlProperties::InteractionFinishedWithDesc>>,
      public HasToolTipProperties<T> {
protected:
    explicit HasUIControlProperties(T& owner)
        : HasProperties<T, PropertyList<UIControlProperties::InteractionName,
                                        UIControlProperties::InteractionFinishedWithDesc>>(owner),
          HasToolTipProperties<T>(owner) {}
};

} // namespace Kelvane
