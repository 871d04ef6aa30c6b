// Processes one block of a tail.
#include "DSP/Valdor/FrontOps.h"
#include "DSP/Valdor/Tail/ChorusReads.h"
#include "DSP/Valdor/Tail/TailNetwork.h"

#include <optional>

namespace DSP::Valdor {

namespace {

// The coefficients of the nested allpasses, sample by sample.
struct Lattice {
    // Glides from the last coefficient of the block before, and sets last to that of this one.
    void Glide(float& last, float target) {
        const float start = last;
        for (unsigned i = 0; i < blockSize; ++i) {
            // The last sample has a weight of 1 and so reaches the target, from which the next
            // block goes on without a step.
            const float g = start + (target - start) * (float(i + 1) / blockSize);
            coefficient[i] = g;
            // The coefficient has to stay strictly between -1 and 1, or the inverse isn't finite.
            // A coefficient of 0.6 gives 0.8 here and 1.25 for the inverse.
            complement[i] = std::sqrt(1 - g * g);
            inverse[i] = 1 / complement[i];
        }
        last = target;
    }

    float coefficient[blockSize];
    float complement[blockSize];
    float inverse[blockSize];
};

// Clears a state that has become too small to hear, so that it doesn't linger in the filter.
void DropFaintState(OnePole& filter, float limit) {
    if (std::abs(filter.state) < limit)
        filter.state = 0;
}

} // namespace

struct TailNetwork::Kernel {
    template <int lanes>
    static void Run(TailNetwork& network, float* left, float* right) {
        using Front = FrontOps<lanes>;
        // The peak is taken first because the diffusion works on the same two blocks.
        const float quietness = network.follower.Follow(GetPeak<lanes>(left, right));
        Front::Diffuse(network.input, left, right);
        Front::Spread(network.spreadLeft, left);
        Front::Spread(network.spreadRight, right);
        // From here on the input lives in the spread envelopes, and the two blocks collect the
        // output taps, which are added up from 0.
        FillBlock(left, 0);
        FillBlock(right, 0);

        Lattice lattices[2];
        MoveLattices(network, quietness, lattices);
        // Has to precede the making of the ring, whose constructor asks for the excursions of this
        // block.
        network.chorusModulator.Step();
        Ring<lanes>(network, lattices).Run(left, right);

        // The ring has copied the gains that aren't 0, so this step takes effect in the next
        // block.
        network.tapGains.StepAll();
        ScaleBlock(network.outputLevel, 1.414f, left);
        ScaleBlock(network.outputLevel, 1.414f, right);
        Widen(network.width, left, right);
    }

private:
    // Measures the sum of both sides, not each of them: 0.5 on the left and -0.5 on the right
    // count as 0. The greatest magnitude is kept per lane, and the lanes are compared at the end.
    template <int lanes>
    static float GetPeak(const float* left, const float* right) {
        using L = Lanes<lanes>;
        typename L::Vector peaks{};
        for (unsigned i = 0; i < blockSize; i += lanes) {
            const auto sum = L::Load(left + i) + L::Load(right + i);
            const auto magnitude = sum < 0 ? -sum : sum;
            peaks = magnitude > peaks ? magnitude : peaks;
        }
        float peak = 0;
        for (int lane = 0; lane < lanes; ++lane)
            peak = std::max(peak, peaks[lane]);
        return peak;
    }

    // Finds one coefficient for the even stages and one for the odd, which the modulation moves in
    // opposite directions: a level of 0.6 and a deviation of 0.1 give 0.66 and 0.54. If the
    // reduction and its glider are both 0.3, the level is 0.7 of the lattice glider's value at
    // openness 0 and all of it at 1.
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
                // Both samples are copied first, since each result needs the other side as it was.
                // With 0.8 and 0.6, a sample of 1 on the left alone becomes 0.8 left and 0.6
                // right.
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
// don't wait for each other: each step is done for all of them before the next one begins. That also leaves
// time between the writing of a block and its reading at another alignment.
template <int lanes>
class TailNetwork::Kernel::Ring {
public:
    // Making a ring advances the chorus paths and steps the crossover, so there must be just one
    // per block. It must also be made before any chorus buffer advances, because the places of the
    // reads are worked out from the write position at this moment.
    Ring(TailNetwork& tail, const Lattice* allpassLattices)
        : network(tail),
          lattices(allpassLattices),
          crossover(tail.crossover.GetValue()),
          junctionReads{NextJunctionReads(false), NextJunctionReads(true)},
          linearReads{NextLinearReads(false), NextLinearReads(true)} {
        network.crossover.Step();
        network.feedback.FillBlock(0, highFeedback);
        network.feedback.FillBlock(1, lowFeedback);
        // Sorts the taps by the side they take in an even stage: bit 3 of the mask is set, so tap
        // 3 goes into the second list, tap 0 into the first. Taps without gain are left out and
        // cost no reads.
        for (unsigned t = 0; t < outputTapCount; ++t)
            if (const float gain = network.tapGains.GetValue(t); gain != 0)
                taps[evenRightTaps >> t & 1].Add(t, gain);
    }

