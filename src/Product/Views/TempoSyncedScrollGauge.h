// A gauge for a time that is set freely or, while the button in its corner is on, as a note.
#pragma once

#include "Kelvane/Audio/ScrollGauge.h"
#include "Kelvane/Button.h"
#include "Product/Views/Palette.h"

#include <memory>

namespace OrvelReverb {

// The declarations below need only a reference to it, while the class itself needs their list for
// its base.
class TempoSyncedScrollGauge;

namespace TempoSyncedScrollGaugeProperties {

// A property of the gauge inside.
template <typename Inner>
struct OfGauge : Inner {
    // Hides Inner's own Changed and passes the value to the same property of the inner gauge. The
    // rest of the definition still comes from Inner. The owner's type is deduced because the class
    // isn't complete here, so GetGauge is looked up only on use.
    static void Changed(auto& owner, const typename Inner::Value& value) {
        Kelvane::SetProperty<Inner>(owner.GetGauge(), value);
    }
};

using SpriteSheet = OfGauge<Kelvane::KnobProperties::SpriteSheet>;
using ActiveSpriteSheet = OfGauge<Kelvane::ScrollGaugeProperties::ActiveSpriteSheet>;
using HoverSpriteSheet = OfGauge<Kelvane::ScrollGaugeProperties::HoverSpriteSheet>;
using LabelText = OfGauge<Kelvane::KnobProperties::LabelText>;
using ReadoutPrecision = OfGauge<Kelvane::KnobProperties::ReadoutPrecision>;

// Changed takes no value, since ChooseController reads the switch and both parameters itself.
template <typename P, typename Type, Kelvane::PropertyText name>
struct ChoosesController : Kelvane::PropertyDefinition<P, Type, name> {
    static void Changed(auto& owner) { owner.ChooseController(); }
};

struct SyncedController
    : ChoosesController<SyncedController, Kelvane::EnumControllerPropertyType, "Synced Controller"> {};

struct UnsyncedController
    : ChoosesController<UnsyncedController, Kelvane::FloatControllerPropertyType, "Unsynced Controller"> {};

// Not a ChoosesController, because a new switch also needs a new connection to its signal and a
// new toggle on the button.
struct SyncEnabledController
    : Kelvane::PropertyDefinition<SyncEnabledController, Kelvane::BoolControllerPropertyType,
                                  "Sync Enabled Controller"> {
    static void Changed(TempoSyncedScrollGauge& gauge, Controller::BoolParam* param);
};

struct SyncButtonActiveColor : Kelvane::PropertyDefinition<SyncButtonActiveColor, Kelvane::ColorPropertyType,
                                                           "Sync Button Active Color"> {
    // The same colour that MakeSyncButton applies, so the button matches the default from the
    // start.
    static Kelvane::Parsed<Kelvane::Color> Default() { return {UIStyle::Light, {}}; }

    static void Changed(TempoSyncedScrollGauge& gauge, const Kelvane::Color& color);
};

struct SyncButtonToolTip
    : Kelvane::PropertyDefinition<SyncButtonToolTip, Kelvane::StringPropertyType, "Sync Button ToolTip"> {
    static void Changed(TempoSyncedScrollGauge& gauge, const std::string& text);
};

struct GaugeToolTip
    : Kelvane::PropertyDefinition<GaugeToolTip, Kelvane::StringPropertyType, "Gauge ToolTip"> {
    static void Changed(TempoSyncedScrollGauge& gauge, const std::string& text);
};

using All = Kelvane::PropertyList<SpriteSheet, ActiveSpriteSheet, HoverSpriteSheet, SyncEnabledController,
                                  SyncedController, UnsyncedController, LabelText, SyncButtonActiveColor,
                                  SyncButtonToolTip, GaugeToolTip, ReadoutPrecision>;

} // namespace TempoSyncedScrollGaugeProperties

// Both inner views are made in the constructor and stay the same for the object's life. The button
// isn't asked for its state: the choice follows the switch parameter's value and signal, so a
// change from elsewhere has the same effect as a click.
class TempoSyncedScrollGauge
    : public Kelvane::FlexItemView,
      public Kelvane::HasProperties<TempoSyncedScrollGauge, TempoSyncedScrollGaugeProperties::All> {
public:
    explicit TempoSyncedScrollGauge(const Kelvane::Rect& viewFrame = {});

    Kelvane::ScrollGauge& GetGauge() const { return *gauge; }

    Kelvane::Button& GetSyncButton() const { return *syncButton; }

    // May be null, so the result has to be checked.
    Controller::BoolParam* GetSyncSwitch() const;

    // Does nothing until all three parameters are there.
    void ChooseController();

private:
    // It replaces switchTracker, which is private.
    friend struct TempoSyncedScrollGaugeProperties::SyncEnabledController;

    const std::shared_ptr<Kelvane::Button> syncButton;
    const std::shared_ptr<Kelvane::ScrollGauge> gauge;
    // Declared last and so destroyed first: the tracker is gone before the views that its callback
    // uses.
    std::unique_ptr<Tracker> switchTracker; // of the connection to the sync switch
};

} // namespace OrvelReverb
