/*
 * Checks the spectrum view from audio to pixels, and the renderer beneath it with spectra made by
 * hand. For the view, the fixture emits tones through the provider "Audio", draws a frame after
 * each piece and looks for the highest point of the curve, which must lie where the frequency
 * scale puts the tone. Other tests check when a frame is drawn at all, how streams are compared
 * and how each style looks. Some pictures are also written out for the eye.
 */
#include "Canvas/UI/Meters/SmoothMultiSpectrumUI.h"

#include "Canvas/UI/Meters/MeterFixture.h"

using UI::SmoothMultiSpectrumUI;

namespace {

// The view measures 400 by 200 points and the context has scale 2, so the buffer has 800 by 400
// pixels and positions differ by a factor of 2.
class SpectrumTest : public MeterTest {
protected:
    SpectrumTest() {
        view.SetWindowRect(0, 0, 400, 200);
        view.SetProperty<String>("Meter Data Stream Result Delegate", "Audio");
        context.SetSize({400, 200}, 2);
    }

    // Each call is a step of a sixtieth of a second and tells whether something was painted.
    bool Draw(Hint hint = Hint::Draw) {
        return !view.DrawAnimationFrame(context, 1.0F / 60, hint).regions.empty();
    }

    // A second of a tone, frame by frame.
    void Play(float frequency, float amplitude) {
        // 60 times 800 frames make 48000, a second at this rate. The sound comes before the
        // picture, so each frame has something new to show.
        for (int i = 0; i < 60; ++i) {
            EmitTone(frequency, amplitude, 800);
            Draw();
        }
    }

    // The column of the highest point, in points of the view; none in an empty picture.
    int FindPeak() const {
        const auto& buffer = *context.GetPixelBuffer();
        for (int y = 0; y < buffer.GetHeight(); ++y)
            for (int x = 0; x < buffer.GetWidth(); ++x)
                if (buffer.GetRow(y)[x] >> 24 > 128)
                    return x / 2;
        return -1;
    }

    UI::OffscreenMemoryDrawContext context{"Test"};
    SmoothMultiSpectrumUI view{canvas->GetOffscreenFrame(), nullptr, "Spectrum", rate, 2, {"Audio"}};
};

} // namespace

TEST_F(SpectrumTest, ShowsAToneAtItsFrequency) {
    // The fill has an alpha of 0x80, which is 128 and not above it, so FindPeak does not take the
    // fill alone for the curve.
    view.SetProperty<unsigned>("Fill Color 0", 0x8056606A);
    for (const float frequency : {100.0F, 1000.0F, 8000.0F}) {
        Play(frequency, 0.5F);
        EXPECT_NEAR(FindPeak(), view.GetFreqScale().FrequencyToPosition(frequency), 4) << frequency;
        WritePicture(frequency == 100    ? "spectrum-100"
                     : frequency == 1000 ? "spectrum-1000"
                                         : "spectrum-8000",
                     context);
    }
    // The curve falls when the tone stops, and then nothing is drawn any more.
    for (int i = 0; i < 60 && FindPeak() >= 0; ++i)
        Play(1000, 0);
    EXPECT_EQ(FindPeak(), -1);
    // One more frame may still be needed to finish the empty picture; only the one after it must
    // have nothing to do.
    Draw();
    EXPECT_FALSE(Draw());
}

TEST_F(SpectrumTest, ForgetsTheMusicBeforeABreak) {
    Play(1000, 0.5F);
    // A change of properties drops the sound collected so far. Without that, the old tone would
    // still show in the first frames of silence, as its curve takes time to fall.
    provider.ChangeProperties();
    for (int i = 0; i < 5; ++i) {
        EmitTone(1000, 0, 800);
        Draw();
        EXPECT_EQ(FindPeak(), -1);
    }
}

