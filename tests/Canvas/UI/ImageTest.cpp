/*
 * Saves small PNG files into a temporary folder and loads them by name as images. The fixture
 * points the resource registry at that folder, Image looks for the variant of a name that fits the
 * scale, and bitmaps loaded by name are shared through a cache. Registry and cache belong to the
 * process, not to a test, which is why the folder is reset at the end and each test has picture
 * names of its own.
 */
#include "Canvas/UI/Image.h"

#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/ImageBitmapCache.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Graphics/PNGEncoder.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

using namespace UI;

class ImageTest : public testing::Test {
protected:
    ImageTest() { Util::ResourceRegistry::Instance().SetOverrideFolder(String(folder.GetPath())); }

    ~ImageTest() override { Util::ResourceRegistry::Instance().SetOverrideFolder(""); }

    // Saves a square with a single red pixel of this alpha. In one process a name only works for one picture.
    void Save(const std::string& name, std::uint32_t size, float alpha) const {
        Bmp::Bitmap bitmap;
        bitmap.Resize(size, size, true);
        bitmap.red[0] = 200;
        bitmap.alpha[0] = alpha;
        ASSERT_EQ(EncodePNGFile(String(folder / name), bitmap, false, false), PNGResult::Written);
    }

    const TemporaryFolder folder;
};

TEST_F(ImageTest, LoadsTheVariantForEachScaleOnce) {
    Save("Arrow.png", 2, 100);
    Save("Arrow@2x.png", 4, 100);
    Image image("Arrow.png");
    EXPECT_EQ(image.GetSize(), Size({2, 2}));
    const auto large = image.GetBitmapForScale(2);
    ASSERT_TRUE(large);
    EXPECT_EQ(large->width, 4);
    EXPECT_EQ(large->scale, 2);
    EXPECT_EQ(image.GetBitmapForScale(2), large);
    EXPECT_EQ(Image("Arrow.png").GetBitmapForScale(2), large);
    EXPECT_EQ(image.GetBitmapForScale(1)->width, 2);

    EXPECT_FALSE(image.GetBitmapForScale(1.5f));
    Save("Arrow@1.5x.png", 3, 100);
    EXPECT_FALSE(image.GetBitmapForScale(1.5f)); // not asked for again
    EXPECT_EQ(Image("Missing.png").GetSize(), Size({-1, -1}));
}

TEST_F(ImageTest, IsDrawnFromTheVariantForTheScaleOrElseThePlainOne) {
    Save("Icon.png", 2, 255);
    Save("Icon@1.5x.png", 3, 50);
    Save("Icon@2x.png", 4, 100);
    for (const char separator : {',', '.'}) { // the user's, which no file name has
        String::DecimalSeparator = separator;
        Image image("Icon.png");
        // The pixel is red 200 on black, so an alpha of 50 gives 200 * 50 / 255 = 39 and 100 gives
        // 78. For 1.25 and 3 there is no variant, so the plain picture with its 200 is used.
        for (const auto& [scale, red] :
             {std::pair{1.f, 200u}, {1.25f, 200u}, {1.5f, 39u}, {2.f, 78u}, {3.f, 200u}}) {
            MemoryDrawContext context("Test");
            context.SetSize({4, 4}, scale);
            context.DrawImage(image, {1, 1}, 255);
            const auto corner = Point{1, 1}.Scaled(scale);
            const auto pixel = context.GetPixelBuffer()->GetRow(corner.m_y)[corner.m_x];
            EXPECT_EQ(pixel >> 16 & 0xFF, red) << scale << separator;
        }
    }
}

TEST_F(ImageTest, TintsCopiesAndLaterVariants) {
    Save("Knob.png", 1, 255);
    Save("Knob@2x.png", 1, 100);
    const auto shared = Image::LoadBitmap("Knob.png");
    Image image("Knob.png");
    ASSERT_TRUE(image.GetBitmapForScale(1));
    // Tinting replaces the colour and multiplies the alphas: 100 with a tint of 0x80 gives 100 *
    // 128 / 255 = 50, which is 0x32. The shared bitmap must stay red, so the image changes a copy.
    image.SetTintColor(0xFF112233, false);
    EXPECT_EQ(*image.GetBitmapForScale(1)->pixels.get(), 0xFF112233);
    EXPECT_EQ(*shared->pixels.get(), 0xFFC80000);
    EXPECT_EQ(*image.GetBitmapForScale(2)->pixels.get(), 0x64112233u);
    image.SetTintColor(0x80FFFFFF, true);
    EXPECT_EQ(*image.GetBitmapForScale(1)->pixels.get(), 0x80FFFFFF);
    EXPECT_EQ(*image.GetBitmapForScale(2)->pixels.get(), 0x32FFFFFFu);
}

TEST_F(ImageTest, TakesABitmapOfOneScale) {
    const auto bitmap = DIBits::Create({10, 10}, 0u);
    bitmap->scale = 2;
    Image image(bitmap);
    // The size is that of the pixels, not divided by the scale.
    EXPECT_EQ(image.GetSize(), Size({10, 10}));
    EXPECT_EQ(image.GetBitmapForScale(2), bitmap);
    EXPECT_FALSE(image.GetBitmapForScale(1));
}

TEST_F(ImageTest, SharesBitmapsByNameAndTone) {
    Save("Tone.png", 1, 255);
    auto bitmap = Image::LoadBitmap("Tone.png", 50);
    // Without a tone the name gives the bitmap asked for last, here that of tone 50 and further
    // down the plain one.
    EXPECT_EQ(Image::LoadBitmap("Tone.png"), bitmap);
    const auto plain = Image::LoadBitmap("Tone.png", 0);
    EXPECT_NE(plain, bitmap);
    EXPECT_EQ(Image::LoadBitmap("Tone.png"), plain);

    // Pictures that nobody holds go when many others have been asked for; the others stay shared.
    Save("Lost.png", 1, 255);
    const std::weak_ptr<DIBits> lost = Image::LoadBitmap("Lost.png");
    for (std::size_t i = 0; i < ImageBitmapCache::Capacity; ++i) {
        const auto name = "Copy" + std::to_string(i) + ".png";
        // Links give many names to one file without encoding it again.
        std::filesystem::create_hard_link(folder / "Tone.png", folder / name);
        Image::LoadBitmap(String(name));
    }
    EXPECT_TRUE(lost.expired());
    EXPECT_EQ(Image::LoadBitmap("Tone.png"), plain);
    // A real copy, as shortening a linked file would shorten Tone.png and its other names too.
    std::filesystem::copy_file(folder / "Copy1.png", folder / "Text.png");
    std::filesystem::resize_file(folder / "Text.png", 20);
    EXPECT_FALSE(Image::LoadBitmap("Text.png"));
}

} // namespace
