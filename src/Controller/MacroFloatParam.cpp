/*
 * Shows the driven value as its own and moves a time in proportion to it. BeginGrab opens gestures
 * on the time and the driven value and settles their ratio; Set then writes the driven value and
 * derives the time from it; EndGrab closes the gestures in reverse order.
 */
#include "Controller/MacroFloatParam.h"

#include "Controller/NoteLength.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace Controller {

namespace {

// The index is the note parameter's value, counted from DecayNotes.first; the length is in quarter
// notes.
struct NoteChoice {
    unsigned index;
    float length;
};

// Sorted by length, which isn't the order of the indices.
constexpr auto NoteChoices = [] {
    std::array<NoteChoice, DecayNotes.last - DecayNotes.first + 1> choices{};
    for (unsigned i = 0; i < choices.size(); ++i)
        choices[i] = {i, GetNoteLength(DecayNotes, i)};
    // Index 2 is a dotted note of 0.094 quarters, but index 3 is a triplet of only 0.083.
    std::ranges::sort(choices, {}, &NoteChoice::length);
    return choices;
}();

// If two are equally near, the longer one.
unsigned FindNearestNote(double length) {
    const auto distance = [length](const NoteChoice& choice) { return std::abs(choice.length - length); };
    // Distances shrink up to the nearest note and grow after it, so the first pair that grows
    // starts with the nearest. For 0.07, that pair is 0.0625 and 0.083, which gives index 1. If no
    // pair grows, the longest note is the nearest.
    const auto nearest = std::ranges::adjacent_find(
        NoteChoices, [&](const NoteChoice& a, const NoteChoice& b) { return distance(b) > distance(a); });
    return nearest == NoteChoices.end() ? NoteChoices.back().index : nearest->index;
}

} // namespace

MacroFloatParam::MacroFloatParam(String unit, FloatParam* free, FloatParam* driven, BoolParam* syncSwitch,
                                 EnumParam* note)
    : FloatParam(nullptr),
      freeTime(free),
      drivenValue(driven),
      sync(syncSwitch),
      noteValue(note),
      label(std::move(unit)) {
    SetRange(drivenValue->GetRange());
    SetDefault(drivenValue->GetDefault());
    freeTime->GetValueSignal().Connect(*this, [this](float) {
        if (!IsSynced())
            EmitCurrentValue();
    });
    drivenValue->GetValueSignal().Connect(&MacroFloatParam::EmitCurrentValue, this);
    if (!sync || !noteValue)
        return;
    sync->GetValueSignal().Connect(&MacroFloatParam::EmitCurrentValue, this);
    noteValue->GetValueSignal().Connect(*this, [this](unsigned) {
        if (IsSynced())
            EmitCurrentValue();
    });
}

MacroFloatParam::~MacroFloatParam() { ReleaseLastFirst(std::move(grabHandles)); }

// Notes have no unit.
String MacroFloatParam::GetLabel() const { return IsSynced() ? String("") : label; }

void MacroFloatParam::SetInStorage(float value) {
    const auto alive = GetToken(); // a receiver may destroy this
    drivenValue->Set(value);
    if (alive.expired())
        return;
    const bool synced = IsSynced();
    const auto ratio = synced ? syncedRatio : freeRatio;
    // Reads the driven value back, since it may have altered what it was given. With a free time
    // of 2 at a driven value of 4, the ratio is 0.5, and moving to 6 gives 3.
    const double time = ratio ? *ratio * drivenValue->GetValue() : NAN;
    // A gesture that began at zero has no ratio.
    if (!std::isfinite(time))
        return;
    if (!synced)
        return freeTime->Set(static_cast<float>(time));
    noteValue->Set(FindNearestNote(time));
    if (!alive.expired())
        leftBehind = {drivenValue->GetValue(), noteValue->GetValue()};
}

float MacroFloatParam::GetFromStorage() const { return drivenValue->GetValue(); }

void MacroFloatParam::BeginGrab() {
    const double start = drivenValue->GetValue();
    if (IsSynced()) {
        grabHandles.push_back(MakeSharedGrabbedParamHandle(*noteValue));
        const unsigned note = noteValue->GetValue();
        // Taking the ratio anew from a rounded note would lose small steps. With a note of 1
        // quarter at 100, the ratio is 0.01. A step to 110 gives 1.1 and keeps the note; a second
        // gesture to 120 gives 1.2, which reaches the triplet of 1.33. A new ratio of 1/110 would
        // give only 1.09. An empty leftBehind counts as different.
        if (leftBehind != std::pair(drivenValue->GetValue(), note))
            syncedRatio = GetNoteLength(DecayNotes, note) / start;
    } else {
        grabHandles.push_back(MakeSharedGrabbedParamHandle(*freeTime));
        freeRatio = freeTime->GetValue() / start;
    }
    grabHandles.push_back(MakeSharedGrabbedParamHandle(*drivenValue));
}

void MacroFloatParam::EndGrab() {
    // Reset comes first because ending the gestures may run a receiver that destroys this object;
    // the handles are moved out for the same reason.
    freeRatio.reset();
    ReleaseLastFirst(std::move(grabHandles));
}

bool MacroFloatParam::IsSynced() const { return sync && sync->GetValue(); }

} // namespace Controller
