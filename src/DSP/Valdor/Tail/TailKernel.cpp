// One block of a tail.
#include "DSP/Valdor/FrontOps.h"
#include "DSP/Valdor/Tail/ChorusReads.h"
#include "DSP/Valdor/Tail/TailNetwork.h"

namespace DSP::Valdor {

namespace {

// The coefficients of the nested allpasses, sample by sample.
struct Lattice {
    // From the last coefficient of the block before, which becomes that of this one.
    void Glide(float& last, float target) {
        const float start = last;
        for (unsigned i = 0; i < blockSize; ++i) {
            const float g = start + (target - start) * (float(i + 1) / blockSize);
            coefficient[i] = g;
            complement[i] = std::sqrt(1 - g * g);
            inverse[i] = 1 / complement[i];
        }
        last = target;
    }

    float coefficient[blockSize];
    float complement[blockSize];
    float inverse[blockSize];
};

// What has become too small to hear doesn't linger in the filters.
float DropIfBelow(float limit, float state) { return std::abs(state) < limit ? 0 : state; }

} // namespace

struct TailNetwork::Kernel {
    template <int lanes>
    static void Run(TailNetwork& network, float* left, float* right) {
        using Front = FrontOps<lanes>;
        const float quietness = network.follower.Follow(GetPeak(left, right));
        Front::Diffuse(network.input, left, right);
        Front::Spread(network.spreadLeft, left);
        Front::Spread(network.spreadRight, right);
        std::fill_n(left, blockSize, 0.f);
        std::fill_n(right, blockSize, 0.f);

        Lattice lattices[2];
        MoveLattices(network, quietness, lattices);
        network.chorusModulator.Step();
        Ring<lanes>(network, lattices).Run(left, right);

        network.tapGains.StepAll();
        ScaleBlock(network.outputLevel, 1.414f, left);
        ScaleBlock(network.outputLevel, 1.414f, right);
        Widen(network.width, left, right);
    }

private:
    static float GetPeak(const float* left, const float* right) {
        float peak = 0;
        for (unsigned i = 0; i < blockSize; ++i)
            peak = std::max(peak, std::abs(left[i] + right[i]));
        return peak;
    }

    static void MoveLattices(TailNetwork& network, float openness, Lattice* lattices) {
        network.allpassModulator.Step();
        const float deviation = network.modulationDepth * network.allpassModulator.GetValue();
        const float level =
            (1 - network.quietReduction + openness * network.quietReductionGlider.GetValue()) *
            network.latticeGlider.GetValue();
        lattices[0].Glide(network.lastLattice[0], (1 + deviation) * level);
        lattices[1].Glide(network.lastLattice[1], (1 - deviation) * level);
        network.latticeGlider.Step();
        network.quietReductionGlider.Step();
    }

    static void Widen(WidthAdjuster& width, float* left, float* right) {
        const float own = width.GetCosine(), other = width.GetSine();
        if (own != 1)
            for (unsigned i = 0; i < blockSize; ++i) {
                const float l = left[i], r = right[i];
                left[i] = own * l + other * r;
                right[i] = own * r + other * l;
            }
        width.Step();
    }

    template <int lanes>
    class Ring;
};

// The ten stages. What a stage hands on has mostly been waiting for longer than a block, so that the stages
// don't wait for each other: each step is done for all of them before the next one.
template <int lanes>
class TailNetwork::Kernel::Ring {
public:
    Ring(TailNetwork& tail, const Lattice* allpassLattices)
        : network(tail),
          lattices(allpassLattices),
          crossover(tail.crossover.GetValue()),
          sincReads{NextSincReads(false), NextSincReads(true)},
          linearReads{NextLinearReads(false), NextLinearReads(true)} {
        network.feedback.FillBlock(0, highFeedback);
        network.feedback.FillBlock(1, lowFeedback);
    }

