// Every value of the editor, typed into its field as it reads.
#include "Canvas/UI/KeyCode.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Kelvane/Event.h"
#include "Kelvane/ParamControl.h"
#include "Kelvane/UIControl.h"
#include "Kelvane/View.h"
#include "Kelvane/Window.h"
#include "PluginCore/Window/Kelvane/MainPluginWindow.h"
#include "Product/Views/OpenEditor.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace OrvelReverb {
namespace {

std::string GetText(Kelvane::ParamControl& control) {
    return dynamic_cast<Kelvane::UIControl&>(control).Describe().valueText;
}

// A part of the way from the smallest to the greatest value.
void MoveTo(const Kelvane::EnumOrFloatController& controller, float part) {
    std::visit(
        [part](auto* param) {
            const auto range = param->GetRange();
            const float way = static_cast<float>(range.maximum - range.minimum);
            param->Set(range.minimum + static_cast<decltype(range.minimum)>(part * way));
        },
        controller);
}

class TypedValuesTest : public testing::Test, protected OpenEditor {
protected:
    void CheckAllControls() {
        Wait(100);
        auto& window = dynamic_cast<Kelvane::MainPluginWindow&>(*GetEditor().GetWindow());
        Kelvane::VisitHierarchy(*window.GetToolkitWindow()->GetContentView(), [this](Kelvane::View& view) {
            if (auto* const control = dynamic_cast<Kelvane::ParamControl*>(&view))
                Check(*control);
        });
    }

private:
    void Check(Kelvane::ParamControl& control) {
        const auto controller = control.GetController();
        auto* const* const number = std::get_if<Controller::FloatParam*>(&controller);
        const std::string unit = number ? (*number)->GetLabel().GetBytes() : "";
        MoveTo(controller, 0.2f);
        const std::string shown = GetText(control), value = shown.substr(0, shown.find(' '));
        std::string withComma = value;
        if (number) // "1/4." is a note
            std::ranges::replace(withComma, '.', ',');
        const bool isSlope = shown.ends_with("/Octave"); // which is a whole number without anything
        for (const auto& text : {shown, value, withComma, value + unit, "  " + value + " " + unit + " "}) {
            if (isSlope && text != value)
                continue;
            MoveTo(controller, 0.9f);
            EXPECT_NE(GetText(control), shown);
            desktop.WillEnterText(text);
            const Kelvane::CompositeEvent<Kelvane::KeyboardEvent, Kelvane::ModifierEvent> f2(
                {UI::KeyCode::F2}, {});
            control.KeyDown(f2);
            control.KeyUp(f2);
            EXPECT_EQ(GetText(control), shown) << '"' << text << '"';
        }
    }
};

TEST_F(TypedValuesTest, FieldsTakeWhatTheyShow) {
    GetValues().GetBoolParam("Global UI.Advanced Panel Visible")->Set(true);
    CheckAllControls();
    for (const char* const time :
         {"HostSyncPreDelay", "ReverbTailOneHostSyncReverbTime", "ReverbTailTwoHostSyncReverbTime"})
        GetValues().GetBoolParam(std::string("dsp.Reverb.") + time + "Enabled")->Set(true);
    CheckAllControls();
}

} // namespace
} // namespace OrvelReverb
