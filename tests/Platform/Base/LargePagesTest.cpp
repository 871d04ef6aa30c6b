#include "Platform/Base/LargePages.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <random>
#include <vector>

namespace Platform {

namespace {

// No block runs into another, in whatever order blocks are taken and given back.
TEST(LargePagesTest, KeepsBlocksApart) {
    using Block = std::vector<int, LargePageAllocator<int>>;
    std::minstd_rand random{1};
    std::vector<Block> blocks(50);
    for (int i = 0; i < 3000; ++i) {
        auto& block = blocks[random() % blocks.size()];
        EXPECT_TRUE(std::ranges::all_of(block, [&](int value) { return value == block[0]; }));
        block = Block(std::size_t(1) << random() % 20, i);
        EXPECT_EQ(reinterpret_cast<std::uintptr_t>(block.data()) % LargePages::alignment, 0u);
    }
}

} // namespace

} // namespace Platform
