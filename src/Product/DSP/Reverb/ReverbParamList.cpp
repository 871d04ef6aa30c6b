// The reverb's parameters and what they do.
#include "Controller/NoteLength.h"
#include "DSP/Valdor/Limits.h"
#include "Product/DSP/Reverb/Reverb.h"
#include "Product/DSP/Reverb/TailTypes.h"

#include <cassert>
#include <string>

namespace OrvelReverb {

namespace {

using Bool = DSP::ElementParamRegistrationData::BoolParamData<Reverb>;
using Enum = DSP::ElementParamRegistrationData::EnumParamData<Reverb>;
using Float = DSP::ElementParamRegistrationData::FloatParamData<Reverb>;

constexpr std::uint32_t frequencyNumber = 16; // the host's code for the unit of frequencies

using DSP::Valdor::longestPreDelay, DSP::Valdor::longestSpread;

// Sizes are in metres; at the smallest all lengths are as designed.
constexpr float smallestSize = 4;
constexpr float largestSize = smallestSize * DSP::Valdor::maxSize;

// The smallest size gives 1, and 4.9 m gives 1.225.
float GetScale(float size) { return size / smallestSize; }

} // namespace

// Presets hold the texts of choices, and projects their numbers: none may change, and new ones go to the end.
const Reverb::ParamList& Reverb::GetParamList() {
    // Built once, on the first call. The order of the groups decides the index of each parameter,
    // and GetParamIndex has to agree with it; the asserts in the early and tail groups check where
    // each of them starts.
    static const ParamList list = [] {
        ParamList result;
        AddGlobalParams(result);
        AddEarlyParams(result);
        AddTailParams(result, ReverbTail::ReverbTailOne);
        AddTailParams(result, ReverbTail::ReverbTailTwo);
        return result;
    }();
    return list;
}

// As a static member it gives its lambdas access to the private fields and Update methods of the
// reverb.
void Reverb::AddGlobalParams(ParamList& list) {
    // Shared by three parameters, as the delay depends on all of them: the switch decides whether
    // the milliseconds or the note count. UpdatePreDelay reads the values itself, so the argument
    // is ignored.
    const auto updatePreDelay = [](Reverb& reverb, auto) { reverb.UpdatePreDelay(); };
    // Switching the bypass on asks for a reset, which ProcessImpl carries out once the bypass is
    // complete; switching it off doesn't withdraw the request, hence the |=. UseFixedSeed plants
    // the seeds anew in both directions, going to the fixed seed or back to the element's own.
    const ParamList params{
        Bool{.id = "GlobalBypass",
             .apply = [](Reverb& reverb, bool bypassed) { reverb.resetPending |= bypassed; },
             .info = {.persistence = DSP::ParamPersistence::None}},
        Float{.id = "ChorusRate",
              .apply =
                  [](Reverb& reverb, float rate) {
                      // Both tails share the chorus settings, while the early section isn't
                      // touched by them.
                      for (auto& tail : reverb.tails)
                          tail.SetChorusRate(rate);
                  },
              .defaultValue = 0.48f,
              .info = {.label = "Hz"},
              .range = {0.25f, 4}},
        Float{.id = "ChorusDepth",
              .apply =
                  [](Reverb& reverb, float percentage) {
                      for (auto& tail : reverb.tails)
                          tail.SetChorusDepth(percentage / 100);
                  },
              .defaultValue = 25,
              .info = {.label = "%"},
              .range = {0, 100}},
        Enum{.id = "ChorusType",
             .apply =
                 [](Reverb& reverb, unsigned type) {
                     using Mode = DSP::Valdor::ChorusModulator::Mode;
                     // Choice 0, RandomFat, stands for RandomAgainst, and Pitch for Sweep.
                     for (auto& tail : reverb.tails)
                         tail.SetChorusMode(type == 0 ? Mode::RandomAgainst : Mode::Sweep);
                 },
             .valueNames = {"RandomFat", "Pitch"}},
        Float{.id = "PreDelay",
              .apply = updatePreDelay,
              .defaultValue = 20,
              .info = {.label = "ms"},
              .range = {0, longestPreDelay}},
        Bool{.id = "HostSyncPreDelayEnabled", .apply = updatePreDelay},
        Enum{.id = "HostSyncPreDelay",
             .apply = updatePreDelay,
             .defaultValue = 7,
             .valueNames = Controller::GetNoteNames(Controller::PreDelayNotes)},
        Bool{.id = "UseFixedSeed",
             .apply = [](Reverb& reverb, bool) { reverb.PlantSeeds(); },
             .info = {.persistence = DSP::ParamPersistence::None}},
    };
    list.insert(list.end(), params.begin(), params.end());
}

void Reverb::AddEarlyParams(ParamList& list) {
    // The group must begin at the index that GetParamIndex gives for its first parameter. If a
    // global parameter were added without its index, each later lookup would read a neighbour.
    // Checked only where asserts are enabled.
    assert(list.size() == GetParamIndex(ReverbEarlyParam::EarlyLevel));
    // The attack is cut to a whole number, so its default of 40.2 selects shape 40. The bypass
    // only silences the section through its level; the section goes on running.
    const ParamList params{
        Float{.id = "ReverbEarlyOneEarlyLevel",
              .apply = [](Reverb& reverb, float) { reverb.UpdateEarlyLevel(); },
              .defaultValue = -3,
              .info = {.label = "dB"},
              .range = {-70, 0}},
        Float{.id = "ReverbEarlyOneEarlyAttack",
              .apply = [](Reverb& reverb, float percentage) { reverb.early.SetShape(unsigned(percentage)); },
              .defaultValue = 40.2f,
              .info = {.label = "%"},
              .range = {0, 100}},
        Float{.id = "ReverbEarlyOneEarlyTime",
              .apply =
                  [](Reverb& reverb, float milliseconds) {
                      // The section takes a share of the longest spread, from 0 to 1. The level
                      // has to follow, since its compensation depends on the time, which
                      // UpdateEarlyLevel reads from the parameter.
                      reverb.early.SetTime(milliseconds / longestSpread);
                      reverb.UpdateEarlyLevel();
                  },
              .defaultValue = 30.6f,
              .info = {.label = "ms"},
              .range = {0, longestSpread}},
        Float{.id = "ReverbEarlyOneEarlySlope",
              .apply = [](Reverb& reverb, float frequency) { reverb.early.SetDampingFrequency(frequency); },
              .defaultValue = 414.9f,
              .info = {.label = "Hz", .hostNumber = frequencyNumber},
              .range = {30, 20000}},
        Float{.id = "ReverbEarlyOneReverbSize",
              .apply = [](Reverb& reverb, float size) { reverb.early.SetSize(GetScale(size)); },
              .defaultValue = 4.9f,
              .info = {.label = "m"},
              .range = {smallestSize, largestSize}},
        Float{.id = "ReverbEarlyOneDiffusionAmount",
              .apply = [](Reverb& reverb, float percentage) { reverb.early.SetDiffusion(percentage / 100); },
              .defaultValue = 100,
              .info = {.label = "%"},
              .range = {0, 100}},
        Bool{.id = "ReverbEarlyOneBypass", .apply = [](Reverb& reverb, bool) { reverb.UpdateEarlyLevel(); }},
    };
    list.insert(list.end(), params.begin(), params.end());
}

// Called once for each tail. The layout is the same for both, while the prefix, the types and most
// defaults differ. The lambdas hold the tail by value, because they live on in the static list
// after this call.
void Reverb::AddTailParams(ParamList& list, ReverbTail tail) {
    // For the second tail this also checks that the first one added as many parameters as the
    // indices expect.
    assert(list.size() == GetParamIndex(tail, ReverbTailParam::ReverbType));
    const bool first = tail == ReverbTail::ReverbTailOne;
    const String prefix = first ? "ReverbTailOne" : "ReverbTailTwo";
    // The time sets both the decay and the loudness compensation, so both are updated. The switch
    // for synchronisation uses this too, as it swaps one source of the time for the other, and the
    // level has to follow in either direction.
    const auto updateTime = [tail](Reverb& reverb, auto) {
        reverb.UpdateTailTime(tail);
        reverb.UpdateTailLevel(tail);
    };
    // Serves the level and the bypass alike. A bypassed tail keeps running at the silent level, so
    // it still takes in the signal.
    const auto updateLevel = [tail](Reverb& reverb, auto) { reverb.UpdateTailLevel(tail); };
    // Names and variants come from the same table in the same order, so the number of a choice can
    // serve as the index into it.
    std::vector<String> typeNames;
    for (const auto& type : GetTailTypes(tail))
        typeNames.emplace_back(type.name);
    std::vector<String> dampingNames;
    // The names count from 1 but the choices from 0: the first tail's default of 4 is shown as 5
    // and reaches SetDampingColumn as 4.
    for (unsigned value = 1; value <= 11; ++value)
        dampingNames.emplace_back(std::to_string(value));
    // Choosing a note goes through UpdateSynchronisedTail rather than updateTime, so that it
    // leaves the level alone while synchronisation is off. HiLoBalance gives no range and keeps
    // the one that FloatParamData starts with.
    const ParamList params{
        Enum{.id = prefix + "ReverbType",
             .apply =
                 [tail](Reverb& reverb, unsigned type) {
                     // The type must lie within the table, which holds as long as the names are
                     // made from it. The compensation differs between types, so the level is
                     // updated as well.
                     reverb.GetTail(tail).SetVariant(GetTailTypes(tail)[type].variant);
                     reverb.UpdateTailLevel(tail);
                 },
             .valueNames = typeNames},
        Float{.id = prefix + "ReverbLevel",
              .apply = updateLevel,
              .defaultValue = -3,
              .info = {.label = "dB"},
              .range = {-70, 0}},
        Float{.id = prefix + "EnvelopeTime",
              .apply =
                  [tail](Reverb& reverb, float milliseconds) {
                      reverb.GetTail(tail).SetSpreadTime(milliseconds / longestSpread);
                  },
              .defaultValue = first ? 24.6f : 43.1f,
              .info = {.label = "ms"},
              .range = {0, longestSpread}},
        Float{.id = prefix + "ReverbTime",
              .apply = updateTime,
              .defaultValue = first ? 1.1f : 2.5f,
              .info = {.label = "s"},
              .range = {shortestDecay, 24}},
        Bool{.id = prefix + "HostSyncReverbTimeEnabled", .apply = updateTime},
        Enum{.id = prefix + "HostSyncReverbTime",
             .apply = [tail](Reverb& reverb, unsigned) { reverb.UpdateSynchronisedTail(tail); },
             .defaultValue = 16,
             .valueNames = Controller::GetNoteNames(Controller::DecayNotes)},
        Float{.id = prefix + "ReverbSize",
              .apply =
                  [tail](Reverb& reverb, float size) {
                      // The default of 7.44 m gives a scale of 1.86, and the second tail's 11 m
                      // gives 2.75. The level follows because the size enters into the
                      // compensation.
                      reverb.GetTail(tail).SetSize(GetScale(size));
                      reverb.UpdateTailLevel(tail);
                  },
              .defaultValue = first ? 7.44f : 11.f,
              .info = {.label = "m"},
              .range = {smallestSize, largestSize}},
        Float{.id = prefix + "DiffusionAmount",
              .apply = [tail](Reverb& reverb,
                              float percentage) { reverb.GetTail(tail).SetDiffusion(percentage / 100); },
              .defaultValue = first ? 39.6f : 30.f,
              .info = {.label = "%"},
              .range = {0, 100}},
        Float{.id = prefix + "DampingFrequency",
              .apply = [tail](Reverb& reverb,
                              float frequency) { reverb.GetTail(tail).SetDampingFrequency(frequency); },
              .defaultValue = first ? 4016.f : 7843.f,
              .info = {.label = "Hz", .hostNumber = frequencyNumber},
              .range = {30, 20000}},
        Float{.id = prefix + "HiLoBalance",
              .apply = [tail](Reverb& reverb, float balance) { reverb.GetTail(tail).SetBalance(balance); },
              .defaultValue = first ? 0.41f : 0.61f},
        Float{.id = prefix + "LowCrossover",
              .apply = [tail](Reverb& reverb,
                              float frequency) { reverb.GetTail(tail).SetCrossover(frequency); },
              .defaultValue = first ? 2678.f : 1818.f,
              .info = {.label = "Hz"},
              .range = {20, 4000}},
        Enum{.id = prefix + "DampingFactor",
             .apply = [tail](Reverb& reverb,
                             unsigned column) { reverb.GetTail(tail).SetDampingColumn(column); },
             .defaultValue = first ? 4u : 3u,
             .valueNames = dampingNames},
        Bool{.id = prefix + "Bypass", .apply = updateLevel},
    };
    // Appended behind the groups already there, whose indices must not move.
    list.insert(list.end(), params.begin(), params.end());
}

} // namespace OrvelReverb
