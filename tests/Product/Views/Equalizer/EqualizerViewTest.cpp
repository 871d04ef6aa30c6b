#include "Product/Views/Equalizer/EqualizerView.h"

#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/FakeProvider.h"
#include "Kelvane/Audio/EQCurveView.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/Audio/RulerView.h"
#include "Kelvane/Grid.h"
#include "Kelvane/Pane.h"
#include "Kelvane/Window.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/Equalizer/FakeModule.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace OrvelReverb {

namespace {

using Kelvane::GetProperty;

constexpr float width = 774, height = 118, sampleRate = 48000;

class EqualizerViewTest : public testing::Test {
protected:
    using Provider = DSP::Meter::MeterResultProvider<DSP::Meter::DataStreamResult>;

    explicit EqualizerViewTest(float scale = 1)
        : editor({static_cast<int>(width), static_cast<int>(height)}, scale) {
        canvas.AddKVCObject("meter", Controller::MakeKVCAny(&meters));
        meters.Add("PostEqualizerSmoothAudioStreamer", &streamer);
        streamer["SmoothAudioDataStream"] = static_cast<Provider*>(&provider);
        view = Kelvane::MakeView<EqualizerView>();
        view->CreateSpectrumView(2, "PostEqualizerSmoothAudioStreamer", sampleRate);
        view->SetController(controller.viewController);
    }

    void Open() {
        const std::shared_ptr<UI::Native::HostWindow> host(std::shared_ptr<void>(), &editor.GetHostWindow());
        window =
            std::make_shared<Kelvane::Window>(std::shared_ptr<UI::Canvas>(std::shared_ptr<void>(), &canvas),
                                              host, Kelvane::Rect{0, 0, width, height});
        window->SetContentView(view);
        editor.GetPicture(); // lays it out
    }

    // The lowest kind of noise, so that the spectrum falls.
    void PlayNoise() {
        for (int block = 0; block < 30; ++block) {
            DSP::Meter::DataStreamResult result;
            constexpr std::uint32_t frames = 1600;
            result.SetData({{0, "SmoothAudioDataStream"}}, {{0, 2}}, frames);
            const auto samples = result.GetBufferView(0);
            for (std::uint32_t n = 0; n < frames; ++n) {
                seed = seed * 1664525 + 1013904223;
                level = 0.98f * level + 0.02f * (static_cast<float>(seed >> 8) / 8388608.f - 1);
                samples[0][n] = samples[1][n] = level;
            }
            provider.Emit({result});
            editor.Advance(33);
        }
    }

    std::shared_ptr<Kelvane::View> GetChild(const Kelvane::View& parent, std::size_t index) {
        return parent.GetChildren().at(index);
    }

    // Ruler, ruler, curves, nodes and cover.
    std::shared_ptr<Kelvane::View> GetOnAxes(std::size_t index) {
        return GetChild(*GetChild(*GetChild(*view, 0), 1), index);
    }

