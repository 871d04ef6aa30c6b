/*
 * Turns the assistant's space, size and tone into parameter settings taken from fixed tables, and
 * starts the learning of the two equalisers in turn. The constructor looks up all parameters
 * before it connects any signal, so the handlers find their pointers set. From then on a changed
 * choice travels through its signal to the matching apply method, which writes a table row or a
 * blend of two. The isFollowing flag holds back these handlers and the learning rule, but not
 * direct calls to the apply methods or resetChoices.
 */
#include "Product/Context/ReverbAssistant.h"

#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/KeyValueCoding.h"
#include "Controller/ReporterFunctions.h"
#include "Product/Context/DSPKeyPaths.h"
#include "Product/DSP/Equalizer/LearnState.h"

#include <stdexcept>
#include <string>

namespace OrvelReverb {

namespace {

// Each row is a style: realistic, in the middle, dramatic.
constexpr std::array levelNames{"ReverbEarlyOneEarlyLevel", "ReverbTailOneReverbLevel",
                                "ReverbTailTwoReverbLevel", "ChorusRate", "ChorusDepth"};
// The rows belong to the styles 0, 0.5 and 1, and applySpace blends between neighbours. The
// columns follow levelNames.
constexpr float levelTable[3][levelNames.size()] = {
    {0, -70, -70, 0.25f, 0}, {-0.9f, -2.6f, -70, 0.625f, 6}, {-70, -1.5f, -1.7f, 3.625f, 100}};
// Indices of choices in the first tail's reverb type, so they depend on the order of that
// parameter's choices.
constexpr unsigned chamber = 1, plate = 0;

// Each row is a size. The columns are written in this order.
constexpr std::array sizeNames{
    "ReverbEarlyOneEarlyAttack", "ReverbEarlyOneEarlySlope", "ReverbEarlyOneEarlyTime",
    "ReverbTailOneEnvelopeTime", "ReverbTailOneReverbTime",  "ReverbTailOneReverbSize",
    "ReverbTailTwoEnvelopeTime", "ReverbTailTwoReverbTime",  "ReverbTailTwoReverbSize"};
// AutomaticJobSelectionSize picks the row. A value too many in a row doesn't compile, but one too
// few silently becomes 0, so a new name needs a new number in all five rows.
constexpr float sizeTable[5][sizeNames.size()] = {{0, 30, 10, 10, 0.1f, 4, 10, 0.3f, 7},
                                                  {13, 210, 28, 30, 0.5f, 12, 33, 1.16f, 16},
                                                  {25, 600, 45, 50, 1.4f, 21, 52, 3.1f, 23},
                                                  {38, 1200, 63, 70, 3.2f, 31, 78, 5, 32},
                                                  {50, 2400, 89, 90, 5, 40, 100, 8, 40}};

// Each row is a tone: the user's equaliser bands, then both tails.
constexpr std::array bandNames{"User Band 0 Gain", "User Band 0 Frequency", "User Band 0 Q",
                               "User Band 1 Gain", "User Band 1 Frequency", "User Band 1 Q",
                               "User Band 2 Gain", "User Band 2 Frequency", "User Band 2 Q"};
constexpr float q = 0.707f;
// GlobalToneControlTone picks the row, with gain, frequency and Q for each band. Row 1, Dark, thus
// sets band 1 to a gain of -21 at 12925.
constexpr float bandTable[4][bandNames.size()] = {{0, 100, q, 0, 11000, q, 0, 2000, q},
                                                  {0, 340, q, -21, 12925, q, 0, 2000, q},
                                                  {-16.9f, 165, q, 0, 7084, q, 0, 2000, q},
                                                  {-10.8f, 415, q, 0, 7723, q, 0, 2000, q}};

// The damping factor is kept apart from the floats because it's the index of a choice and goes to
// an EnumParam.
struct TailTone {
    float values[3];
    unsigned dampingFactor;
};

constexpr std::array tailNames{"ReverbTailOne", "ReverbTailTwo"};
constexpr std::array tailToneNames{"HiLoBalance", "LowCrossover", "DampingFrequency"};
// Indexed by tone first and tail second. The three floats follow tailToneNames.
constexpr TailTone tailTable[4][tailNames.size()] = {{{{0.41f, 2678, 4016}, 4}, {{0.61f, 1818, 7843}, 3}},
                                                     {{{0, 3044.8f, 100}, 5}, {{0, 3186.8f, 300}, 4}},
                                                     {{{0.8f, 116, 6250}, 6}, {{0.8f, 147, 6250}, 6}},
                                                     {{{1, 4000, 20000}, 0}, {{1, 4000, 20000}, 0}}};

template <std::size_t count>
auto FindParams(Controller::KeyValueCoding& values, const char* element,
                const std::array<const char*, count>& names) {
    // The result has the order of the names, which ties each parameter to its table column. A name
    // that isn't found leaves a null pointer, which Set skips.
    std::array<Controller::FloatParam*, count> params;
    for (std::size_t i = 0; i < count; ++i)
        params[i] = values.GetFloatParam(GetDSPKeyPath(element, names[i]));
    return params;
}

template <typename Param, typename Value>
void Set(Param* param, Value value) {
    if (param)
        param->Set(value);
}

// Both arguments share one count, so a row whose length differs from the number of parameters
// doesn't compile.
template <std::size_t count>
void Set(const std::array<Controller::FloatParam*, count>& params, const float (&values)[count]) {
    for (std::size_t i = 0; i < count; ++i)
        Set(params[i], values[i]);
}

template <typename Choice, std::size_t count>
Choice ToChoice(unsigned index, const char* type) {
    // The choice becomes a row number later without another check, so this is where an index past
    // the table is stopped: with five sizes, 4 passes and 5 throws.
    if (index >= count)
        throw std::runtime_error(std::string(type) + "::_from_integral: invalid argument");
    return static_cast<Choice>(index);
}

} // namespace

ReverbAssistant::ReverbAssistant(Controller::KeyValueCoding& values)
    : space(values.GetFloatParam("assistant.space")),
      size(values.GetEnumParam("assistant.size")),
      tone(values.GetEnumParam("assistant.tone")),
      levels(FindParams(values, "Reverb", levelNames)),
      sizes(FindParams(values, "Reverb", sizeNames)),
      userBands(FindParams(values, "PreEqualizer", bandNames)),
      firstTailType(values.GetEnumParam(GetDSPKeyPath("Reverb", "ReverbTailOneReverbType"))) {
    // The tails' pointers have no value until this has run, so it must come before any handler is
    // connected.
    FindTails(values);
    ConnectChoices();
    connectAutoLearnLogic(values);
}

void ReverbAssistant::FindTails(Controller::KeyValueCoding& values) {
    for (std::size_t tail = 0; tail < tails.size(); ++tail) {
        const auto getPath = [tail](const char* name) {
            // Joins the tail's name and the setting's: for the second tail, "DampingFactor"
            // becomes "ReverbTailTwoDampingFactor".
            return GetDSPKeyPath("Reverb", std::string(tailNames[tail]) + name);
        };
        for (std::size_t i = 0; i < tailToneNames.size(); ++i)
            tails[tail].tone[i] = values.GetFloatParam(getPath(tailToneNames[i]));
        tails[tail].dampingFactor = values.GetEnumParam(getPath("DampingFactor"));
    }
}

void ReverbAssistant::ConnectChoices() {
    // Generic, because the space is a float parameter and the other two are enum parameters. A
    // missing one is simply not connected.
    const auto follow = [this](auto* param, auto apply) {
        if (param)
            param->GetValueSignal().Connect(tracker, [this, apply](auto value) {
                // Tested when a value arrives, not when connecting, so SetFollowing takes effect
                // without any reconnecting.
                if (isFollowing)
                    apply(value);
            });
    };
    follow(space, [this](float style) { applySpace(style); });
    follow(size, [this](unsigned index) {
        applySize(
            ToChoice<AutomaticJobSelectionSize, std::size(sizeTable)>(index, "AutomaticJobSelectionSize"));
    });
    follow(tone, [this](unsigned index) {
        applyTone(ToChoice<GlobalToneControlTone, std::size(bandTable)>(index, "GlobalToneControlTone"));
    });
}

// Applies each choice directly as well as setting it. The sound is thus reset even while following
// is off, or when a choice already had its default and only the settings behind it were altered.
// If the handlers run too, they write the same numbers again.
void ReverbAssistant::resetChoices() {
    Set(space, 0.5f);
    applySpace(0.5f);
    Set(size, static_cast<unsigned>(AutomaticJobSelectionSize::Medium));
    applySize(AutomaticJobSelectionSize::Medium);
    Set(tone, static_cast<unsigned>(GlobalToneControlTone::Neutral));
    applyTone(GlobalToneControlTone::Neutral);
}

// Blends two neighbouring rows of the level table. For 0.25 the part is 0.5 between rows 0 and 1,
// so the first level becomes -0.45; for 0.75 it's 0.5 between rows 1 and 2, so the chorus depth
// becomes 53. The halves meet in row 1 at 0.5, where the levels don't jump, although the type of
// the first tail switches there.
void ReverbAssistant::applySpace(float style) const {
    const bool dramatic = style >= 0.5f;
    if (!dramatic && !(style < 0.5f))
        return; // NaN
    Set(firstTailType, dramatic ? plate : chamber);
    // Stretches either half to the range from 0 to 1. The result isn't clamped, so a style outside
    // 0 to 1 would run past the table's outer rows.
    const float part = 2 * (dramatic ? style - 0.5f : style);
    const auto& from = levelTable[dramatic ? 1 : 0];
    const auto& to = levelTable[dramatic ? 2 : 1];
    for (std::size_t i = 0; i < levels.size(); ++i)
        Set(levels[i], from[i] + (to[i] - from[i]) * part);
}

void ReverbAssistant::applySize(AutomaticJobSelectionSize choice) const {
    // The number isn't checked here: a direct caller must pass one of the enum's named values, as
    // the handlers do by way of ToChoice.
    Set(sizes, sizeTable[static_cast<unsigned>(choice)]);
}

// Writes the bands of the first equaliser and then both tails. Dark, for example, gives the first
// tail the values 0, 3044.8 and 100 with damping factor 5.
void ReverbAssistant::applyTone(GlobalToneControlTone choice) const {
    const auto row = static_cast<unsigned>(choice);
    Set(userBands, bandTable[row]);
    for (std::size_t tail = 0; tail < tails.size(); ++tail) {
        Set(tails[tail].tone, tailTable[row][tail].values);
        Set(tails[tail].dampingFactor, tailTable[row][tail].dampingFactor);
    }
}

// The equaliser before the reverb learns first, and the other as soon as that has ended, whatever the result.
void ReverbAssistant::connectAutoLearnLogic(Controller::KeyValueCoding& values) {
    auto* const state = values.GetEnumParam("assistant.state");
    auto* const pre = values.GetEnumParam(GetDSPKeyPath("PreEqualizer", "LearnState"));
    auto* const post = values.GetEnumParam(GetDSPKeyPath("PostEqualizer", "LearnState"));
    // Starts learning only while the later equaliser is at NotLearned. With both at NotLearned,
    // the earlier one is started; while it's busy nothing happens; once it's finished, the later
    // one is started, and from then on the first test ends the rule. If the earlier one had
    // already finished, only the later one learns.
    const auto rule = [this, pre, post](unsigned stateIndex, unsigned preIndex, unsigned postIndex) {
        if (!isFollowing || AssistantState(stateIndex) != AssistantState::Learning ||
            LearnState(postIndex) != LearnState::NotLearned)
            return;
        constexpr auto start = static_cast<unsigned>(LearnState::WaitingForAudio);
        if (LearnState(preIndex) == LearnState::NotLearned)
            pre->Set(start);
        else if (IsFinished(LearnState(preIndex)))
            post->Set(start);
    };
    // The tuple's order has to match the rule's arguments. All three are plain numbers there, so
    // the compiler wouldn't notice a swap.
    Controller::Follow(tracker, std::tuple(state, pre, post), rule);
}

} // namespace OrvelReverb
