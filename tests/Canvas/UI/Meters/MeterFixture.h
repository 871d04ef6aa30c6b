// A window's surroundings for tests of meters: a canvas, its off-screen frame and a provider of audio.
#pragma once

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/SmoothAnimationWindow.h"
#include "DSP/Meter/DataStreamResult.h"
#include "DSP/Meter/FakeProvider.h"
#include "support/PictureFile.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

// Base of the fixtures for meters. Its constructor registers the provider before that of a derived
// class runs, so views can find "Audio" there. Its members are destroyed after those of derived
// classes, so a view that is a member goes before the canvas it lies on.
class MeterTest : public testing::Test {
protected:
    using Hint = UI::SmoothAnimationWindow::SkipFrameHint;
    using StreamProvider = FakeProvider<DSP::Meter::DataStreamResult>;

    static constexpr float rate = 48000;

    MeterTest() {
        canvas->AddKVCObject(
            "Audio", static_cast<DSP::Meter::MeterResultProvider<DSP::Meter::DataStreamResult>*>(&provider));
    }

    // The next frames of a tone, in both channels of the stream "Audio".
    void EmitTone(float frequency, float amplitude, std::uint32_t frames) {
        DSP::Meter::DataStreamResult result;
        // The buffers get their size here, so this must come before a view of them is taken.
        result.SetData({{0, "Audio"}}, {{0, 2}}, frames);
        const auto view = result.GetBufferView(0);
        // The time runs on from call to call, so a tone goes on without a jump in phase. Starting
        // over after 48000 frames keeps the argument of the sine small, and is seamless for
        // frequencies in whole Hz.
        for (std::uint32_t n = 0; n < frames; ++n, ++time)
            for (std::uint32_t channel = 0; channel < 2; ++channel)
                view[channel][n] = amplitude * std::sin(2 * std::numbers::pi_v<float> * frequency *
                                                        static_cast<float>(time % 48000) / rate);
        provider.Emit({result});
    }

    static void WritePicture(const char* name, const UI::BaseMemoryDrawContext& context) {
        const auto& buffer = *context.GetPixelBuffer();
        TestSupport::WritePicture(
            name, {buffer.GetPixels(), buffer.GetWidth(), buffer.GetHeight(), buffer.GetStride()});
    }

    // Declared before the canvas, so the canvas, which knows its address, is destroyed first.
    StreamProvider provider;
    const std::shared_ptr<UI::Canvas> canvas =
        std::make_shared<UI::Canvas>("Test", 0, 0, String(), String(), false, UI::FontCacheOptions{});
    std::uint32_t time = 0;
};
