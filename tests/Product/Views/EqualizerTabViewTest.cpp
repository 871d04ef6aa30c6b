/*
 * Runs the equaliser tab inside a small product editor and checks it through clicks, key presses,
 * drawn pictures and parameter values. The fixture connects the view to the editor's own
 * parameters and masking source, shows it and draws it once, because clicks need a finished
 * layout. Tests then act on the view and read the result either from the parameters or by
 * searching the view hierarchy. The type of another plug-in instance comes from a replaceable
 * function, and a counter records how often it is asked.
 */
#include "Product/Views/EqualizerTabView.h"

#include "Canvas/UI/Image.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Canvas/UI/Window.h"
#include "Fennick/ComboBox.h"
#include "Kelvane/Button.h"
#include "Kelvane/PopUpButton.h"
#include "Kelvane/Primitive/Label.h"
#include "Product/Views/BuildupMeterViewHeader.h"
#include "Product/Views/Equalizer/BandBar.h"
#include "Product/Views/Equalizer/EqualizerPanel.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/ProductEditor.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>

namespace OrvelReverb {

namespace {

// Window positions that hold for the 788 by 200 editor of the fixture.
constexpr Platform::Point preTab{330, 25}, reverbTab{460, 25}, learnPill{707, 25}, removeButton{755, 25};

// The members are initialised in the order of their declaration. The editor has to come before the
// references into it and before the two controllers, which look their modules up in its values.
class EqualizerTabViewTest : public testing::Test {
protected:
    // The delegate and the controllers are set before the view is shown, so the first layout
    // already has its data.
    EqualizerTabViewTest() {
        view->SetBuildupMeterViewDelegate({.selection = &source.GetSelection(),
                                           .choices = &source.GetChoices(),
                                           .connection = &source.GetConnectedInstance(),
                                           .bands = DSP::Psychoacoust::MakeBarkBands(48000),
                                           .dryVsWet = &dryVsWet,
                                           .getRemoteValue = [this](const auto& instance, const String&) {
                                               // Counted before the answer is fetched, so an answer
                                               // function reads 1 during the first question. The
                                               // badge test relies on this.
                                               ++questions;
                                               return std::optional(answer(instance));
                                           }});
        // The order matches the values of selectedModule: 0 is the equaliser before the reverb, 1
        // the one after it.
        view->SetEQModuleControllers({pre, post, &selectedModule});
        editor.Show(view);
        editor.Draw(); // lays it out
    }

    // The key path must lead to a module, since the pointer is dereferenced unchecked. The rate of
    // 48000 is the one used for the Bark bands above.
    std::shared_ptr<EqualizerPanelController> MakeController(const char* key, EQType type) {
        auto* const module =
            Controller::GetKVCObject<Controller::KeyValueCoding>(editor.GetValues().ValueForKeyPath(key));
        return std::make_shared<EqualizerPanelController>(*module, 48000, type);
    }

    // Draws afterwards so that views which the click has added or moved are laid out before the
    // next search or click.
    void Click(Platform::Point point) {
        editor.GetView().Click(point);
        editor.Draw();
    }

    // Needs a button of that name in the view, because the search result is used unchecked. The
    // click lands 9 pixels in from the button's top left corner.
    void ClickShape(const std::string& name) {
        const auto buttons = Find<Kelvane::Button>();
        const auto& button = **std::ranges::find(buttons, name, &Kelvane::Button::accessibleName);
        const auto origin = button.GetOriginInWindow();
        Click({static_cast<int>(origin.x) + 9, static_cast<int>(origin.y) + 9});
    }

    // The stream that the visible spectrum shows.
    std::string GetStream() const {
        // The names are joined without a separator, so equality with a single name also shows that
        // no second stream is visible.
        std::string stream;
        for (const auto* const each : Find<Kelvane::View>())
            if (each->GetBackingWindow().IsEffectivelyVisible())
                stream += each->GetBackingWindow()
                              .GetProperty<String>("Meter Data Stream Result Delegate")
                              .GetBytes();
        return stream;
    }

    // Collects the views of a type in the order in which the hierarchy is visited. Visibility is
    // not considered, so callers that care must check it themselves.
    template <typename T>
    std::vector<T*> Find() const {
        std::vector<T*> found;
        Kelvane::VisitHierarchy(*view, [&found](Kelvane::View& each) {
            if (auto* const match = dynamic_cast<T*>(&each))
                found.push_back(match);
        });
        return found;
    }

