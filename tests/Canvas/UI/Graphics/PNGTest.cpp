/*
 * Feeds the PNG decoder with files built in memory and lets the encoder write real ones into a
 * temporary folder. Png starts with signature and header, takes further chunks in the order of the
 * calls and hands out the bytes in End. For the encoder, MakeBitmap turns packed pixels into
 * planes of floats, and the written file is read back to compare its header or its decoded pixels.
 * A broken decoder therefore fails encoder tests too.
 */
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/PNGDecoder.h"
#include "Canvas/UI/Graphics/PNGEncoder.h"
#include "VyxBase/Util/File.h"
#include "support/FullDisk.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <zlib.h>

#include <filesystem>

namespace {

using namespace UI;
using testing::ElementsAre;
using Bytes = std::vector<std::uint8_t>;
using Pixels = std::vector<std::uint32_t>;

// A file put together by hand, for kinds that our own encoder doesn't write.
class Png {
public:
    Png(std::uint32_t width, std::uint32_t height, std::uint8_t depth, std::uint8_t colorType) {
        Bytes header = BigEndian(width);
        Append(header, BigEndian(height));
        Append(header, {depth, colorType, 0, 0, 0});
        Add("IHDR", header);
    }

    // The length counts the content alone, while the checksum covers name and content. The name
    // has to have four letters, and PLTE has to be added before tRNS, as the format wants it.
    Png& Add(const char* name, const Bytes& content) {
        Bytes chunk(name, name + 4);
        Append(chunk, content);
        Append(file, BigEndian(static_cast<std::uint32_t>(content.size())));
        Append(file, chunk);
        Append(file, BigEndian(static_cast<std::uint32_t>(crc32(0, chunk.data(), uInt(chunk.size())))));
        return *this;
    }

    // Each row has to begin with its filter byte, 0 for none. compressBound gives room for the
    // worst case, and compress then sets size to what it used.
    Bytes End(const Bytes& rows) {
        Bytes packed(compressBound(rows.size()));
        uLongf size = packed.size();
        compress(packed.data(), &size, rows.data(), rows.size());
        packed.resize(size);
        Add("IDAT", packed).Add("IEND", {});
        return file;
    }

private:
    static Bytes BigEndian(std::uint32_t value) {
        return {std::uint8_t(value >> 24), std::uint8_t(value >> 16), std::uint8_t(value >> 8),
                std::uint8_t(value)};
    }

    static void Append(Bytes& bytes, const Bytes& more) {
        bytes.insert(bytes.end(), more.begin(), more.end());
    }

