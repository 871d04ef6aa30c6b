// The editor's two equalisers, one for what enters the reverb and one for what leaves it, behind tabs.
#pragma once

#include "Controller/EnumParam.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"
#include "Product/Views/BuildupMeterView.h"

#include <array>
#include <memory>

namespace Kelvane {
class Button;
class Label;
class LazilyLoadedViewContainer;
} // namespace Kelvane

namespace OrvelReverb {

class EqualizerPanelController;

struct EQModuleControllers {
    std::shared_ptr<EqualizerPanelController> preEqualizer;
    std::shared_ptr<EqualizerPanelController> postEqualizer;
    Controller::EnumParam* selectedModule = nullptr; // by EQType
    float sampleRate = 44100;
};

// Makes an equaliser's panel when its tab is first shown.
class EqualizerTabView : public Kelvane::View, public Kelvane::ViewHierarchyListener {
public:
    explicit EqualizerTabView(const Kelvane::Rect& viewFrame = {});
    ~EqualizerTabView() override;

    void Init() override;

    // Both are called once, in this order, before the view has a window.
    void SetBuildupMeterViewDelegate(const BuildupMeterViewDelegate& newDelegate) { delegate = newDelegate; }

    void SetEQModuleControllers(const EQModuleControllers& newControllers);

    void ViewDidMoveToWindow() override;

private:
    struct Tab {
        std::shared_ptr<Kelvane::Button> button, powerButton;
        std::shared_ptr<Kelvane::Label> label;
    };

    static Tab MakeTab(const char* text, const char* powerToolTip, const std::array<float, 4>& corners);
    std::shared_ptr<Kelvane::View> MakePanel(UI::Canvas& canvas, const std::string& key) const;

    BuildupMeterViewDelegate delegate;
    EQModuleControllers controllers;
    std::array<Tab, 2> tabs;
    std::shared_ptr<Kelvane::LazilyLoadedViewContainer> content;
    Tracker tracker;
};

} // namespace OrvelReverb
