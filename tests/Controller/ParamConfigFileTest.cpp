/*
 * Checks parameters that load their value from a settings key when they are made and write it back
 * as their save policy says: at each change, on destruction or not at all. The tests compare the
 * parameter's value with what the settings hold at that moment.
 */
#include "Controller/BoolParamConfigFile.h"
#include "Controller/FloatParamConfigFile.h"
#include "Controller/StringParamConfigFile.h"
#include "Platform/Base/Preferences.h"
#include "VyxBase/Util/ConfigFile.h"

#include <gtest/gtest.h>

namespace Controller {

namespace {

class ParamConfigFile : public testing::Test {
protected:
    Util::ConfigFile settings{"test", std::make_shared<Platform::Preferences>(":memory:")};
    Tracker tracker;
};

TEST_F(ParamConfigFile, WritesEachChangeBeforeItIsAnnounced) {
    settings.SetBool("Tips", true);
    BoolParamConfigFile param(false, &settings, "Tips", SavePolicy::OnChange);
    EXPECT_TRUE(param.GetValue());
    EXPECT_FALSE(param.GetDefault());
    // Starts as true, and the fallback below is true as well, so it turns false just when the
    // stored value is already false during the announcement.
    bool seen = true;
    param.GetValueSignal().Connect(tracker, [&](bool) { seen = settings.GetBool("Tips", true); });
    param.Set(false);
    EXPECT_FALSE(seen);
}

TEST_F(ParamConfigFile, WritesOnceAtItsEndOrNever) {
    for (const auto policy : {SavePolicy::OnDestruction, SavePolicy::Never}) {
        settings.SetString("Name", "old");
        {
            // The stored "old" wins over the default. The inner scope ends the parameter's life,
            // so that the settings can be read before and after its destruction.
            StringParamConfigFile param(&settings, "Name", policy, "default");
            EXPECT_EQ(param.GetValue(), "old");
            EXPECT_EQ(param.GetDefault(), "default");
            param.Set("new");
            EXPECT_EQ(settings.GetString("Name", ""), "old");
        }
        EXPECT_EQ(settings.GetString("Name", ""), policy == SavePolicy::Never ? "old" : "new");
    }
}

TEST_F(ParamConfigFile, KeepsAStoredValueOutsideTheRangeUntilItIsSet) {
    settings.SetFloat("Opacity", 300);
    FloatParamConfigFile param(&settings, "Opacity", SavePolicy::OnChange, 20, {0, 100});
    EXPECT_EQ(param.GetValue(), 300);
    // Loading doesn't clamp, but setting does: 300 becomes 100, which differs from the held 300
    // and is therefore stored and written.
    param.Set(300);
    EXPECT_EQ(param.GetValue(), 100);
    EXPECT_EQ(settings.GetFloat("Opacity", 0), 100);
    FloatParamConfigFile missing(&settings, "None", SavePolicy::OnChange, 20, {0, 100});
    EXPECT_EQ(missing.GetValue(), 20);
}

} // namespace

} // namespace Controller
