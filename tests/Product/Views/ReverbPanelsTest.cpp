// The reverb's controls on the parameters of a real instance.
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Kelvane/Pane.h"
#include "Kelvane/Slider.h"
#include "Kelvane/ViewPicture.h"
#include "Kelvane/Window.h"
#include "PluginCore/FakeHost.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/DSP/Reverb/TailTypes.h"
#include "Product/Views/OpenEditor.h"
#include "Product/Views/PreReverbControlsView.h"
#include "Product/Views/RegisterViews.h"
#include "Product/Views/Reverb/NoteDivisions.h"
#include "Product/Views/Reverb/ReverbControlsView.h"
#include "Product/Views/Reverb/SectionStyle.h"
#include "Product/Views/TempoSyncedScrollGauge.h"
#include "Product/Views/UIStyle.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/Editor.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cstring>

namespace OrvelReverb {

namespace {

using Controller::DecayNotes, Controller::PreDelayNotes;
using Kelvane::TypedValue;

// The result is an index into the list that is passed, so the same text can give different
// numbers: 1/4 T is 12 among the decay notes, and a plain 1/4 is 16 among the pre-delay notes.
// Spaces and the case of the T do not matter. A division that the list lacks gives nullopt, as
// does an empty text.
TEST(NoteDivisionsTest, ReadsWhatGaugesShowAndPeopleType) {
    EXPECT_EQ(ParseNoteDivision(" 1/4 t", DecayNotes), 12u);
    EXPECT_EQ(ParseNoteDivision("1/64T", DecayNotes), 0u);
    EXPECT_EQ(ParseNoteDivision("1/128", DecayNotes), std::nullopt);
    EXPECT_EQ(ParseNoteDivision("1/4", PreDelayNotes), 16u);
    EXPECT_EQ(ParseNoteDivision("1/4.", PreDelayNotes), std::nullopt);
    EXPECT_EQ(ParseNoteDivision("", DecayNotes), std::nullopt);

    // The separator is global and outlives the test, so it is set back below. The checks in
    // between are EXPECTs, which go on after a failure, so the reset is still reached.
    String::DecimalSeparator = ',';
    EXPECT_EQ(FormatDecayReadout(2.5f), "2,50");
    EXPECT_EQ(FormatKiloReadout(4016), "4,02k");
    String::DecimalSeparator = '.';

    // The format is chosen by the value before rounding. 1999.6 is below 2000 and becomes a whole
    // number, "2000", while 2000 itself is written as "2.00k". In the same way 9999.9 still gets
    // two decimals, "10.00k", and only from 10000 on is there one.
    const std::pair<float, const char*> frequencies[] = {
        {0.3f, "0"}, {-3, "-3"}, {1999.6f, "2000"}, {2000, "2.00k"}, {9999.9f, "10.00k"}, {10000, "10.0k"}};
    for (const auto& [frequency, text] : frequencies)
        EXPECT_EQ(FormatKiloReadout(frequency), text);
    // The same rule applies to seconds: 9.996 is below 10, keeps two decimals and rounds up to
    // "10.00", whereas 10 has one decimal.
    EXPECT_EQ(FormatDecayReadout(9.996f), "10.00");
    EXPECT_EQ(FormatDecayReadout(10), "10.0");
}

// A time is taken only if the whole text is a number. A unit, a leading space or a "k" makes the
// result nullopt instead of being skipped, and so does a note when the second argument is null.
TEST(NoteDivisionsTest, TakesTimesAsPlainNumbers) {
    EXPECT_EQ(ParseTime("0.25", nullptr, DecayNotes), TypedValue(0.25f));
    for (const char* const text : {"25 ms", "25ms", " 25", "2.5k", "1/8"})
        EXPECT_EQ(ParseTime(text, nullptr, PreDelayNotes), std::nullopt) << text;
}

// Holds a plug-in instance and a separate editor whose canvas knows the instance's parameters. A
// test calls Show first, since Find and Click search the content of the window made there. Draw
// then brings layout and picture up to date.
class ReverbPanelsTest : public testing::Test {
protected:
    ReverbPanelsTest() {
        // Resources are located first, then the host opens the interface, and the views and
        // parameters are registered last, so that layouts loaded later find all of them.
        Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
        host.Call(5, TestSupport::FakeHost::ui);
        RegisterViews(editor.GetCanvas());
        for (const auto& key : GetValues().GetKeys())
            editor.GetCanvas().AddKVCObject(key, GetValues().ValueForKey(key.GetBytes()));
    }