TEST_F(SpectrumTest, DrawsOnlyWhenSomethingChanged) {
    EXPECT_TRUE(Draw(Hint::Between)); // the first one
    // Without new audio there is nothing to draw, even when the hint allows it.
    EXPECT_FALSE(Draw());
    EmitTone(1000, 0.5F, 4800);
    // New audio waits for a frame with Hint::Draw, while a new size, a new colour or a break is
    // shown in a frame between as well.
    EXPECT_FALSE(Draw(Hint::Between));
    EXPECT_TRUE(Draw());
    view.SetWindowRect(0, 0, 401, 200);
    EXPECT_TRUE(Draw(Hint::Between));
    view.SetProperty<unsigned>("Line Color 0", 0xFF00FF00);
    EXPECT_TRUE(Draw(Hint::Between));
    EXPECT_FALSE(Draw(Hint::Between));
    provider.ChangeProperties();
    EXPECT_TRUE(Draw(Hint::Between));
}

TEST_F(SpectrumTest, TakesFewerChannelsThanItWasMadeFor) {
    DSP::Meter::DataStreamResult result;
    // The view was made for two channels and gets one.
    result.SetData({{0, "Audio"}}, {{0, 1}}, 4800);
    provider.Emit({result});
    EXPECT_TRUE(Draw());
    // NaN, another name or too many channels do no harm.
    result.SetData({{0, "Audio"}}, {{0, 1}}, 4800);
    result.GetBufferView(0)[0][7] = NAN;
    DSP::Meter::DataStreamResult other;
    other.SetData({{0, "Other"}}, {{0, 2}}, 4800);
    DSP::Meter::DataStreamResult wide;
    // One channel more than the most that is supported.
    wide.SetData({{0, "Audio"}}, {{0, DSP::maxChannels + 1}}, 10);
    // The good stream comes last, so the two results before it must be passed over without
    // dropping the rest.
    provider.Emit({other, wide, result});
    Play(1000, 0.5F);
    // A NaN spreads through each sum it enters, so a curve in the right place shows that it did
    // not stay in the averages.
    EXPECT_NEAR(FindPeak(), view.GetFreqScale().FrequencyToPosition(1000), 4);
}

// One stream is twice as loud as the other at 1 kHz, where the curve of the ratio rises by 6 dB and the
// louder one gets its colour.
TEST_F(SpectrumTest, ComparesStreams) {
    SmoothMultiSpectrumUI both(canvas->GetOffscreenFrame(), nullptr, "Both", rate, 1, {"Dry", "Wet"});
    both.SetWindowRect(0, 0, 400, 200);
    both.SetProperty<String>("Meter Data Stream Result Delegate", "Audio");
    both.SetProperty<unsigned>("Difference Color 1", 0xFFFF8000);
    // Without fills, the pure green of the line can be found in the picture by an exact match.
    both.SetProperty<unsigned>("Difference Curve Fill Color At Curve", 0);
    both.SetProperty<unsigned>("Difference Curve Fill Color At Zero", 0);
    both.SetProperty<unsigned>("Difference Curve Line Color", 0xFF00FF00);
    both.SetDifference(SmoothMultiSpectrumUI::DifferenceSelection{1, 0, 1});
    UI::MagScale deviation("Deviation");
    // A range of 60 dB, so a difference of 6 dB moves the curve by a tenth of the height.
    deviation.SetRange({-30, 30});
    both.SetRatio(SmoothMultiSpectrumUI::RatioSelection{0, 1, &deviation});

    for (int i = 0; i < 60; ++i) {
        DSP::Meter::DataStreamResult result;
        result.SetData({{0, "Dry"}, {1, "Wet"}}, {{0, 1}, {1, 1}}, 800);
        for (std::uint32_t n = 0; n < 800; ++n, ++time) {
            // 48 samples are one period of 1 kHz at 48000 Hz, so the tone repeats exactly.
            const float sample = std::sin(2 * std::numbers::pi_v<float> * static_cast<float>(time % 48) / 48);
            result.GetBufferView(0)[0][n] = 0.25F * sample;
            // Twice the amplitude is 20 * log10(2), about 6 dB more.
            result.GetBufferView(1)[0][n] = 0.5F * sample;
        }
        provider.Emit({result});
        both.DrawAnimationFrame(context, 1.0F / 60, Hint::Draw);
    }
    WritePicture("spectrum-compared", context);

    const auto& buffer = *context.GetPixelBuffer();
    // Goes down the column of a frequency and returns the first row of the line in points, or -1
    // if there is none.
    const auto findRatio = [&](float frequency) {
        const int x = 2 * both.GetFreqScale().FrequencyToPixel(frequency).Get();
        for (int y = 0; y < buffer.GetHeight(); ++y)
            if (buffer.GetRow(y)[x] == 0xFF00FF00)
                return y / 2;
        return -1;
    };
    // Neither stream has a tone at 100 Hz, so the ratio rests at 0 dB there.
    EXPECT_NEAR(findRatio(100), deviation.DecibelsToPosition(0), 2);
    EXPECT_NEAR(findRatio(1000), deviation.DecibelsToPosition(6), 2);
    const int x = 2 * both.GetFreqScale().FrequencyToPixel(1000).Get();
    // Row 390 of 400 lies far below the curves. The colour of the difference has full red and the
    // green line none, so red here means that the area is filled.
    EXPECT_GT(buffer.GetRow(390)[x] >> 16 & 255, 100U);
}