    // Works in batches of stages that can run side by side. If only the output delay of stage 2 is
    // short, the batches are stages 0 to 2 and 3 to 9; if none is, all ten form one batch.
    void Run(float* left, float* right) {
        inputs[0] = network.circulating;
        for (unsigned first = 0, last; first < stageCount; first = last) {
            last = first + 1;
            // A delay of at least a block gives out only samples from earlier blocks, so the next
            // stage can have its input before this one has run. A short delay ends the batch.
            while (last < stageCount && !IsShort(network.sections[last - 1].outputDelay))
                TakeOutput(last++);
            for (unsigned k = first; k < last; ++k)
                CutLows(network.junctions[k], inputs[k]);
            for (unsigned k = first; k < last; ++k)
                RunJunction(k);
            for (unsigned k = first; k < last; ++k)
                TapOutputs(k, left, right);
            for (unsigned k = first; k < last; ++k)
                RunLattice(k);
            for (unsigned k = first; k < last; ++k)
                RunDelays(network.sections[k], k % 2);
            // Comes after RunDelays, so that a short output delay already holds this block, and
            // before the advance below, so that it is read at the same write position as the
            // others.
            TakeOutput(last);
            for (unsigned k = first; k < last; ++k)
                Advance(network.sections[k].outputDelay);
        }
        // The last input may lie in a delay or in this object's own scratch, which ends with the
        // block, so the samples themselves have to be kept.
        CopyBlock(network.circulating, inputs[stageCount]);
    }

private:
    // Output taps that go to the same side, with their gains.
    struct Taps {
        void Add(unsigned tap, float gain) {
            indices[count] = tap;
            gains[count++] = gain;
        }

        // Entries from here on are not initialised.
        unsigned count = 0;
        unsigned indices[outputTapCount];
        float gains[outputTapCount];
    };

    // Reads with one of the two kinds of interpolation.
    struct JunctionReads {
        void Read(const CircularBuffer& ring, float* out) const {
            if (sinc)
                sinc->Read(ring, out);
            else
                linear->Read(ring, out);
        }

        // Just one of the two is filled, according to the network's choice of interpolation.
        std::optional<SincReads<lanes>> sinc;
        std::optional<LinearReads> linear;
    };

    JunctionReads NextJunctionReads(bool inverted) {
        // The first junction stands for all of them, as their buffers have the same length and
        // write position.
        const auto& ring = network.junctions[0].chorus;
        const float excursion = network.chorusModulator.GetExcursion(inverted);
        auto& path = network.junctionPaths[inverted];
        JunctionReads reads;
        if (network.isBandLimited) {
            // The band-limited reads go further back than the path says, so the path has to stop
            // short by the margin. In a buffer of 2000 samples, an excursion of 0.2 aims at 0.2 *
            // 1989 + 1 = 398.8.
            const auto length = ring.GetRingLength() - std::int32_t(InterpolationTable::margin);
            reads.sinc.emplace(network.interpolation, path.Advance(excursion, length), ring);
        } else {
            reads.linear.emplace(path.Advance(excursion, ring.GetRingLength()));
        }
        return reads;
    }

    LinearReads NextLinearReads(bool inverted) {
        const float excursion = network.chorusModulator.GetExcursion(inverted);
        // Both chorus buffers of a section are made with the same length, so one serves to measure
        // for all.
        const auto length = network.sections[0].outerChorus.GetRingLength();
        return LinearReads(network.sectionPaths[inverted].Advance(excursion, length));
    }

    // While a crossfade runs, both delays are read, so either of them can make the delay short.
    static bool IsShort(const SimpleDelay& delay) {
        return delay.GetReadDelay() < std::int32_t(blockSize) ||
               (delay.IsCrossfading() && delay.GetNextReadDelay() < std::int32_t(blockSize));
    }

