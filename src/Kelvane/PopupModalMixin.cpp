/*
 * Ties a popup to an anchor view: a wrapper carries the content, and a switch shows it in the
 * anchor's window. Changes of the alignment properties go through UpdatePlacement to the wrapper,
 * and the modal is placed each time the switch turns on. The constructor hands the wrapper
 * pointers back to the anchor and this object, which the destructor takes away again.
 */
#include "Kelvane/PopupModalMixin.h"

#include "Kelvane/ModalIsActiveStorage.h"

namespace Kelvane {

namespace PopupModalAlignmentProperties {

void PlacementProperty::Changed(PopupModal& popup) { popup.UpdatePlacement(); }

PopupModalWrapper::Placement GetPlacement(const HasPropertiesBase& view) {
    return {GetProperty<ModalViewAlignedEdge>(view), GetProperty<ModalViewAlignment>(view),
            GetProperty<ModalViewAlignedEdgeOffset>(view), GetProperty<ModalViewAlignmentOffset>(view)};
}

} // namespace PopupModalAlignmentProperties

PopupModal::PopupModal(View& anchor, const HasPropertiesBase& anchorProperties)
    : properties(anchorProperties),
      wrapper(MakeView<PopupModalWrapper>(DefaultFrame)),
      isActive(std::make_unique<ModalIsActiveStorage>([&anchor] { return anchor.GetWindow(); }, wrapper)) {
    isActive.GetValueSignal().Connect(tracker, [this](bool active) {
        if (active)
            PlaceModal();
    });
    wrapper->SetAnchor(&anchor);
    wrapper->willPlace = [this] { WillLayoutModal(); };
    wrapper->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    // Zero on all four edges makes the wrapper fill its parent, so the content can be placed
    // anywhere within it.
    for (const FlexEdge edge : {FlexEdge::Top, FlexEdge::Bottom, FlexEdge::Left, FlexEdge::Right})
        wrapper->GetFlex().SetPosition(edge, 0);
}

// The window may keep the wrapper alive for longer.
PopupModal::~PopupModal() {
    wrapper->SetAnchor(nullptr);
    wrapper->willPlace = nullptr;
}

void PopupModal::SetModalContent(const std::shared_ptr<View>& content) {
    wrapper->SetContent(content);
    // A popup without content can't stay shown, so clearing the content also turns the switch off.
    // New content doesn't turn it on.
    if (!content)
        isActive.Set(false);
}

void PopupModal::UpdatePlacement() {
    wrapper->SetPlacement(PopupModalAlignmentProperties::GetPlacement(properties));
}

} // namespace Kelvane
