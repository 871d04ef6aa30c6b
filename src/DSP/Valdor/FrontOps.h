// How the kernels run the stages that every section of the reverb begins with.
#pragma once

#include "DSP/Valdor/BlockOps.h"
#include "DSP/Valdor/InputStage.h"
#include "DSP/Valdor/SpreadEnvelope.h"

namespace DSP::Valdor {

// Diffuse() cuts the lows, runs the diffusion stages and then the pre-delay; Spread() feeds one
// side's result to its ring and filters the taps. Both advance the gliders and rings they use, so
// they have to run once a block for a stage or envelope.
template <int lanes>
class FrontOps {
public:
    // Works in place.
    static void Diffuse(InputStage& stage, float* left, float* right) {
        float amount[blockSize];
        FillGliderBlock(stage.diffuser.GetAmount(), amount);
        auto& highPass = stage.diffuser.GetHighPass();
        auto& leftDiffuser = stage.diffuser.GetLeft();
        auto& rightDiffuser = stage.diffuser.GetRight();
        // Begin() has to run first on both sides, as its Update() decides whether this block fades
        // and with which delays.
        Begin(leftDiffuser, left, highPass.GetValue());
        Begin(rightDiffuser, right, highPass.GetValue());
        // Stepped once a block, after both sides have used the same value.
        highPass.Step();
        float heldAmount[blockSize];
        if (!leftDiffuser.glidesWithinBlocks || !rightDiffuser.glidesWithinBlocks)
            FillBlock(heldAmount, amount[0]);
        const float* const leftAmount = leftDiffuser.glidesWithinBlocks ? amount : heldAmount;
        const float* const rightAmount = rightDiffuser.glidesWithinBlocks ? amount : heldAmount;
        // The left side decides for both, so a change of mode or size has to reach both between
        // the same blocks.
        if (leftDiffuser.IsFading()) {
            Fade(leftDiffuser, left, leftAmount);
            Fade(rightDiffuser, right, rightAmount);
        } else {
            // The sides take turns, as each step of a side waits for the one before it.
            for (unsigned k = 0; k < Diffuser::stageCount; ++k) {
                RunStage(leftDiffuser.GetStages()[k], left, leftAmount);
                RunStage(rightDiffuser.GetStages()[k], right, rightAmount);
            }
        }
        Delay(stage.preDelayLeft, left);
        Delay(stage.preDelayRight, right);
    }

    // Leaves the echoes of the block in the outputs of the envelope.
    static void Spread(SpreadEnvelope& envelope, const float* block) {
        auto& ring = envelope.GetRing();
        // Written before the taps are read, as a tap of less than a block reaches into this one:
        // at a delay of 10 the last 22 samples of the echo are new.
        WriteBlock(ring, GateSilence<lanes>(block));
        float weights[blockSize];
        const bool crossfading = envelope.IsCrossfading();
        if (crossfading)
            FillGliderBlock(envelope.GetCrossfade(), weights);
        // Constant gains and damping allow the filter on whole vectors; a glide of either needs
        // the sample loop.
        const bool resting = envelope.GetGains().IsResting() && envelope.GetDamping().IsResting();
        for (unsigned t = 0; t < envelope.GetTapCount(); ++t) {
            const float* echo = ring.Read(envelope.GetTaps()[t]);
            float mixed[blockSize];
            if (crossfading) {
                MixBlocks(weights, echo, ring.Read(envelope.GetNextTaps()[t]), mixed);
                echo = mixed;
            }
            if (resting)
                FilterEcho(envelope, t, echo);
            else
                GlideEcho(envelope, t, echo);
        }
        envelope.UpdateCrossfade();
        ring.Advance();
    }

private:
    static void Delay(SimpleDelay& delay, float* block) {
        // The block goes into the ring first, so that a resting delay of 0 returns it unchanged.
        WriteBlock(delay, block);
        float scratch[blockSize];
        CopyBlock(block, ReadDelay(delay, scratch));
        delay.Advance();
        delay.UpdateCrossfade();
    }

    static void Begin(Diffuser& diffuser, float* block, float highPass) {
        diffuser.Update();
        if (!diffuser.hasHighPass)
            return;
        diffuser.lows.SetCoefficient(highPass);
        CutLows(diffuser.lows, block);
    }

    static void Fade(Diffuser& diffuser, float* block, const float* amount) {
        float weights[blockSize];
        // Filled once for the four stages, because filling steps the fade.
        FillGliderBlock(diffuser.GetFade(), weights);
        for (auto& stage : diffuser.GetStages())
            FadeStage(stage, block, amount, weights);
    }

    static void CutLows(OnePole& filter, float* block) {
        if (std::abs(filter.state) < 3.162e-7f) {
            // The state is too faint to matter: the recursion pauses for this block.
            const float c = filter.GetCoefficient();
            // Taken before the loop overwrites the block. With c = 0.01 and a last sample of 0.5
            // the state becomes 0.005, so the next block runs the recursion again.
            filter.state = c * block[blockSize - 1];
            for (unsigned i = 0; i < blockSize; ++i)
                block[i] -= c * block[i];
            return;
        }
        float lows[blockSize];
        RunOnePole<lanes>(filter, block, lows);
        for (unsigned i = 0; i < blockSize; ++i)
            block[i] -= lows[i];
    }

