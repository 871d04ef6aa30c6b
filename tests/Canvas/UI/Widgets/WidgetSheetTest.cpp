// Every control in each state that the user can bring it into, on one sheet.
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"
#include "Canvas/UI/Widgets/Buttons/SimpleCheckBox.h"
#include "Canvas/UI/Widgets/Buttons/SimplePushButton.h"
#include "Canvas/UI/Widgets/Color/RGBASlider.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Entry/ScrubText.h"
#include "Canvas/UI/Widgets/Entry/SimpleEdit.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/Widgets/Menu/ContextMenu.h"
#include "Canvas/UI/Widgets/Scrolling/SimpleScrollBar.h"
#include "Canvas/UI/Widgets/Sliders/SimpleSliderGroup.h"
#include "Canvas/UI/Widgets/Texts/Legend.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/SimpleToolTip.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Controller/BoolParamMemory.h"

namespace UI {
namespace {

// In units before scaling; pixel counts multiply it by the test's parameter.
constexpr Size cell{180, 76};
// A state's place in this string is its column on the sheet. Rest has to come first, because the
// other states are compared with it.
constexpr std::string_view states = " hpdf"; // at rest, hovered, pressed, disabled and focused

struct Control {
    // Creates the control in the given frame. It runs once for every state, so it has to build a
    // fresh control on each call.
    std::function<Window*(Frame*)> make;
    // A state that is missing here is still drawn, but not compared, so it may differ or not.
    std::string_view changes; // the states that have to look different from the first
};

// The parameter is the scale of the picture.
class WidgetSheetTest : public WidgetFixture, public testing::WithParamInterface<int> {
protected:
    using Picture = std::vector<std::uint32_t>;

