/*
 * Renders a window of 10 by 10 units at scale 2 in a fake host, then checks what is copied from
 * it, saved as a PNG file or put on the pasteboard. The fake window system answers the dialogs: it
 * chooses a file in a temporary folder and presses the button given by the test, and both answers
 * also record what was proposed or asked. Save runs one whole round of this and returns the bytes
 * of the file.
 */
#include "Canvas/UI/Screenshot.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/PNGDecoder.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/Pasteboard.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/File.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

class Painting : public Window {
public:
    using Window::Window;

    void Draw(DrawContext& context) override {
        // Rectangles are given as left, right, top, bottom with both ends included. Red takes
        // units 0 to 3, which at scale 2 are the pixels 0 to 7, and blue begins at pixel 8.
        context.DrawRect({0, 3, 0, 9}, ShapeStyle::Filled, 0xFFFF0000, 255);
        context.DrawRect({4, 9, 0, 9}, ShapeStyle::Filled, 0xFF0000FF, 255);
    }
};

class ScreenshotTest : public testing::Test {
protected:
    ScreenshotTest() {
        host.scale = 2;
        host.Create(nullptr, "", Rect::At(0, 0, 10, 10), false, true, {}, false);
        host.GetFrame()->contentReady = true;
        (new Painting(host.GetFrame(), nullptr, "Painting"))->SetWindowRect(0, 0, 10, 10);
        host.GetFrame()->RenderNow({0, 9, 0, 9});
        system.chooseFile = [this](const auto& options) {
            suggestion = options.folder.ToPortable() + options.defaultName;
            return FilePath(String(folder / chosen));
        };
        system.pressButton = [this](const String& text, const std::vector<String>& buttons) {
            question = text;
            EXPECT_THAT(buttons, ElementsAre("No", "Yes"));
            return answer;
        };
    }

    // Reads shot.png whatever name was chosen, so a test can tell whether the extension was added
    // and whether an older file survived. The result is empty if there is no such file.
    std::string Save(const char* name) {
        chosen = name;
        SaveScreenshot(*host.GetFrame());
        const auto file = Util::File::ReadWholeFile(FilePath(String(folder / "shot.png")));
        return file ? std::string(file.GetValue().begin(), file.GetValue().end()) : "";
    }

    const TemporaryFolder folder;
    FakeWindowSystem system;
    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{});
    FakeHostWindow host{canvas.get(), "Host", nullptr, nullptr};
    std::string chosen;
    String suggestion, question;
    // An index into the buttons "No" and "Yes", so questions are declined unless a test sets 1.
    unsigned answer = 0;
};

TEST_F(ScreenshotTest, CopiesWhatLiesInTheFrame) {
    const auto part = CopyRectToBitmap(*host.GetFrame(), {3, 100, 9, 100});
    ASSERT_TRUE(part);
    // The request is cut to the frame: units 3 to 9 are 7 across, thus 14 pixels, and the single
    // row 9 gives 2. The copy starts at pixel 6, so its pixel 1 is the last red one and pixel 2
    // the first blue one.
    EXPECT_EQ(part->GetSize(), (Size{14, 2}));
    EXPECT_EQ(part->scale, 2);
    EXPECT_EQ(part->GetRow(1)[1], 0xFFFF0000);
    EXPECT_EQ(part->GetRow(1)[2], 0xFF0000FF);
    // Left lies beyond right, so there is nothing to copy.
    EXPECT_FALSE(CopyRectToBitmap(*host.GetFrame(), {3, 2, 0, 9}));
    EXPECT_FALSE(CopyRectToBitmap(*canvas->GetOffscreenFrame(), {0, 9, 0, 9}));
}

TEST_F(ScreenshotTest, SavesWhereTheUserWants) {
    const auto written = Save("shot");
    const auto picture =
        DecodePNGImage({reinterpret_cast<const std::uint8_t*>(written.data()), written.size()});
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->GetSize(), (Size{20, 20}));
    EXPECT_TRUE(question.IsEmpty());

    ASSERT_TRUE(Util::File::WriteWholeFile(FilePath(String(folder / "shot.png")), std::string_view("old")));
    // The answer is still "No", which must leave the old content alone.
    EXPECT_EQ(Save("shot.png"), "old");
    EXPECT_EQ(question, "The file shot.png already exists, are you sure you want to overwrite it?");
    // The second dialog proposed the folder and the name of the first save, with the extension
    // that was added to it.
    EXPECT_EQ(suggestion, String(folder / "shot.png"));
    answer = 1;
    EXPECT_EQ(Save("shot.png"), written);
}

TEST_F(ScreenshotTest, TellsTheUserWhenAPictureIsLost) {
    // Replaces the fixture's answer, which insists on the buttons "No" and "Yes".
    system.pressButton = [this](const String& text, const auto&) {
        question = text;
        return 0;
    };
    // The folder "missing" doesn't exist, so the file can't be created.
    Save("missing/shot");
    EXPECT_EQ(question, "The file shot.png couldn't be written.");
}

TEST_F(ScreenshotTest, PutsAPictureOnThePasteboard) {
    CopyScreenshotToPasteboard(*host.GetFrame());
    const auto content = Platform::Pasteboard::Get().GetContent("image/png");
    ASSERT_TRUE(content);
    EXPECT_EQ(DecodePNGImage(*content)->GetSize(), (Size{20, 20}));
}

} // namespace
