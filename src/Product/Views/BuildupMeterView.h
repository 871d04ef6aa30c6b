// Shows where the reverb masks another sound: bars for each band of hearing, and marks for collisions above.
#pragma once

#include "DSP/Primitives/Spectral/Psychoacoust.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/View.h"
#include "Product/Context/MaskingSource.h"
#include "VyxBase/Util/Trackable.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace UI {
class Canvas;
class CollisionEventMeter;
class FreqScale;
class MaskingMeterUI;
} // namespace UI

namespace Fennick {
template <typename W>
class View;
}

namespace OrvelReverb {

// What the meter and its header know of the sound that is compared. All pointers are set, and point to what
// outlives the editor.
struct BuildupMeterViewDelegate {
    using Connection = Controller::ValueReporter<std::optional<Util::VyxUUID>>;

    Controller::Param<String>* selection = nullptr; // takes the identifier of the user's choice
    Controller::Param<std::vector<RemotePluginSelection>>* choices = nullptr;
    Connection* connection = nullptr; // the instance whose sound is compared now
    std::vector<DSP::Psychoacoust::BarkBand> bands{};
    Controller::BoolParam* dryVsWet = nullptr; // whether this instance's dry sound is compared
    // Reads a text of another instance by key path.
    std::function<std::optional<String>(const Util::VyxUUID& instance, const String& keyPath)>
        getRemoteValue{};
};

namespace Private {

// A base, so that it outlives the meters in the view's tree.
struct BuildupMeterScale {
    BuildupMeterScale();
    ~BuildupMeterScale();

    const std::unique_ptr<UI::FreqScale> scale;
};

} // namespace Private

// Hidden while nothing is compared.
class BuildupMeterView : private Private::BuildupMeterScale,
                         public Kelvane::View,
                         public Kelvane::ViewHierarchyListener {
public:
    explicit BuildupMeterView(const Kelvane::Rect& viewFrame = {});

    // Called once, before the view has a parent.
    void Initialize(UI::Canvas& canvas, const BuildupMeterViewDelegate& delegate);

    void ViewDidMoveToWindow() override;

protected:
    void layoutChildren() override;

private:
    void OnSourceChanged(bool isActive);

    std::shared_ptr<Fennick::View<UI::MaskingMeterUI>> maskingMeter;
    std::shared_ptr<Fennick::View<UI::CollisionEventMeter>> collisionMeter;
    Tracker tracker;
};

} // namespace OrvelReverb
