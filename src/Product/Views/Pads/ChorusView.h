// The chorus: a pad for its rate and depth, which also stand beside it as numbers, and its two modes.
#pragma once

#include "Controller/EnumParam.h"
#include "Kelvane/View.h"

#include <memory>

namespace Kelvane {
class Button;
class NodeView;
class Pane;
class ScrubText;
} // namespace Kelvane

namespace OrvelReverb {

class ChorusNodeViewDelegate;
class NodeViewBackground;

class ChorusView : public Kelvane::View {
public:
    explicit ChorusView(const Kelvane::Rect& viewFrame = {});
    ~ChorusView() override;

    void Init() override;

    // Each is called once, after Init. The parameter belongs to others and must outlive this view.
    void SetDelegate(std::shared_ptr<ChorusNodeViewDelegate> newDelegate);
    void SetChorusTypeParam(Controller::EnumParam* type);

protected:
    void layoutChildren() override;

private:
    std::shared_ptr<View> MakeModes();

    std::shared_ptr<ChorusNodeViewDelegate> delegate;
    std::shared_ptr<Kelvane::Pane> controls;
    std::shared_ptr<Kelvane::Button> randomButton, pitchButton;
    std::shared_ptr<Kelvane::ScrubText> rate, depth;
    std::shared_ptr<NodeViewBackground> background;
    std::shared_ptr<Kelvane::NodeView> nodeView;
};

} // namespace OrvelReverb
