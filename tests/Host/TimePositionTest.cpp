/*
 * Feeds TimePosition with the events of a made-up host and checks the position, transport, tempo
 * and time signature in its context. A block starts with BeginBlock, which gets events or null,
 * and Advance then moves the position on by the block's frames. Where the host tells no position,
 * it is counted by a clock that the instances share, and the last test limits how far the count
 * may run ahead of it. The tests take the context by reference once and read it again after each
 * step.
 */
#include "Host/LV2/TimePosition.h"

#include <gtest/gtest.h>
#include <lv2/atom/forge.h>
#include <lv2/time/time.h>

#include <limits>
#include <map>
#include <optional>
#include <string>
#include <utility>

namespace {

class TimePositionTest : public testing::Test {
protected:
    TimePositionTest() { lv2_atom_forge_init(&forge, &map); }

    // Sends an event as a host does, offset frames after the start of a block.
    void Send(std::int64_t offset, std::optional<std::int64_t> frame, float speed, double tempo = 90,
              float beatsPerBar = 4) {
        // Gone when Send returns, so BeginBlock has to have read by then whatever the tests check
        // afterwards.
        alignas(8) std::uint8_t buffer[1024];
        lv2_atom_forge_set_buffer(&forge, buffer, sizeof(buffer));
        LV2_Atom_Forge_Frame sequence, object;
        lv2_atom_forge_sequence_head(&forge, &sequence, 0);
        lv2_atom_forge_frame_time(&forge, offset);
        lv2_atom_forge_object(&forge, &object, 0, Map(LV2_TIME__Position));
        // Without a frame the event tells speed and tempo but no position.
        if (frame) {
            lv2_atom_forge_key(&forge, Map(LV2_TIME__frame));
            lv2_atom_forge_long(&forge, *frame);
        }
        lv2_atom_forge_key(&forge, Map(LV2_TIME__speed));
        lv2_atom_forge_float(&forge, speed);
        lv2_atom_forge_key(&forge, Map(LV2_TIME__beatsPerMinute));
        // A double, while LV2HostTest sends the tempo as a float, so both types occur.
        lv2_atom_forge_double(&forge, tempo);
        lv2_atom_forge_key(&forge, Map(LV2_TIME__beatsPerBar));
        lv2_atom_forge_float(&forge, beatsPerBar);
        lv2_atom_forge_pop(&forge, &object);
        lv2_atom_forge_pop(&forge, &sequence);
        time.BeginBlock(reinterpret_cast<const LV2_Atom_Sequence*>(buffer));
    }

    LV2_URID Map(const char* uri) { return ids.try_emplace(uri, LV2_URID(ids.size() + 1)).first->second; }

    std::map<std::string, LV2_URID> ids;
    LV2_URID_Map map{this, [](LV2_URID_Map_Handle self, const char* uri) {
                         return static_cast<TimePositionTest*>(self)->Map(uri);
                     }};
    LV2_Atom_Forge forge{};
    TimePosition time{map, 48000};
};

TEST_F(TimePositionTest, GoesOnBetweenTheHostsEvents) {
    constexpr std::uint32_t stopped = 1, playing = 2;
    const auto& context = time.GetContext();
    // Frame 48000 belongs to offset 100, so the block itself starts at 47900, and 512 frames later
    // the position is 48412.
    Send(100, 48000, 1);
    EXPECT_EQ(context.samplePosition, 47900); // at the start of the block
    EXPECT_EQ(context.transportCode, playing);
    EXPECT_EQ(context.tempo, 90);
    time.Advance(512);
    EXPECT_EQ(context.samplePosition, 48412);
    Send(100, 7, 0, 75);
    time.Advance(512);
    // The transport stands, so neither the offset of 100 nor the 512 frames change the 7.
    EXPECT_EQ(context.samplePosition, 7);
    EXPECT_EQ(context.transportCode, stopped);
    EXPECT_EQ(context.tempo, 75);
}

TEST_F(TimePositionTest, TakesImpossibleTimeSignaturesForUnknownOnes) {
    constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();
    // Neither -1, 1e10 nor NaN fits an unsigned 32-bit number, so they have to be caught before
    // the conversion. 0 means unknown.
    for (const auto& [told, taken] : {std::pair(3.f, 3u), {-1.f, 0u}, {1e10f, 0u}, {notANumber, 0u}}) {
        Send(0, 0, 1, 90, told);
        EXPECT_EQ(time.GetContext().signatureNumerator, taken) << told;
    }
}

TEST_F(TimePositionTest, CountsWhatTheHostDoesNotTell) {
    const auto& context = time.GetContext();
    time.BeginBlock(nullptr);
    EXPECT_TRUE(context.samplePositionValid);
    const double first = context.samplePosition;
    time.Advance(512);
    Send(0, {}, 0); // not where it stands
    EXPECT_GE(context.samplePosition, first + 512);

    // All instances count by the same clock, however long they have waited.
    TimePosition other(map, 48000);
    other.BeginBlock(nullptr);
    time.Restart();
    time.BeginBlock(nullptr);
    const double later = other.GetContext().samplePosition;
    EXPECT_GE(later, first);
    EXPECT_GE(context.samplePosition, later);

    // Sound cards aren't as exact as the clock, and hosts aren't as even.
    constexpr std::uint32_t block = 64, few = 10, many = 1000;
    const auto play = [&](std::uint32_t blocks) {
        // Hardly any time passes between these blocks, so the count runs ahead of the clock.
        for (std::uint32_t i = 0; i < blocks; ++i) {
            time.Advance(block);
            time.BeginBlock(nullptr);
        }
        return context.samplePosition;
    };
    // A short lead is allowed: 10 blocks of 64 frames have to count in full, as 640.
    EXPECT_GE(play(few), later + few * block);
    const double ahead = play(many);
    TimePosition another(map, 48000);
    another.BeginBlock(nullptr);
    // The 1000 blocks are 64000 frames, or 1.33 seconds, yet the lead over a new instance may be
    // no more than 2 * 64 + 960 = 1088 frames.
    EXPECT_LE(ahead - another.GetContext().samplePosition, 2 * block + 0.02 * 48000);

    // A position that the host has told outlasts a restart, and while the transport stands, 512
    // more frames leave it at 7.
    Send(0, 7, 0);
    time.Restart();
    time.BeginBlock(nullptr);
    time.Advance(512);
    EXPECT_EQ(context.samplePosition, 7);
}

} // namespace
