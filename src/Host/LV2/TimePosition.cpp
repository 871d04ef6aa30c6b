/*
 * Keeps the musical context of the current block, from the host's events or from the system's
 * steady clock. BeginBlock reads the events first; as long as none has ever named a frame, it
 * holds the position close to the clock instead. Advance must follow with the block's length,
 * which moves the position on and sets how far it may stray from the clock at the next block.
 */
#include "Host/LV2/TimePosition.h"

#include <lv2/atom/util.h>
#include <lv2/time/time.h>

#include <chrono>
#include <cmath>
#include <limits>

namespace {

constexpr std::uint32_t stopped = 1;
constexpr std::uint32_t playing = 2;

constexpr double tolerance = 0.02; // s, on top of two blocks: hosts work on several at once

double GetSecondsSinceStart() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// 0, which means unknown, for what can't be a count.
std::uint32_t ToCount(double value) {
    // NaN fails the first comparison and so gives 0 as well. Fractions are cut off: 4.0 gives 4,
    // 0.5 gives 0.
    return value > 0 && value <= std::numeric_limits<std::uint32_t>::max() ? static_cast<std::uint32_t>(value)
                                                                           : 0;
}

} // namespace

TimePosition::TimePosition(const LV2_URID_Map& map, double sampleRate)
    : urids{map.map(map.handle, LV2_ATOM__Blank),       map.map(map.handle, LV2_ATOM__Object),
            map.map(map.handle, LV2_TIME__Position),    map.map(map.handle, LV2_TIME__frame),
            map.map(map.handle, LV2_TIME__speed),       map.map(map.handle, LV2_TIME__beatsPerMinute),
            map.map(map.handle, LV2_TIME__beatsPerBar), map.map(map.handle, LV2_TIME__beatUnit),
            map.map(map.handle, LV2_ATOM__Float),       map.map(map.handle, LV2_ATOM__Double),
            map.map(map.handle, LV2_ATOM__Int),         map.map(map.handle, LV2_ATOM__Long)},
      rate(sampleRate) {}

// Without a host position this marks the old one invalid, so the next block takes the clock's time
// however small the difference.
void TimePosition::Restart() { context.samplePositionValid = isTold; }

void TimePosition::BeginBlock(const LV2_Atom_Sequence* events) {
    if (events)
        Read(*events);
    if (isTold)
        return;
    // Sound cards aren't as exact as the clock: after hours, counted frames would match no other instance's.
    const double now = GetSecondsSinceStart() * rate;
    // At 48000 Hz after a block of 1024 frames this is 2048 + 960 = 3008 frames. Within that, the
    // counted position stays, so that it runs on without jumps.
    const double allowed = 2.0 * lastBlock + tolerance * rate;
    if (!context.samplePositionValid || std::abs(now - context.samplePosition) > allowed)
        context.samplePosition = now;
    context.samplePositionValid = 1;
}

void TimePosition::Read(const LV2_Atom_Sequence& events) {
    LV2_ATOM_SEQUENCE_FOREACH(&events, event) {
        if (event->body.type != urids.object && event->body.type != urids.blank)
            continue;
        const auto& object = reinterpret_cast<const LV2_Atom_Object&>(event->body);
        if (object.body.otype == urids.position)
            ReadPosition(object, event->time.frames);
    }
}

void TimePosition::ReadPosition(const LV2_Atom_Object& position, std::int64_t offset) {
    const LV2_Atom* frame = nullptr;
    const LV2_Atom* speed = nullptr;
    const LV2_Atom* tempo = nullptr;
    const LV2_Atom* beatsPerBar = nullptr;
    const LV2_Atom* beatUnit = nullptr;
    // Properties that the event lacks leave their pointers null, and the context then keeps its
    // earlier values.
    lv2_atom_object_get(&position, urids.frame, &frame, urids.speed, &speed, urids.beatsPerMinute, &tempo,
                        urids.beatsPerBar, &beatsPerBar, urids.beatUnit, &beatUnit, 0);
    // Comes before the frame, whose sum depends on isPlaying.
    if (speed) {
        isPlaying = GetNumber(speed) != 0;
        context.transportCode = isPlaying ? playing : stopped;
    }
    if (frame) {
        // The position is that of the block's start: frame 48000 told at offset 100 while playing
        // gives 47900. When stopped, no frames pass within the block.
        context.samplePosition = GetNumber(frame) - (isPlaying ? double(offset) : 0);
        context.samplePositionValid = 1;
        isTold = true;
    }
    if (tempo)
        context.tempo = GetNumber(tempo);
    if (beatsPerBar)
        context.signatureNumerator = ToCount(GetNumber(beatsPerBar));
    if (beatUnit)
        context.signatureDenominator = ToCount(GetNumber(beatUnit));
}

double TimePosition::GetNumber(const LV2_Atom* value) const {
    const void* body = LV2_ATOM_BODY_CONST(value);
    // Hosts may send any of these number types for the same property, so the atom's own type
    // decides how its body is read.
    if (value->type == urids.floatType)
        return *static_cast<const float*>(body);
    if (value->type == urids.doubleType)
        return *static_cast<const double*>(body);
    if (value->type == urids.intType)
        return *static_cast<const std::int32_t*>(body);
    if (value->type == urids.longType)
        return static_cast<double>(*static_cast<const std::int64_t*>(body));
    return 0;
}

void TimePosition::Advance(std::uint32_t frames) {
    lastBlock = frames;
    // Stands still only when the host has named a frame and isn't playing.
    if (isPlaying || !isTold)
        context.samplePosition += frames;
}