    // Takes the input of a stage from the one before it.
    void TakeOutput(unsigned stage) {
        // The result points into the delay or, when two places had to be mixed, to the scratch of
        // this stage.
        inputs[stage] = ReadDelay(network.sections[stage - 1].outputDelay, mixed[stage]);
    }

    static void Advance(SimpleDelay& delay) {
        delay.Advance();
        delay.UpdateCrossfade();
    }

    static void CutLows(ReverbJunction& junction, const float* in) {
        in = GateSilence<lanes>(in);
        DropFaintState(junction.lows, 3.162e-7f);
        // Compares addresses, not samples. With silence coming in and nothing left in the filter,
        // the result can only be silence. The state has to be dropped first, or a decaying
        // remainder would keep the filter running.
        if (in == silence && junction.lows.state == 0)
            return WriteBlock(junction.chorus, silence);
        float block[blockSize];
        RunOnePole<lanes>(junction.lows, in, block);
        for (unsigned i = 0; i < blockSize; ++i)
            block[i] = in[i] - block[i];
        WriteBlock(junction.chorus, GateSilence<lanes>(block));
    }

    void RunJunction(unsigned stage) {
        auto& junction = network.junctions[stage];
        float signal[blockSize];
        junctionReads[stage % 2].Read(junction.chorus, signal);
        // The places of the reads hold for the old write position, so the advance has to wait for
        // them.
        junction.chorus.Advance();
        // Even if the gate finds silence, the block still holds faint samples; Damp overwrites all
        // of them before the echoes are added.
        Damp(junction, GateSilence<lanes>(signal), signal);
        junction.GetDamping().Step();
        // The fresh input joins behind the damping, so it isn't damped before it has gone through
        // a stage.
        AddEcho(network.spreadLeft, injections[stage].left, signal);
        AddEcho(network.spreadRight, injections[stage].right, signal);
        WriteBlock(network.sections[stage].multitap, GateSilence<lanes>(signal));
    }

    void Damp(ReverbJunction& junction, const float* in, float* out) {
        DropFaintState(junction.crossoverFilter, 1e-6f);
        DropFaintState(junction.dampingFilter, 1e-6f);
        if (in == silence && junction.crossoverFilter.state == 0 && junction.dampingFilter.state == 0)
            return FillBlock(out, 0);
        float lows[blockSize];
        junction.crossoverFilter.SetCoefficient(crossover);
        RunOnePole<lanes>(junction.crossoverFilter, in, lows);
        // Each band gets its own feedback: with 1 coming in, lows of 0.4 and gains of 0.5 for the
        // highs and 0.9 for the lows, the result is 0.6 * 0.5 + 0.4 * 0.9 = 0.66. The lows have
        // their own block, so in and out may be the same.
        for (unsigned i = 0; i < blockSize; ++i)
            out[i] = (in[i] - lows[i]) * highFeedback[i] + lows[i] * lowFeedback[i];
        junction.dampingFilter.SetCoefficient(junction.GetDamping().GetValue());
        RunOnePole<lanes>(junction.dampingFilter, out, out, junction.GetPolarity());
    }

    static void AddEcho(const SpreadEnvelope& envelope, int tap, float* signal) {
        if (tap < 0)
            return;
        const float* const echo = envelope.GetTapOutput(unsigned(tap));
        for (unsigned i = 0; i < blockSize; ++i)
            signal[i] += echo[i];
    }

    void TapOutputs(unsigned stage, float* left, float* right) {
        auto& multitap = network.sections[stage].multitap;
        // In an odd stage the lists change places: tap 3 goes right in stage 0 and left in stage
        // 1. Despite the names, the first list here is the one for the left, the second the one
        // for the right.
        const auto& evenTaps = taps[stage % 2];
        const auto& oddTaps = taps[1 - stage % 2];
        if (multitap.IsCrossfading()) {
            float weights[blockSize];
            FillGliderBlock(multitap.GetCrossfade(), weights);
            AddMovingTaps(multitap, evenTaps, weights, left);
            AddMovingTaps(multitap, oddTaps, weights, right);
        } else {
            AddTaps(multitap, evenTaps, left);
            AddTaps(multitap, oddTaps, right);
        }
        // Waits until both sides have been read, so that they use the same crossfade.
        multitap.UpdateCrossfade();
    }

