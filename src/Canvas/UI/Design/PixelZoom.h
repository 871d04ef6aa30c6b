// The design mode's loupe: magnifies the frame under the mouse, measures in it and reads its colours.
#pragma once

#include "Canvas/UI/Design/LoupeGeometry.h"
#include "Canvas/UI/Window.h"
#include "Controller/AbsoluteLinkController.h"
#include "Controller/BoolParamConfigFile.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamConfigFile.h"

#include <array>
#include <memory>
#include <vector>

namespace Util {
class ConfigFile;
}

namespace UI {

class CheckBox;
class DesignAid;
class SimpleSliderGroup;
class SimpleTimer;

namespace Native {
class DIBSection;
}

// Its parent, the design aid's panel, places it. [main thread]
class PixelZoom final : public Window {
public:
    PixelZoom(Window& panel, DesignAid& designAid);
    ~PixelZoom() override;

    // Called with the frame that the mouse has entered. While the loupe is frozen, the frame waits.
    void SetSampledFrame(Frame& entered);
    void ToggleFreeze();
    void AppendTabOrder(std::vector<Window*>& list) const;

    void Draw(DrawContext& context) override;
    void OnRectChanged() override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnRightMouseDown(Point point, unsigned flags) override;
    bool OnScrollSteps(Point point, int steps, unsigned flags) override;

    static constexpr std::size_t GridCount = 2;
    static constexpr std::array<std::uint32_t, GridCount> GridColors{0xFF898989, 0xFFFFFFFF};

    // A grid that the design mode's overlay draws as well, in points of the frame.
    struct Grid {
        Grid(Util::ConfigFile& settings, std::size_t number);

        Controller::FloatParamConfigFile width, height;
        Controller::BoolParamConfigFile isLinked, isShown;
        Controller::AbsoluteLinkController link; // the sliders' parameters
    };

    std::array<std::unique_ptr<Grid>, GridCount> grids;
    Controller::FloatParamConfigFile gridOpacity; // from 0 to 255
    Controller::BoolParamConfigFile showGridsOnWindow;

private:
    struct SampledFrame {
        Frame* Get() const { return lifetime.expired() ? nullptr : frame; }

        Frame* frame = nullptr;
        std::weak_ptr<const void> lifetime;
    };

    void MakeControls();
    SimpleSliderGroup* MakeSlider(const String& sliderName, const String& label,
                                  Controller::FloatParam* param, const char* unit);
    CheckBox* MakeCheckBox(const String& boxName, const String& label, Controller::BoolParam* param,
                           int size);
    void UpdateOverlay();

    std::shared_ptr<Native::DIBSection> GetSampledPixels() const;

    int GetZoom() const { return RoundToInt(zoomFactor.GetValue()); }

    void DrawPixels(DrawContext& context, const Native::DIBSection& pixels) const;
    void DrawCircles(DrawContext& context, const Native::DIBSection& pixels) const;
    void DrawGrids(DrawContext& context) const;
    void DrawMeasured(DrawContext& context) const;
    void DrawReadout(DrawContext& context) const;
    void DrawHint(DrawContext& context) const;
    void ShowColorMenu();
    void ShowViewMenu();
    void CaptureView();

    Controller::FloatParamConfigFile zoomFactor;
    Controller::BoolParamConfigFile showPixelGrid;
    Controller::BoolParamMemory freeze{false};

    SimpleSliderGroup* zoomSlider = nullptr;
    SimpleSliderGroup* opacitySlider = nullptr;
    std::array<std::array<SimpleSliderGroup*, 2>, GridCount> gridSliders{};
    std::array<CheckBox*, GridCount> linkBoxes{}, gridBoxes{};
    CheckBox* freezeBox = nullptr;
    CheckBox* pixelGridBox = nullptr;
    CheckBox* gridsOnWindowBox = nullptr;

    DesignAid& aid;
    SampledFrame sampledFrame, waitingFrame;
    LoupeGeometry geometry;
    std::uint32_t readColor = 0xFF000000; // at the corner of what is measured
    bool drawCircles = false;
    std::unique_ptr<SimpleTimer> refreshTimer;
};

} // namespace UI