    static void Advance(Diffuser::Stage& stage) {
        stage.writePosition += blockSize;
        if (stage.writePosition >= stage.length)
            stage.writePosition = 0;
        FetchBlock(stage.ring.data() + stage.writePosition);
    }

    static const float* Read(const Diffuser::Stage& stage, std::uint32_t delay) {
        // Adding before subtracting keeps the unsigned position from going below 0: at write
        // position 0, length 128 and delay 20 the run starts at 108 and ends at 139, its last 12
        // samples in the repeated first block.
        const auto wrap = stage.writePosition < delay ? stage.length : 0;
        const float* const run = stage.ring.data() + (stage.writePosition + wrap - delay);
        FetchBlockBehind(run);
        return run;
    }

    static void RunStage(Diffuser::Stage& stage, float* block, const float* amount) {
        // At gain 0 the allpass is a plain delay. Otherwise the largest step on offer that fits
        // the delay is taken: 16 for a delay of 20, 1 for a delay of 3.
        if (stage.gain == 0)
            DelayByStage(stage, block);
        else if (stage.delay >= blockSize)
            RunStage<blockSize>(stage, block, amount);
        else if (stage.delay >= 16)
            RunStage<16>(stage, block, amount);
        else if (stage.delay >= 8)
            RunStage<8>(stage, block, amount);
        else if (stage.delay >= 4)
            RunStage<4>(stage, block, amount);
        else
            RunStage<1>(stage, block, amount);
        Advance(stage);
    }

    static void DelayByStage(Diffuser::Stage& stage, float* block) {
        float* const write = stage.ring.data() + stage.writePosition;
        // Nothing feeds back here, so the whole block can be written before the read, even for a
        // delay of 1.
        CopyBlock(write, block);
        if (stage.writePosition == 0)
            CopyBlock(write + stage.length, block);
        CopyBlock(block, Read(stage, stage.delay));
    }

    // Works in steps no longer than the delay, because each one reads what those before it have written.
    template <unsigned step>
    static void RunStage(Diffuser::Stage& stage, float* block, const float* amount) {
        const float gain = stage.gain;
        float* const write = stage.ring.data() + stage.writePosition;
        float* const mirror = stage.writePosition == 0 ? write + stage.length : nullptr;
        const float* const read = Read(stage, stage.delay);
        for (unsigned i = 0; i < blockSize; i += step) {
            float delayed[step], in[step], out[step];
            std::memcpy(delayed, read + i, sizeof(delayed));
            for (unsigned n = 0; n < step; ++n) {
                const float g = gain * amount[i + n];
                // The ring gets the input plus a share of the delayed sample. With g = 0.5, a lone
                // 1 gives -0.5 at once and 0.75 after the delay, when 0.5 goes back into the ring.
                in[n] = delayed[n] * g + block[i + n];
                out[n] = delayed[n] - in[n] * g;
            }
            std::memcpy(write + i, in, sizeof(in));
            // Within the step, as the next one may read it: at write position 0 and a delay of 20
            // the second step of 16 already takes 12 new samples from behind the end.
            if (mirror)
                std::memcpy(mirror + i, in, sizeof(in));
            std::memcpy(block + i, out, sizeof(out));
        }
    }

    static void FadeStage(Diffuser::Stage& stage, float* block, const float* amount, const float* weights) {
        float* const write = stage.ring.data() + stage.writePosition;
        const float* const read = Read(stage, stage.delay);
        const float* const next = Read(stage, stage.nextDelay);
        // Sample by sample, as either delay may be as short as 1.
        for (unsigned i = 0; i < blockSize; ++i) {
            const float delayed = (1 - weights[i]) * read[i] + weights[i] * next[i];
            // The old gain holds for the whole fade; the next one takes over together with the
            // delays.
            const float g = stage.gain * amount[i];
            const float in = delayed * g + block[i];
            write[i] = in;
            if (stage.writePosition == 0)
                write[stage.length + i] = in;
            block[i] = delayed - in * g;
        }
        Advance(stage);
    }

    static void FilterEcho(SpreadEnvelope& envelope, unsigned tap, const float* echo) {
        auto& filter = envelope.GetFilter(tap);
        filter.SetCoefficient(envelope.GetDamping().GetValue(tap));
        RunOnePole<lanes>(filter, echo, envelope.GetOutput(tap), envelope.GetGains().GetValue(tap));
    }

    static void GlideEcho(SpreadEnvelope& envelope, unsigned tap, const float* echo) {
        float gain[blockSize], coefficient[blockSize];
        envelope.GetGains().FillBlock(tap, gain);
        envelope.GetDamping().FillBlock(tap, coefficient);
        float* const out = envelope.GetOutput(tap);
        // FilterEcho() goes on from the same state, so the two can take turns between blocks.
        float& state = envelope.GetFilter(tap).state;
        for (unsigned i = 0; i < blockSize; ++i)
            out[i] = state = coefficient[i] * gain[i] * echo[i] + (1 - coefficient[i]) * state;
    }
};

} // namespace DSP::Valdor