    Controller::KeyValueCodingMap& GetValues() {
        return static_cast<OrvelReverbContext&>(host.GetPlugin().GetContext()).GetValues();
    }

    // In a window of the view's size.
    void Show(const std::shared_ptr<Kelvane::View>& view) {
        const auto area = Kelvane::Geometry::ToWindowRect(view->GetFrame());
        // The editor's window so far is closed before another one is made on the same canvas, so a
        // test may call Show more than once. The new window replaces the old one in the member
        // too.
        editor.Close();
        const std::shared_ptr<UI::Native::HostWindow> hostWindow =
            UI::Native::GetPlatformSupportFactory().CreateHostWindow(&editor.GetCanvas(), "Panels");
        hostWindow->SetSmoothAnimationMode(UI::Native::SmoothAnimationMode::Timer);
        int parent = 0;
        hostWindow->Create(&parent, "", area, false, true, {}, false);
        window = std::make_shared<Kelvane::Window>(editor.GetCanvas().shared_from_this(), hostWindow);
        window->SetContentView(view);
    }

    void Draw(const std::string& picture) {
        // Waiting events are handled before time advances, so that changes they cause are in the
        // picture as well.
        editor.RunEvents();
        editor.Advance(100);
        editor.GetPicture(picture);
    }

    // Returns the first view with this tool tip that is also a T. A view of another type with the
    // same tool tip leaves the result null, and the search goes on behind it. The result is null
    // if there is none, so callers that are not sure of the view have to check it.
    template <typename T>
    std::shared_ptr<T> Find(const std::string& toolTip) {
        std::shared_ptr<T> found;
        Kelvane::VisitHierarchy(*window->GetContentView(), [&](Kelvane::View& view) {
            if (!found && view.GetBackingWindow().GetToolTip() == toolTip)
                found = std::dynamic_pointer_cast<T>(view.shared_from_this());
        });
        return found;
    }

    // Clicks the middle of the button, in the window's own units and not in pixels, which are
    // twice as fine at the scale of 2. If the button is missing, the ASSERT leaves only this
    // method, and the calling test continues with its failure noted.
    void Click(const std::string& toolTip) {
        const auto button = Find<Kelvane::Button>(toolTip);
        ASSERT_TRUE(button) << toolTip;
        const Kelvane::Point origin = button->GetOriginInWindow();
        const Kelvane::Size size = button->GetBounds().GetSize();
        editor.GetView().Click(
            {static_cast<int>(origin.x + size.width / 2), static_cast<int>(origin.y + size.height / 2)});
    }

