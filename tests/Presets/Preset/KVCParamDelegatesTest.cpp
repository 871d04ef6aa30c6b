/*
 * Runs parameters of several types through the delegates that MakeKVCParamDelegates() builds from
 * key paths. The fixture registers its parameters in one map, Make() asks for delegates by key
 * path, and the tests then read, compare, convert and set values as TypedValue. What a delegate
 * sets is checked through the delegate and, in places, on the parameter behind it. Key paths that
 * lead to no usable parameter, and a type that needs an extra description, are tried as well.
 */
#include "Presets/Preset/KVCParamDelegates.h"

#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/KeyValueCodingMap.h"
#include "Controller/ParamMemoryStorage.h"

#include <gtest/gtest.h>

namespace Scrivane::Preset {

namespace {

using Util::TypedValue;

// Gives a parameter of any type T a value in memory and counts the grabs, so that a test can tell
// how often a change was made as a gesture.
template <typename T>
class MemoryParam : public Controller::Param<T> {
public:
    explicit MemoryParam(T value) : Controller::Param<T>(Controller::MakeParamMemoryStorage(value)) {}

    int gestures = 0;

private:
    void BeginGrab() override { ++gestures; }
};

class KVCParamDelegatesTest : public testing::Test {
protected:
    KVCParamDelegatesTest() {
        map.Add("float", &number);
        map.Add("enum", &choice);
        map.Add("bool", &flag);
        map.Add("text", &text);
        map.Add("int", &integer);
        map.Add("uint", &natural);
        map.Add("bytes", &bytes);
        map.Add("self", &map);
        // The same parameter as "float", but stored under the pointer type of its base class, so
        // the lookup has to know both types.
        map["exact"] = static_cast<Controller::Param<float>*>(&number);
        // The key exists here and its pointer is null, unlike "none" below, which isn't in the map
        // at all.
        map["null"] = static_cast<Controller::KVCObject*>(nullptr);
    }

    std::optional<ParamDelegateMap> Make(const std::vector<std::string>& keyPaths,
                                         std::vector<KVCParamType> extraTypes = {}) {
        return MakeKVCParamDelegates(map, keyPaths, extraTypes);
    }

    Controller::FloatParamMemory number{"", 0.5f, {0, 1}};
    // Two choices share the name "Room", at 1 and 2, so a stored name doesn't tell them apart.
    Controller::EnumParamMemory choice{
        1, Controller::MakeStringList(std::vector{"Hall", "Room", "Room", "Plate"})};
    Controller::BoolParamMemory flag{true};
    MemoryParam<String> text{String()};
    MemoryParam<int> integer{-3};
    MemoryParam<unsigned> natural{3};
    MemoryParam<std::vector<std::uint8_t>> bytes{{1, 2}};
    // Declared last and so destroyed first, before the parameters that its pointers lead to.
    Controller::KeyValueCodingMap map;
};

TEST_F(KVCParamDelegatesTest, StoresEachTypeAsItself) {
    struct Case {
        const char* key;
        TypedValue stored;                // of the current value
        TypedValue other;                 // another value that the parameter takes
        std::vector<TypedValue> unusable; // values of other types
    };

    // The type of each literal counts: 3u, 3 and 3.0f are different TypedValues, and a delegate
    // takes no neighbouring type. An enum is stored by name, so its index 3u is as unusable as
    // "plate" in lower case.
    const std::vector<Case> cases = {
        {"float", 0.5f, 0.25f, {0, 1u, true, "0.5"}},
        {"exact", 0.5f, 0.25f, {0}},
        {"enum", "Room", "Plate", {3u, 3, "3", "plate", "", "Plate "}},
        {"bool", true, false, {0u, 0, 0.0f, "false"}},
        {"text", String(), "x", {1u, true, TypedValue::Bytes{}}},
        {"int", -3, 7, {7u, 7.0f}},
        {"uint", 3u, 7u, {7, 7.0f}},
        {"bytes", TypedValue::Bytes{1, 2}, TypedValue::Bytes{}, {"", TypedValue::Array{}}},
    };
    for (const auto& [key, stored, other, unusable] : cases) {
        SCOPED_TRACE(key);
        // Asking for a key twice gives one delegate, not two.
        const auto delegates = Make({key, key});
        ASSERT_TRUE(delegates);
        ASSERT_EQ(delegates->size(), 1u);
        ParamDelegate& delegate = *delegates->at(key);
        int changes = 0;
        const Tracker tracker;
        delegate.GetChangedSignal().Connect(tracker, [&] { ++changes; });

        EXPECT_EQ(delegate.GetValue(), stored);
        EXPECT_TRUE(delegate.IsEqual(stored));
        EXPECT_FALSE(delegate.IsEqual(other));
        for (const TypedValue& value : unusable) {
            EXPECT_FALSE(delegate.ConvertValue(value).has_value());
            EXPECT_FALSE(delegate.IsEqual(value));
        }
        delegate.ApplyValue(delegate.ConvertValue(other));
        EXPECT_EQ(delegate.GetValue(), other);
        EXPECT_EQ(changes, 1);
        // Needed by the next case too: "float" and "exact" share one parameter, and "exact"
        // expects to find 0.5 again after "float" has set 0.25.
        delegate.ApplyValue(delegate.ConvertValue(stored)); // leaves all as it was
    }
    EXPECT_EQ(choice.GetValue(), 1u); // the first of two with that name
    // One grab for each of the two ApplyValue() calls; reading, comparing and converting make
    // none.
    EXPECT_EQ(natural.gestures, 2);
}

TEST_F(KVCParamDelegatesTest, GivesAllOrNothing) {
    // No key paths give an empty map, which is a success and not the missing result that a bad
    // path gives.
    EXPECT_EQ(Make({})->size(), 0u);
    // In turn a missing key, an object that is no parameter, a null pointer and a path that goes
    // on behind a parameter. The good keys around it don't help: one bad path refuses the whole
    // list.
    for (const char* bad : {"none", "self", "null", "float.x"})
        EXPECT_FALSE(Make({"float", bad, "bool"})) << bad;
}

TEST_F(KVCParamDelegatesTest, TakesCustomTypes) {
    MemoryParam<double> precise(1.5);
    map.Add("double", &precise);
    EXPECT_FALSE(Make({"double"}));
    // The comparison is "greater than" on purpose, to show that IsEqual() calls this function: 1.5
    // > 1.25 counts as equal, while 1.5 > 1.5 does not.
    const auto type = MakeCustomKVCParamType<double>({
        .toValue = [](const double& value) { return TypedValue(float(value)); },
        .fromValue = [](const TypedValue& value) -> std::optional<double> { return value.GetFloat(); },
        .equals = [](const double& value, const TypedValue& stored) { return value > *stored.GetFloat(); },
    });
    const auto delegates = Make({"double", "float"}, {type});
    ASSERT_TRUE(delegates);
    EXPECT_TRUE(delegates->at("double")->IsEqual(1.25f));
    EXPECT_FALSE(delegates->at("double")->IsEqual(1.5f));
}

} // namespace

} // namespace Scrivane::Preset
