#include "Product/Views/BuildupMeterViewHeader.h"

#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Controller/ReporterFunctions.h"
#include "Fennick/ComboBox.h"
#include "Kelvane/Label.h"
#include "Kelvane/PopUpButton.h"
#include "Product/Views/UIStyle.h"

namespace OrvelReverb {

namespace {

using Choices = std::vector<RemotePluginSelection>;
using Kelvane::SetProperty;
namespace Properties = Kelvane::PopUpButtonProperties;

// The first two choices; the other instances follow.
constexpr int NoneIndex = 0, DryVsWetIndex = 1;

std::string GetImagePath(const char* name) { return std::string("UI/png/build-up meter/") + name + ".png"; }

int FindChoice(const Choices& choices, const std::optional<Util::VyxUUID>& instance, bool isDryVsWet) {
    if (isDryVsWet)
        return DryVsWetIndex;
    for (std::size_t i = 0; instance && i < choices.size(); ++i)
        if (Util::VyxUUID::FromText(choices[i].identifier) == *instance)
            return static_cast<int>(i);
    return NoneIndex;
}

} // namespace

void BuildupMeterViewHeader::Init() {
    AddChild(UIStyle::MakeLabel("Masking:", UIStyle::Silver, UIStyle::DefaultFont12));

    sourceButton = Kelvane::MakeView<Kelvane::PopUpButton>();
    sourceButton->GetFlex().SetHeight(30);
    sourceButton->GetFlex().SetFlexGrow(1);
    SetProperty<Properties::DrawButtonBorder>(*sourceButton, false);
    SetProperty<Properties::BorderColor>(*sourceButton, UIStyle::DarkGrey);
    SetProperty<Properties::PopUpTextColor>(*sourceButton, UIStyle::Light);
    SetProperty<Properties::PopUpFillColor>(*sourceButton, UIStyle::NearBlack);
    SetProperty<Properties::PopUpHighlightColor>(*sourceButton, UIStyle::Slate);
    SetProperty<Properties::SelectOnHover>(*sourceButton, true);
    sourceButton->SetToolTip("Selects plugin to observe build-up metering.");
    AddChild(sourceButton);
}

void BuildupMeterViewHeader::SetBuildupMeterViewDelegate(const BuildupMeterViewDelegate& newDelegate) {
    delegate = newDelegate;
    // The emitted choices may have waited in the signal, and instances that have left since can't answer.
    delegate.choices->GetValueSignal().Connect(
        tracker, [this](const Choices&) { SetChoices(delegate.choices->GetValue()); });
    delegate.choices->EmitCurrentValue();
}

// The picture for an instance's type. Empty if the instance names a type that isn't known here.
std::string BuildupMeterViewHeader::GetBadge(const String& instance) {
    // Keeps the answer, since each question waits for the slowest of all instances.
    auto& type = types[instance];
    for (const char* const path : {"plugininfo.userVisiblePluginType", "spectrogram.userVisiblePluginType"})
        if (!type)
            type = delegate.getRemoteValue(Util::VyxUUID::FromText(instance), path);
    if (!type)
        return GetImagePath("qlm-plugin");
    for (const char* const product : {"corvane", "halvern", "marvesk", "pellora", "tavish"})
        if (type->ToLower().GetView().find(product) != std::string_view::npos)
            return GetImagePath((std::string(product) + "-badge").c_str());
    return {};
}

// Only called by the parameter's signal: asking an instance for its type may bring new choices, which the
// signal holds back until these have their badges.
void BuildupMeterViewHeader::SetChoices(Choices offered) {
    listClosed.Disconnect();
    if (const auto* const box = sourceButton->GetComboBox(); box && box->IsPopupOpen()) {
        // The user is still reading the old choices.
        listClosed =
            box->GetPopup()->Closed.Connect(tracker, [this] { delegate.choices->EmitCurrentValue(); });
        return;
    }
    offered.insert(offered.begin(), {"", "Select plug-in"});
    const auto choices = std::make_shared<const Choices>(std::move(offered));
    Kelvane::CustomPopUpButtonController controller{
        .selectedIndex = Controller::ApplyFunctionToReporters(
            [choices](const std::optional<Util::VyxUUID>& instance, bool isDryVsWet) {
                return std::optional(FindChoice(*choices, instance, isDryVsWet));
            },
            delegate.connection, static_cast<Controller::ValueReporter<bool>*>(delegate.dryVsWet)),
        .onSelect =
            [choices, selection = delegate.selection](int index) {
                if (const auto i = static_cast<std::size_t>(index); i < choices->size())
                    selection->Set((*choices)[i].identifier);
            },
        .defaultIndex = NoneIndex};
    for (const auto& choice : *choices)
        controller.items.push_back(choice.name.GetBytes());
    SetProperty<Properties::Controller>(*sourceButton, std::move(controller));

    for (std::size_t i = 0; i < choices->size(); ++i) {
        const auto& choice = (*choices)[i];
        const auto index = static_cast<unsigned>(i);
        if (index == NoneIndex)
            sourceButton->SetItemImage(index, GetImagePath("plug-in"));
        else if (choice.identifier == MaskingSource::dryVsWet)
            sourceButton->SetItemImage(index, GetImagePath("dry-wet"));
        else
            sourceButton->SetItemImage(index, GetBadge(choice.identifier));
    }
}

} // namespace OrvelReverb