    static void AddTaps(const MultitapDelay& multitap, const Taps& side, float* out) {
        const auto getBlock = [&](unsigned t) { return multitap.Read(multitap.GetTaps()[side.indices[t]]); };
        AddBlocks<lanes>(side.count, getBlock, [&](unsigned t) { return side.gains[t]; }, out);
    }

    static void AddMovingTaps(const MultitapDelay& multitap, const Taps& side, const float* weights,
                              float* out) {
        float block[blockSize];
        for (unsigned t = 0; t < side.count; ++t) {
            const auto index = side.indices[t];
            MixBlocks(weights, multitap.Read(multitap.GetTaps()[index]),
                      multitap.Read(multitap.GetNextTaps()[index]), block);
            for (unsigned i = 0; i < blockSize; ++i)
                out[i] += block[i] * side.gains[t];
        }
    }

    // The outer allpass around the inner one. Both delays are read before they are written.
    void RunLattice(unsigned stage) {
        auto& section = network.sections[stage];
        const auto& [coefficient, complement, inverse] = lattices[stage % 2];
        // This is the block that RunJunction wrote. It stays at the write position until the
        // multitap advances below.
        const float* const signal = section.multitap.GetWriteBlock();
        float outerScratch[blockSize], innerScratch[blockSize];
        const float* const outer = ReadDelay(section.outerDelay, outerScratch, blockSize);
        const float* const inner = ReadDelay(section.innerDelay, innerScratch, blockSize);
        float* const toInner = section.innerDelay.GetWriteBlock();
        float* const toOuter = section.outerChorus.GetWriteBlock();
        float* const out = section.outputChorus.GetWriteBlock();
        using L = Lanes<lanes>;
        for (unsigned i = 0; i < blockSize; i += lanes) {
            const auto g = L::Load(coefficient + i);
            // The outer delay holds samples scaled by the complement of their time, and the
            // inverse undoes that with the coefficient of now. The output thus equals complement *
            // outer - g * signal. With g = 0.6, an outer sample of 0.8, a signal of 1 and an inner
            // sample of 0, delayed is 1, in is 1.6, nested is -0.96 and the output is 0.04.
            const auto delayed = L::Load(outer + i) * L::Load(inverse + i);
            const auto in = L::Load(signal + i) + g * delayed;
            const auto nested = L::Load(inner + i) - g * in;
            L::Store(toInner + i, in + g * nested);
            L::Store(toOuter + i, nested * L::Load(complement + i));
            L::Store(out + i, delayed - g * in);
        }
        section.multitap.Advance();
        // The loop stored straight into the buffers, so each has to be mirrored here. The chorus
        // buffers don't advance yet, as RunDelays still reads them at this position.
        section.innerDelay.Mirror();
        Advance(section.innerDelay);
        section.outerChorus.Mirror();
        section.outputChorus.Mirror();
    }

    // The two choruses of a section take opposite reads, and odd stages swap them. The output
    // delay is written but not advanced, since Run has yet to take the next stage's input from it.
    void RunDelays(NestedSection& section, bool odd) {
        linearReads[odd].Read(section.outerChorus, section.outerDelay);
        section.outerChorus.Advance();
        Advance(section.outerDelay);
        linearReads[!odd].Read(section.outputChorus, section.outputDelay);
        section.outputChorus.Advance();
    }

    // Declared ahead of the reads because their initialisers already use it.
    TailNetwork& network;
    const Lattice* lattices;
    const float crossover;
    const JunctionReads junctionReads[2]; // of the even and of the odd stages
    const LinearReads linearReads[2];     // as the modulator says, and inverted
    float highFeedback[blockSize];
    float lowFeedback[blockSize];
    Taps taps[2];                           // of an even stage: to the left and to the right
    const float* inputs[stageCount + 1];    // of each stage; the last is the first stage's in the next block
    float mixed[stageCount + 1][blockSize]; // inputs whose delay is changing
};

void TailNetwork::Process(float* left, float* right, std::uint32_t frames) {
    started = true;
    // A call that completes no block still marks the network as started, but only a block that
    // really runs ends the immediate state.
    regrouper.Run(left, right, frames, [this](float* l, float* r) {
        immediate = false;
        Widest<Kernel>::Run(*this, l, r);
    });
}

} // namespace DSP::Valdor
