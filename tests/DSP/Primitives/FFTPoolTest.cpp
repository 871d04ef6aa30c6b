#include "DSP/Primitives/FFTPool.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

TEST(FFTPool, MakesOneSetUpASize) {
    Util::FFTPool pool{String()};
    pool.Prepare(10);
    pool.Prepare(32);
    EXPECT_EQ(pool.GetPreparedMask(), 1024u);
    EXPECT_EQ(pool.Get(10)->GetLength(), 1024u);
    EXPECT_EQ(pool.Get(0), nullptr);
    EXPECT_EQ(pool.Get(32), nullptr);

    const DSP::RealFFTSetup* seen[4] = {};
    std::thread threads[4];
    for (int i = 0; i < 4; ++i)
        threads[i] = std::thread([&, i] { seen[i] = pool.Get(13); });
    for (auto& thread : threads)
        thread.join();
    for (const auto* setup : seen)
        EXPECT_EQ(setup, pool.Get(13));
    EXPECT_EQ(pool.GetPreparedMask(), 1024u);
}

} // namespace
