/*
 * Checks blending, copying and stretching of pixels against plain formulas and results worked out
 * by hand. Pixels are 0xAARRGGBB; buffers are passed as a pointer with a row length, followed by
 * the source rectangle and the place in the target. The formulas below serve as the reference for
 * large random pictures, while the later tests cover edges, clips and filters with a few pixels
 * each.
 */
#include "Canvas/UI/Graphics/Blit.h"

#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/Stretch.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <random>
#include <vector>

namespace UI::Blit {

namespace {

using Pixel = std::uint32_t;

// The blends as plain formulas, channel by channel.

unsigned Channel(Pixel pixel, unsigned shift) { return pixel >> shift & 0xFF; }

// The weights add up to at most 255, but the sum is divided by 256 with 128 added for rounding.
// White mixed with white at 128 and 127 gives (65025 + 128) / 256 = 254, one less than before.
// Alpha comes out as 255 whatever the inputs hold.
Pixel Mixed(Pixel s, unsigned sourceWeight, Pixel d, unsigned weight) {
    Pixel result = 0xFF000000;
    for (const unsigned shift : {0u, 8u, 16u})
        result |= (Channel(s, shift) * sourceWeight + Channel(d, shift) * weight + 128) / 256 << shift;
    return result;
}

Pixel AlphaBlended(Pixel s, Pixel d, unsigned opacity) {
    const unsigned alpha = Channel(s, 24);
    const float above = std::bit_cast<float>(0x3B808083u);
    const auto weight = opacity == 255 ? alpha : static_cast<unsigned>(std::lrintf(alpha * above * opacity));
    // The ends must bypass the mix, which would darken a fully opaque white to 254.
    return weight == 255 ? s : weight == 0 ? d : Mixed(s, weight, d, 255 - weight);
}

Pixel PremultipliedBlended(Pixel s, Pixel d) {
    const unsigned alpha = Channel(s, 24);
    // The colours already contain their alpha, so the source counts with 255 and only the ground
    // is weakened.
    return alpha == 255 ? s : alpha == 0 ? d : Mixed(s, 255, d, 255 - alpha);
}

// Rounds down, so no colour channel exceeds its alpha. Thus Mixed stays within a byte: alpha * 255
// + 255 * (255 - alpha) is 65025 at most.
Pixel Premultiplied(Pixel pixel) {
    Pixel result = pixel & 0xFF000000;
    for (const unsigned shift : {0u, 8u, 16u})
        result |= Channel(pixel, shift) * Channel(pixel, 24) / 255 << shift;
    return result;
}

class BlitTest : public testing::Test {
protected:
    // Every alpha often enough, the ends more often than others.
    std::vector<Pixel> MakePixels(std::size_t count) {
        std::vector<Pixel> pixels(count);
        for (Pixel& pixel : pixels) {
            pixel = static_cast<Pixel>(random());
            // One pixel in eight becomes opaque and one in eight clear, as the formulas treat
            // these two alphas apart.
            if (const auto kind = random() % 8; kind < 2)
                pixel = kind == 0 ? pixel | 0xFF000000 : pixel & 0xFFFFFF;
        }
        return pixels;
    }

