// Selects the sound that the build-up meter compares the reverb with.
#pragma once

#include "Kelvane/View.h"
#include "Product/Views/BuildupMeterView.h"

#include <map>
#include <memory>
#include <optional>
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
    std::string GetBadge(const String& instance);

    BuildupMeterViewDelegate delegate;
    std::map<String, std::optional<String>> types; // as instances report them, by identifier
    std::shared_ptr<Kelvane::PopUpButton> sourceButton;
    Connection listClosed; // while new choices wait for it
    Tracker tracker;
};

} // namespace OrvelReverb
