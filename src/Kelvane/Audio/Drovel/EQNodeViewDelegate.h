// Shows a node for each band of an equaliser, at the band's frequency and gain.
#pragma once

#include "Controller/GrabbedParamHandle.h"
#include "Kelvane/Audio/Drovel/EQController.h"
#include "Kelvane/Audio/Drovel/EQNode.h"
#include "Kelvane/Audio/Drovel/SelectedBandsController.h"
#include "Kelvane/Audio/Nodes/NodeViewDelegate.h"

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace UI {
class FreqScale;
class MagScale;
} // namespace UI

namespace Drovel {

struct DisplayOptions {
    unsigned labelMode = 0; // 0: the bands' numbers, else none
    Kelvane::Typeface labelFont{};
    float nodeSize = 20;
};

// The indices of nodes count only the bands that are shown. [main thread]
class EQNodeViewDelegate : public Kelvane::NodeViewDelegate {
public:
    enum class DragPhase { Began, Ended };

    // The only selected band and its node's frame in the view; nothing for none or several.
    using SelectionCallback = std::function<void(std::optional<std::pair<int, Kelvane::Rect>>)>;
    using DragCallback = std::function<void(int band, DragPhase)>;

    EQNodeViewDelegate(std::shared_ptr<EQController> bandController, const DisplayOptions& options);
    ~EQNodeViewDelegate() override;

    // Call it before the user can do anything.
    void InitScales(std::shared_ptr<UI::MagScale> magnitudes, std::shared_ptr<UI::FreqScale> frequencies);
    // From then on, nodes and controller follow each other's selection.
    void SetSelectedBandsController(const std::weak_ptr<SelectedBandsController>& selection);

    void SetSelectionCallback(SelectionCallback callback) { selectionCallback = std::move(callback); }

    void SetDragCallback(DragCallback callback) { dragCallback = std::move(callback); }

    int NumNodes(Kelvane::NodeView& view) override;
    std::shared_ptr<Kelvane::Node> MakeNode(Kelvane::NodeView& view, int index) override;
    Kelvane::Point GetNodePosition(Kelvane::NodeView& view, int index) override;
    Kelvane::Point GetDefaultNodePosition(Kelvane::NodeView& view) override;
    Kelvane::Rect GetNodeSelectionRect(Kelvane::NodeView& view, Kelvane::Node& node) override;
    std::optional<int> AddNodeAt(Kelvane::NodeView& view, Kelvane::Point position) override;
    bool RemoveNode(Kelvane::NodeView& view, Kelvane::Node& node) override;
    bool CanMoveNode(Kelvane::NodeView& view, Kelvane::Node& node) override;
    Kelvane::Point ConstrainNodePosition(Kelvane::NodeView& view, Kelvane::Node& node,
                                         Kelvane::Point position) override;
    void DidMoveNode(Kelvane::NodeView& view, Kelvane::Node& node) override;
    void DidEndMovingNode(Kelvane::NodeView& view, Kelvane::Node& node) override;
    void DidSelectNode(Kelvane::NodeView& view, int index) override;
    void DidDeselectNode(Kelvane::NodeView& view, int index) override;
    void DidLayoutNodes(Kelvane::NodeView& view) override;

    // Called when a hidden band has got its node.
    virtual void DidAddNode(EQNode&) {}

private:
    // The open gestures of a band that is being dragged.
    struct Grabs {
        Controller::SharedGrabbedParamHandle<float> frequency, gain;
    };

    static EQNode& AsEQNode(Kelvane::Node& node) { return static_cast<EQNode&>(node); }

    // The band of a node, or -1.
    int GetNodeBand(int index) const;

    EQNode& GetNode(int band) const { return *nodes[static_cast<std::size_t>(band)]; }

    std::vector<int> GetSelectedBands(const Kelvane::NodeView& view) const;
    void ReportSelection(const std::vector<int>& bands);
    void FollowSelection(int band, bool selected);
    void PushSelection(Kelvane::NodeView& view);

    // Positions in the view; a column is a whole point within the scale.
    float GetColumn(float frequency) const;
    float GetRow(float gain, bool clamp) const;
    float GetShownGain(const EQBandController& band) const;

    const std::shared_ptr<EQController> controller;
    std::vector<std::shared_ptr<EQNode>> nodes; // one per band, shown or not
    std::shared_ptr<UI::MagScale> magScale;
    std::shared_ptr<UI::FreqScale> freqScale;
    std::map<int, Grabs> grabs;
    std::weak_ptr<SelectedBandsController> selectedBands;
    SelectionCallback selectionCallback;
    DragCallback dragCallback;
    const Tracker lifetime; // destroyed first
};

} // namespace Drovel