    // The fixed seed repeats the same pixels in each run, so a failure can be reproduced.
    // Successive calls within a test still differ.
    std::mt19937 random{7};
};

TEST_F(BlitTest, VectorCodeEqualsTheFormulas) {
    // A width of 1003 leaves three pixels over after groups of four, so the ends of rows are
    // tested as well.
    constexpr int width = 1003, height = 7;
    const std::vector<Pixel> source = MakePixels(width * height), ground = MakePixels(width * height);
    const Rect all = Rect::At(0, 0, width, height);
    for (const unsigned opacity : {255u, 254u, 128u, 1u}) {
        std::vector<Pixel> drawn = ground;
        AlphaBlend(true, {source.data(), width}, all, {drawn.data(), width}, {},
                   static_cast<std::uint8_t>(opacity));
        for (std::size_t i = 0; i < drawn.size(); ++i)
            ASSERT_EQ(drawn[i], AlphaBlended(source[i], ground[i], opacity))
                << std::hex << source[i] << ground[i];
    }
    std::vector<Pixel> layer = source, drawn = ground;
    // The blend expects premultiplied colours; raw ones could overflow a channel.
    for (Pixel& pixel : layer)
        pixel = Premultiplied(pixel);
    BlendPremultiplied({layer.data(), width}, all, {drawn.data(), width}, {});
    for (std::size_t i = 0; i < drawn.size(); ++i)
        ASSERT_EQ(drawn[i], PremultipliedBlended(layer[i], ground[i])) << std::hex << layer[i] << ground[i];
}

TEST_F(BlitTest, BlendsSinglePixels) {
    const auto blend = [](auto kernel, Pixel s, Pixel d, std::uint8_t opacity) {
        // The target is the lambda's own copy of d, so the caller's values stay as they are.
        kernel(true, {&s, 1}, Rect{0, 0, 0, 0}, {&d, 1}, Point(), opacity);
        return d;
    };
    EXPECT_EQ(blend(AlphaBlend, 0xFFFFFFFF, 0xFFFFFFFF, 128), 0xFFFEFEFEu);
    EXPECT_EQ(blend(AlphaBlend, 0xFFFFFFFF, 0xFF123456, 0), 0xFF123456u);
    EXPECT_EQ(blend(BlendKeepAlpha, 0x40FF0000, 0xC8000000, 255), 0xC87F0000u + 0x10000u);
    EXPECT_EQ(blend(BlendKeepAlpha, 0x80112233, 0x20000000, 255), 0x80112233u);
    EXPECT_EQ(blend(BlendDithered, 0xFF112233, 0xFF000000, 0), 0xFF112233u); // 0 is full strength here

    Pixel s = 0x80646464, clear = 0, opaque = 0xFF000000;
    // On an empty pixel the source is kept with its alpha. On opaque black it is blended: 0x64 is
    // 100, and 100 * 128 / 255 is about 50, which is 0x32.
    CopyToNativeBuffer({&s, 1}, {0, 0, 0, 0}, {&clear, 1}, {});
    CopyToNativeBuffer({&s, 1}, {0, 0, 0, 0}, {&opaque, 1}, {});
    EXPECT_EQ(clear, 0x80646464u);
    EXPECT_EQ(opaque, 0xFF323232u);
}

TEST_F(BlitTest, DitherIsFineNoiseAndTheSameEachTime) {
    const std::vector<Pixel> source(4000, 0x80FFFFFF);
    std::vector<Pixel> first(4000, 0xFF000000), second = first;
    for (auto* target : {&first, &second})
        BlendDithered(true, {source.data(), 4000}, Rect::At(0, 0, 4000, 1), {target->data(), 4000}, {}, 0);
    EXPECT_EQ(first, second);
    double sum = 0;
    for (const Pixel pixel : first) {
        ASSERT_NEAR(Channel(pixel, 8), 128, 1);
        sum += Channel(pixel, 8);
    }
    // The exact value is 127.5, which no pixel can hold. Noise between neighbouring values has to
    // average out to it; a constant 128 would be 0.5 off and fail.
    EXPECT_NEAR(sum / 4000, 128 * 255 / 256., 0.05);
}

TEST_F(BlitTest, LayersStayPremultiplied) {
    // Half-transparent white, drawn twice on nothing: four pixels as a vector, one alone.
    Native::DIBSection layer;
    layer.Create({5, 1}, 1);
    layer.SetPremultiplied(true);
    const auto half = DIBits::Create({5, 1}, 0x80FFFFFF);
    half->hasAlpha = true;
    BlendBitmapToPixelBuffer(*half, {0, 4, 0, 0}, layer, {}, 255);
    EXPECT_EQ(layer.GetPixels()[0], 0x80808080u);
    // The second layer adds to what the first lets through: 128 + 128 * 127 / 255 = 191.75, or
    // 0xC0, for alpha and colour alike.
    BlendBitmapToPixelBuffer(*half, {0, 4, 0, 0}, layer, {}, 255);
    for (int x = 0; x < 5; ++x)
        EXPECT_EQ(layer.GetPixels()[x], 0xC0C0C0C0u);
}

TEST_F(BlitTest, CutsToBothBuffersAndTheClip) {
    const auto source = DIBits::Create({4, 4});
    // Blue holds the pixel's index, so the result can tell which source pixel landed where. The
    // opaque alpha makes even index 0 differ from a cleared target.
    for (int i = 0; i < 16; ++i)
        source->pixels[i] = 0xFF000000 + i;
    Native::DIBSection target;
    target.Create({4, 3}, 1);
    // Lists target index and source index of each pixel drawn, in rows of four.
    const auto draw = [&](const Rect& rect, Point point, const Rect* clip = nullptr) {
        target.Clear();
        BlendBitmapToPixelBuffer(*source, rect, target, point, 255, clip);
        String drawn;
        for (int y = 0; y < 3; ++y)
            for (int x = 0; x < 4; ++x)
                if (const Pixel pixel = target.GetRow(y)[x])
                    drawn +=
                        String("%1:%2 ").Arg(String::FromInt(y * 4 + x)).Arg(String::FromInt(pixel & 0xFF));
        return drawn.GetBytes();
    };
    // Columns 0 and 1 fall off the left edge, so source pixel 2 lands at the start of row 1, which
    // is index 4. Rows 2 and 3 fall below the target.
    EXPECT_EQ(draw({0, 3, 0, 3}, {-2, 1}), "4:2 5:3 8:6 9:7 ");
    // Column -1 doesn't exist but keeps its place: column 0 of row 3, pixel 12, lands at x 1.
    EXPECT_EQ(draw({-1, 0, 3, 9}, {0, 0}), "1:12 ");
    const Rect clip{1, 1, 0, 5}, elsewhere{7, 9, 0, 5};
    EXPECT_EQ(draw({0, 3, 0, 3}, {0, 1}, &clip), "5:1 9:5 ");
    EXPECT_EQ(draw({0, 3, 0, 3}, {0, 1}, &elsewhere), "");
}

std::vector<Pixel> Stretched(std::vector<Pixel> source, int from, int to, ScaleFilter filter) {
    std::vector<Pixel> result(to * to);
    StretchBlit({source.data(), from}, Rect::At(0, 0, from, from), {result.data(), to},
                Rect::At(0, 0, to, to), Rect::At(0, 0, to, to), true, 255, filter);
    return result;
}

TEST_F(BlitTest, Stretches) {
    const Pixel a = 0xFF000000, b = 0xFF000040, c = 0xFF000080, d = 0xFF0000C0;
    EXPECT_EQ(Stretched({a, b, c, d}, 2, 4, ScaleFilter::Box),
              (std::vector<Pixel>{a, a, b, b, a, a, b, b, c, c, d, d, c, c, d, d}));
    const std::vector<Pixel> smooth = Stretched({a, b, c, d}, 2, 4, ScaleFilter::Bilinear);
    EXPECT_EQ(smooth[0], a);
    // The centre of this pixel lies a quarter of the way from a to the others in both directions:
    // 0.25 * 0x40 + 0.25 * 0x80 = 0x30.
    EXPECT_EQ(smooth[5], 0xFF000030u);
    EXPECT_EQ(smooth[15], d);

    // Half the size: the first row stands alone, the next two are mixed, the last is left out.
    std::vector<Pixel> rows(16);
    for (int i = 0; i < 16; ++i)
        rows[i] = 0xFF000000 + 16 * (i / 4);
    // The rows hold 0, 16, 32 and 48, so the second result is (16 + 32) / 2 = 24, or 0x18.
    EXPECT_EQ(Stretched(rows, 4, 2, ScaleFilter::Box), (std::vector<Pixel>{a, a, 0xFF000018, 0xFF000018}));
}

TEST_F(BlitTest, APictureThatHangsOverTheEdgeIsNotSqueezed) {
    const std::vector<Pixel> source{0xFF000001, 0xFF000002, 0xFF000003, 0xFF000004};
    std::vector<Pixel> whole(8), cut(8);
    const auto stretch = [&](std::vector<Pixel>& target, int x) {
        StretchBlit({source.data(), 4}, {0, 3, 0, 0}, {target.data(), 8}, Rect::At(x, 0, 8, 1), {0, 7, 0, 0},
                    true, 255, ScaleFilter::Box);
    };
    stretch(whole, 0);
    // whole reads 1 1 2 2 3 3 4 4, so cut must begin with 2 3 3 4 4. Fitting the whole source into
    // the five visible pixels would change the scale. The three pixels after them are not
    // compared.
    stretch(cut, -3);
    EXPECT_TRUE(std::equal(whole.begin() + 3, whole.end(), cut.begin()));
}

} // namespace

} // namespace UI::Blit
