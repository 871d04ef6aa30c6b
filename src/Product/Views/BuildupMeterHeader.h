// Selects the sound that the build-up meter compares the reverb with.
#pragma once

#include "Kelvane/View.h"
#include "Product/Views/BuildupMeterView.h"

#include <memory>
#include <vector>

namespace Kelvane {
class PopUpButton;
}

namespace OrvelReverb {

class BuildupMeterViewHeader : public Kelvane::View {
public:
    using View::View;

    void Init() override;

    // Called once.
    void SetBuildupMeterViewDelegate(const BuildupMeterViewDelegate& newDelegate);

private:
    void SetChoices(std::vector<RemotePluginSelection> choices);

    BuildupMeterViewDelegate delegate;
    std::shared_ptr<Kelvane::PopUpButton> sourceButton;
    Tracker tracker;
};

} // namespace OrvelReverb