    // The scale of 2 is relied on where pixels are read: a point at 10 is found at pixel 20 of the
    // picture.
    TestSupport::Editor editor{{100, 100}, 2};
    TestSupport::FakeHost host;
    std::shared_ptr<Kelvane::Window> window;
};

// The time shown is proportional to the section's size, and a typed time is turned back into a
// size rather than into the time parameter. Size 20 shows 1.25, so 2.5 asks for 20 × 2.5 / 1.25 =
// 40.
TEST_F(ReverbPanelsTest, TypedTimesBecomeSizes) {
    const ReverbSection tail = FindReverbSections(GetValues())[1];
    tail.size->Set(20);
    tail.time->Set(1.25f);
    EXPECT_EQ(FormatSectionTime(tail, 2, 1), "1.25");
    EXPECT_FLOAT_EQ(std::get<float>(ParseSectionTime(tail, "2.5").value()), 40);
    for (const char* const text : {"2.5 s", "1/4"})
        EXPECT_EQ(ParseSectionTime(tail, text), std::nullopt) << text;

    // Indices into the list of decay notes, where 1/4 T is 12. They have to be changed along with
    // that list.
    constexpr unsigned quarter = 13, half = 16;
    tail.syncSwitch->Set(true);
    tail.size->Set(10);
    tail.note->Set(quarter);
    EXPECT_EQ(FormatSectionTime(tail, 2, 1), "1/4");
    // A typed note gives no value back for the field to set, since the parser changes the
    // parameters itself. Typing 1/2 moves the note from 13 to 16 and the size from 10 to 20.
    EXPECT_EQ(ParseSectionTime(tail, "1/4"), std::nullopt);
    EXPECT_EQ(ParseSectionTime(tail, "1/2"), std::nullopt); // set already
    EXPECT_EQ(tail.note->GetValue(), half);
    EXPECT_EQ(tail.size->GetValue(), 20);
}

// Goes through the narrow form with its buttons first and then the wide form with the details.
// Both share the parameters, so what the clicks of the first part leave behind, such as the bypass
// of section 2, is what the second part expects.
TEST_F(ReverbPanelsTest, ShowsSectionsAndTheirDetails) {
    const ReverbSections sections = FindReverbSections(GetValues());
    auto& isOpen = *GetValues().GetBoolParam("Global UI.Advanced Panel Visible");
    Show(Kelvane::MakeView<ReverbControlsView>(Kelvane::Rect{0, 0, 177, 326}, sections));
    Draw("ReverbControls");
    const float size = sections[0].size->GetValue();
    // The click gives the focus to the gauge of the first section, which then receives the key.
    editor.GetView().Click({106, 35});
    EXPECT_TRUE(editor.GetView().Press(0xF700)); // the arrow up
    EXPECT_GT(sections[0].size->GetValue(), size);
    Click(GetSectionStyle(1).arrowToolTip);
    EXPECT_EQ(sections[1].type->GetValue(), sections[1].type->GetRange().maximum);
    constexpr unsigned room = 2;
    // The tool tips of the details name the chosen type. Room is set here so that the search for
    // "the room reverb's size" below finds its gauge.
    sections[1].type->Set(room);
    // This also turns off the hall's gauge, which is expected to be disabled in the wide form.
    Click("Enables or disables the large size reverb.");
    EXPECT_TRUE(sections[2].bypass->GetValue());
    Click(GetSectionStyle(2).arrowToolTip);
    EXPECT_EQ(sections[2].type->GetValue(), 0u);
    Click("Shows the advanced panel.");
    EXPECT_TRUE(isOpen.GetValue());

    Show(Kelvane::MakeView<ReverbControlsView>(Kelvane::Rect{0, 0, 611, 326}, sections));
    Draw("ReverbDetails");
    EXPECT_TRUE(Find<Kelvane::ScrollGauge>("Adjusts the room reverb's size.")->IsEnabled());
    const auto hallSize = Find<Kelvane::ScrollGauge>("Adjusts the hall reverb's size.");
    EXPECT_FALSE(hallSize->IsEnabled());
    // Dimmed once, and without a text field to type in.
    Kelvane::VisitHierarchy(*hallSize, [](const Kelvane::View& view) {
        // The effective alpha includes that of the parents. If a child were dimmed again by
        // itself, it would come to about 135 × 135 / 255 = 71 instead of 135.
        EXPECT_EQ(view.GetBackingWindow().GetEffectiveAlpha(), 135) << view.identifier;
    });
    const Kelvane::Point gauge = hallSize->GetOriginInWindow();
    // Double-clicks down the middle of the gauge in steps of 5, so that its parts are reached from
    // top to bottom. This has to come before the bypass is lifted, because it concerns the
    // disabled state.
    for (int y = 5; y < hallSize->GetBounds().height; y += 5)
        editor.GetView().DoubleClick({static_cast<int>(gauge.x + hallSize->GetBounds().GetSize().width / 2),
                                      static_cast<int>(gauge.y) + y});
    // Set on the parameter and not by a click: the gauge has to follow changes from elsewhere, and
    // at once, without a Draw in between.
    sections[2].bypass->Set(false);
    EXPECT_TRUE(hallSize->IsEnabled());
    Click("Hides the advanced panel.");
    EXPECT_FALSE(isOpen.GetValue());
}

TEST_F(ReverbPanelsTest, HasAPictureAndANameForEachType) {
    const auto getLastWord = [](const char* name) {
        const std::string lower = String(name).ToLower().GetBytes();
        // Without a space, rfind returns npos, and adding 1 wraps it to 0, so a name of one word
        // is returned whole.
        return lower.substr(lower.rfind(' ') + 1);
    };
    // Sections 1 and 2 are the tails, which their own enumeration counts from 0, hence the tail -
    // 1 below.
    for (const unsigned tail : {1, 2}) {
        const SectionStyle& style = GetSectionStyle(tail);
        const auto types = GetTailTypes(ReverbTail(tail - 1));
        for (std::size_t i = 0; i < types.size(); ++i) {
            // The names and pictures of the style are matched to the types by index alone. A type
            // added or moved in one list has to be added or moved in the other.
            const auto& [name, picture] = style.types[i];
            EXPECT_EQ(getLastWord(name), getLastWord(types[i].name)); // which has it shortened: "M. Chamber"
            EXPECT_TRUE(UIStyle::LoadImage(fmt::format("UI/png/xy blend pad/modes/{}.png", picture))) << name;
            EXPECT_TRUE(strcasestr(style.arrowToolTip.c_str(), name)) << name;
        }
    }
}

// The details lie on a layer of their own.
TEST(AdvancedPanelTest, ItsLinesMeetThoseBesideIt) {
    // Two columns, one on either side of the layer's edge, and the range of rows searched, all in
    // unscaled units. At a scale of 1.25 the columns become 181 and 186 and the rows run from 75
    // up to, but not including, 493.
    constexpr int rowsBegin = 60, rowsEnd = 395, leftOfEdge = 145, rightOfEdge = 149;
    for (const float scale : {1.f, 1.25f, 1.5f, 1.75f}) {
        OpenEditor editor(scale);
        editor.GetValues().GetBoolParam("Global UI.Advanced Panel Visible")->Set(true);
        // The panel has to be open and painted before the picture is read.
        editor.Wait(100);
        const auto& picture = editor.GetView().GetPicture();
        const auto findLines = [&](int x) {
            std::vector<int> rows;
            // Only the exact colour counts. A line that falls between two pixels and is blended
            // would be missing from the rows, and the count of four would fail.
            for (int y = int(rowsBegin * scale); y < int(rowsEnd * scale); ++y)
                if (picture.GetPixel(int(float(x) * scale), y) == 0xFF313A42)
                    rows.push_back(y);
            return rows;
        };
        EXPECT_EQ(findLines(leftOfEdge).size(), 4u);
        EXPECT_EQ(findLines(rightOfEdge), findLines(leftOfEdge)) << scale;
    }
}

TEST_F(ReverbPanelsTest, DetailsStayWhenTheirLayoutIsLoadedAgain) {
    const ReverbSections sections = FindReverbSections(GetValues());
    GetValues().GetBoolParam("Global UI.Advanced Panel Visible")->Set(true);
    sections[2].bypass->Set(true);
    Show(Kelvane::MakeView<ReverbControlsView>(Kelvane::Rect{0, 0, 611, 326}, sections));
    Draw({});
    // Kept as a copy, because the picture is taken anew after the layout is loaded again.
    const auto before = editor.GetPicture().pixels;
    UI::Window* panel = nullptr;
    Kelvane::VisitHierarchy(*window->GetContentView(), [&panel](const Kelvane::View& view) {
        // The visit does not stop at a match, so the last view with this key would win if there
        // were several.
        if (view.GetBackingWindow().layoutKey == "AdvancedControls")
            panel = &view.GetBackingWindow();
    });
    ASSERT_TRUE(panel);
    panel->ReloadLayout();
    Draw("ReverbDetailsAgain");
    // Compared inside EXPECT_TRUE, which keeps the pixels out of the message when they differ.
    EXPECT_TRUE(editor.GetPicture().pixels == before);
    EXPECT_TRUE(Find<Kelvane::ScrollGauge>("Adjusts the hall reverb's size."));

    // A slider that is made longer in the layout gets a longer track.
    const auto slider = Find<Kelvane::Slider>("Higher values keep the medium size reverb brighter.");
    sections[1].bypass->Set(false);
    GetValues().GetEnumParam("dsp.Reverb.ReverbTailOneDampingFactor")->Set(0);
    // The slider's parent gets the new width, and the container around it has to grow as well, to
    // 108, to have room for the 102.
    slider->GetParent()->GetFlex().SetWidth(102);
    slider->GetParent()->GetParent()->GetFlex().SetWidth(108);
    Draw("LongerSlider");
    const auto& track = slider->GetDrawnSlider();
    const auto getPixel = [&](float x) {
        const Kelvane::Point at = track.GetOriginInWindow() + Kelvane::Point{x, track.GetBounds().height / 2};
        // Positions are in the window's units and are doubled for the picture, which has a scale
        // of 2.
        return editor.GetPicture().GetPixel(static_cast<int>(2 * at.x), static_cast<int>(2 * at.y));
    };
    const float length = track.GetBounds().width;
    EXPECT_EQ(length, 102);
    // Compares a place near the new end with the middle, at 90 and 51 for the length of 102. They
    // look alike only if the track is painted along its new length and not merely measured so.
    EXPECT_EQ(getPixel(length - 12), getPixel(length / 2));
}

// One gauge serves both ways of setting the pre-delay. The sync switch exchanges its controller,
// the free time for the note, so what the gauge edits depends on the switch. The first check
// relies on the switch being off in a new instance.
TEST_F(ReverbPanelsTest, PreDelayFollowsTheTempo) {
    auto& values = GetValues();
    auto* const sync = values.GetBoolParam("dsp.Reverb.HostSyncPreDelayEnabled");
    auto* const note = values.GetEnumParam("dsp.Reverb.HostSyncPreDelay");
    auto* const time = values.GetFloatParam("dsp.Reverb.PreDelay");
    auto* const bypass = values.GetBoolParam("dsp.Shaper.Bypass");
    const auto view = Kelvane::MakeView<PreReverbControlsView>(Kelvane::Rect{0, 0, 177, 90});
    view->ConnectControllers(bypass, values.GetFloatParam("dsp.Shaper.Amount"), sync, note, time);
    Show(view);
    Draw("PreReverbControls");
    const auto preDelay = Find<Kelvane::ScrollGauge>("Adjusts the time before which the reverb begins.");
    EXPECT_EQ(preDelay->GetController(), Kelvane::EnumOrFloatController(time));
    Click("Synchronizes Pre-Delay to the BPM of the DAW.");
    EXPECT_TRUE(sync->GetValue());
    EXPECT_EQ(preDelay->GetController(), Kelvane::EnumOrFloatController(note));

    const auto smoothing = Find<Kelvane::ScrollGauge>("Smooths out the reverb tail.");
    // Read before the click, so the test holds whichever state a new instance starts with.
    const bool wasBypassed = bypass->GetValue();
    EXPECT_EQ(smoothing->IsEnabled(), !wasBypassed);
    Click("Enables/disables processing through the smoothing module.");
    EXPECT_EQ(smoothing->IsEnabled(), wasBypassed);
}

// Loads the layout into a bare pane, with no code that connects the sliders. They can get their
// parameters only through the keys that the fixture has registered on the canvas.
TEST_F(ReverbPanelsTest, TheLayoutOfTheOutputIsBound) {
    const auto pane = Kelvane::MakeView<Kelvane::Pane>(Kelvane::Rect{0, 0, 177, 170});
    Show(pane);
    ASSERT_TRUE(pane->GetBackingWindow().LoadLayout("Layout_GlobalControls"));
    const std::pair<const char*, const char*> sliders[] = {{"Dry/Wet Slider", "DryWetMix"},
                                                           {"Output Gain Slider", "OutputGain"}};
    for (const auto& [identifier, param] : sliders) {
        const auto slider = Kelvane::FindDescendantWithIdentifier<Kelvane::Slider>(*pane, identifier);
        ASSERT_TRUE(slider) << identifier;
        EXPECT_EQ(slider->GetController(), Kelvane::EnumOrFloatController(GetValues().GetFloatParam(
                                               std::string("dsp.OutputElement.") + param)));
    }
    Draw("GlobalControls");
}

} // namespace

} // namespace OrvelReverb
