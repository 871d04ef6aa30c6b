// Gives a view a pop-up that opens beside it.
#pragma once

#include "Controller/BoolParam.h"
#include "Kelvane/PopupModalWrapper.h"

#include <memory>
#include <string>

namespace Kelvane {

class PopupModal;

namespace PopupModalAlignmentProperties {

struct PlacementProperty {
    static void Changed(PopupModal& popup);
};

struct ModalViewAlignedEdge
    : PropertyDefinition<ModalViewAlignedEdge, EnumPropertyType<Kelvane::ModalViewAlignedEdge>,
                         "ModalViewAlignedEdge">,
      PlacementProperty {
    static Parsed<Kelvane::ModalViewAlignedEdge> Default() {
        return {Kelvane::ModalViewAlignedEdge::Bottom, {}};
    }
};

struct ModalViewAlignment
    : PropertyDefinition<ModalViewAlignment, EnumPropertyType<Kelvane::ModalViewAlignment>,
                         "ModalViewAlignment">,
      PlacementProperty {};

struct ModalViewAlignedEdgeOffset
    : PropertyDefinition<ModalViewAlignedEdgeOffset, FloatPropertyType, "ModalViewAlignedEdgeOffset">,
      PlacementProperty {};

struct ModalViewAlignmentOffset
    : PropertyDefinition<ModalViewAlignmentOffset, FloatPropertyType, "ModalViewAlignmentOffset">,
      PlacementProperty {};

// Properties that the view doesn't have count as 0.
PopupModalWrapper::Placement GetPlacement(const HasPropertiesBase& view);

} // namespace PopupModalAlignmentProperties

namespace PopupModalProperties {

// A property of the pop-up's pane, set through the view that owns it.
template <typename P>
struct PopupPaneProperty : PropertyDefinition<PopupPaneProperty<P>, typename P::Type> {
    static std::string_view Name() {
        static const std::string name = "PopupPaneProperty_" + std::string(P::Name());
        return name;
    }

    static Parsed<typename P::Value> Default() { return P::Default(); }

    static void Changed(PopupModal& popup, const typename P::Value& value);
};

} // namespace PopupModalProperties

// The part that doesn't depend on the view's class.
class PopupModal {
public:
    virtual ~PopupModal();
    PopupModal(const PopupModal&) = delete;
    PopupModal& operator=(const PopupModal&) = delete;

    // Shows and hides the pop-up, and tells whether it is shown.
    Controller::BoolParam& GetModalIsActive() { return isActive; }

    // Null hides the pop-up.
    void SetModalContent(const std::shared_ptr<View>& content);

    PopupModalPane& GetModalPane() const { return wrapper->GetPane(); }

    // Moves the pop-up with the view. Call it in the view's layoutChildren.
    void PlaceModal() { wrapper->PlacePane(); }

    // Call it after a change of the properties that say where the pane stands.
    void UpdatePlacement();

protected:
    PopupModal(View& anchor, const HasPropertiesBase& anchorProperties);

    // Called each time before the pane is placed.
    virtual void WillLayoutModal() {}

private:
    const HasPropertiesBase& properties;
    std::shared_ptr<PopupModalWrapper> wrapper;
    Controller::BoolParam isActive;
    Tracker tracker;
};

template <typename P>
void PopupModalProperties::PopupPaneProperty<P>::Changed(PopupModal& popup, const typename P::Value& value) {
    SetProperty<P>(popup.GetModalPane(), value);
}

namespace PopupModalProperties {

template <typename P>
using Forwarded = PopupPaneProperty<P>;

using All = PropertyList<
    PopupModalAlignmentProperties::ModalViewAlignedEdge, PopupModalAlignmentProperties::ModalViewAlignment,
    PopupModalAlignmentProperties::ModalViewAlignedEdgeOffset,
    PopupModalAlignmentProperties::ModalViewAlignmentOffset, Forwarded<FlexItemProperties::Height>,
    Forwarded<FlexItemProperties::Width>, Forwarded<FlexItemProperties::Padding>,
    Forwarded<PaneProperties::BorderWidth>, Forwarded<PaneProperties::CornerRadius>,
    Forwarded<PaneProperties::BorderColor>, Forwarded<PaneProperties::BackgroundColor>,
    Forwarded<PopupModalPaneProperties::BackgroundImage>,
    Forwarded<PopupModalPaneProperties::UnclickableInset>>;

} // namespace PopupModalProperties

// A base of T, listed after its view and its properties.
template <typename T>
class PopupModalMixin : public PopupModal, public HasProperties<T, PopupModalProperties::All> {
protected:
    explicit PopupModalMixin(T& view)
        : PopupModal(view, view), HasProperties<T, PopupModalProperties::All>(view) {
        UpdatePlacement();
    }
};

} // namespace Kelvane
