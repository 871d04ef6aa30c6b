/*
 * Checks which system cursor or picture belongs to a shape and badge, and what applying a cursor
 * passes to the window system. The second test also lays the distinct pictures side by side on one
 * sheet, to be looked at.
 */
#include "Canvas/UI/Cursor.h"

#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "support/PictureFile.h"

#include <gtest/gtest.h>

#include <set>

namespace {

using namespace UI;
using Badge = Cursor::Badge;
using System = Cursor::SystemCursor;

TEST(CursorTest, TakesTheSystemsOrAPictureOfItsOwn) {
    EXPECT_EQ(Cursor(CursorShape::Hourglass).GetSystemCursor(), System::Arrow);
    EXPECT_EQ(Cursor(CursorShape::ArrowNWSE).GetSystemCursor(), System::ClosedHand);
    // The plus badge makes no difference to ZoomIn, whereas a minus badge makes the lasso two rows
    // taller, 25 instead of 23.
    EXPECT_EQ(Cursor(CursorShape::ZoomIn).GetResource(),
              Cursor(CursorShape::ZoomIn, Badge::Plus).GetResource());
    EXPECT_EQ(Cursor(CursorShape::Lasso).GetResource()->height, 23);
    EXPECT_EQ(Cursor(CursorShape::Lasso, Badge::Minus).GetResource()->height, 25);

    FakeWindowSystem system;
    // A custom shape passes nothing on, so the two calls after it account for both recorded
    // cursors.
    Cursor(CursorShape::Custom).Apply();
    EXPECT_TRUE(system.cursors.empty());
    Cursor(CursorShape::Blank).Apply();
    Cursor::ApplyArrow();
    ASSERT_EQ(system.cursors.size(), 2u);
    EXPECT_EQ(system.cursors[1].GetSystemCursor(), System::Arrow);
}

TEST(CursorTest, DrawsItsPictures) {
    // One cell for each distinct picture: seven shapes with three badges make 21 combinations, of
    // which four repeat an earlier picture.
    constexpr int cell = 36, columns = 17;
    std::vector<std::uint32_t> sheet(std::size_t(cell * cell * columns), 0xFF7A8A99);
    std::set<std::vector<std::uint32_t>> pictures;
    for (const auto shape :
         {CursorShape::ZoomIn, CursorShape::ZoomOut, CursorShape::CustomIBeam, CursorShape::CustomHBeam,
          CursorShape::CustomCross, CursorShape::Lasso, CursorShape::MagicWand})
        for (const auto badge : {Badge::None, Badge::Plus, Badge::Minus}) {
            const auto picture = Cursor(shape, badge).GetResource();
            ASSERT_TRUE(picture);
            if (!pictures.insert(picture->pixels).second)
                continue;
            // The set has already grown by this picture, so its index is the size less one. The
            // third distinct picture starts at 2 * 36 = 72.
            const int left = int(pictures.size() - 1) % columns * cell;
            for (int y = 0; y < picture->height; ++y)
                for (int x = 0; x < picture->width; ++x)
                    if (const auto pixel = picture->pixels[std::size_t(y * picture->width + x)])
                        sheet[std::size_t((y + 2) * cell * columns + left + x + 2)] = pixel;
        }
    EXPECT_EQ(pictures.size(), 17u);
    TestSupport::WritePicture("cursors", {sheet.data(), cell * columns, cell, cell * columns});
}

} // namespace
