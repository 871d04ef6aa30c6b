/*
 * Drives the blend pad and the chorus pad with mouse and keys and checks the parameters behind
 * them, the gestures they report and the pictures they draw. The fixture owns the parameters, and
 * its Show functions build a new editor, window and pad around them, so values outlast a pad and
 * can be compared across two of them. Parameters log the beginning and end of each gesture as
 * brackets, which the tests take out and compare. Where a test reads pixels or goes on to a
 * further click, it mostly takes a picture first.
 */
#include "Controller/LoggedParam.h"
#include "Kelvane/Window.h"
#include "Product/Views/Pads/BlendGeometry.h"
#include "Product/Views/Pads/BlendNodeViewDelegate.h"
#include "Product/Views/Pads/BlendView.h"
#include "Product/Views/Pads/ChorusNodeViewDelegate.h"
#include "Product/Views/Pads/ChorusView.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

namespace OrvelReverb {

namespace {

using Controller::LoggedFloat;
using TestSupport::Editor;

class PadsTest : public testing::Test {
protected:
    template <typename Pad>
    std::shared_ptr<Pad> Show(UI::Size size, float scale = 1) {
        // The window uses the canvas and the host window of the editor, so it has to go first.
        window.reset();
        editor.reset();
        editor.emplace(size, scale);
        Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
        // The empty owner makes this a pointer that doesn't own: the host window remains the
        // editor's, and the window must not outlive it.
        const std::shared_ptr<UI::Native::HostWindow> host(std::shared_ptr<void>(), &editor->GetHostWindow());
        window = std::make_shared<Kelvane::Window>(editor->GetCanvas().shared_from_this(), host);
        auto pad = Kelvane::MakeView<Pad>();
        pad->GetFlex().SetFlexGrow(1);
        window->GetContentView()->AddChild(pad);
        return pad;
    }

    // The early section has no type parameter, unlike the other two. The callback counts how often
    // the user takes hold of the node.
    std::shared_ptr<BlendView> ShowBlendView(float scale = 1) {
        auto view = Show<BlendView>({600, 400}, scale);
        const ReverbSections sections{ReverbSection{.level = &early, .bypass = &earlyBypass},
                                      {.level = &medium, .bypass = &mediumBypass, .type = &mediumType},
                                      {.level = &large, .bypass = &largeBypass, .type = &largeType}};
        view->SetDelegate(std::make_shared<BlendNodeViewDelegate>(sections, [this] { ++touches; }));
        return view;
    }

    std::shared_ptr<ChorusView> ShowChorusView(float scale = 1) {
        auto view = Show<ChorusView>({200, 150}, scale);
        view->SetDelegate(std::make_shared<ChorusNodeViewDelegate>(ChorusNodeViewControllers{&depth, &rate}));
        view->SetChorusTypeParam(&chorusType);
        return view;
    }