    void Run(float* left, float* right) {
        CopyBlock(signals[0], network.circulating);
        for (unsigned first = 0, last; first < stageCount; first = last) {
            last = first + 1;
            while (last < stageCount && TakeEarly(last))
                ++last;
            for (unsigned k = first; k < last; ++k)
                CutLows(network.junctions[k], signals[k]);
            for (unsigned k = first; k < last; ++k)
                Chorus(k, signals[k]);
            for (unsigned k = first; k < last; ++k)
                Damp(network.junctions[k], signals[k]);
            for (unsigned k = first; k < last; ++k)
                Inject(injections[k], signals[k]);
            for (unsigned k = first; k < last; ++k)
                TapOutputs(k, signals[k], left, right);
            for (unsigned k = first; k < last; ++k)
                RunAllpass(k, signals[k]);
            for (unsigned k = first; k < last; ++k)
                FinishDelay(k, k + 1 == last ? signals[last] : nullptr);
        }
        CopyBlock(network.circulating, signals[stageCount]);
        network.crossover.Step();
    }

private:
    SincReads NextSincReads(bool inverted) {
        const auto& ring = network.junctions[0].chorus;
        const float excursion = network.chorusModulator.GetExcursion(inverted);
        const auto length = ring.GetRingLength() - std::int32_t(InterpolationTable::margin);
        return {network.junctionPaths[inverted].Advance(excursion, length), ring};
    }

    LinearReads NextLinearReads(bool inverted) {
        const float excursion = network.chorusModulator.GetExcursion(inverted);
        const auto length = network.sections[0].outerChorus.GetRingLength();
        return LinearReads(network.sectionPaths[inverted].Advance(excursion, length));
    }

    // The input of a stage, before the one ahead of it has run. False when that one's delay is too short.
    bool TakeEarly(unsigned stage) {
        auto& delay = network.sections[stage - 1].outputDelay;
        if (delay.GetReadDelay() < std::int32_t(blockSize) ||
            (delay.IsCrossfading() && delay.GetNextReadDelay() < std::int32_t(blockSize)))
            return false;
        float scratch[blockSize];
        CopyBlock(signals[stage], ReadDelay(delay, scratch));
        return true;
    }

    void CutLows(ReverbJunction& junction, float* signal) {
        GateSilence<lanes>(signal);
        float lows[blockSize];
        const float state = DropIfBelow(3.162e-7f, junction.highPassState);
        junction.highPassState = highPass.Filter(signal, lows, state);
        for (unsigned i = 0; i < blockSize; ++i)
            signal[i] -= lows[i];
        GateSilence<lanes>(signal);
    }

    void Chorus(unsigned stage, float* signal) {
        auto& ring = network.junctions[stage].chorus;
        WriteBlock(ring, signal);
        sincReads[stage % 2].template Read<lanes>(ring, signal);
        ring.Advance();
    }

    void Damp(ReverbJunction& junction, float* signal) {
        GateSilence<lanes>(signal);
        float lows[blockSize];
        junction.crossoverState = crossover.Filter(signal, lows, DropIfBelow(1e-6f, junction.crossoverState));
        for (unsigned i = 0; i < blockSize; ++i)
            signal[i] = (signal[i] - lows[i]) * highFeedback[i] + lows[i] * lowFeedback[i];
        auto& damping = junction.GetDamping();
        junction.dampingState =
            OnePoleBlock<lanes>(damping.GetValue())
                .Filter(signal, signal, DropIfBelow(1e-6f, junction.dampingState), junction.GetPolarity());
        damping.Step();
    }

    void Inject(Injection taps, float* signal) {
        AddEcho(network.spreadLeft, taps.left, signal);
        AddEcho(network.spreadRight, taps.right, signal);
        GateSilence<lanes>(signal);
    }

    static void AddEcho(const SpreadEnvelope& envelope, int tap, float* signal) {
        if (tap < 0)
            return;
        const float* const echo = envelope.GetTapOutput(unsigned(tap));
        for (unsigned i = 0; i < blockSize; ++i)
            signal[i] += echo[i];
    }

