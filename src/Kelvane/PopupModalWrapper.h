// Covers the window invisibly and places a pop-up's pane beside its anchor.
#pragma once

#include "Kelvane/PopupModalPane.h"
#include "Kelvane/Property/EnumTypes.h"

#include <functional>
#include <memory>

namespace Kelvane {

// A column of a filler, a row and a filler; in the row the pane stands between two more fillers, whose sizes
// decide its place.
class PopupModalWrapper : public View {
public:
    struct Placement {
        ModalViewAlignedEdge edge = ModalViewAlignedEdge::Bottom;
        ModalViewAlignment alignment = ModalViewAlignment::Forwards;
        float edgeOffset = 0;      // opens a gap to the anchor
        float alignmentOffset = 0; // to the right or downwards
    };

    explicit PopupModalWrapper(const Rect& viewFrame = {});

    void Init() override;

    PopupModalPane& GetPane() const { return *pane; }

    const std::shared_ptr<View>& GetContent() const { return content; }

    void SetContent(const std::shared_ptr<View>& view);

    // Has to be set to null before the anchor dies.
    void SetAnchor(View* newAnchor) { anchor = newAnchor; }

    void SetPlacement(const Placement& newPlacement);
    void PlacePane();

    std::function<void()> willPlace;

protected:
    void layoutChildren() override;

private:
    void SizeFillers();

    std::shared_ptr<View> topFiller, row, leftFiller, rightFiller, bottomFiller;
    std::shared_ptr<PopupModalPane> pane;
    std::shared_ptr<View> content;
    View* anchor = nullptr;
    Placement placement;
};

} // namespace Kelvane