    FakeModule module;
    FakeProvider<DSP::Meter::DataStreamResult> provider;
    Controller::KeyValueCodingMap meters, streamer;
    EqualizerPanelController controller{module, sampleRate, EQType::PostEqualizer};
    TestSupport::Editor editor;
    UI::Canvas& canvas = editor.GetCanvas();
    std::shared_ptr<EqualizerView> view;
    std::shared_ptr<Kelvane::Window> window;
    std::uint32_t seed = 1;
    float level = 0;
};

TEST_F(EqualizerViewTest, StacksItsLayers) {
    ASSERT_EQ(view->GetChildren().size(), 2u);
    const auto spectrum = GetChild(*view, 0);
    EXPECT_EQ(GetChild(*spectrum, 0).get(), &view->GetSpectrumUnderlay());
    const auto& grid = dynamic_cast<Kelvane::Grid&>(*GetChild(*view, 1));
    const auto& frequencyRuler = dynamic_cast<Kelvane::RulerView&>(*GetOnAxes(1));
    const Kelvane::DirectionalFloatInterval range{{}, 20, 20000};
    EXPECT_EQ(GetProperty<Kelvane::GridProperties::XAxisScaleRange>(grid), range);
    EXPECT_EQ(GetProperty<Kelvane::RulerViewProperties::DirectionalFloatInterval>(frequencyRuler), range);
    EXPECT_NEAR(GetProperty<Kelvane::GridProperties::XAxisScale>(grid).ToNominal(0.5f, {20, 20000}),
                std::sqrt(40.f * 20020) - 20, 0.1f);
    EXPECT_TRUE(std::dynamic_pointer_cast<Kelvane::EQCurveView>(GetOnAxes(2)));
    EXPECT_TRUE(std::dynamic_pointer_cast<Kelvane::NodeView>(GetOnAxes(3)));
    EXPECT_TRUE(std::dynamic_pointer_cast<Kelvane::Pane>(GetOnAxes(4)));
}

TEST_F(EqualizerViewTest, DrawsTheResponseOfTheBands) {
    module.Set("User Band 2 Gain", 9);
    Open();
    const auto curves = GetOnAxes(2)->GetChildren();
    const auto& points = dynamic_cast<Kelvane::CurveView&>(*curves.back()).GetPoints();
    ASSERT_GT(points.size(), 4u);
    // It runs through the node.
    const auto& node = GetChild(*GetOnAxes(3), 2)->GetFrame();
    const Kelvane::Point centre{node.x + node.width / 2, node.y + node.height / 2};
    const auto right = std::ranges::lower_bound(points, centre.x, {}, &Kelvane::Point::x);
    ASSERT_TRUE(right != points.begin() && right != points.end());
    const auto left = right - 1;
    EXPECT_NEAR(std::lerp(left->y, right->y, (centre.x - left->x) / (right->x - left->x)), centre.y, 1.5f);
    EXPECT_LT(centre.y, points.front().y - 20);
}

TEST_F(EqualizerViewTest, FollowsParametersWhileNothingElseMoves) {
    Open();
    const auto before = editor.GetPicture();
    module.Set("User Band 0 Frequency", 400);
    editor.Advance(66);
    EXPECT_NE(editor.GetPicture().pixels, before.pixels);
}

TEST_F(EqualizerViewTest, ItsCoverKeepsTheMouseFromTheNodes) {
    Open();
    const auto& node = GetChild(*GetOnAxes(3), 2)->GetFrame();
    const Platform::Point centre{static_cast<int>(node.x + node.width / 2),
                                 static_cast<int>(node.y + node.height / 2)};
    const auto& selected = controller.viewController->selectedBandsController->GetSelectedBands();
    view->SetCoverShown(true);
    editor.Advance(66);
    editor.GetPicture("equaliser-covered");
    editor.GetView().Click(centre);
    EXPECT_TRUE(selected.empty());
    view->SetCoverShown(false);
    editor.GetView().Click(centre);
    EXPECT_EQ(selected, std::vector<int>{2});
}

struct EqualizerPictureTest : EqualizerViewTest, testing::WithParamInterface<float> {
    EqualizerPictureTest() : EqualizerViewTest(GetParam()) {}
};

TEST_P(EqualizerPictureTest, LooksAsItShould) {
    Open();
    const auto suffix = fmt::format("-{}", GetParam());
    editor.GetPicture("equaliser-new" + suffix);
    EXPECT_EQ(provider.subscriberCount, 1);
    PlayNoise();
    module.Set("User Band 0 Gain", 6);
    module.Set("User Band 2 Gain", -9);
    controller.userBandShapeParams[1]->Set(1);
    for (int band = 0; band < 10; ++band)
        module.Set(fmt::format("Learned Band {} Gain", band), -5);
    module.GetBoolParam("LearnedBandsEnabled")->Set(true);
    controller.viewController->selectedBandsController->SetSelectedBands({2});
    PlayNoise();
    editor.GetPicture("equaliser-playing" + suffix);
}

INSTANTIATE_TEST_SUITE_P(Scales, EqualizerPictureTest, testing::Values(1, 2));

} // namespace

} // namespace OrvelReverb
