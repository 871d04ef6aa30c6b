// Windows, analysis and overlap-add of the oversampled filter bank.
#include "DSP/Primitives/Spectral/OversampledFilterbank.h"

#include "DSP/Primitives/KaiserWindow.h"
#include "Platform/Math/VectorMath.h"

#include <bit>
#include <cassert>
#include <cmath>
#include <numbers>
#include <numeric>

namespace DSP {

namespace {

// Each half is the root of the running sum of a Kaiser window.
void FillKaiserBesselDerived(std::vector<float>& window, double alpha) {
    const auto length = window.size();
    const auto half = length / 2;
    // Holds a Kaiser window of half + 1 values, then its running sums. As the values are
    // symmetric, the sums at n and half - 1 - n add up to the whole, so the squares of two samples
    // half a window apart add up to 1. Kaiser values a, b, a give the squares a and a + b, both
    // over 2a + b.
    std::vector<double> sums(half + 1);
    for (std::size_t j = 0; j <= half / 2; ++j) {
        const double x = 4.0 * double(j) / double(length) - 1;
        sums[j] = sums[half - j] = BesselI0(std::numbers::pi * alpha * std::sqrt(std::max(0.0, 1 - x * x)));
    }
    std::partial_sum(sums.begin(), sums.end(), sums.begin());
    const double sum = sums.back();
    for (std::size_t n = 0; n < half; ++n)
        window[n] = window[length - 1 - n] = static_cast<float>(std::sqrt(sums[n] / sum));
}

} // namespace

void OversampledFilterbank::Initialize(const Settings& newSettings) {
    settings = newSettings;
    // Resolved first, because the checks, BuildWindows and GetLatency all use the window length.
    if (settings.windowLength == 0)
        settings.windowLength = settings.fftSize;
    assert(std::has_single_bit(settings.fftSize) && settings.fftSize >= 2);
    assert(settings.windowLength <= settings.fftSize);
    assert(settings.hopSize > 0 && settings.hopSize <= settings.windowLength);

    const auto order = static_cast<std::uint32_t>(std::countr_zero(settings.fftSize));
    if (!fft || fft->GetOrder() != order)
        fft = RealFFTSetup::Create(order);
    frame.assign(GetSpectrumSize(), 0);
    BuildWindows();

    const float binWidth = settings.sampleRate / float(settings.fftSize);
    const auto bins = settings.fftSize / 2 + 1;
    binLowerEdge.resize(bins);
    binUpperEdge.resize(bins);
    for (std::uint32_t k = 0; k < bins; ++k) {
        // Bins reach half a bin to both sides: at 48000 Hz with an FFT size of 1024, bin 1 goes
        // from 23.4375 to 70.3125 Hz. The two outermost edges are then cut to 0 and half the
        // sample rate.
        binLowerEdge[k] = (float(k) - 0.5f) * binWidth;
        binUpperEdge[k] = (float(k) + 0.5f) * binWidth;
    }
    binLowerEdge.front() = 0;
    binUpperEdge.back() = 0.5f * settings.sampleRate;

    inputTail.Resize(settings.channels, GetLatency());
    outputTail.Resize(settings.channels, GetLatency());
    Reset();
}

void OversampledFilterbank::BuildWindows() {
    const auto length = settings.windowLength;
    const float hopShare = 2.0f * float(settings.hopSize) / float(length);
    analysisWindow.assign(length, 0);

    const auto fill = [&](auto shape) {
        for (std::uint32_t n = 0; n < length; ++n)
            analysisWindow[n] = static_cast<float>(shape((n + 0.5) / length));
    };
    const auto cosine = [](double turns) { return std::cos(2 * std::numbers::pi * turns); };
    switch (settings.window) {
    case Window::KaiserBesselDerived: FillKaiserBesselDerived(analysisWindow, settings.kaiserAlpha); break;
    case Window::Hann: fill([&](double t) { return 0.5 - 0.5 * cosine(t); }); break;
    case Window::Blackman:
        fill([&](double t) { return 0.42 - 0.5 * cosine(t) + 0.08 * cosine(2 * t); });
        break;
    case Window::Sinc:
        fill([&](double t) {
            // For an even length, x is exactly 0 at n = length / 2 - 1, where the quotient would
            // be 0 / 0 and its limit of 1 is taken.
            const double x = 4 * std::numbers::pi * (t - (length - 1) * 0.5 / length);
            return (x == 0 ? 1 : std::sin(x) / x) * (0.5 - 0.5 * cosine(t));
        });
        break;
    }
    if (settings.window == Window::Sinc) {
        synthesisWindow.assign(length, 1);
        ApplyKaiserWindow(synthesisWindow.data(), length, KaiserNormalisation::Mean, 14.0);
        VectorMath::Scale(synthesisWindow.data(), hopShare, synthesisWindow.data(), length);
    } else {
        synthesisWindow = analysisWindow;
    }

    // The products of both windows then add up to the hop size: 1 for every sample of output.
    const double sum =
        std::inner_product(analysisWindow.begin(), analysisWindow.end(), synthesisWindow.begin(), 0.0);
    // Brings the sum of the products to length / 2, which hopShare then turns into the hop: for
    // length 1024 and hop 256, 512 * 0.5 = 256. With the Kaiser-Bessel-derived window and a hop of
    // half its length, both factors are 1 but for rounding.
    VectorMath::Scale(analysisWindow.data(), static_cast<float>(length / 2.0 / sum), analysisWindow.data(),
                      length);
    VectorMath::Scale(synthesisWindow.data(), hopShare, synthesisWindow.data(), length);
}

void OversampledFilterbank::Reset() {
    inputTail.Clear();
    outputTail.Clear();
}

void OversampledFilterbank::Analyze(const MultichannelBufferView<const float>& input,
                                    const MultichannelBufferView<float>& spectra) {
    if (input.GetFrames() == 0)
        return;
    for (std::uint32_t c = 0; c < settings.channels; ++c)
        AnalyzeChannel(c, input.GetChannel(c), input.GetFrames(), spectra.GetChannel(c));
}

void OversampledFilterbank::AnalyzeChannel(std::uint32_t channel, const float* samples, std::uint32_t frames,
                                           float* spectrum) {
    const auto length = settings.windowLength;
    const auto tailLength = GetLatency();
    float* tail = inputTail.GetChannel(channel);
    for (auto end = settings.hopSize; end <= frames; end += settings.hopSize) {
        // The part of the frame that lies before the new samples comes from the end of the tail.
        // With length 8, hop 2 and 4 new samples, the first frame takes 6 old and 2 new ones, the
        // second 4 and 4. Once older is 0, frames lie wholly in the input.
        const auto older = length > end ? length - end : 0;
        VectorMath::Multiply(tail + tailLength - older, analysisWindow.data(), frame.data(), older);
        VectorMath::Multiply(samples + (end + older - length), analysisWindow.data() + older,
                             frame.data() + older, length - older);
        // Silence up to the FFT size, since the shared frame may still hold the result of an
        // inverse transform.
        std::fill(frame.begin() + length, frame.end(), 0.0f);
        fft->Forward(frame.data(), spectrum);
        spectrum += GetSpectrumSize();
    }
    const auto kept = tailLength > frames ? tailLength - frames : 0;
    // Keeps what later frames still need, then appends the newest input: in the example above, 2
    // old samples stay and 4 new ones follow. If the input is at least as long as the tail,
    // nothing old stays.
    std::copy_n(tail + tailLength - kept, kept, tail);
    std::copy_n(samples + frames - (tailLength - kept), tailLength - kept, tail + kept);
}

void OversampledFilterbank::Synthesize(const MultichannelBufferView<const float>& spectra,
                                       const MultichannelBufferView<float>& output) {
    const auto frames = output.GetFrames();
    const auto length = settings.windowLength;
    const auto tailLength = GetLatency();
    if (frames == 0)
        return;
    const auto due = std::min(tailLength, frames);
    for (std::uint32_t c = 0; c < settings.channels; ++c) {
        float* samples = output.GetChannel(c);
        float* tail = outputTail.GetChannel(c);
        const float* spectrum = spectra.GetChannel(c);
        // The sums of earlier calls are due first. The freed end of the tail has to be 0 before
        // the loop, which only adds to it.
        std::copy_n(tail, due, samples);
        std::fill(samples + due, samples + frames, 0.0f);
        std::copy(tail + due, tail + tailLength, tail);
        std::fill(tail + tailLength - due, tail + tailLength, 0.0f);
        for (std::uint32_t start = 0; start + settings.hopSize <= frames; start += settings.hopSize) {
            fft->Inverse(spectrum, frame.data());
            VectorMath::Multiply(frame.data(), synthesisWindow.data(), frame.data(), length);
            const auto now = std::min(frames - start, length);
            VectorMath::Add(samples + start, frame.data(), samples + start, now);
            // What outlasts this output starts with the first sample of the next call, at the
            // front of the tail. With length 8, hop 2 and 4 frames of output, the second spectrum
            // adds 2 samples to the output and 6 to the tail. That always fits, as at least one
            // hop goes out now.
            VectorMath::Add(tail, frame.data() + now, tail, length - now);
            spectrum += GetSpectrumSize();
        }
    }
}

} // namespace DSP