    // Draws one control in one state and returns the pixels of its cell. A new host window for
    // each picture keeps focus, capture or hovering from reaching the next one.
    Picture Draw(const Control& control, char state) {
        FakeHostWindow host(canvas.get(), "Host", nullptr, nullptr);
        host.scale = static_cast<float>(GetParam());
        host.Create(nullptr, "", Rect::At({}, cell), false, true, {}, false);
        Frame& shown = *host.GetFrame();
        shown.backgroundColor = 0xFF7A8086;
        shown.contentReady = true;
        Window& window = *control.make(&shown);
        // Moves the control away from the corner but keeps the size it was made with. This leaves
        // room for labels and the focus ring, and keeps the cell's first pixel free as a sample of
        // the background.
        window.SetWindowRect(30, 24, window.GetWidth(), window.GetHeight());
        const Point middle = window.GetPosition() + Point{window.GetWidth() / 2, window.GetHeight() / 2};
        // The mouse position is the same in all states; what tells them apart is the message or
        // call below. At rest there is none.
        platform.mouse = middle;
        if (state == 'h')
            shown.deliverMouseMessageToPoint(MouseMessage::Move, middle, 0, 0, 0);
        else if (state == 'p')
            shown.deliverMouseMessageToPoint(MouseMessage::LeftDown, middle, InputFlag::LeftButton, 0, 0);
        else if (state == 'd')
            window.SetEnabled(false);
        else if (state == 'f') {
            shown.SetFocus(&window);
            // The focus alone is not enough for the picture: the ring is asked for separately.
            shown.ShowFocusRing();
        }
        shown.RenderNow(Rect::At({}, cell));
        const auto buffer = host.GetDrawContext()->GetPixelBuffer();
        Picture picture;
        // Copies row by row, since the rows of the buffer need not lie directly behind one
        // another.
        for (int y = 0; y < cell.m_yHeight * GetParam(); ++y)
            picture.insert(picture.end(), buffer->GetRow(y), buffer->GetRow(y) + cell.m_xWidth * GetParam());
        return picture;
    }
};

// Two of the makers refer to the caller's parameter, so it has to outlive the returned list.
std::vector<Control> GetButtons(Controller::BoolParam& on) {
    return {
        {[](Frame* f) { return new SimplePushButton(f, nullptr, "", "Simple", "Label"); }, "pdf"},
        {[](Frame* f) { return new PushButton(f, nullptr, "", {.caption = "Push"}); }, "df"},
        {[&](Frame* f) { return new SimpleCheckBox(f, nullptr, "", "Simple", &on); }, "d"},
        {[&](Frame* f) { return new CheckBox(f, nullptr, "", "Check", &on); }, "df"},
        {[](Frame* f) { return new RadioButton(f, nullptr, "", "Radio"); }, "df"},
    };
}

std::vector<Control> GetEntries() {
    std::vector<Control> entries{
        {[](Frame* f) {
             auto* scrub = new ScrubText(f, nullptr, "");
             scrub->showDottedUnderline = true;
             return scrub;
         },
         "df"},
        {[](Frame* f) {
             auto* box = new ComboBox(f, nullptr, "", "Box");
             box->SetItems({"Hall", "Plate"});
             box->SetSelectedIndex(0);
             return box;
         },
         "df"},
    };
    // Pairs each border style with another justification, so three edits cover three values of
    // both.
    for (const auto& [style, justification] : {std::pair(BorderStyle::Outline, Justification::Left),
                                               {BorderStyle::ShadowFromTop, Justification::Center},
                                               {BorderStyle::RoundedRect, Justification::Right}})
        entries.push_back({[=](Frame* f) {
                               auto* edit = new SimpleEdit(f, nullptr, "", "12.5 dB");
                               edit->justification = justification;
                               edit->SetProperty<BorderStyle>("Border Type", style);
                               return edit;
                           },
                           "df"});
    return entries;
}

// The groups have no parameter behind them, so they also show that a control can be drawn and used
// without one.
std::vector<Control> GetSliders() {
    return {
        {[](Frame* f) {
             auto* group = new SimpleSliderGroup(f, nullptr, "", "Decay", Orientation::Horizontal);
             group->SetUnitLabelText("s");
             group->SetUnitLabelOffset({30, 0});
             return group;
         },
         "pdf"},
        {[](Frame* f) {
             auto* group = new SimpleSliderGroup(f, nullptr, "", "Pre\nDelay", Orientation::Vertical);
             // Puts the two-line label to the right of the narrow vertical slider, where the cell
             // has room for it.
             group->SetLabelOffset({45, 0});
             group->SetWindowRect(0, 0, 20, 34);
             return group;
         },
         "df"},
        {[](Frame* f) {
             auto* group = new RGBASliderGroup(f, nullptr, "", ColorChannel::Alpha, nullptr);
             group->SetWindowRect(0, 0, 100, 20);
             group->SetShownColor(0xFF3080E0);
             return group;
         },
         "pdf"},
        {[](Frame* f) {
             auto* bar = new SimpleScrollBar(f, nullptr, "", Orientation::Horizontal);
             bar->SetWindowRect(0, 0, 100, 12);
             bar->SetRange({0, 100, 10, 20});
             return bar;
         },
         "p"},
    };
}

std::vector<Control> GetLists() {
    return {
        {[](Frame* f) {
             auto* list = new ListBox(f, nullptr, "");
             list->SetWindowRect(0, 0, 130, 50);
             // The alpha of 0x80 makes the swatch half transparent. The three rows show an item
             // with a swatch, one with a check box and a plain one.
             list->InsertItem("Red")->swatchColor = 0x80FF0000;
             list->InsertItem("Switch")->AttachCheckBox(std::make_shared<Controller::BoolParamMemory>(true));
             list->InsertItem("Other");
             list->SetSelectedIndex(0);
             return list;
         },
         "pf"},
        {[](Frame* f) {
             // The menu is also made the frame's context menu and has to be open to be seen.
             // Draw() then moves it to the same place as any other control.
             f->contextMenu = new ContextMenu(f, nullptr);
             f->contextMenu->AddItem("Copy");
             f->contextMenu->AddItem("Paste");
             f->contextMenu->PopUpAt({});
             return f->contextMenu;
         },
         "h"},
    };
}

// None of these has to change with its state, so the lists of changes are empty. The test still
// demands that they draw something.
std::vector<Control> GetTexts() {
    std::vector<Control> texts{
        {[](Frame* f) {
             return new MultiText(f, nullptr, "", "1. \tA paragraph with an indent", {.color = 0xFFFFFFFF});
         },
         ""},
        {[](Frame* f) {
             auto* legend = new Legend(f, nullptr, "");
             legend->AddItem(0xFFE0503C, "Wet");
             legend->AddItem(0xFF3C9DE0, "Dry");
             // One entry gets a second color and the other is switched off, so both special cases
             // are in one picture.
             legend->GetItems()[0].colors.push_back(0xFFE0C03C);
             legend->GetItems()[1].visibility->Set(false);
             return legend;
         },
         ""},
        {[](Frame* f) {
             auto* tip = new SimpleToolTip(f);
             tip->SetText("A tool tip\nof two lines");
             return tip;
         },
         ""},
    };
    // The same text is drawn with and without the pre-rendered picture, in neighboring rows of the
    // sheet, where a difference is easy to see.
    for (const bool usesPicture : {false, true})
        texts.push_back({[=](Frame* f) {
                             auto* text = new Text(f, nullptr, "", "Text", {.font = 2u});
                             text->SetWindowRect(0, 0, 110, 24);
                             text->SetProperty<unsigned>("Drop Shadow Color", 0xFF0060FF);
                             text->SetProperty<HAlignment>("HAlignment", HAlignment::Center);
                             text->SetBackgroundColor(0xFF304050, 3);
                             text->usePreRenderedText = usesPicture;
                             return text;
                         },
                         ""});
    return texts;
}

// Builds the sheet control by control, five cells to a row, and checks the cells on the way. The
// picture is written even if checks have failed, because EXPECT does not end the test, so a
// failure can be looked at.
TEST_P(WidgetSheetTest, ShowsEveryState) {
    Controller::BoolParamMemory on(true);
    const std::size_t width = static_cast<std::size_t>(cell.m_xWidth * GetParam()), columns = states.size();
    Picture sheet;
    for (const auto& controls : {GetButtons(on), GetEntries(), GetSliders(), GetLists(), GetTexts()})
        for (const Control& control : controls) {
            // The row in the messages is a pixel row of the sheet, not the number of the control:
            // at scale 1 the second control starts at row 76.
            const std::size_t start = sheet.size(), row = start / (width * columns);
            Picture atRest;
            for (std::size_t column = 0; column < columns; ++column) {
                const Picture picture = Draw(control, states[column]);
                // The first column makes room for the whole row of cells. For the others the size
                // is the same and nothing changes.
                sheet.resize(start + picture.size() * columns);
                // Puts the cell's lines in between those of its neighbors. At scale 1 the second
                // line of column 2 has i = 180 and goes to start + 180 * 5 + 2 * 180 = start +
                // 1260.
                for (std::size_t i = 0; i < picture.size(); i += width)
                    std::copy_n(&picture[i], width, &sheet[start + i * columns + column * width]);
                if (column == 0) {
                    atRest = picture;
                    // If every pixel equals the first one, the control has drawn nothing.
                    EXPECT_NE(std::ranges::count(picture, picture[0]), std::ssize(picture)) << "row " << row;
                }
                const bool changes = control.changes.find(states[column]) != std::string_view::npos;
                EXPECT_FALSE(changes && picture == atRest) << "row " << row << ", state " << states[column];
            }
        }
    const int sheetWidth = static_cast<int>(width * columns);
    TestSupport::WritePicture(
        "widgets@" + std::to_string(GetParam()),
        {sheet.data(), sheetWidth, static_cast<int>(sheet.size()) / sheetWidth, sheetWidth});
}

INSTANTIATE_TEST_SUITE_P(Scales, WidgetSheetTest, testing::Values(1, 2));

} // namespace
} // namespace UI
