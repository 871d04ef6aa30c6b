/*
 * Builds the equaliser's view on a fake module and a fake source of audio, and checks its layers,
 * curve, mouse handling and pictures. Parameters reach the view through the panel's controller,
 * while the spectrum finds its audio by name through the canvas. The constructor prepares both but
 * opens no window, so tests that need a layout, drawing or clicks call Open first. One test also
 * runs the real equaliser and holds its measured response against the drawn curve.
 */
#include "Product/Views/Equalizer/EqualizerView.h"

#include "Canvas/UI/Meters/SmoothMultiSpectrumUI.h"
#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/FakeProvider.h"
#include "Kelvane/Audio/EQCurveView.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/Audio/RulerView.h"
#include "Kelvane/Grid.h"
#include "Kelvane/Pane.h"
#include "Kelvane/Window.h"
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"
#include "Product/Views/Equalizer/EqualizerPanelController.h"
#include "Product/Views/Equalizer/FakeModule.h"
#include "support/Editor.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace OrvelReverb {

namespace {

using Kelvane::GetProperty;

constexpr float width = 774, height = 118, sampleRate = 48000;

class EqualizerViewTest : public testing::Test {
protected:
    using Provider = DSP::Meter::MeterResultProvider<DSP::Meter::DataStreamResult>;

    explicit EqualizerViewTest(float scale = 1)
        : editor({static_cast<int>(width), static_cast<int>(height)}, scale) {
        // Makes the source reachable by names, from "meter" to the streamer and on to its data
        // stream. This comes before the spectrum is created with the streamer's name.
        canvas.AddKVCObject("meter", Controller::MakeKVCAny(&meters));
        meters.Add("PostEqualizerSmoothAudioStreamer", &streamer);
        // The cast stores a pointer to the provider's interface instead of one to the fake class.
        streamer["SmoothAudioDataStream"] = static_cast<Provider*>(&provider);
        view = Kelvane::MakeView<EqualizerView>();
        view->CreateSpectrumView(2, "PostEqualizerSmoothAudioStreamer", sampleRate);
        view->SetController(controller.viewController);
    }

    void Open() {
        // This pointer and the one to the canvas share an empty owner, so they never delete what
        // they point to. The editor owns both objects and must outlive the window.
        const std::shared_ptr<UI::Native::HostWindow> host(std::shared_ptr<void>(), &editor.GetHostWindow());
        window = std::make_shared<Kelvane::Window>(
            std::shared_ptr<UI::Canvas>(std::shared_ptr<void>(), &canvas), host);
        window->SetContentView(view);
        editor.GetPicture(); // lays it out
    }

    // Plays mostly low frequencies, so that the spectrum falls.
    void PlayNoise() {
        // A block of 1600 frames lasts 33.3 ms at 48 kHz, about as long as the clock is moved on,
        // so the 30 blocks play for one second in step with the drawing.
        for (int block = 0; block < 30; ++block) {
            DSP::Meter::DataStreamResult result;
            constexpr std::uint32_t frames = 1600;
            result.SetData({{0, "SmoothAudioDataStream"}}, {{0, 2}}, frames);
            const auto samples = result.GetBufferView(0);
            for (std::uint32_t n = 0; n < frames; ++n) {
                // Overflow wraps as intended for unsigned numbers, and each run gets the same
                // noise from the same seed.
                seed = seed * 1664525 + 1013904223;
                // The upper 24 bits become a number from -1 to just below 1. Keeping 98 % of the
                // last level smooths it, which weakens high frequencies.
                level = 0.98f * level + 0.02f * (static_cast<float>(seed >> 8) / 8388608.f - 1);
                samples[0][n] = samples[1][n] = level;
            }
            provider.Emit({result});
            editor.Advance(33);
        }
    }

    std::shared_ptr<Kelvane::View> GetChild(const Kelvane::View& parent, std::size_t index) {
        // Throws on an index out of range, so a changed structure fails the test instead of
        // reading past the end.
        return parent.GetChildren().at(index);
    }

    // By index: two rulers, curves, nodes and cover.
    std::shared_ptr<Kelvane::View> GetOnAxes(std::size_t index) {
        // The axes are the second child of the spectrum, behind its underlay, and the spectrum is
        // the first child of the view.
        return GetChild(*GetChild(*GetChild(*view, 0), 1), index);
    }

