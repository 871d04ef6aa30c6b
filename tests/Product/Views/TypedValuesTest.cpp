// All text fields of the editor, with either decimal separator of the user.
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

#include <functional>

namespace OrvelReverb {
namespace {

// A cast across to another base of the same control. It throws if a control does not have that
// base, which fails the test.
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

// The parameter is the decimal separator, a global of the whole program. It is set once the editor
// exists and has to be put back in the destructor, or later tests would read and write numbers
// with a comma.
class TypedValuesTest : public testing::TestWithParam<char>, protected OpenEditor {
protected:
    TypedValuesTest() { String::DecimalSeparator = GetParam(); }

    ~TypedValuesTest() override { String::DecimalSeparator = '.'; }

    // Checks them with free times and with notes.
    void CheckAllFields(const std::function<void(Kelvane::ParamControl&)>& check) {
        GetValues().GetBoolParam("Global UI.Advanced Panel Visible")->Set(true);
        for (const bool isSynced : {false, true}) {
            for (const char* const time :
                 {"HostSyncPreDelay", "ReverbTailOneHostSyncReverbTime", "ReverbTailTwoHostSyncReverbTime"})
                GetValues().GetBoolParam(std::string("dsp.Reverb.") + time + "Enabled")->Set(isSynced);
            Wait(100);
            auto& window = dynamic_cast<Kelvane::MainPluginWindow&>(*GetEditor().GetWindow());
            Kelvane::VisitHierarchy(*window.GetToolkitWindow()->GetContentView(), [&](Kelvane::View& view) {
                if (auto* const control = dynamic_cast<Kelvane::ParamControl*>(&view))
                    check(*control);
            });
        }
    }

    // Opens the field, types the answer and presses Return.
    void Edit(Kelvane::ParamControl& control, Platform::MemoryDesktop::TextAnswer answer) {
        // The answer is handed over before the key, because F2 opens the field and the field asks
        // for it right away.
        desktop.WillAnswer(std::move(answer));
        const Kelvane::CompositeEvent<Kelvane::KeyboardEvent, Kelvane::ModifierEvent> f2({UI::KeyCode::F2},
                                                                                         {});
        control.KeyDown(f2);
        control.KeyUp(f2);
    }
};

// A field shows a rounded value. If Return wrote that text back, the parameter would jump to the
// rounded number and the host would hear of a change nobody made. The uneven parts, such as
// 0.3333, give values that rounding would alter.
TEST_P(TypedValuesTest, ReturnAloneChangesNothing) {
    auto& earlyTime = *GetValues().GetFloatParam("dsp.Reverb.ReverbEarlyOneEarlyTime");
    CheckAllFields([&](Kelvane::ParamControl& control) {
        for (const float part : {0.f, 0.0001f, 0.3333f, 0.7777f, 0.9999f, 1.f}) {
            MoveTo(&earlyTime, part); // it has no field of its own
            MoveTo(control.GetController(), part);
            const std::string shown = GetText(control);
            // Counted only now, since moving the parameters may tell the host as well.
            const auto told = host.notifications.size();
            std::string text;
            Edit(control, [&text](const Platform::TextFieldSpec& field) { return text = field.text; });
            EXPECT_NE(text, "") << shown;
            EXPECT_EQ(host.notifications.size(), told) << shown << ": " << text;
        }
    });
}

TEST_P(TypedValuesTest, FieldsTakeWhatTheyShow) {
    CheckAllFields([this](Kelvane::ParamControl& control) {
        const auto controller = control.GetController();
        // Null for a parameter that is a list, which then has no unit.
        auto* const* const number = std::get_if<Controller::FloatParam*>(&controller);
        const std::string unit = number ? (*number)->GetLabel().GetBytes() : "";
        for (const float part : {0.f, 0.2f, 1.f}) {
            MoveTo(controller, part);
            // The value is the text up to the first space, or all of it without a space, since
            // substr then gets npos as the length.
            const std::string shown = GetText(control), value = shown.substr(0, shown.find(' '));
            // For a readout such as "50 %" the texts tried are "50", "50 %" and "50%".
            std::vector<std::string> texts{value};
            // Times and slopes are plain numbers.
            if (unit != "s" && unit != "ms" && !shown.ends_with("/Octave"))
                texts.insert(texts.end(), {shown, value + unit});
            for (const auto& text : texts) {
                // Moved away first, to a part that is not in the list above, so that a text which
                // is ignored cannot pass for one that was taken.
                MoveTo(controller, 0.6f);
                EXPECT_NE(GetText(control), shown);
                Edit(control, [&text](const Platform::TextFieldSpec&) { return text; });
                EXPECT_EQ(GetText(control), shown) << '"' << text << '"';
            }
        }
    });
}

INSTANTIATE_TEST_SUITE_P(Separators, TypedValuesTest, testing::Values('.', ','));

} // namespace
} // namespace OrvelReverb
