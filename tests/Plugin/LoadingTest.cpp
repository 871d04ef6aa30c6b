/*
 * Checks that the plug-in keeps to its own FFT when the host exports a function of the same name,
 * which here only records that it was entered.
 */
#include "Plugin/Instance.h"
#include "Plugin/Sound.h"

#include <gtest/gtest.h>

static std::atomic<bool> hostHasTransformed = false;

// Some hosts export a function of this name that calculates in double.
extern "C" [[gnu::visibility("default")]] void kiss_fft(void*, const void*, void*) {
    hostHasTransformed = true;
}

TEST(LoadingTest, LeavesTheHostsFunctionsToTheHost) {
    TestSupport::Instance instance;
    const auto parameters = instance.GetParameters();
    for (std::uint32_t i = 0; i < parameters.size(); ++i)
        if (std::strstr(parameters[i].name, "EQ Low Gain"))
            instance.SetValue(TestSupport::Instance::UI, i, 6);
    // Nine blocks of 512 frames and a last one of 192.
    TestSupport::Sound(4800).FillWithNoise().Play(instance, 512);
    EXPECT_FALSE(hostHasTransformed);
}
