/*
 * Follows a preset manager's state while parameters change and presets are applied, saved or
 * restored. Two parameters in memory stand behind the manager's delegates, and the tests set them
 * directly, as a user would. Listeners write each signal as a word into a log, so a test can check
 * the order of events and also that nothing was reported. The state depends on comparing the
 * current values with those of the last preset, so the steps within a test build on each other.
 */
#include "Presets/Preset/Manager.h"

#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"
#include "Presets/Preset/KVCParamDelegates.h"

#include <gtest/gtest.h>

namespace Scrivane::Preset {

namespace {

using Util::TypedDictionary;
using Util::TypedValue;

const State::LeafPath hall{{"User"}, "Hall"}, room{{}, "Room"};
const State custom = State::CustomData(), loaded = State::Loaded{hall}, modified = State::Modified{hall};

// Takes TypedValues rather than a float and a bool, so that a test can also build presets whose
// values have the wrong type.
TypedDictionary MakePreset(TypedValue size, TypedValue bypass) {
    return {{"version", 0}, {"data", TypedDictionary{{"size", size}, {"bypass", bypass}}}};
}

class ManagerTest : public testing::Test {
protected:
    ManagerTest() {
        manager.GetWillApplySignal().Connect(tracker, [this] { log += "will "; });
        manager.GetDidApplySignal().Connect(tracker, [this] { log += "did "; });
        // Just Modified{hall} is logged as "modified"; custom, loaded and the states of other
        // presets appear as "state".
        manager.GetState().GetValueSignal().Connect(
            tracker, [this](const State& state) { log += state == modified ? "modified " : "state "; });
    }

    State GetState() { return manager.GetState().GetValue(); }

    // The map serves for the lookup alone and is gone on return, while the delegates go on working
    // with the parameters.
    static ParamDelegateMap MakeDelegates(Controller::FloatParam& size, Controller::BoolParam& bypass) {
        Controller::KeyValueCodingMap map;
        map.Add("size", &size);
        map.Add("bypass", &bypass);
        return *MakeKVCParamDelegates(map, std::vector<std::string>{"size", "bypass"});
    }

    // Both parameters must stand before the manager, whose initializer already uses them.
    Controller::FloatParamMemory size{"", 0.5f, {0, 1}};
    Controller::BoolParamMemory bypass{false};
    Manager manager{MakeDelegates(size, bypass)};
    std::string log;
    const Tracker tracker;
};

TEST_F(ManagerTest, FollowsTheParameters) {
    size.Set(0.4f);
    EXPECT_EQ(GetState(), custom);

    ASSERT_TRUE(manager.ApplyPreset(hall, MakePreset(2.0f, true))); // more than the size's range
    EXPECT_EQ(GetState(), loaded);
    // The size of 2 was limited to 1, and the state is loaded nevertheless: the manager compares
    // with what the parameters took, not with what the preset asked for.
    EXPECT_EQ(manager.CapturePreset(), MakePreset(1.0f, true));
    // The state changes between the two signals, and the parameters that move meanwhile don't show
    // up as "modified". The earlier change to 0.4 logged nothing, since the state was custom
    // before and after.
    EXPECT_EQ(log, "will state did ");

    size.Set(0.3f);
    EXPECT_EQ(GetState(), modified);
    size.Set(0.2f);
    bypass.Set(false);
    // The size is back at the preset's 1, but bypass still differs, so the state has to stay
    // modified until both match.
    size.Set(1.0f);
    EXPECT_EQ(GetState(), modified);
    bypass.Set(true);
    EXPECT_EQ(GetState(), loaded);
    size.EmitCurrentValue(); // reported again, but not changed
    EXPECT_EQ(GetState(), loaded);
    // One word for each change of state, though several parameter changes came in between.
    EXPECT_EQ(log, "will state did modified state ");

    size.Set(0.3f);
    EXPECT_EQ(manager.CapturePreset(), MakePreset(0.3f, true));
    manager.MarkSaved(room);
    EXPECT_EQ(GetState(), State::Loaded{room});
    // Saving made 0.3 the value to compare with, so 1, which matched the hall preset before, is
    // now a modification.
    size.Set(1.0f);
    EXPECT_EQ(GetState(), State::Modified{room});

    manager.ResetToCustom();
    size.Set(0.3f);
    EXPECT_EQ(GetState(), custom);
    // An empty path applies the values but names no preset, so the state remains custom.
    ASSERT_TRUE(manager.ApplyPreset({}, MakePreset(0.7f, true)));
    EXPECT_EQ(size.GetValue(), 0.7f);
    EXPECT_EQ(GetState(), custom);
}

TEST_F(ManagerTest, RefusesWhatDoesNotFit) {
    const TypedDictionary good = MakePreset(0.7f, true);
    const auto with = [&](const char* key, TypedValue value) {
        TypedDictionary preset = good;
        preset[key] = std::move(value);
        return preset;
    };
    // Missing entries, wrong types and unknown keys. Types are exact here as well: version 0u is
    // not the Int 0, and a size of 1 is no Float. "Bypass" fails for its capital letter.
    const std::vector<TypedDictionary> unusable = {
        {},
        {{"version", 0}},
        {{"data", *good.GetDictionary("data")}},
        with("version", 0u),
        with("version", 1),
        with("data", "text"),
        with("data", TypedDictionary{{"size", 0.7f}}),
        with("data", TypedDictionary{{"size", 0.7f}, {"Bypass", true}}),
        with("data", TypedDictionary{{"size", 0.7f}, {"bypass", true}, {"more", true}}),
        MakePreset(1, true),
        MakePreset(0.7f, 1u),
    };
    ASSERT_TRUE(manager.ApplyPreset(hall, good));
    size.Set(0.2f);
    log.clear();
    // A refused preset leaves values, state and log untouched, even when its size alone would have
    // fitted.
    for (const TypedDictionary& preset : unusable)
        EXPECT_FALSE(manager.ApplyPreset(room, preset));
    EXPECT_EQ(GetState(), modified);
    EXPECT_EQ(size.GetValue(), 0.2f);
    EXPECT_EQ(log, "");
    for (const TypedDictionary& preset : unusable) {
        // Sets the state to loaded again before each round; otherwise it would be custom from the
        // round before, and the check would prove nothing.
        manager.MarkSaved(hall);
        manager.RestorePresetState(room, preset);
        EXPECT_EQ(GetState(), custom);
    }
}

TEST_F(ManagerTest, RestoresTheStateWithoutTouchingValues) {
    manager.RestorePresetState(hall, MakePreset(0.5f, false));
    EXPECT_EQ(GetState(), loaded);
    // The preset differs from the current bypass, so the state says modified, and the parameter
    // stays false. Setting bypass to true later makes the two agree.
    manager.RestorePresetState(hall, MakePreset(0.5f, true));
    EXPECT_EQ(GetState(), modified);
    EXPECT_EQ(manager.CapturePreset(), MakePreset(0.5f, false));
    bypass.Set(true);
    EXPECT_EQ(GetState(), loaded);
    manager.RestorePresetState({}, MakePreset(0.5f, true));
    EXPECT_EQ(GetState(), custom);
    // Neither "will" nor "did" appears, since restoring applies nothing.
    EXPECT_EQ(log, "state modified state state ");
}

} // namespace

} // namespace Scrivane::Preset