    // The three levels start out equal, which puts the node in the centre of the pad. The
    // parameters are declared before the editor and the window, so they are destroyed after them
    // and a pad can still end its gestures on them.
    LoggedFloat early{"dB", -3, value_range<float>{-70, 0}}, medium{"dB", -3, value_range<float>{-70, 0}},
        large{"dB", -3, value_range<float>{-70, 0}}, rate{"Hz", 0.48f, value_range<float>{0.25f, 4}},
        depth{"%", 25, value_range<float>{0, 100}};
    Controller::EnumParamMemory mediumType{0, value_range<unsigned>{0, 2}},
        largeType{0, value_range<unsigned>{0, 1}}, chorusType{0, value_range<unsigned>{0, 1}};
    Controller::BoolParamMemory earlyBypass{false}, mediumBypass{false}, largeBypass{false};
    int touches = 0;
    // Must stay above the window: members are destroyed from the last to the first.
    std::optional<Editor> editor;
    std::shared_ptr<Kelvane::Window> window;
};

// The gestures, without the values in them.
std::string TakeGestures(LoggedFloat& param) {
    // Taking the log empties it, so each call tells only what has happened since the last one.
    std::string log = param.TakeLog();
    std::erase_if(log, [](char c) { return c != '[' && c != ']'; });
    return log;
}

} // namespace

TEST_F(PadsTest, BlendTheSections) {
    ShowBlendView();
    auto& view = editor->GetView();
    editor->GetPicture();
    // The end is off the pad and 3 to the right of the corner, which is near enough to be drawn
    // into it: one level at exactly 0, the others at -70.
    view.Drag({300, 232}, {303, -20}); // the node, from the centre out beyond the top
    EXPECT_EQ(early.GetValue(), 0);
    EXPECT_EQ(medium.GetValue(), -70);
    EXPECT_EQ(large.GetValue(), -70);
    // One pair of brackets for the whole drag, for each of the three levels.
    for (auto* param : {&early, &medium, &large})
        EXPECT_EQ(TakeGestures(*param), "[]");
    EXPECT_EQ(touches, 1);

    editor->GetPicture();
    view.Click({300, 232}); // beside the node, which moves there
    EXPECT_NEAR(early.GetValue(), -3, 0.01f);
    EXPECT_EQ(TakeGestures(early), "[]");
    view.Click({300, 55}); // on the level, over the pad's edge
    EXPECT_EQ(TakeGestures(early), "");
    editor->GetPicture();
    view.Drag({300, 232}, {200, 300}, Platform::InputFlags::Option); // resets the node, and moves nothing
    // Exactly -3, the default. The click above went through the pad's geometry and only had to
    // come near it.
    EXPECT_EQ(early.GetValue(), -3);
    EXPECT_EQ(TakeGestures(early), "[]");
}

TEST_F(PadsTest, FollowAutomation) {
    ShowBlendView();
    auto& view = editor->GetView();
    // Looks 14 to the left of the given centre, where the lens has a color of its own.
    const auto isLensAt = [&](int x, int y) {
        return editor->GetPicture().GetPixel(x - 14, y) == 0xFFDCC4B3;
    };
    EXPECT_TRUE(isLensAt(300, 232));
    // Nothing is left to draw, so the lens can only move below because the new value makes the
    // view draw again.
    EXPECT_FALSE(view.IsInvalid());
    // With this level gone and the other two equal, the node goes straight down, by 344 - 232 =
    // 112.
    early.Set(-70);
    EXPECT_TRUE(isLensAt(300, 344));
    EXPECT_FALSE(isLensAt(300, 232));
}

TEST_F(PadsTest, ColorTheLensByItsPlace) {
    ShowBlendView();
    const auto middle = editor->GetPicture().GetPixel(300, 232);
    editor->GetView().Drag({300, 232}, {260, 270});
    // A copy, because the editor that drew it is replaced below.
    const auto dragged = editor->GetPicture("blend-pad-dragged").pixels;
    EXPECT_NE(editor->GetPicture().GetPixel(260, 270), middle);
    // The levels are the fixture's and keep what the drag has set, so the new pad shows the node
    // in the same place. Equal pictures mean that the drag, which may draw only parts, has left no
    // traces.
    ShowBlendView(); // draws everything again
    EXPECT_TRUE(editor->GetPicture("blend-pad-again").pixels == dragged);
}

TEST_F(PadsTest, SetTheChorus) {
    ShowChorusView();
    auto& view = editor->GetView();
    editor->GetPicture();
    // The node starts at 0.48 Hz and 25 %. The end is beyond the upper right corner, so both
    // values stop at their maximum.
    view.Drag({90, 107}, {300, -50});
    EXPECT_EQ(rate.GetValue(), 4);
    EXPECT_EQ(depth.GetValue(), 100);
    EXPECT_EQ(TakeGestures(rate) + TakeGestures(depth), "[][]");
    editor->GetPicture();
    view.Press(Platform::KeyCharacters::Enter); // selects the node
    // The vertical direction is the depth; the rate must not even begin a gesture.
    view.Press(Platform::KeyCharacters::Down);
    EXPECT_LT(depth.GetValue(), 100);
    EXPECT_EQ(TakeGestures(rate) + "|" + TakeGestures(depth), "|[]");
    // Both go back to exactly what they started with.
    view.DoubleClick({190, 10});
    EXPECT_EQ(rate.GetValue(), 0.48f);
    EXPECT_EQ(depth.GetValue(), 25);
    view.Click({47, 45});
    EXPECT_EQ(chorusType.GetValue(), 1u);
    view.Click({27, 45});
    EXPECT_EQ(chorusType.GetValue(), 0u);
}

TEST_F(PadsTest, EndGesturesWithTheEditor) {
    ShowBlendView();
    auto& view = editor->GetView();
    editor->GetPicture();
    // The button goes down and never up, so the gesture is open when the editor closes. A host
    // must still be told of its end.
    view.Send({.kind = Platform::Input::Kind::Down, .at = {300, 232}, .clicks = 1});
    // From here on, the view reference above is dangling; only the parameters are left to ask.
    window.reset();
    editor.reset();
    EXPECT_EQ(TakeGestures(early), "[]");
}

TEST_F(PadsTest, ShowThemselves) {
    for (const float scale : {1.f, 2.f}) {
        const std::string end = scale == 1 ? "" : "-2x";
        ShowBlendView(scale);
        editor->GetPicture("blend-pad" + end);
        mediumBypass.Set(true);
        early.Set(-70);
        // One section bypassed, one level at the bottom and another type, for a second picture
        // that differs in each of these.
        mediumType.Set(2);
        editor->GetPicture("blend-pad-changed" + end);
        mediumBypass.Set(false);
        early.Set(-3);
        ShowChorusView(scale);
        const auto& picture = editor->GetPicture();
        int lightPixels = 0; // of the numbers
        // Searches the left third of the lower half. A pixel counts if its lowest byte is above
        // 0xC8, or 200; more than 20 of them show that the text was drawn at all.
        for (int y = picture.height / 2; y < picture.height; ++y)
            for (int x = 0; x < picture.width / 3; ++x)
                lightPixels += (picture.GetPixel(x, y) & 0xFF) > 0xC8;
        EXPECT_GT(lightPixels, 20);
        // Two units from the right edge of the pad, which is 200 wide, at either scale.
        const int corner = static_cast<int>(scale) * 198;
        EXPECT_EQ(editor->GetPicture("chorus-pad" + end).GetPixel(corner, 0), 0xFF0F1114);
    }
}

} // namespace OrvelReverb