// A tone in the middle of its band peaks at its own frequency.
TEST_F(SpectrumTest, ShowsBandsWhereTheyLie) {
    using Bands = DSP::SmoothSpectrumCalculator::Bands;
    for (const auto& [bands, frequency, name] : {std::tuple(Bands::ThirdOctaves, 1000.0F, "spectrum-thirds"),
                                                 {Bands::Critical, 1100.0F, "spectrum-critical"},
                                                 {Bands::Octaves, 905.1F, "spectrum-octaves"}}) {
        view.GetCalculator(0).SetSettings({.bands = bands});
        Play(frequency, 0.5F);
        // A band covers more of the scale than a single tone does, so the peak may be 12 points
        // off instead of 4.
        EXPECT_NEAR(FindPeak(), view.GetFreqScale().FrequencyToPosition(frequency), 12) << name;
        WritePicture(name, context);
    }
}

// Also where a hundred bins share a column.
TEST(SpectrumRendererTest, ShowsTheLoudestBinOfEachColumn) {
    constexpr int width = 60, height = 40;
    std::vector<std::uint32_t> words(std::size_t{width} * height);
    Platform::Graphics::Canvas canvas({words.data(), width, height, width});
    const auto scale = UI::SpectrumRenderer::MakeFreqScale();
    const auto levels = UI::SpectrumRenderer::MakeMagScale("Levels");
    scale->SetSize(width);
    levels->SetSize(height);
    UI::SpectrumRenderer renderer(48000);
    renderer.SetFreqScale(scale.get());
    renderer.SetMagScale(levels.get());
    renderer.SetSize({width, height});
    // The bins divide 0 to 24000 Hz evenly and 20000 Hz is the last shown: 1024 * 20000 / 24000
    // gives 853. Bin 0 is 0 Hz and is left out.
    constexpr std::size_t binCount = 1024, lastShown = binCount * 20000 / 24000;
    for (std::size_t bin = 1; bin < lastShown; ++bin) {
        std::vector<float> magnitudes(binCount, 1e-6F);
        // One bin at 0 dB above a ground of -120 dB. If a column took just one of its bins or
        // their mean, this one would be lost.
        magnitudes[bin] = 1;
        canvas.Clear(0);
        renderer.Draw(canvas, {magnitudes, {}, {}, {}}, {});
        const auto isTop = [](std::uint32_t word) { return word >> 24 > 64; };
        // The first 2 * width words are the two top rows, which the curve must reach in some
        // column.
        ASSERT_TRUE(std::any_of(words.begin(), words.begin() + 2 * width, isTop)) << bin;
    }
}

