/*
 * Checks a cache of text widths, both in memory and in its file: which properties of a font tell
 * entries apart, what is dropped when it is full, what a damaged file still yields, and when a
 * changed font makes the widths void. StoreMany fills a cache and lets it go, and
 * CountAfterLoading opens a new one on the same folder. Called one after the other, they act like
 * successive runs of the program.
 */
#include "Canvas/UI/Text/StringWidthCache.h"

#include "Canvas/UI/BuiltInResources.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <chrono>
#include <fstream>

using UI::FontDescription;
using UI::StringWidthCache;

namespace {

class StringWidthCacheTest : public testing::Test {
protected:
    StringWidthCacheTest() {
        // The content needn't be a real font, since the tests supply the widths themselves. What
        // matters is the file and, in the last test, its time.
        std::ofstream(folder / "font.ttf") << "a font";
        font.path = String(folder / "font.ttf");
        font.name = "Face";
    }

    // How many of the stored widths a new cache still knows.
    int CountAfterLoading(int stored) const {
        StringWidthCache cache(String(folder / "cache"));
        int found = 0;
        for (int i = 0; i < stored; ++i)
            found += cache.Lookup(String::FromInt(i), font, 1).has_value();
        return found;
    }

    void StoreMany(int count) const {
        // Destroyed on return, by which time the widths have to be in the file.
        StringWidthCache cache(String(folder / "cache"));
        for (int i = 0; i < count; ++i)
            cache.Store(String::FromInt(i), font, 10, 1);
    }

    std::string GetFile() const { return folder / "cache/stringCache.dat"; }

    const TemporaryFolder folder;
    FontDescription font;
};

} // namespace

TEST_F(StringWidthCacheTest, KeepsTheFirstWidthOfEachText) {
    StringWidthCache cache;
    cache.Store("Size", font, 20, 1);
    cache.Store("Size", font, 30, 1);
    cache.Store("Size", font, 40, 2);
    // An empty text isn't stored, as the lookup below shows.
    cache.Store("", font, 50, 1);
    EXPECT_EQ(cache.Lookup("Size", font, 1), 20U);
    EXPECT_EQ(cache.Lookup("Size", font, 2), 40U);
    EXPECT_EQ(cache.Lookup("", font, 1), std::nullopt);

    FontDescription other = font;
    other.path = "/elsewhere.ttf";
    other.kerning = false;
    other.styleFloats = {1, 2, 3, 4};
    // Path, kerning and style don't separate entries, but bold does.
    EXPECT_EQ(cache.Lookup("Size", other, 1), 20U);
    other.bold = true;
    EXPECT_EQ(cache.Lookup("Size", other, 1), std::nullopt);

    // Nobody could tell when the font changes.
    FontDescription unknown;
    cache.Store("Size", unknown, 20, 1);
    EXPECT_EQ(cache.Lookup("Size", unknown, 1), std::nullopt);
    unknown.systemRenderer = 1;
    cache.Store("Size", unknown, 20, 1);
    EXPECT_EQ(cache.Lookup("Size", unknown, 1), 20U);
}

TEST_F(StringWidthCacheTest, DropsTheLeastValuableHalf) {
    StringWidthCache cache;
    // Padded to five digits, so that the order of the texts is also that of their numbers.
    const auto name = [](int i) { return String::FromInt(i, 10, 5); };
    for (int i = 0; i < 5461; ++i)
        cache.Store(name(i), font, 10, 1);
    for (int i = 5000; i < 5461; ++i)
        cache.Lookup(name(i), font, 1);
    // The 5462nd text is the one too many. 2730 entries go: this newest one, which nobody has
    // asked for, and 2271 to 4999. Left are 0 to 2270 and the 461 that were looked up, together
    // 2732.
    cache.Store(name(5461), font, 10, 1);
    std::vector<int> left;
    for (int i = 0; i < 5462; ++i)
        if (cache.Lookup(name(i), font, 1))
            left.push_back(i);
    // Those never asked for are dropped first, beginning with the largest text.
    ASSERT_EQ(left.size(), 2732U);
    EXPECT_EQ(left[2270], 2270);
    EXPECT_EQ(left[2271], 5000);
}

TEST_F(StringWidthCacheTest, OutlivesTheEditor) {
    font.faceIndex = 3;
    StoreMany(100);
    EXPECT_EQ(CountAfterLoading(100), 100);

    // A damaged file gives what can be read.
    const auto size = std::filesystem::file_size(GetFile());
    std::filesystem::resize_file(GetFile(), size / 2);
    // About half should be readable, and the bounds are wide because the test doesn't rely on
    // where the cut falls.
    EXPECT_THAT(CountAfterLoading(100), testing::AllOf(testing::Gt(20), testing::Lt(80)));
    // A changed byte at offset 4 makes the cache refuse the whole file, while a file cut short
    // still gives its first part.
    std::fstream(GetFile(), std::ios::in | std::ios::out | std::ios::binary).seekp(4).put(3);
    EXPECT_EQ(CountAfterLoading(100), 0);

    StoreMany(2730);
    EXPECT_EQ(CountAfterLoading(2730), 2730);
    StoreMany(2731);
    // One text more than 2730, and a new cache finds a single width instead of nearly all.
    EXPECT_EQ(CountAfterLoading(2731), 1);
}

TEST_F(StringWidthCacheTest, ForgetsWidthsOfChangedFonts) {
    using namespace std::chrono_literals;
    // Moves the time without writing, so only the date can give the change away. Five seconds also
    // show on file systems with coarse times.
    const auto touch = [](const std::string& path) {
        std::filesystem::last_write_time(path, std::filesystem::last_write_time(path) + 5s);
    };
    StoreMany(10);
    touch(folder / "font.ttf");
    EXPECT_EQ(CountAfterLoading(10), 0);

    // The product's own fonts lie in its archive.
    const std::string archive = UI::LocateBuiltInResources();
    // Without a path the name is looked up among the built-in fonts, so the archive's time has to
    // stand for that of the font.
    font = {};
    font.name = "UI/fonts/Roboto-Regular.ttf";
    font.systemRenderer = 1;
    StoreMany(10);
    EXPECT_EQ(CountAfterLoading(10), 10);
    touch(archive);
    EXPECT_EQ(CountAfterLoading(10), 0);
}