    int questions = 0; // to other instances
    // Tests that need instances of different types replace this function before the reverb tab is
    // opened.
    std::function<String(const Util::VyxUUID&)> answer = [](const auto&) { return "Halvern"; };
    ProductEditor editor{{788, 200}, 2};
    MaskingSource& source = editor.GetContext().GetMaskingSource();
    Controller::KeyValueCodingMap& values = editor.GetValues();
    Controller::EnumParam& selectedModule = *values.GetEnumParam("Global UI.SelectedEQModule");
    Controller::BoolParam& dryVsWet = *values.GetBoolParam("dsp.OutputElement.ProcessDryPowerSpectrum");
    std::shared_ptr<EqualizerPanelController> pre = MakeController("dsp.PreEqualizer", EQType::PreEqualizer),
                                              post =
                                                  MakeController("dsp.PostEqualizer", EQType::PostEqualizer);
    std::shared_ptr<EqualizerTabView> view = Kelvane::MakeView<EqualizerTabView>();
};

TEST_F(EqualizerTabViewTest, ShowsOneEqualizerAtATime) {
    const auto panels = Find<EqualizerPanel>();
    ASSERT_EQ(panels.size(), 1u);
    EXPECT_TRUE(Find<BuildupMeterView>().empty());
    EXPECT_EQ(GetStream(), "meter.PreEqualizerSmoothAudioStreamer.SmoothAudioDataStream");
    Click(reverbTab);
    EXPECT_EQ(GetStream(), "meter.PostEqualizerSmoothAudioStreamer.SmoothAudioDataStream");
    EXPECT_EQ(selectedModule.GetValue(), 1u);
    EXPECT_EQ(Find<BuildupMeterView>().size(), 1u);
    Click(preTab);
    EXPECT_EQ(selectedModule.GetValue(), 0u);
    // The same pointers as at the start: switching tabs keeps the panel and gives it other
    // contents.
    EXPECT_EQ(Find<EqualizerPanel>(), panels);
}

TEST_F(EqualizerTabViewTest, HasTheEqualizerLearn) {
    auto& state = *values.GetEnumParam("dsp.PreEqualizer.LearnState");
    Click(learnPill);
    EXPECT_EQ(state.GetValue(), 1u);
    editor.Draw("equalizer-waiting");
    // A second click while the learner waits takes the state back to 0.
    Click(learnPill);
    EXPECT_EQ(state.GetValue(), 0u);
    // No learner runs in this test, so the later states are set by hand to draw them.
    state.Set(2);
    editor.Draw("equalizer-learning");
    state.Set(4);
    editor.Draw("equalizer-nothing-learned");

    auto& enabled = *values.GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled");
    enabled.Set(true);
    editor.Draw("equalizer-learned");
    pre->bypass->Set(true);
    editor.Draw("equalizer-bypassed");
    // Under bypass the button does nothing. The same click removes the learned bands once bypass
    // is off.
    Click(removeButton);
    EXPECT_TRUE(enabled.GetValue());
    pre->bypass->Set(false);
    Click(removeButton);
    EXPECT_FALSE(enabled.GetValue());
}

TEST_F(EqualizerTabViewTest, LearnsByKeys) {
    using Platform::KeyCharacters::Enter, Platform::KeyCharacters::Down;
    auto& state = *values.GetEnumParam("dsp.PreEqualizer.LearnState");
    auto& amount = *pre->learnedBandsAmount;
    editor.GetView().TakeKeys();
    editor.GetView().Press(Platform::KeyCharacters::Tab);
    Click(learnPill);
    EXPECT_FALSE(editor.GetView().Press(Enter)); // is the host's after a click
    EXPECT_EQ(state.GetValue(), 1u);
    // Brings the state back to 0, from which the key presses below count.
    Click(learnPill);

    // Larger windows around the pill contain its position too. The limit of 200 on the width tells
    // the pill from them.
    const auto isAtPill = [&] {
        const UI::Window* const window = view->GetBackingWindow().GetFrame()->GetFocusWindow();
        return window && window->GetWidth() < 200 &&
               window->GetFrameRect().Contains(UI::Point(learnPill.x, learnPill.y));
    };
    // The limit of 50 presses makes the test fail rather than hang if the pill can't be reached.
    for (int i = 0; i < 50 && !isAtPill(); ++i)
        editor.GetView().Press(Platform::KeyCharacters::Tab);
    // Enter toggles as a click does: from 0 to 1, back to 0 and to 1 again, which leaves the
    // learner running for the next part.
    for (const unsigned expected : {1, 0, 1}) {
        editor.GetView().Press(Enter);
        EXPECT_EQ(state.GetValue(), expected);
    }
    // The user has gone to the host's window and comes back.
    editor.GetView().Show(false);
    // Learning ends while the window is hidden, so the pill that had the focus is out of date when
    // the window returns.
    values.GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled")->Set(true);
    state.Set(unsigned(LearnState::DidLearn));
    editor.GetView().Show(true);
    editor.GetView().TakeKeys();
    const float before = amount.GetValue();
    // No Tab comes before this press, so the focus must already be at the amount of the learned
    // bands.
    editor.GetView().Press(Down);
    EXPECT_LT(amount.GetValue(), before);
}

TEST_F(EqualizerTabViewTest, ChangesTheSelectedBand) {
    auto& selection = *pre->viewController->selectedBandsController;
    auto& shape = *pre->userBandShapeParams[0];
    // No band is selected yet, so the click must leave the shape at 0.
    ClickShape("High pass");
    EXPECT_EQ(shape.GetValue(), 0u);
    selection.SetSelectedBands({0});
    ClickShape("High pass");
    EXPECT_EQ(shape.GetValue(), 1u);
    editor.Draw("equalizer-slope");
    // A label that doesn't exist counts as not shown, just like a hidden one.
    const auto isShown = [this](const std::string& text) {
        const auto labels = Find<Kelvane::Primitive::Label>();
        const auto label = std::ranges::find(labels, text, &Kelvane::Primitive::Label::GetText);
        return label != labels.end() && (*label)->GetBackingWindow().IsEffectivelyVisible();
    };
    EXPECT_TRUE(isShown("Slope"));
    selection.SetSelectedBands({2});
    EXPECT_TRUE(isShown("Gain"));
    EXPECT_FALSE(isShown("Slope"));
    selection.SetSelectedBands({1});
    ClickShape("Low pass");
    // The value 1 stands for "High pass" in band 0 but for "Low pass" in band 1, so a shape can't
    // be read without its band.
    EXPECT_EQ(pre->userBandShapeParams[1]->GetValue(), 1u);
    selection.SetSelectedBands({0, 1});
    editor.Draw("equalizer-several");
}

TEST(BandBarTest, ReadsSlopes) {
    EXPECT_EQ(ParseSlope("48"), 12);
    // Slopes of 6 and 48 give 0.2 and 12, which are also the ends of the Q range in FakeModule.
    EXPECT_EQ(ParseSlope("+6"), 0.2f);
    // The whole text must be a plain number. The last one is 2 to the power of 32, which would
    // wrap round to 0 in 32 bits.
    for (const char* const text : {"", "-6", "12 dB", " 12", "12.5", "4294967296"})
        EXPECT_EQ(ParseSlope(text), std::nullopt) << text;
}

TEST_F(EqualizerTabViewTest, ChoosesWhatMaskingIsMeasuredAgainst) {
    Click(reverbTab);
    const auto isMeterShown = [this] {
        const auto views = Find<Kelvane::View>();
        const auto meter = std::ranges::find(views, "Collision Meter", &Kelvane::View::identifier);
        return meter != views.end() && (*meter)->GetBackingWindow().IsVisible();
    };
    // This is a copy of the controller, yet its selectedIndex is a pointer and follows the changes
    // made below.
    const auto controller = std::get<Kelvane::CustomPopUpButtonController>(
        *GetProperty<Kelvane::PopUpButtonProperties::Controller>(*Find<Kelvane::PopUpButton>().front()));
    EXPECT_EQ(controller.items, (std::vector<std::string>{"Select plug-in", "Dry vs. Wet"}));
    EXPECT_EQ(controller.selectedIndex->GetValue(), 0);
    EXPECT_FALSE(isMeterShown());
    controller.onSelect(1);
    EXPECT_EQ(source.GetSelection().GetValue(), MaskingSource::dryVsWet);
    EXPECT_EQ(controller.selectedIndex->GetValue(), 1);
    EXPECT_TRUE(isMeterShown());
    editor.Draw("equalizer-reverb");
    controller.onSelect(0);
    EXPECT_EQ(source.GetSelection().GetValue(), "");
    EXPECT_FALSE(isMeterShown());

    // Both entries have the same identifier, so the second is a mere renaming and must not cause
    // another question.
    for (const char* const name : {"Vox", "Lead Vox"})
        source.GetChoices().Set({{"0123ABCD-4567-89AB-CDEF-0123456789AB", name}});
    EXPECT_EQ(questions, 1);
}

// Other instances may come and go while the first one is asked for its type.
TEST_F(EqualizerTabViewTest, GivesEachSourceItsOwnBadge) {
    const RemotePluginSelection drums{"0123ABCD-4567-89AB-CDEF-0123456789AB", "Drums"},
        bass{"0123ABCD-4567-89AB-CDEF-0123456789AC", "Bass"},
        gone{"0123ABCD-4567-89AB-CDEF-0123456789AD", "Gone"};
    source.GetChoices().Set({drums});
    answer = [&](const Util::VyxUUID& instance) {
        // Changes the list twice from within the first question: Drums moves from row 1 to row 2,
        // Bass takes its place, and Gone is removed again before it can be asked.
        if (questions == 1) {
            source.GetChoices().Set({bass, drums, gone});
            source.GetChoices().Set({bass, drums});
        }
        return instance == Util::VyxUUID::FromText(drums.identifier) ? "Tavish" : "Halvern";
    };
    Click(reverbTab);
    const auto& box = *Find<Kelvane::PopUpButton>().front()->GetComboBox();
    EXPECT_EQ(box.GetItems(), (std::vector<String>{"Select plug-in", "Bass", "Drums"}));
    EXPECT_EQ(box.GetItemImage(1)->GetName().GetBytes(), "UI/png/build-up meter/halvern-badge.png");
    // Drums must get its badge at its new row, although it was at row 1 when its question began.
    EXPECT_EQ(box.GetItemImage(2)->GetName().GetBytes(), "UI/png/build-up meter/tavish-badge.png");
    // One question each for Drums and Bass. Gone is not asked.
    EXPECT_EQ(questions, 2);
}

// Instances may come and go while the list is open, as when a project loads.
TEST_F(EqualizerTabViewTest, KeepsTheRowsOfAnOpenList) {
    const RemotePluginSelection drums{"0123ABCD-4567-89AB-CDEF-0123456789AB", "Drums"},
        vox{"0123ABCD-4567-89AB-CDEF-0123456789AC", "Vox"};
    const std::vector<String> rows{"Select plug-in", "Drums", "Vox"};
    source.GetChoices().Set({drums, vox});
    Click(reverbTab);
    auto& box = *Find<Kelvane::PopUpButton>().front()->GetComboBox();
    // Row 1 is Drums, which disappears while the list is open, and row 2 is Vox, which stays.
    for (const unsigned chosen : {1u, 2u}) {
        source.GetChoices().Set({drums, vox});
        box.OpenPopup({}, false);
        source.GetChoices().Set({vox});
        EXPECT_TRUE(box.IsPopupOpen());
        EXPECT_EQ(box.GetItems(), rows);
        // Row 0 is "Select plug-in", so chosen times the row height, plus 5, lies just inside the
        // wanted row.
        box.GetPopup()->ReleaseAt({5, static_cast<int>(chosen) * box.GetHeight() + 5});
        // Row 1 of the new list would be Vox. Choosing Drums must still give Drums, so the row has
        // to be looked up in the list that was open.
        EXPECT_EQ(source.GetSelection().GetValue(), (chosen == 1 ? drums : vox).identifier);
        EXPECT_FALSE(box.IsPopupOpen());
        // The change that was held back takes effect once the list has closed.
        EXPECT_EQ(box.GetItems(), (std::vector<String>{"Select plug-in", "Vox"}));
    }
}

} // namespace

} // namespace OrvelReverb