    // Members are destroyed in reverse order. The module, the source and the maps must stay above
    // the editor and the view, which refer to them, and the window must stay below the editor.
    FakeModule module;
    FakeProvider<DSP::Meter::DataStreamResult> provider;
    Controller::KeyValueCodingMap meters, streamer;
    EqualizerPanelController controller{module, sampleRate, EQType::PostEqualizer};
    TestSupport::Editor editor;
    UI::Canvas& canvas = editor.GetCanvas();
    std::shared_ptr<EqualizerView> view;
    std::shared_ptr<Kelvane::Window> window;
    // Seed and level are kept between calls of PlayNoise, so a second call continues the signal
    // without a jump.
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
    // The middle of the axis shows that 20 is added before taking logarithms: the geometric mean
    // of 40 and 20020, less 20, is about 875 Hz. A plain logarithmic axis would have 632 Hz there.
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
    // The last curve is the one for all bands together.
    const auto& points = dynamic_cast<Kelvane::CurveView&>(*curves.back()).GetPoints();
    ASSERT_GT(points.size(), 4u);
    // The curve runs through the node.
    const auto& node = GetChild(*GetOnAxes(3), 2)->GetFrame();
    const Kelvane::Point centre{node.x + node.width / 2, node.y + node.height / 2};
    // Finds the first point at or right of the node by binary search, which needs the points
    // ordered by x.
    const auto right = std::ranges::lower_bound(points, centre.x, {}, &Kelvane::Point::x);
    // Both neighbours must exist, as the curve is interpolated between them.
    ASSERT_TRUE(right != points.begin() && right != points.end());
    const auto left = right - 1;
    EXPECT_NEAR(std::lerp(left->y, right->y, (centre.x - left->x) / (right->x - left->x)), centre.y, 1.5f);
    // Values of y grow downwards, so a boost of 9 dB puts the node well above the start of the
    // curve.
    EXPECT_LT(centre.y, points.front().y - 20);
}

// The level of an impulse response at a frequency in Hz.
float GetDecibels(const std::vector<float>& response, double frequency) {
    // The angle from one sample to the next: a quarter turn at 12 kHz, for example. Summing the
    // samples turned this way gives the Fourier transform at a single frequency.
    const auto turn = std::polar(1.0, -2 * std::numbers::pi * frequency / sampleRate);
    std::complex<double> sum = 0, phase = 1;
    for (const float sample : response) {
        sum += double(sample) * phase;
        phase *= turn;
    }
    // A lone sample of 1 gives 0 dB at every frequency.
    return static_cast<float>(20 * std::log10(std::abs(sum)));
}

TEST_F(EqualizerViewTest, ItsCurveIsTheEqualisersResponse) {
    TestSupport::RecordingElementHost host;
    OrvelReverbEqualizer equaliser(&host, DSP::ChannelConfig::Stereo, "Equalizer",
                                   {OrvelReverbEqualizer::Type::Post}, sampleRate);
    // Writes each value to the real equaliser and to the module behind the view, so that both
    // describe the same sound. The type picks the kind of parameter, hence the suffixes: 8.f is a
    // float, true a bool, and the rest goes to an enum parameter.
    const auto set = [&](const std::string& name, auto value) {
        equaliser.SetParamByName(DSP::ElementThreadID::UI, String(name), value);
        if constexpr (std::is_same_v<decltype(value), float>)
            module.Set(name, value);
        else if constexpr (std::is_same_v<decltype(value), bool>)
            module.GetBoolParam(name)->Set(value);
        else
            module.GetEnumParam(name)->Set(value);
    };
    set("User Band 0 Gain", 8.f);
    set("User Band 1 Shape", 1u);
    set("User Band 1 Frequency", 9000.f);
    set("User Band 2 Gain", -9.f);
    set("User Band 2 Frequency", 2500.f);
    // Spreads the bands from 150 Hz to 150 x 82 = 12300 Hz. Band 4 stays off, so a curve that
    // counted it would be wrong around 2550 Hz.
    for (int band = 0; band < 10; ++band) {
        set(fmt::format("Learned Band {} Frequency", band), 150.f * static_cast<float>(band * band + 1));
        set(fmt::format("Learned Band {} Q", band), 3.f);
        set(fmt::format("Learned Band {} Gain", band), band % 2 ? -12.f : -2.f);
        set(fmt::format("Learned Band {} Enable", band), band != 4);
    }
    set("LearnedBandsAmount", 70.f);
    set("LearnedBandsEnabled", true);

    std::vector<float> left(48000), right(48000);
    left[24000] = 1; // after all ramps
    // The length is a multiple of 1000, so the last block ends exactly at the end of the buffers.
    for (std::uint32_t done = 0; done < left.size(); done += 1000) {
        float* const channels[] = {left.data() + done, right.data() + done};
        // Works in place: the impulse goes in and the response replaces it.
        equaliser.Process(1000, channels);
    }
    // Leaves the half second that starts with the impulse.
    left.erase(left.begin(), left.begin() + 24000);

    Open();
    const auto& spectrum = dynamic_cast<UI::SmoothMultiSpectrumUI&>(GetChild(*view, 0)->GetBackingWindow());
    // Converts decibels to heights independently of the curve, with the range and height that the
    // curve is expected to use.
    UI::MagScale gains("Gains");
    gains.SetRange({-30, 15});
    gains.SetSize(static_cast<int>(height));
    const auto curves = GetOnAxes(2)->GetChildren();
    const auto& points = dynamic_cast<Kelvane::CurveView&>(*curves.back()).GetPoints();
    // Walks the curve segment by segment and checks every third whole x within each. Rounding up
    // keeps x inside its segment, so the interpolation never leaves it.
    for (std::size_t i = 1; i < points.size(); ++i)
        for (float x = std::ceil(points[i - 1].x); x < std::min(points[i].x, width - 1); x += 3) {
            const float drawn = std::lerp(points[i - 1].y, points[i].y,
                                          (x - points[i - 1].x) / (points[i].x - points[i - 1].x));
            // Takes the frequency from the scale of the spectrum, so the curve also has to line up
            // with the spectrum behind it.
            const double frequency = spectrum.GetFreqScale().PositionToFrequency(x);
            EXPECT_NEAR(drawn, gains.DecibelsToPosition(GetDecibels(left, frequency)), 0.5) << frequency;
        }
}

TEST_F(EqualizerViewTest, FollowsParametersWhileNothingElseMoves) {
    Open();
    const auto before = editor.GetPicture();
    module.Set("User Band 0 Frequency", 400);
    // No audio is played, so the changed parameter alone must cause the new drawing.
    editor.Advance(66);
    EXPECT_NE(editor.GetPicture().pixels, before.pixels);
}

TEST_F(EqualizerViewTest, ItsCoverKeepsTheMouseFromTheNodes) {
    Open();
    const auto& node = GetChild(*GetOnAxes(3), 2)->GetFrame();
    const Platform::Point centre{static_cast<int>(node.x + node.width / 2),
                                 static_cast<int>(node.y + node.height / 2)};
    // A reference, so it shows what each later click has selected.
    const auto& selected = controller.viewController->selectedBandsController->GetSelectedBands();
    view->SetCoverShown(true);
    editor.Advance(66);
    editor.GetPicture("equaliser-covered");
    editor.GetView().Click(centre);
    EXPECT_TRUE(selected.empty());
    view->SetCoverShown(false);
    // The same click now selects band 2. This proves that the point was on the node before and
    // that only the cover kept the click away.
    editor.GetView().Click(centre);
    EXPECT_EQ(selected, std::vector<int>{2});
}

// Runs the same fixture at the scale given by the parameter, which the test framework provides
// before the constructor runs.
struct EqualizerPictureTest : EqualizerViewTest, testing::WithParamInterface<float> {
    EqualizerPictureTest() : EqualizerViewTest(GetParam()) {}
};

TEST_P(EqualizerPictureTest, LooksAsItShould) {
    Open();
    const auto suffix = fmt::format("-{}", GetParam());
    const auto silent = editor.GetPicture("equaliser-new" + suffix).pixels;
    // Opening the view must subscribe to the audio exactly once.
    EXPECT_EQ(provider.subscriberCount, 1);
    PlayNoise();
    EXPECT_TRUE(editor.GetPicture().pixels != silent);
    module.Set("User Band 0 Gain", 6);
    module.Set("User Band 2 Gain", -9);
    controller.userBandShapeParams[1]->Set(1);
    for (int band = 0; band < 10; ++band)
        module.Set(fmt::format("Learned Band {} Gain", band), -5);
    module.GetBoolParam("LearnedBandsEnabled")->Set(true);
    controller.viewController->selectedBandsController->SetSelectedBands({2});
    PlayNoise();
    // The scale is part of the name, so the pictures of one scale do not replace those of the
    // other.
    editor.GetPicture("equaliser-playing" + suffix);
}

INSTANTIATE_TEST_SUITE_P(Scales, EqualizerPictureTest, testing::Values(1, 2));

} // namespace

} // namespace OrvelReverb
