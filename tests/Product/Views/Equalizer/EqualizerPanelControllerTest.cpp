/*
 * Tests how the controller of an equaliser panel turns a module's parameters into bands for
 * display. The first three bands are the user's and the rest are learned ones, so learned band 0
 * is band 3 here. Shapes and learn states are translated on the way, and learned gains are scaled
 * and limited. The tests write to the fake module or the controller and read the bands, or the
 * reverse.
 */
#include "Product/Views/Equalizer/EqualizerPanelController.h"

#include "Product/Views/Equalizer/FakeModule.h"

#include <gtest/gtest.h>

namespace OrvelReverb {

namespace {

struct EqualizerPanelControllerTest : testing::Test {
    LearnState GetDisplayed() const { return LearnState{controller.learnDisplayState->GetValue()}; }

    Drovel::EQBandController& GetBand(int band) {
        return controller.viewController->eqController->GetBand(band);
    }

    // Comes before the controller, which is built on it and must not outlive it.
    FakeModule module;
    EqualizerPanelController controller{module, 48000, EQType::PreEqualizer};
};

TEST_F(EqualizerPanelControllerTest, HasTheUsersBandsAndThoseItLearns) {
    // Three user bands and ten learned ones; the other type, tested below, has four learned ones.
    const EqualizerPanelController post(module, 48000, EQType::PostEqualizer);
    EXPECT_EQ(post.viewController->eqController->GetBandCount(), 13);
    // Ends the test if bands are missing, because the loop asks for all seven.
    ASSERT_EQ(controller.viewController->eqController->GetBandCount(), 7);
    for (int band = 0; band < 7; ++band) {
        // Learned bands affect the curve but are not shown as bands of their own.
        EXPECT_EQ(GetBand(band).IsShown(), band < 3);
        EXPECT_EQ(GetBand(band).HidesQ(), band >= 3);
    }
    EXPECT_EQ(GetBand(1).GetFrequency(), 11000);
    EXPECT_EQ(GetBand(5).GetFrequency(), 900);
}

TEST_F(EqualizerPanelControllerTest, NumbersShapesForTheDisplay) {
    // The display numbers shapes differently from the parameters, and differently for each band:
    // value 0 is 1 for band 0 but 2 for band 1.
    const auto expectShapes = [&](unsigned low, unsigned high) {
        EXPECT_EQ(GetBand(0).GetShape(), low);
        EXPECT_EQ(GetBand(1).GetShape(), high);
        EXPECT_EQ(GetBand(2).GetShape(), 18u);
        EXPECT_EQ(GetBand(3).GetShape(), 0u);
    };
    expectShapes(1, 2);
    EXPECT_FALSE(GetBand(0).IgnoresGain());

    std::vector<unsigned> announced;
    auto& shape = *GetBand(0).GetOptions().shape.param;
    // Listeners must hear the display's number, 8, and not the parameter's 1. They hear it once,
    // and nothing when band 1 changes.
    shape.GetValueSignal().Connect(controller, [&](const unsigned& value) { announced.push_back(value); });
    controller.userBandShapeParams[0]->Set(1);
    controller.userBandShapeParams[1]->Set(1);
    expectShapes(8, 7);
    EXPECT_EQ(announced, std::vector<unsigned>{8});
    EXPECT_TRUE(GetBand(0).IgnoresGain() && GetBand(1).IgnoresGain());
    EXPECT_FALSE(GetBand(2).IgnoresGain());
    EXPECT_EQ(shape.GetValueName(8), "Flat High-Pass");

    for (auto* const param : controller.userBandShapeParams)
        param->Set(5); // unknown
    // Values without a translation end up as 18, the number that band 2 has as well.
    expectShapes(18, 18);

    // Works in the other direction too: a reset of the display's parameter takes the user's
    // parameter from 5 back to 0.
    shape.ResetToDefault();
    EXPECT_EQ(controller.userBandShapeParams[0]->GetValue(), 0u);
}

TEST_F(EqualizerPanelControllerTest, ShowsLearnedGainsAsFarAsTheyApply) {
    module.Set("Learned Band 0 Gain", -12);
    module.Set("Learned Band 1 Gain", -40);
    // Gains count as 0 until the learned bands are enabled.
    EXPECT_EQ(GetBand(3).GetGain(), 0);
    module.GetBoolParam("LearnedBandsEnabled")->Set(true);
    EXPECT_EQ(GetBand(3).GetGain(), -12);
    // Limited to -30, although -40 was learned.
    EXPECT_EQ(GetBand(4).GetGain(), -30);
    module.Set("LearnedBandsAmount", 50);
    EXPECT_EQ(GetBand(3).GetGain(), -6);
    // The amount applies before the limit: half of -40 is -20, whereas half of the limited gain
    // would be -15.
    EXPECT_EQ(GetBand(4).GetGain(), -20);
    module.Set("LearnedBandsAmount", 0);
    EXPECT_EQ(GetBand(3).GetGain(), 0);
}

TEST_F(EqualizerPanelControllerTest, ConstantsStayAsTheyAre) {
    // A constant poses as a parameter here. It ignores being set or reset and must not announce a
    // change that did not happen.
    auto& shown = *GetBand(0).GetOptions().shown.param;
    bool announced = false;
    shown.GetValueSignal().Connect(controller, [&](bool) { announced = true; });
    shown.Set(false);
    shown.ResetToDefault();
    EXPECT_TRUE(shown.GetValue());
    EXPECT_FALSE(announced);
}

TEST_F(EqualizerPanelControllerTest, LearnsAndForgets) {
    auto& state = *module.GetEnumParam("LearnState");
    auto& enabled = *module.GetBoolParam("LearnedBandsEnabled");
    controller.StartLearning();
    EXPECT_EQ(GetDisplayed(), LearnState::WaitingForAudio);
    controller.CancelLearning();
    EXPECT_EQ(GetDisplayed(), LearnState::NotLearned);
    state.Set(4);
    EXPECT_EQ(GetDisplayed(), LearnState::CouldNotLearn);
    state.Set(7); // unknown
    // A number that stands for no state is displayed as if nothing had been learned.
    EXPECT_EQ(GetDisplayed(), LearnState::NotLearned);

    state.Set(2);
    enabled.Set(true);
    EXPECT_EQ(GetDisplayed(), LearnState::DidLearn);
    controller.StartLearning();
    // Learning again keeps the earlier result on display while its bands are enabled, although the
    // state itself has moved on to 1.
    EXPECT_EQ(GetDisplayed(), LearnState::DidLearn);
    EXPECT_EQ(state.GetValue(), 1u);
    // Forgetting resets all three: the display, the switch for the learned bands and the state.
    controller.ClearLearnedBands();
    EXPECT_EQ(GetDisplayed(), LearnState::NotLearned);
    EXPECT_FALSE(enabled.GetValue());
    EXPECT_EQ(state.GetValue(), 0u);
}

} // namespace

} // namespace OrvelReverb
