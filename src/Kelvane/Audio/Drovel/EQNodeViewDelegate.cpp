/*
 * Connects an equaliser's bands to the nodes of a node view, in both directions. There is a node
 * for each band from the start, but the view counts only the shown bands, so its indices go
 * through GetNodeBand before they can name a band. Positions pass between the view's fractions and
 * the parameters by way of the two scales, which InitScales must supply first. Selection travels
 * from the view through PushSelection and from the shared controller through FollowSelection, and
 * both report it to the callback.
 */
#include "Kelvane/Audio/Drovel/EQNodeViewDelegate.h"

#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MagScale.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/ControlPosition.h"

#include <algorithm>

namespace Drovel {

using Kelvane::NodeView, Kelvane::Point, Kelvane::Rect;

// Nodes are made for hidden bands too, so that nodes[i] belongs to band i. Showing or hiding a
// band then only announces that the set of nodes has changed.
EQNodeViewDelegate::EQNodeViewDelegate(std::shared_ptr<EQController> bandController,
                                       const DisplayOptions& options)
    : controller(std::move(bandController)) {
    for (int i = 0; i < controller->GetBandCount(); ++i) {
        auto node = Kelvane::MakeView<EQNode>();
        node->SetNodeSize(options.nodeSize);
        node->SetLabelVisible(options.labelMode == 0);
        node->SetBandIndex(i);
        node->SetBandController(&controller->GetBand(i));
        Kelvane::SetProperty<EQNodeProperties::LabelFont>(*node, options.labelFont);
        nodes.push_back(std::move(node));
        if (auto* const shown = controller->GetBand(i).GetOptions().shown.param)
            shown->GetValueSignal().Connect(lifetime, [this](const bool&) { GetNodesChangedSignal()(); });
    }
}

// The nodes keep plain pointers to bands that this object's controller may be the last to hold, so
// a node that lives on must let go of its band first.
EQNodeViewDelegate::~EQNodeViewDelegate() {
    for (const auto& node : nodes) // which somebody else may hold
        node->SetBandController(nullptr);
}

// Both scales must be non-null here, since their signals are used at once. A change of either
// moves nodes without any parameter changing, so a layout has to be requested.
void EQNodeViewDelegate::InitScales(std::shared_ptr<UI::MagScale> magnitudes,
                                    std::shared_ptr<UI::FreqScale> frequencies) {
    magScale = std::move(magnitudes);
    freqScale = std::move(frequencies);
    for (auto* const signal :
         {&magScale->GetChangedSignal(), &freqScale->GetChangedSignal(), &freqScale->GetModeChangedSignal()})
        signal->Connect(lifetime, [this] {
            if (const auto view = nodes.empty() ? nullptr : nodes[0]->GetNodeView())
                view->SetNeedsLayout();
        });
}

// Only a weak reference is kept, so each later use has to lock it and allow for its absence.
void EQNodeViewDelegate::SetSelectedBandsController(const std::weak_ptr<SelectedBandsController>& selection) {
    selectedBands = selection;
    if (const auto alive = selection.lock())
        alive->GetBandSelectionChangedSignal().Connect(
            lifetime, [this](int band, bool selected) { FollowSelection(band, selected); });
}

// The index is counted down on shown bands only, as the right side of && is skipped for a hidden
// one. With bands 0 and 2 shown, index 1 passes band 0, skips band 1 and returns 2. An index
// beyond the shown bands gives -1.
int EQNodeViewDelegate::GetNodeBand(int index) const {
    for (int band = 0; band < controller->GetBandCount(); ++band)
        if (controller->GetBand(band).IsShown() && index-- == 0)
            return band;
    return -1;
}

int EQNodeViewDelegate::NumNodes(NodeView&) {
    int count = 0;
    for (int band = 0; band < controller->GetBandCount(); ++band)
        count += controller->GetBand(band).IsShown();
    return count;
}

// Hands out the existing node and creates none. An index without a band becomes -1, which turns
// into a huge unsigned value, and at() throws. The node takes its selection from the shared
// controller, since it may have changed while the band was hidden.
std::shared_ptr<Kelvane::Node> EQNodeViewDelegate::MakeNode(NodeView& view, int index) {
    const int band = GetNodeBand(index);
    const auto& node = nodes.at(static_cast<std::size_t>(band));
    node->SetOwners(std::static_pointer_cast<NodeView>(view.shared_from_this()), view.GetDelegate());
    if (const auto selection = selectedBands.lock()) {
        const auto& bands = selection->GetSelectedBands();
        node->SetSelected(std::find(bands.begin(), bands.end(), band) != bands.end());
    }
    return node;
}

float EQNodeViewDelegate::GetColumn(float frequency) const {
    return static_cast<float>(freqScale->FrequencyToPixel(static_cast<double>(frequency), 0, true).Get());
}

float EQNodeViewDelegate::GetRow(float gain, bool clamp) const {
    return static_cast<float>(magScale->ValueToPosition(static_cast<double>(gain), clamp));
}

// A band without a gain parameter, or one that ignores its gain, is placed on the 0 dB line.
float EQNodeViewDelegate::GetShownGain(const EQBandController& band) const {
    return band.GetOptions().gain.param && !band.IgnoresGain() ? band.GetGain() : 0;
}

// The result is a fraction of the view's size. On a flipped scale the column is counted from the
// other end: with a maximum of 800 and a view 800 wide, position 200 becomes 600, hence 0.75. The
// gain is not clamped, so a node may lie outside the view.
Point EQNodeViewDelegate::GetNodePosition(NodeView& view, int index) {
    if (!magScale || !freqScale)
        return {};
    const EQBandController& band = controller->GetBand(GetNodeBand(index));
    const double position = freqScale->FrequencyToPosition(static_cast<double>(band.GetFrequency()));
    const double column = freqScale->IsFlipped() ? freqScale->GetIndexRange().maximum - position : position;
    return {static_cast<float>(column) / view.GetBounds().width,
            GetRow(GetShownGain(band), false) / view.GetBounds().height};
}

Point EQNodeViewDelegate::GetDefaultNodePosition(NodeView& view) {
    return {0.5F, magScale ? GetRow(0, true) / view.GetBounds().height : 0.5F};
}

// Centres a square of the body's size in the frame, leaving out handles and arrows. A frame of 122
// by 63 with a body of 23 gives offsets of 49.5 and 20.
Rect EQNodeViewDelegate::GetNodeSelectionRect(NodeView&, Kelvane::Node& node) {
    const float side = AsEQNode(node).GetBodySize();
    const Rect& frame = node.GetFrame();
    return {frame.x + (frame.width - side) * 0.5F, frame.y + (frame.height - side) * 0.5F, side, side};
}

// Uses the first hidden band that can be shown and returns its index among the shown nodes: with
// bands 0 and 2 shown, band 1 is taken and the result is 1. Empty when there is no such band or
// the scales are not set.
std::optional<int> EQNodeViewDelegate::AddNodeAt(NodeView& view, Point position) {
    if (!magScale || !freqScale)
        return {};
    int nodesBefore = 0;
    for (int i = 0; i < controller->GetBandCount(); ++i) {
        const auto& params = controller->GetBand(i).GetOptions();
        if (params.shown.GetValue()) {
            ++nodesBefore;
            continue;
        }
        if (params.shown.param)
            params.shown.param->Set(true);
        if (!params.shown.GetValue()) // some bands never get a node
            continue;

        const float row = position.y * view.GetBounds().height;
        // A whole row can cover a range of gains, so a click on the zero line's row sets exactly
        // 0: with the line at 100.4, a click at 100.9 counts, as both become 100.
        const bool isOnZero = static_cast<int>(row) == static_cast<int>(GetRow(0, true));
        const double frequency =
            freqScale->PositionToFrequency(static_cast<double>(position.x * view.GetBounds().width), true);
        if (params.frequency.param)
            SetParamValue(*params.frequency.param, static_cast<float>(frequency));
        if (params.gain.param)
            SetParamValue(
                *params.gain.param,
                isOnZero ? 0 : static_cast<float>(magScale->PositionToValue(static_cast<double>(row), true)));
        DidAddNode(GetNode(i));
        // Switched on last, so that the band does not start at its former frequency and gain.
        if (params.enabled.param)
            params.enabled.param->Set(true);
        return nodesBefore;
    }
    return {};
}

// Deselects and pushes the selection while the band is still shown. Hiding it first would shift
// the indices: with bands 0, 1 and 2 shown and 0 hidden, index 1 would mean band 2 instead of 1.
// The node is kept alive because reloading may drop the view's reference to it.
bool EQNodeViewDelegate::RemoveNode(NodeView& view, Kelvane::Node& node) {
    const int band = AsEQNode(node).GetBandIndex();
    const auto& params = controller->GetBand(band).GetOptions();
    if (!params.shown.param || !params.shown.GetValue())
        return false;
    const auto keepAlive = node.shared_from_this();
    node.SetSelected(false);
    PushSelection(view);
    if (params.enabled.param)
        params.enabled.param->Set(false);
    params.shown.param->Set(false);
    view.ReloadNodes();
    return true;
}

// Not a mere question: when it agrees, it also grabs the parameters and announces the drag. The
// grabs last until DidEndMovingNode erases them.
bool EQNodeViewDelegate::CanMoveNode(NodeView&, Kelvane::Node& node) {
    const int band = AsEQNode(node).GetBandIndex();
    const auto& params = controller->GetBand(band).GetOptions();
    if (!params.gain.param && !params.frequency.param)
        return false;
    // Handles left from an earlier drag of this band are released before new ones are taken.
    grabs.erase(band);
    Grabs& held = grabs[band];
    if (params.gain.param)
        held.gain = Controller::MakeSharedGrabbedParamHandle<float>(*params.gain.param);
    if (params.frequency.param)
        held.frequency = Controller::MakeSharedGrabbedParamHandle<float>(*params.frequency.param);
    if (dragCallback)
        dragCallback(band, DragPhase::Began);
    return true;
}

// Sets the parameters from the wanted position and returns the place that their resulting values
// give, so a limit or step of a parameter holds the node back.
Point EQNodeViewDelegate::ConstrainNodePosition(NodeView& view, Kelvane::Node& node, Point position) {
    if (!magScale || !freqScale)
        return position;
    const EQBandController& band = controller->GetBand(AsEQNode(node).GetBandIndex());
    const auto& params = band.GetOptions();
    const float width = view.GetBounds().width, height = view.GetBounds().height;
    // A key moves the node along one axis, and only that axis's parameter is set.
    const Rect& frame = node.GetFrame();
    const float column = position.x * width, row = position.y * height;
    // Compares the frame's centre, as a fraction of the view, with the wanted position on each
    // axis.
    const bool hasNewGain = Kelvane::HasMoved((frame.y + frame.height * 0.5F) / height, position.y);
    const bool hasNewFrequency = Kelvane::HasMoved((frame.x + frame.width * 0.5F) / width, position.x);
    if (hasNewGain && params.gain.param && !band.IgnoresGain())
        SetParamValue(*params.gain.param,
                      static_cast<float>(magScale->PositionToValue(static_cast<double>(row), true)));
    if (hasNewFrequency && params.frequency.param)
        SetParamValue(*params.frequency.param,
                      static_cast<float>(freqScale->PositionToFrequency(static_cast<double>(column), true)));
    // Where the parameters let the node be. A new frequency puts it on a whole column; without one it stays
    // between two columns, or the next movement would take the difference for a new frequency.
    const float shownGain = params.gain.param ? GetShownGain(band) : band.GetGain();
    return {hasNewFrequency ? GetColumn(band.GetFrequency()) / width : position.x,
            GetRow(shownGain, true) / height};
}

void EQNodeViewDelegate::DidEndMovingNode(NodeView&, Kelvane::Node& node) {
    const int band = AsEQNode(node).GetBandIndex();
    grabs.erase(band);
    if (dragCallback)
        dragCallback(band, DragPhase::Ended);
}

std::vector<int> EQNodeViewDelegate::GetSelectedBands(const NodeView& view) const {
    std::vector<int> bands;
    for (const int index : view.GetSelectedNodeIndices())
        bands.push_back(GetNodeBand(index));
    return bands;
}

// The callback gets a band and its frame only for a selection of exactly one, and an empty value
// for none or several. The test for -1 keeps an index without a band from reaching GetNode.
void EQNodeViewDelegate::ReportSelection(const std::vector<int>& bands) {
    if (!selectionCallback)
        return;
    if (bands.size() == 1 && bands[0] >= 0)
        selectionCallback(std::pair(bands[0], GetNode(bands[0]).GetFrame()));
    else
        selectionCallback({});
}

// Reports before updating the shared controller, whose signal may in turn call FollowSelection.
void EQNodeViewDelegate::PushSelection(NodeView& view) {
    const auto bands = GetSelectedBands(view);
    ReportSelection(bands);
    if (const auto selection = selectedBands.lock())
        selection->SetSelectedBands(bands);
}

// Reads the whole selection from the controller, as the signal tells of one band only and no view
// is at hand.
void EQNodeViewDelegate::FollowSelection(int band, bool selected) {
    GetNode(band).SetSelected(selected);
    if (const auto selection = selectedBands.lock())
        ReportSelection(selection->GetSelectedBands());
}

// The selection is the same, but the reported frame has moved with the node, so it is reported
// without being pushed to the controller.
void EQNodeViewDelegate::DidMoveNode(NodeView& view, Kelvane::Node&) {
    ReportSelection(GetSelectedBands(view));
}

// A layout can also move the selected node's frame, for instance after a change of scale.
void EQNodeViewDelegate::DidLayoutNodes(NodeView& view) { ReportSelection(GetSelectedBands(view)); }

void EQNodeViewDelegate::DidSelectNode(NodeView& view, int) { PushSelection(view); }

void EQNodeViewDelegate::DidDeselectNode(NodeView& view, int) { PushSelection(view); }

} // namespace Drovel