    void TapOutputs(unsigned stage, const float* signal, float* left, float* right) {
        auto& multitap = network.sections[stage].multitap;
        WriteBlock(multitap, signal);
        float weights[blockSize];
        float mixed[outputTapCount][blockSize];
        const bool crossfading = multitap.IsCrossfading();
        if (crossfading)
            FillGliderBlock(multitap.GetCrossfade(), weights);
        // First the taps of the left, then those of the right output.
        const float* taps[outputTapCount];
        float gains[outputTapCount];
        unsigned used = 0, usedLeft = 0;
        const unsigned rightTaps = stage % 2 == 0 ? evenRightTaps : ~evenRightTaps;
        for (const unsigned side : {0, 1}) {
            for (unsigned t = 0; t < outputTapCount; ++t) {
                const float gain = network.tapGains.GetValue(t);
                if ((rightTaps >> t & 1) != side || gain == 0)
                    continue;
                taps[used] = multitap.Read(multitap.GetTaps()[t]);
                if (crossfading) {
                    MixBlocks(weights, taps[used], multitap.Read(multitap.GetNextTaps()[t]), mixed[used]);
                    taps[used] = mixed[used];
                }
                gains[used++] = gain;
            }
            if (side == 0)
                usedLeft = used;
        }
        SumTaps(taps, gains, usedLeft, left);
        SumTaps(taps + usedLeft, gains + usedLeft, used - usedLeft, right);
        multitap.UpdateCrossfade();
        multitap.Advance();
    }

    static void SumTaps(const float* const* taps, const float* gains, unsigned count, float* out) {
        using L = Lanes<lanes>;
        typename L::Vector sums[L::perBlock];
        for (unsigned i = 0; i < L::perBlock; ++i)
            sums[i] = L::Load(out + i * lanes);
        for (unsigned t = 0; t < count; ++t)
            for (unsigned i = 0; i < L::perBlock; ++i)
                sums[i] += L::Load(taps[t] + i * lanes) * gains[t];
        for (unsigned i = 0; i < L::perBlock; ++i)
            L::Store(out + i * lanes, sums[i]);
    }

    void RunAllpass(unsigned stage, float* signal) {
        auto& section = network.sections[stage];
        const auto& [coefficient, complement, inverse] = lattices[stage % 2];
        float outerScratch[blockSize], innerScratch[blockSize];
        const float* const outer = ReadDelay(section.outerDelay, outerScratch, blockSize);
        const float* const inner = ReadDelay(section.innerDelay, innerScratch, blockSize);
        float toInner[blockSize], toOuter[blockSize], out[blockSize];
        for (unsigned i = 0; i < blockSize; ++i) {
            const float g = coefficient[i];
            const float delayed = outer[i] * inverse[i];
            const float in = signal[i] + g * delayed;
            const float nested = inner[i] - g * in;
            toInner[i] = in + g * nested;
            toOuter[i] = nested * complement[i];
            out[i] = delayed - g * in;
        }
        WriteDelay(section.innerDelay, toInner);
        RunChoruser(section.outerChorus, linearReads[stage % 2], toOuter);
        WriteDelay(section.outerDelay, toOuter);
        RunChoruser(section.outputChorus, linearReads[(stage + 1) % 2], out);
        WriteBlock(section.outputDelay, out);
    }

    static void RunChoruser(CircularBuffer& ring, const LinearReads& reads, float* signal) {
        WriteBlock(ring, signal);
        reads.Read(ring, signal);
        ring.Advance();
    }

    static void WriteDelay(SimpleDelay& delay, const float* signal) {
        WriteBlock(delay, signal);
        delay.Advance();
        delay.UpdateCrossfade();
    }

    void FinishDelay(unsigned stage, float* next) {
        auto& delay = network.sections[stage].outputDelay;
        if (next) {
            float scratch[blockSize];
            CopyBlock(next, ReadDelay(delay, scratch));
        }
        delay.Advance();
        delay.UpdateCrossfade();
    }

    TailNetwork& network;
    const Lattice* lattices;
    const OnePoleBlock<lanes> highPass{network.junctions[0].GetHighPass()};
    const OnePoleBlock<lanes> crossover;
    const SincReads sincReads[2];     // of the even and of the odd stages
    const LinearReads linearReads[2]; // as the modulator says, and inverted
    float highFeedback[blockSize];
    float lowFeedback[blockSize];
    float signals[stageCount + 1][blockSize];
};

void TailNetwork::Process(float* left, float* right, std::uint32_t frames) {
    started = true;
    regrouper.Run(left, right, frames, [this](float* l, float* r) {
        immediate = false;
        Widest<Kernel>::Run(*this, l, r);
    });
}

} // namespace DSP::Valdor
