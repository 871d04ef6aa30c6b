// Settings: stored forms, getters that never fail, and the tree of key paths.
#include "VyxBase/Util/ConfigFile.h"

#include "Platform/Base/Preferences.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using Platform::Preferences;
using testing::ElementsAre;
using testing::IsEmpty;

// Gives each test a store of its own in memory. Tests reach it both through the settings and
// directly, and so can see the stored form or plant values that the setters would not write.
class ConfigFileTest : public testing::Test {
protected:
    const std::shared_ptr<Preferences> preferences = std::make_shared<Preferences>(":memory:");
    // Built from the store, which therefore has to be declared before it.
    Util::ConfigFile settings{"app", preferences};
};

// Pins the stored form, on which already saved settings depend. 0.5f has the bits 3F000000 and is
// kept as four zero bytes followed by these bits, lowest byte first. The largest unsigned shares
// its bits with -1. Null and invalid UTF-8 are both stored as an empty text.
TEST_F(ConfigFileTest, StoresFixedForms) {
    const struct {
        std::function<void()> set;
        Preferences::Value expected;
    } cases[] = {
        {[&] { settings.SetFloat("k", 0.5f); }, Preferences::Data{0, 0, 0, 0, 0, 0, 0, 0x3F}},
        {[&] { settings.SetBool("k", true); }, std::int32_t{1}},
        {[&] { settings.SetUInt("k", 4294967295u); }, std::int32_t{-1}},
        {[&] { settings.SetInt64("k", 1); }, std::int64_t{1}},
        {[&] { settings.SetString("k", String()); }, ""},
        {[&] { settings.SetString("k", "é"); }, "é"},
        {[&] { settings.SetString("k", "\xFF"); }, ""},
        {[&] { settings.SetData("k", {}); }, Preferences::Data{}},
    };

    for (const auto& c : cases) {
        c.set();
        EXPECT_EQ(preferences->Get("app", "k"), c.expected);
    }
}

// A number comes back only if it fits exactly: 1.0 reads as 1, but 1.5, 1e30 and a stored bool
// give the default, and 1 << 40 is too large for int. Floats are read from data alone, either four
// bytes with the highest first or the eight byte form, whose leading bytes must be zero.
TEST_F(ConfigFileTest, GettersFallBackToTheDefault) {
    const struct {
        Preferences::Value stored;
        int asInt; // 9 where the default comes back
        std::int64_t asInt64;
        float asFloat;
        const char* asString;
    } cases[] = {
        {std::int32_t{-5}, -5, -5, 9, "9"},
        {std::int64_t{1} << 40, 9, std::int64_t{1} << 40, 9, "9"},
        {1.0, 1, 1, 9, "9"},
        {1.5, 9, 9, 9, "9"},
        {1e30, 9, 9, 9, "9"},
        {true, 9, 9, 9, "9"},
        {"text", 9, 9, 9, "text"},
        {Preferences::Data{0x3F, 0, 0, 0}, 9, 9, 0.5f, "9"},
        {Preferences::Data{0, 0, 0, 0, 0, 0, 0, 0x3F}, 9, 9, 0.5f, "9"},
        {Preferences::Data{1, 0, 0, 0, 0, 0, 0, 0x3F}, 9, 9, 9, "9"},
    };

    for (const auto& c : cases) {
        preferences->Set("app", "k", c.stored);
        EXPECT_EQ(settings.GetInt("k", 9), c.asInt);
        // The cast wraps as the getter does: a stored -5 is expected as 4294967291.
        EXPECT_EQ(settings.GetUInt("k", 9), static_cast<unsigned>(c.asInt));
        EXPECT_EQ(settings.GetInt64("k", 9), c.asInt64);
        // No case stores a readable zero, so each integer that can be read counts as true and the
        // others give the default, false.
        EXPECT_EQ(settings.GetBool("k", false), c.asInt != 9);
        EXPECT_EQ(settings.GetFloat("k", 9), c.asFloat);
        EXPECT_EQ(settings.GetString("k", "9"), c.asString);
        const auto* data = std::get_if<Preferences::Data>(&c.stored);
        EXPECT_EQ(settings.GetData("k"), data ? *data : Preferences::Data());
    }
    settings.SetString("k", "");
    // A stored empty text comes back as null, not as the default; the default returns only once
    // the key is removed.
    EXPECT_TRUE(settings.GetString("k", "9").IsNull());
    settings.Remove("k");
    EXPECT_EQ(settings.GetString("k", "9"), "9");
}

// Lookup ignores case and doubled slashes, so "A" also finds D below "a". The names listed keep
// their case, which is why the top level shows both "A" and "a".
TEST_F(ConfigFileTest, ListsTheTreeOfKeys) {
    for (const char* key : {"A/B/x", "A//B/C/y", "A/z", "a/D/w", "q", "/r"})
        settings.SetInt(key, 1);
    EXPECT_THAT(settings.GetChildKeys("A"), ElementsAre("B", "D"));
    EXPECT_THAT(settings.GetChildKeys("A//"), ElementsAre("B", "D"));
    EXPECT_THAT(settings.GetChildKeys(""), ElementsAre("A", "a"));
    EXPECT_THAT(settings.GetChildKeys("A/B/C"), IsEmpty());
    EXPECT_THAT(settings.GetValueNames("A"), ElementsAre("z"));
    EXPECT_THAT(settings.GetValueNames("a/b/"), ElementsAre("x"));
    // The order follows the full keys, not the names: "/r" sorts before "q" because the slash
    // comes before letters.
    EXPECT_THAT(settings.GetValueNames(String()), ElementsAre("r", "q"));
    EXPECT_THAT(settings.GetValueNames("none"), IsEmpty());
}

TEST_F(ConfigFileTest, CopiesExactlyTheGivenKey) {
    Util::ConfigFile source("other", preferences);
    // Written straight to the store, so that the key keeps its doubled slash.
    preferences->Set("other", "A//B", 5);
    settings.CopyValue("A//B", source);
    // Copying a value that does not exist creates no entry, as the list of keys confirms below.
    settings.CopyValue("missing", source);
    EXPECT_EQ(preferences->Get("app", "A//B"), Preferences::Value(5));
    // The getter does not find the value under this very spelling, whereas CopyValue takes the key
    // literally.
    EXPECT_EQ(settings.GetInt("A//B", 9), 9);
    EXPECT_THAT(preferences->GetKeys("app"), ElementsAre("A//B"));
}

TEST_F(ConfigFileTest, TheCurrentHostHasValuesOfItsOwn) {
    settings.SetInt("k", 1);
    settings.SetIntForCurrentHost("k", 2);
    // Removes the common value only; the one for the current host remains and is what the getter
    // now returns.
    settings.Remove("k");
    EXPECT_EQ(settings.GetInt("k", 9), 2);
    settings.SetStringForCurrentHost("k", "here");
    EXPECT_EQ(settings.GetString("k", ""), "here");
    settings.RemoveForCurrentHost("k");
    EXPECT_EQ(settings.GetInt("k", 9), 9);
}

TEST(ConfigFile, OutlivesItsObject) {
    Util::ConfigFile::Create("com.quellmark")->SetInt("Kept", 3);
    // A new object, given the same name and no store, has to find the value. A result of 9 would
    // mean that it was lost with the first object.
    EXPECT_EQ(Util::ConfigFile("com.quellmark").GetInt("Kept", 9), 3);
}

} // namespace