    Bytes file{0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
};

Pixels GetPixels(const DIBits& bitmap) {
    Pixels pixels;
    for (int y = 0; y < bitmap.height; ++y)
        pixels.insert(pixels.end(), bitmap.GetRow(y), bitmap.GetRow(y) + bitmap.width);
    return pixels;
}

TEST(PNGDecoderTest, TurnsEveryKindIntoStraightColour) {
    struct Case {
        Bytes file;
        Pixels pixels;
        bool hasAlpha;
    };

    const Bytes palette = {255, 0, 0, 0, 255, 0};
    // The pixels are straight, so red stays 0xFF at alpha 0x80. The byte 0x40 holds the one-bit
    // samples 0 and 1, black and white. A tRNS of 7 makes that grey transparent but keeps its
    // colour, and one of {5} gives palette entry 0 alpha 5 while entry 1 stays opaque. An alpha
    // channel that is 255 throughout doesn't count as alpha, and 0x8080 in 16 bits becomes 0x80.
    const Case cases[] = {
        {Png(2, 1, 8, 6).End({0, 255, 0, 0, 128, 1, 2, 3, 255}), {0x80FF0000, 0xFF010203}, true},
        {Png(1, 1, 8, 6).End({0, 1, 2, 3, 255}), {0xFF010203}, false},
        {Png(1, 2, 8, 2).End({0, 1, 2, 3, 0, 4, 5, 6}), {0xFF010203, 0xFF040506}, false},
        {Png(2, 1, 1, 0).End({0, 0x40}), {0xFF000000, 0xFFFFFFFF}, false},
        {Png(2, 1, 8, 0).Add("tRNS", {0, 7}).End({0, 7, 8}), {0x00070707, 0xFF080808}, true},
        {Png(1, 1, 8, 4).End({0, 9, 10}), {0x0A090909}, true},
        {Png(2, 1, 8, 3).Add("PLTE", palette).End({0, 1, 0}), {0xFF00FF00, 0xFFFF0000}, false},
        {Png(2, 1, 8, 3).Add("PLTE", palette).Add("tRNS", {5}).End({0, 1, 0}),
         {0xFF00FF00, 0x05FF0000},
         true},
        {Png(1, 1, 16, 2).End({0, 0xFF, 0xFF, 0x80, 0x80, 0, 0}), {0xFFFF8000}, false},
    };
    for (const auto& [file, pixels, hasAlpha] : cases) {
        const auto bitmap = DecodePNGImage(file);
        ASSERT_TRUE(bitmap);
        EXPECT_EQ(GetPixels(*bitmap), pixels);
        EXPECT_EQ(bitmap->hasAlpha, hasAlpha);
        EXPECT_EQ(bitmap->scale, 1);
    }
}

TEST(PNGDecoderTest, RefusesWhatIsDamagedOrTooLarge) {
    const auto whole = Png(2, 1, 8, 0).End({0, 1, 2});
    for (std::size_t size = 0; size < whole.size(); size += 3)
        EXPECT_FALSE(DecodePNGImage(std::span(whole).first(size)));
    auto damaged = whole;
    // Signature, chunk length, name and width take 20 bytes, so this changes the height, and the
    // checksum no longer fits.
    damaged[20] ^= 1;
    EXPECT_FALSE(DecodePNGImage(damaged));
    // More pixels than 32 bits can count.
    EXPECT_FALSE(DecodePNGImage(Png(1000000, 1000000, 1, 0).End({0})));
}

TEST(PNGDecoderTest, AdjustsTheToneButNotAlpha) {
    // 0 and 255 stay as they are and the middle moves: 128 becomes 0xA9 at 100 and 0x61 at -100.
    // The alpha of 9 stays.
    const auto file = Png(3, 1, 8, 6).End({0, 0, 255, 128, 9, 128, 0, 0, 255, 0, 0, 0, 0});
    EXPECT_THAT(GetPixels(*DecodePNGImage(file, 100)), ElementsAre(0x0900FFA9, 0xFFA90000, 0));
    EXPECT_THAT(GetPixels(*DecodePNGImage(file, -100)), ElementsAre(0x0900FF61, 0xFF610000, 0));
}

class PNGEncoderTest : public testing::Test {
protected:
    // A row of pixels, 0xAARRGGBB.
    static Bmp::Bitmap MakeBitmap(const Pixels& pixels, bool withAlpha = true) {
        Bmp::Bitmap bitmap;
        bitmap.Resize(static_cast<std::uint32_t>(pixels.size()), 1, withAlpha);
        for (std::size_t i = 0; i < pixels.size(); ++i) {
            bitmap.red[i] = float(pixels[i] >> 16 & 0xFF);
            bitmap.green[i] = float(pixels[i] >> 8 & 0xFF);
            bitmap.blue[i] = float(pixels[i] & 0xFF);
            if (withAlpha)
                bitmap.alpha[i] = float(pixels[i] >> 24);
        }
        return bitmap;
    }

    Bytes Read() const {
        auto file = Util::File::ReadWholeFile(FilePath(path));
        return file ? file.GetValue() : Bytes();
    }

    // Bit depth and colour type.
    std::pair<int, int> GetFormat() const {
        const auto file = Read();
        // The header's content begins at byte 16 with eight bytes of width and height. A missing
        // file reads as empty and gives a pair that no test expects.
        return file.size() > 25 ? std::pair(int(file[24]), int(file[25])) : std::pair(0, 0);
    }

