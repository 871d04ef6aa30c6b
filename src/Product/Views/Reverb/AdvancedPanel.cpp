/*
 * Loads the panel's controls from a layout and then gives them what the layout doesn't hold:
 * pictures, readouts, text parsing and links to parameters. OnLayoutLoaded looks up three rows
 * whose order matches the sections, and hands each to small helpers. Lookups and helpers accept
 * null, so a missing row or gauge simply skips its step. Links to parameters are tied to the view
 * they change.
 */
#include "Product/Views/Reverb/AdvancedPanel.h"

#include "Canvas/UI/Window.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/ReporterFunctions.h"
#include "Kelvane/Slider.h"
#include "Product/Views/GaugeStyle.h"
#include "Product/Views/Reverb/NoteDivisions.h"
#include "Product/Views/Reverb/SectionRow.h"
#include "Product/Views/Reverb/SectionStyle.h"
#include "Product/Views/TempoSyncedScrollGauge.h"
#include "Product/Views/UIStyle.h"

#include <span>
#include <string>

namespace OrvelReverb {

namespace {

using Kelvane::ScrollGauge;

// Null without a root.
template <typename T>
std::shared_ptr<T> Find(const std::shared_ptr<Kelvane::View>& root, const std::string& identifier) {
    // Passing null on lets lookups be nested: a missing row gives a missing gauge, with no test
    // between.
    return root ? Kelvane::FindDescendantWithIdentifier<T>(*root, identifier) : nullptr;
}

void StyleGauges(const std::shared_ptr<Kelvane::View>& row, const std::string& pictures) {
    if (!row)
        return;
    // Visits the whole hierarchy under the row, so gauges in nested panes are styled too.
    Kelvane::VisitHierarchy(*row, [&pictures](Kelvane::View& view) {
        if (auto* const gauge = dynamic_cast<ScrollGauge*>(&view)) {
            StyleGauge(*gauge);
            SetGaugePictures(*gauge, pictures);
        }
    });
}

// Makes a track's picture stretchable; its ends keep their shape.
Kelvane::Primitive::Slider::Look Stretch(std::optional<Kelvane::ImageOrColor> track) {
    // A track may be absent or a plain colour. Either goes back unchanged, since only an image has
    // insets.
    if (auto* const image = track ? std::get_if<Kelvane::Image>(&*track) : nullptr)
        image->SetStretchInsets(Kelvane::Image::Insets{10, 0, 10, 0});
    return track;
}

void StretchTracks(Kelvane::View& panel) {
    using namespace Kelvane::SliderProperties;
    // Reads each slider's own tracks and sets them again, so sliders with different pictures keep
    // them.
    Kelvane::VisitHierarchy(panel, [](Kelvane::View& view) {
        if (auto* const slider = dynamic_cast<Kelvane::Slider*>(&view)) {
            slider->GetDrawnSlider().SetNormalTrack(Stretch(Kelvane::GetProperty<NormalTrack>(*slider)));
            slider->GetDrawnSlider().SetActiveTrack(Stretch(Kelvane::GetProperty<ActiveTrack>(*slider)));
        }
    });
}

void SetKiloReadout(const std::shared_ptr<ScrollGauge>& gauge) {
    if (gauge)
        gauge->SetReadoutFormatter(
            [](float value, const std::string&, int) { return FormatKiloReadout(value); });
}

void SetDecayReadout(const std::shared_ptr<TempoSyncedScrollGauge>& decay) {
    if (!decay)
        return;
    decay->GetGauge().SetReadoutFormatter(
        [](float value, const std::string&, int) { return FormatDecayReadout(value); });
    // The gauge keeps this lambda, so it holds a plain pointer; a shared one would keep the owner
    // alive from within its own gauge. The switch is asked for at each edit, so the same text can
    // be read as a note or as a number.
    decay->GetGauge().SetInlineEditInterpreter([owner = decay.get()](const std::string& text) {
        return ParseTime(text, owner->GetSyncSwitch(), Controller::DecayNotes);
    });
}

// The tool tip names the kind of reverb that the size belongs to.
void FollowType(const std::shared_ptr<Kelvane::View>& row, Controller::EnumParam* type,
                std::span<const TypeStyle> styles) {
    // The size gauge is searched for inside "PlateControls", not in the whole row.
    const auto size = Find<ScrollGauge>(Find<Kelvane::Pane>(row, "PlateControls"), "Size");
    if (!size)
        return;
    Controller::Follow(*size, type, [size = size.get(), styles](unsigned value) {
        // A value beyond the table gives an empty name instead of a read past its end. The span
        // doesn't own the styles, so they must outlive the gauge.
        const std::string name = value < styles.size() ? styles[value].name : "";
        size->SetToolTip("Adjusts the " + name + " reverb's size.");
    });
}

void FollowBypass(const std::shared_ptr<Kelvane::View>& row, Controller::BoolParam* bypass) {
    if (row)
        Controller::Follow(*row, bypass,
                           [row = row.get()](bool bypassed) { SetControlsEnabled(*row, !bypassed); });
}

} // namespace

AdvancedPanel::AdvancedPanel(const Kelvane::Rect& viewFrame, const ReverbSections& reverbSections)
    : Pane(viewFrame), sections(reverbSections) {}

void AdvancedPanel::Load() {
    // The key is set before loading, and both calls use the same name.
    GetBackingWindow().layoutKey = "AdvancedControls";
    GetBackingWindow().LoadLayout("AdvancedControls");
}

void AdvancedPanel::OnLayoutLoaded() {
    const auto panel = shared_from_this();
    // Indexed like the sections: 0 for the early reflections, 1 and 2 for the tails. A further
    // section would need a further row here, since the last loop runs over the sections.
    const std::shared_ptr<Kelvane::View> rows[] = {Find<Kelvane::Pane>(panel, "TopRow"),
                                                   Find<Kelvane::Pane>(panel, "MiddleRow"),
                                                   Find<Kelvane::Pane>(panel, "BottomRow")};
    SetKiloReadout(Find<ScrollGauge>(rows[0], "Slope"));
    // Only the tails have a decay, a damping gauge and a type to follow.
    for (const unsigned tail : {1, 2}) {
        SetDecayReadout(Find<TempoSyncedScrollGauge>(rows[tail], "Decay"));
        SetKiloReadout(Find<ScrollGauge>(rows[tail], "Damp"));
        FollowType(rows[tail], sections[tail].type, GetSectionStyle(tail).types);
    }
    for (std::size_t i = 0; i < sections.size(); ++i) {
        StyleGauges(rows[i], GetSectionStyle(i).gaugePictures);
        FollowBypass(rows[i], sections[i].bypass);
    }
    // Covers the whole panel, so sliders outside the three rows are included.
    StretchTracks(*this);
}

} // namespace OrvelReverb
