/*
 * Checks a pixel buffer through its public calls: how rows are padded to multiples of 16 pixels,
 * what a bad size leaves behind, and what becomes of the pixels when the buffer grows, is copied
 * or is moved.
 */
#include "Canvas/UI/Graphics/DIBSection.h"

#include <gtest/gtest.h>

namespace UI::Native {

namespace {

TEST(DIBSectionTest, PadsItsRows) {
    for (const auto& [width, stride] : {std::pair{0, 0}, {1, 16}, {16, 16}, {17, 32}}) {
        DIBSection buffer;
        buffer.Create({width, 3}, 2);
        EXPECT_EQ(buffer.GetStride(), stride);
        EXPECT_EQ(buffer.HasPixels(), width > 0);
    }
}

TEST(DIBSectionTest, IsEmptyBeforeItsFirstAndAfterABadSize) {
    DIBSection buffer;
    EXPECT_EQ(buffer.GetSize(), (Size{-1, -1}));
    EXPECT_FALSE(buffer.HasPixels());
    buffer.Create({4, 4}, 1);
    buffer.Create({-5, 10}, 1);
    EXPECT_EQ(buffer.GetSize(), (Size{-5, 10}));
    EXPECT_EQ(buffer.GetStride(), 0);
    EXPECT_FALSE(buffer.HasPixels());
}

TEST(DIBSectionTest, KeepsWordsWhenItGrowsAndLeavesNothingWhenMoved) {
    DIBSection buffer;
    buffer.Create({20, 10}, 1);
    // A width of 20 pads to 32, so ten rows hold 320 words. Growing keeps each word at its index,
    // not at its x and y, and index 320 is the first new word, which has to be 0.
    std::fill_n(buffer.GetPixels(), 320, 7);
    buffer.Create({40, 10}, 1);
    EXPECT_EQ(buffer.GetPixels()[319], 7u);
    EXPECT_EQ(buffer.GetPixels()[320], 0u);
    const std::uint32_t* pixels = buffer.GetPixels();
    const DIBSection moved = std::move(buffer), copy = moved;
    EXPECT_EQ(moved.GetPixels(), pixels);
    EXPECT_NE(copy.GetPixels(), pixels);
    EXPECT_EQ(copy.GetPixels()[319], 7u);
    EXPECT_EQ(buffer.GetSize(), Size()); // NOLINT(bugprone-use-after-move)
    EXPECT_EQ(buffer.GetPixels(), nullptr);
}

} // namespace

} // namespace UI::Native
