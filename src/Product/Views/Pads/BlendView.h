// A pad where one node blends the reverb's three sections, with their switches and levels at its corners.
#pragma once

#include "Kelvane/Image.h"
#include "Kelvane/View.h"

#include <array>
#include <memory>
#include <optional>

namespace Kelvane {
class NodeView;
}

namespace OrvelReverb {

class BlendNodeViewDelegate;

class BlendView : public Kelvane::View {
public:
    explicit BlendView(const Kelvane::Rect& viewFrame = {});
    ~BlendView() override;

    void Init() override;

    // Called once, after Init.
    void SetDelegate(std::shared_ptr<BlendNodeViewDelegate> newDelegate);

    void Draw(Kelvane::DrawContext& context, const Kelvane::Rect& area) override;

protected:
    void layoutChildren() override;

private:
    Kelvane::Rect GetPad() const;
    void FillSection(std::size_t section);

    std::shared_ptr<BlendNodeViewDelegate> delegate;
    std::shared_ptr<Kelvane::NodeView> nodeView;
    std::array<std::shared_ptr<Kelvane::View>, 3> sections;
    std::optional<Kelvane::Image> background;
    Platform::Graphics::ImagePointer scaledBackground; // to the pad's size in pixels
};

} // namespace OrvelReverb
