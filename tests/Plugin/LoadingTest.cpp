#include "Plugin/Instance.h"
#include "Plugin/Sound.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

static std::atomic<bool> hostHasTransformed = false;

// Some hosts export their own, which counts in double.
extern "C" [[gnu::visibility("default")]] void kiss_fft(void*, const void*, void*) {
    hostHasTransformed = true;
}

// They take longer to load than an instance to make, and a server that renders without a screen may lack
// them.
TEST(LoadingTest, LeavesTheEditorsLibrariesToTheEditor) {
#ifndef __x86_64__
    GTEST_SKIP() << "Only there they are loaded late";
#endif
    const TestSupport::Instance instance;
    for (const char* const library :
         {"libcairo.so.2", "libdbus-1.so.3", "libfontconfig.so.1", "libfreetype.so.6", "libpng16.so.16",
          "librlottie.so.0-1", "libxcb.so.1", "libxkbcommon.so.0"})
        EXPECT_FALSE(dlopen(library, RTLD_LAZY | RTLD_NOLOAD)) << library;
}

TEST(LoadingTest, LeavesTheHostsFunctionsToTheHost) {
    TestSupport::Instance instance;
    const auto parameters = instance.GetParameters();
    for (std::uint32_t i = 0; i < parameters.size(); ++i)
        if (std::strstr(parameters[i].name, "EQ Low Gain"))
            instance.SetValue(TestSupport::Instance::UI, i, 6);
    TestSupport::Sound(4800).FillWithNoise().Play(instance, 512);
    EXPECT_FALSE(hostHasTransformed);
}