    // Has to be declared before the path, which is made from it.
    const TemporaryFolder folder;
    const String path{folder / "picture.png"};
};

// The factor is odd, so the colours differ from one another. From i = 254 on the product needs
// more than 24 bits, and its carry vanishes in the alpha of 255.
Pixels MakeColors(std::uint32_t count, std::uint32_t alpha = 0xFF000000) {
    Pixels pixels(count);
    for (std::uint32_t i = 0; i < count; ++i)
        pixels[i] = alpha | i * 0x010305;
    return pixels;
}

TEST_F(PNGEncoderTest, TakesTheMostCompactFormThatKeepsTheColours) {
    constexpr int rgb = 2, palette = 3, rgba = 6;
    // A wholly transparent pixel takes one palette entry: with 255 colours that makes 256, which
    // still fits, with 256 it is one too many. A half transparent pixel rules the palette out.
    auto holed = MakeColors(255), crowded = MakeColors(256), translucent = MakeColors(3);
    holed.push_back(0x00123456);
    crowded.push_back(0);
    translucent[1] &= 0x80FFFFFF;

    struct Case {
        Pixels pixels;
        int depth;
        int colorType;
        bool tryPalette = true;
    };

    // Up to 2, 4, 16 and 256 entries take 1, 2, 4 and 8 bits, so 3 colours need 2 bits and 17 need
    // 8.
    for (const auto& [pixels, depth, colorType, tryPalette] : {
             Case{MakeColors(1), 1, palette},
             Case{MakeColors(3), 2, palette},
             Case{MakeColors(5), 4, palette},
             Case{MakeColors(17), 8, palette},
             Case{MakeColors(257), 8, rgb},
             Case{MakeColors(3), 8, rgb, false},
             Case{holed, 8, palette},
             Case{crowded, 8, rgba},
             Case{translucent, 8, rgba},
             Case{{0}, 1, palette},
         }) {
        auto bitmap = MakeBitmap(pixels);
        ASSERT_EQ(EncodePNGFile(path, bitmap, false, false, {}, {.tryPalette = tryPalette}),
                  PNGResult::Written);
        EXPECT_EQ(GetFormat(), std::pair(depth, colorType));
        const auto decoded = DecodePNGImage(Read());
        ASSERT_TRUE(decoded);
        const auto result = GetPixels(*decoded);
        // Where both pixels are wholly transparent the colour may change: or-ed together they stay
        // below 0x01000000 just when both alphas are 0.
        for (std::size_t i = 0; i < pixels.size(); ++i)
            EXPECT_TRUE(result[i] == pixels[i] || (result[i] | pixels[i]) < 0x01000000) << i;
    }
}

TEST_F(PNGEncoderTest, RoundsAndLimitsSamples) {
    Bmp::Bitmap bitmap;
    bitmap.Resize(1, 1, false);
    // Comes back as 254 at 8 and at 16 bits, while -3 and 300 are held to 0 and 255.
    bitmap.red = {254.5f};
    bitmap.green = {-3};
    bitmap.blue = {300};
    ASSERT_EQ(EncodePNGFile(path, bitmap, false, false), PNGResult::Written);
    EXPECT_THAT(GetPixels(*DecodePNGImage(Read())), ElementsAre(0xFFFE00FF));
    ASSERT_EQ(EncodePNGFile(path, bitmap, true, false), PNGResult::Written);
    EXPECT_EQ(GetFormat(), std::pair(16, 2));
    EXPECT_THAT(GetPixels(*DecodePNGImage(Read())), ElementsAre(0xFFFE00FF));
}

TEST_F(PNGEncoderTest, SearchesForTheSmallestFile) {
    Pixels pixels;
    for (std::uint32_t i = 0; i < 4000; ++i)
        pixels.push_back(0xFF000000 | (i * i / 50 % 200) * 0x010101);
    auto bitmap = MakeBitmap(pixels, false);
    ASSERT_EQ(EncodePNGFile(path, bitmap, false, false), PNGResult::Written);
    const auto plain = Read().size();

    std::vector<float> steps;
    // Turns percentages into steps of 1/37. The search reports 0 to 35 and then 35 twice more, 38
    // calls in all, and goes on as long as the answer is true.
    const auto report = [&](float percent) {
        steps.push_back(percent * 37 / 100);
        return true;
    };
    ASSERT_EQ(EncodePNGFile(path, bitmap, false, true, report), PNGResult::Written);
    EXPECT_LT(Read().size(), plain);
    EXPECT_EQ(GetPixels(*DecodePNGImage(Read())), pixels);
    ASSERT_EQ(steps.size(), 38u);
    for (std::size_t i = 0; i < steps.size(); ++i)
        EXPECT_NEAR(steps[i], std::min<float>(float(i), 35), 0.01);
}

TEST_F(PNGEncoderTest, KeepsTheOldFileWhenItFails) {
    auto bitmap = MakeBitmap(MakeColors(300));
    Bmp::Bitmap empty;
    ASSERT_TRUE(Util::File::WriteWholeFile(FilePath(path), std::string_view("old")));
    for (const bool optimise : {false, true})
        EXPECT_EQ(EncodePNGFile(path, empty, false, optimise), PNGResult::Failed);
    // Stops the search partway, at the first report of 30 percent or more.
    EXPECT_EQ(EncodePNGFile(path, bitmap, false, true, [](float percent) { return percent < 30; }),
              PNGResult::Stopped);
    {
        const FullDisk full(20);
        EXPECT_EQ(EncodePNGFile(path, bitmap, false, false), PNGResult::Failed);
    }
    EXPECT_EQ(Read(), (Bytes{'o', 'l', 'd'}));
    // The folder doesn't exist, so there is nothing to open. In one that does exist, a failure
    // must not leave a new file behind.
    EXPECT_EQ(EncodePNGFile(String(folder / "none/x.png"), bitmap, false, true), PNGResult::CannotOpen);
    EXPECT_EQ(EncodePNGFile(String(folder / "new.png"), empty, false, false), PNGResult::Failed);
    EXPECT_FALSE(std::filesystem::exists(folder / "new.png"));
}

} // namespace
