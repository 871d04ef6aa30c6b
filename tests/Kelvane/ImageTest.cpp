/*
 * Checks how images find, cache, resize and cut their bitmaps. Pictures stands in for the bundled
 * resources: it writes PNG bytes into memory, hands them to Image::Load through a callback, and
 * notes which names were asked for. The tests then compare sizes, and bitmap pointers where two
 * images must share one.
 */
#include "Kelvane/Image.h"

#include <cairo.h>
#include <gmock/gmock.h>

#include <map>

namespace Kelvane {

namespace {

// Pictures of one colour by path; they stay, as resources do.
class Pictures {
public:
    void Add(const std::string& path, int width, int height) {
        auto& bytes = files[path];
        cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
        // Cairo takes a plain function pointer, so the lambda captures nothing and gets the vector
        // as its first argument. Cairo may call it several times for one picture, hence the
        // appending.
        const auto write = [](void* target, const unsigned char* data, unsigned length) {
            static_cast<std::vector<std::uint8_t>*>(target)->insert(
                static_cast<std::vector<std::uint8_t>*>(target)->end(), data, data + length);
            return CAIRO_STATUS_SUCCESS;
        };
        cairo_surface_write_to_png_stream(surface, write, &bytes);
        cairo_surface_destroy(surface);
    }

    void AddDamaged(const std::string& path) { files[path] = {1, 2, 3}; }

    Image::LoadResult Load(const std::string& path) {
        return Image::Load(path, ImageLoadMode::Immediate, [this](const std::string& name) {
            asked.push_back(name);
            // A name that wasn't added gets an empty entry here, and Load reports the empty span
            // as not found.
            return std::span<const std::uint8_t>(files[name]);
        });
    }

    std::vector<std::string> asked;

private:
    std::map<std::string, std::vector<std::uint8_t>> files;
};

} // namespace

TEST(ImageTest, HasABitmapForEachScale) {
    Pictures pictures;
    pictures.Add("a/Both.png", 20, 10);
    pictures.Add("a/Both@2x.png", 40, 20);
    const auto loaded = pictures.Load("a/Both.png");
    ASSERT_TRUE(loaded);
    const Image& image = loaded.GetValue();
    EXPECT_EQ(image.GetSize(), (Size{20, 10}));
    EXPECT_EQ(image.GetImageForScale(2)->GetWidth(), 40);
    const auto rescaled = image.GetImageForScale(1.5F);
    EXPECT_EQ(rescaled->GetWidth(), 30);
    // The resized bitmap is kept, so the same pointer comes back.
    EXPECT_EQ(image.GetImageForScale(1.5F), rescaled);
    EXPECT_EQ(image.GetImageForScale(1.25F)->GetHeight(), 13); // which covers the half pixel, too

    // Loaded only once, whether the path is in capitals or not.
    pictures.asked.clear();
    const auto again = pictures.Load("A/both.PNG");
    ASSERT_TRUE(again);
    EXPECT_EQ(again.GetValue().GetImageForScale(2), image.GetImageForScale(2));
    EXPECT_THAT(pictures.asked, testing::IsEmpty());

    Image changed = image;
    changed.SetTint(Color{1, 0, 0, 1});
    EXPECT_FALSE(image.GetTint());
    // The tint stays with the copy and isn't worked into the bitmap, so both images still share
    // one.
    EXPECT_EQ(changed.GetImageForScale(2), image.GetImageForScale(2));
}

TEST(ImageTest, TakesItsSizeFromTheBitmapThereIs) {
    Pictures pictures;
    pictures.Add("fine@2x.png", 101, 51);
    // Half of 101 by 51 is 50.5 by 25.5, which is rounded up.
    EXPECT_EQ(pictures.Load("fine.png").GetValue().GetSize(), (Size{51, 26}));
}

TEST(ImageTest, TellsWhatFailed) {
    Pictures pictures;
    pictures.AddDamaged("b/damaged.png");
    const auto missing = pictures.Load("b/missing.png"), damaged = pictures.Load("b/damaged.png");
    ASSERT_FALSE(missing || damaged);
    EXPECT_STREQ(missing.GetError().what(),
                 "Resource not found for path 'b/missing.png' in bundled resources.");
    EXPECT_STREQ(damaged.GetError().what(), "Failed to decode 'b/damaged.png'.");
    EXPECT_EQ(Image().GetImageForScale(1), nullptr);
    EXPECT_EQ(Image().GetSize(), (Size{0, 0}));
}

TEST(ImageTest, CutsFramesOutOfASheet) {
    Pictures pictures;
    pictures.Add("knob.png", 100, 40);
    pictures.Add("knob@2x.png", 200, 80);
    const SpriteSheet sheet{10, 20, 20, pictures.Load("knob.png").GetValue()};
    const Image frame = sheet.GetFrame(7);
    EXPECT_EQ(frame.GetSize(), (Size{20, 20}));
    // Frame 7 is the third of the second row.
    const auto all = sheet.image.GetImageForScale(2)->GetPixels(),
               part = frame.GetImageForScale(2)->GetPixels();
    // Ten frames of 20 by 20 in 100 by 40 make two rows of five, so frame 7 starts at (40, 20),
    // which is (80, 40) in the @2x bitmap. The equal address shows that the frame points into the
    // sheet's pixels and copies nothing.
    EXPECT_EQ(part.data, all.GetRow(40) + 80);
    EXPECT_EQ(part.width, 40);
    EXPECT_TRUE(sheet.GetFrame(10).IsEmpty());
    // A frame 200 wide doesn't fit into a sheet 100 wide.
    EXPECT_TRUE((SpriteSheet{1, 200, 20, sheet.image}.GetFrame(0).IsEmpty()));
}

TEST(ImageTest, NamesTheFilesOfOtherScales) {
    EXPECT_EQ(ScaledResourcePath("UI/png/knob.png", 1), "UI/png/knob.png");
    EXPECT_EQ(ScaledResourcePath("UI/png/knob.png", 2), "UI/png/knob@2x.png");
    // The dot in the folder's name doesn't begin an extension, so the suffix goes to the end.
    EXPECT_EQ(ScaledResourcePath("UI.d/knob", 2), "UI.d/knob@2x");
}

} // namespace Kelvane
