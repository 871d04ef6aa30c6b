// Shows how often two sounds have collided lately in each band of hearing; clicks clear the counts.
#pragma once

#include "Canvas/UI/Image.h"
#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MeterUI.h"
#include "Controller/BoolParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Meter/CollisionResult.h"
#include "DSP/Primitives/Spectral/Psychoacoust.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace UI {

// The property "Collision Meter Result Delegate" names the meter. [main thread]
class CollisionEventMeter final : public Window, public MeterUI<DSP::Meter::CollisionResult> {
public:
    using Bands = std::vector<DSP::Psychoacoust::BarkBand>;

    struct Options {
        Window* dragTarget = nullptr; // takes over presses that become drags, and the wheel
    };

    // Names of properties.
    static constexpr const char* drawModeName = "Histogram Draw Mode";
    static constexpr const char* drawImagesName = "Draw Images";
    static constexpr const char* visibleRangeName = "Range of visible collisions";
    static constexpr const char* minColorName = "Color min collisions";
    static constexpr const char* maxColorName = "Color max collisions";
    static constexpr const char* drawBackgroundName = "Draw Background";
    static constexpr const char* clearAllName = "Clear collisions controller";
    static constexpr const char* clearBandName = "Clear single band collisions controller";
    static constexpr const char* clearAllOnClickName = "Clear all collisions on single click";

    // Where the bars stand; any other number means at the bottom.
    enum DrawMode : unsigned { FromTop, Centred, FromBottom };

    // The scale must outlive the view.
    CollisionEventMeter(Frame* windowFrame, Window* windowParent, String windowName, Bands spacing,
                        FreqScale* scale, const Options& viewOptions);

    Connectable<Point>& GetRightClickSignal() { return rightClickSignal; }

    // Also clears the meter's own counts. Does nothing without the parameter for that.
    void ClearCollisions();

    void Draw(DrawContext& context) override;

    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnDoubleClick(Point point, unsigned flags) override;
    bool OnRightMouseDown(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnMouseWheel(Point point, unsigned flags, float deltaX, float deltaY) override;

private:
    void AddProperties();
    template <typename Param>
    void FollowController(const char* property, Param*& controller);
    void RebuildLevelColors();

    void HandleResults(const Batch& results, Channel) override;
    void DrawBand(DrawContext& context, std::size_t band);
    void DrawBandImage(DrawContext& context, std::size_t band);
    void ClearBandAt(Point point);

    Signal<Point> rightClickSignal;
    FreqScale* const freqScale;
    const Bands bands;
    const Options options;
    std::vector<float> collisions; // one per band
    Controller::FloatParam* clearBandController = nullptr;
    Controller::BoolParam* clearAllController = nullptr;

    unsigned drawMode = FromBottom;
    std::shared_ptr<Image> image;
    bool drawImages = true;
    value_range<unsigned> visibleRange{3, 100};
    std::vector<std::uint32_t> levelColors; // one for each visible number of collisions
    bool clickPending = false;
};

} // namespace UI