TEST(SpectrumRendererTest, DrawsEveryStyle) {
    std::vector<float> magnitudes(1025);
    for (std::size_t i = 0; i < magnitudes.size(); ++i) {
        const float x = static_cast<float>(i) / 1025;
        // Falls with frequency and ripples; 1.2 plus a sine stays above 0, so the magnitudes are
        // positive.
        magnitudes[i] = 0.3F * std::exp(-x * 5) * (1.2F + std::sin(x * 90)) + 1e-4F;
    }
    std::vector<float> differences(1025);
    for (std::size_t i = 0; i < differences.size(); ++i)
        differences[i] = 12 * std::sin(static_cast<float>(i) / 60);

    std::vector<std::uint32_t> words(800 * 600, 0xFF16191D);
    Platform::Graphics::Canvas canvas({words.data(), 800, 600, 800});
    UI::SpectrumRenderer renderer(48000);
    const auto scale = UI::SpectrumRenderer::MakeFreqScale();
    const auto levels = UI::SpectrumRenderer::MakeMagScale("Levels");
    scale->SetSize(380);
    levels->SetSize(180);
    renderer.SetFreqScale(scale.get());
    renderer.SetMagScale(levels.get());
    renderer.SetSize({380, 180});
    UI::StreamStyle plain, filled, mirrored, gradient, compared, both;
    filled.fillColor = 0xFF566068;
    filled.midLineColor = 0x80FFFFFF;
    mirrored.drawMirrored = true;
    mirrored.fillColor = 0x801BAED8;
    gradient.gradientColors = {0xFF1BAED8, 0x001BAED8};
    gradient.gradientPositions = {0, 1};
    compared.differenceColor = 0xFFFF6000;
    compared.negativeDifferenceColor = 0xFF0060FF;
    both.drawPeakHold = true;
    both.peakHoldColor = 0xFFFFC040;
    std::vector<float> peaks = magnitudes;
    // Peaks of twice the magnitude lie about 6 dB above the curve and can be told from it.
    for (float& peak : peaks)
        peak *= 2;
    constexpr std::uint32_t ground = 0xFF202428;
    int number = 0;
    for (const UI::StreamStyle* style : {&plain, &filled, &mirrored, &gradient, &compared, &both}) {
        // Each style gets a cell of its own in two columns and three rows. Save and Restore keep
        // the shifts from adding up, and the clip keeps Clear from wiping the cells before.
        canvas.Save();
        canvas.Translate(static_cast<float>(10 + number % 2 * 400),
                         static_cast<float>(10 + number / 2 * 200));
        canvas.ClipRect({0, 0, 380, 180});
        canvas.Clear(ground);
        renderer.Draw(canvas, {magnitudes, {}, differences, peaks}, *style);
        canvas.Restore();
        ++number;
    }
    TestSupport::WritePicture("spectrum-styles", {words.data(), 800, 600, 800});
    const auto getPixel = [&words](std::size_t x, std::size_t y) { return words[y * 800 + x]; };
    // Point 190, 90 in the second cell, halfway down its 180 rows, where the translucent line
    // changes the colour of the fill.
    EXPECT_NE(getPixel(600, 100), filled.fillColor) << "the middle line";
    // Row 120 of the third cell, below its middle at 90.
    EXPECT_NE(getPixel(200, 330), ground) << "the mirrored half";
    EXPECT_NE(getPixel(500, 260), ground) << "the gradient";
    EXPECT_NE(getPixel(235, 550), ground) << "the differences";
    // Row 3 of the last cell, close to the top, where the held peaks pass.
    EXPECT_NE(getPixel(620, 413), ground) << "the held peaks";

    // None of the spectrum lies on the scale.
    scale->GetMaxController().SetRange({20, 96000});
    scale->GetMinController().SetRange({20, 96000});
    // A rate of 48000 Hz has no bins above 24000 Hz, so the scale shows a range without any, and
    // not a single pixel may change.
    scale->SetRange({30000, 40000});
    const auto before = words;
    renderer.Draw(canvas, {magnitudes}, filled);
    EXPECT_EQ(words, before);
}
