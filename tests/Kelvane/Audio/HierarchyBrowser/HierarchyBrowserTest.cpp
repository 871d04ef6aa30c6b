/*
 * Leads a HierarchyBrowser through a small tree in memory and reads back the labels of its
 * buttons. MemoryProvider answers for the directories and Selection for the chosen leaf; both can
 * be changed behind the browser's back, after which their signals must bring it up to date. Many
 * tests call its buttons directly, while those about keys and focus put it into the window of the
 * fixture and go through the editor. Rows may be replaced by any change, so tests find them anew
 * by text or position unless they mean to compare the objects.
 */
#include "Kelvane/Audio/HierarchyBrowser/HierarchyBrowser.h"

#include "Kelvane/Button.h"
#include "Kelvane/ScrollView.h"
#include "Kelvane/ShownWindow.h"
#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

namespace KelvaneAudio {

namespace {

using namespace VyxBase::Hierarchy;

// Lists directories by path, with "/" after the name of each directory.
class MemoryProvider final : public Provider {
public:
    // No value means that the directory doesn't exist, while an empty list means that it exists
    // and holds nothing, as with "Rooms/". The root has the empty path, since a "/" is added only
    // after a name.
    std::optional<EntryList> GetEntries(const DirectoryPath& directory) override {
        ++listings;
        std::string path;
        for (const auto& name : directory)
            path += name + "/";
        const auto found = directories.find(path);
        if (found == directories.end())
            return {};
        EntryList entries;
        for (const std::string& name : found->second) {
            // Names must not be empty, as back() needs a character. The mark is cut off, so the
            // browser gets "Halls" and not "Halls/".
            if (name.back() == '/')
                entries.push_back(Directory{name.substr(0, name.size() - 1)});
            else
                entries.push_back(Leaf{name});
        }
        return entries;
    }

    Connectable<>& GetChangedSignal() override { return changed; }

    std::map<std::string, std::vector<std::string>> directories{
        {"", {"Halls/", "Init", "Rooms/"}},
        {"Halls/", {"Large Hall", "Old/", "Small Hall"}},
        {"Halls/Old/", {"Cathedral"}},
        {"Rooms/", {}},
    };
    Signal<> changed;
    int listings = 0;
};

class Selection final : public HierarchySelectionDelegate {
public:
    Controller::ValueReporter<std::optional<LeafPath>>* GetSelectedLeaf() override { return &leaf; }

    Controller::ValueReporter<bool>* GetSelectionModified() override { return &modified; }

    void SelectLeaf(const LeafPath& chosen) override {
        // Counted before the value is set, because setting it runs the listeners, and these may do
        // anything, even drop the browser.
        ++choices;
        leaf.Set(chosen);
    }

    Controller::Param<std::optional<LeafPath>> leaf{
        Controller::MakeParamMemoryStorage<std::optional<LeafPath>>({})};
    Controller::Param<bool> modified{Controller::MakeParamMemoryStorage(false)};
    int choices = 0;
};

class HierarchyBrowserTest : public Kelvane::ShownWindow {
protected:
    // What stands in the header or in the list, with "|" between.
    std::string GetTexts(const std::string& part) const {
        std::string texts;
        // Buttons without a text are left out, so the result lists just what can be read.
        for (const auto& button : GetButtons(part == "header"))
            if (const std::string& text = button->GetLabel().GetText(); !text.empty())
                texts += text + "|";
        return texts;
    }

    void Click(const std::string& part, const std::string& text) const {
        // The list holds shared pointers, so the button lives through its own click even if that
        // makes new rows or ends the browser. The search stops there, as the remaining buttons may
        // be outdated.
        for (const auto& button : GetButtons(part == "header"))
            if (button->GetLabel().GetText() == text) {
                button->MouseEntered(Kelvane::MouseInput({}, {}));
                button->MouseDown(Kelvane::MouseInput({}, {}));
                button->MouseUp(Kelvane::MouseInput({}, {}));
                return;
            }
        ADD_FAILURE() << "no " << text;
    }

    std::vector<std::shared_ptr<Kelvane::Primitive::Button>> GetButtons(bool ofHeader) const {
        std::vector<std::shared_ptr<Kelvane::Primitive::Button>> buttons;
        // The header is the first child of the browser and the list is the second; buttons are
        // found at any depth below.
        Kelvane::VisitHierarchy(*browser->GetChildren()[ofHeader ? 0 : 1], [&](Kelvane::View& view) {
            if (auto* button = dynamic_cast<Kelvane::Primitive::Button*>(&view))
                buttons.push_back(
                    std::static_pointer_cast<Kelvane::Primitive::Button>(button->shared_from_this()));
        });
        return buttons;
    }

    MemoryProvider provider;
    const std::shared_ptr<Selection> selection = std::make_shared<Selection>();
    std::shared_ptr<HierarchyBrowser> browser =
        Kelvane::MakeView<HierarchyBrowser>(Kelvane::Rect{0, 0, 260, 160});
};

TEST_F(HierarchyBrowserTest, LeadsThroughTheTree) {
    EXPECT_EQ(GetTexts("header"), "");
    browser->SetProvider(&provider);
    EXPECT_EQ(GetTexts("header"), "Root|");
    EXPECT_EQ(GetTexts("list"), "Halls|Init|Rooms|");
    Click("list", "Halls");
    Click("list", "Old");
    EXPECT_EQ(GetTexts("header"), "Root|Halls|Old|");
    EXPECT_EQ(GetTexts("list"), "Cathedral|");
    // Choosing the directory that is open must neither leave it nor lengthen the path.
    Click("header", "Old"); // is shown already
    EXPECT_EQ(GetTexts("list"), "Cathedral|");
    Click("header", "Halls");
    EXPECT_EQ(GetTexts("list"), "Large Hall|Old|Small Hall|");
    Click("header", "Root");
    Click("list", "Rooms");
    EXPECT_EQ(GetTexts("header"), "Root|Rooms|");
    EXPECT_EQ(GetTexts("list"), "");
    // A new name for the root shows at once and leaves the current directory open.
    Kelvane::SetProperty<HierarchyBrowserProperties::RootFolderName>(*browser, "Presets");
    EXPECT_EQ(GetTexts("header"), "Presets|Rooms|");
    browser->SetProvider(nullptr);
    EXPECT_EQ(GetTexts("header") + GetTexts("list"), "");
}

TEST_F(HierarchyBrowserTest, FollowsChangesOfTheTree) {
    browser->SetProvider(&provider);
    browser->GetCurrentPath().Set(DirectoryPath{"Halls", "Old"});
    provider.directories["Halls/Old/"].push_back("Chapel");
    provider.changed.Emit();
    EXPECT_EQ(GetTexts("list"), "Cathedral|Chapel|");
    // Kept to compare the objects themselves: a signal without a real change must leave the rows
    // as they are, not replace them with equal ones.
    const auto rows = GetButtons(false);
    provider.changed.Emit();
    EXPECT_EQ(GetButtons(false), rows);
    provider.directories.erase("Halls/Old/");
    provider.changed.Emit();
    // The open directory has gone, and the browser returns to the root, not to "Halls", which
    // still exists.
    EXPECT_EQ(GetTexts("header"), "Root|");
    provider.directories.clear();
    // Nothing was emitted this time, so Refresh() has to find out by itself that even the root
    // can't be listed.
    browser->Refresh();
    EXPECT_EQ(GetTexts("header") + GetTexts("list"), "");

    MemoryProvider other;
    browser->SetProvider(&other);
    browser->GetCurrentPath().Set(DirectoryPath{"Halls"});
    // Taken after the change of provider. The old one must not be asked again, neither for its own
    // signal nor when a path is set.
    const int listings = provider.listings;
    provider.changed.Emit();
    browser->GetCurrentPath().Set(DirectoryPath{"Halls"});
    EXPECT_EQ(provider.listings, listings);
    EXPECT_EQ(GetTexts("list"), "Large Hall|Old|Small Hall|");
    // The local provider is destroyed before the browser of the fixture, so the browser has to let
    // go of it here.
    browser->SetProvider(nullptr);
}

TEST_F(HierarchyBrowserTest, ShowsAndChangesTheSelection) {
    browser->SetProvider(&provider);
    selection->leaf.Set(LeafPath{{"Halls"}, "Small Hall"});
    // The leaf was chosen before the delegate is set, and the browser opens its directory at once.
    browser->SetSelectionDelegate(selection);
    EXPECT_EQ(GetTexts("header"), "Root|Halls|");
    Click("list", "Small Hall"); // is selected already
    EXPECT_EQ(selection->choices, 0);
    selection->modified.Set(true);
    EXPECT_EQ(GetTexts("list"), "Large Hall|Old|*Small Hall|");
    // A modified leaf can be chosen again, unlike the unmodified one above. This click and the
    // next make the two choices.
    Click("list", "*Small Hall");
    Click("list", "Large Hall");
    EXPECT_EQ(selection->choices, 2);
    // The star follows the selection because modified is still true.
    EXPECT_EQ(GetTexts("list"), "*Large Hall|Old|Small Hall|");
    browser->SetSelectionDelegate(nullptr);
    EXPECT_EQ(GetTexts("list"), "Large Hall|Old|Small Hall|");
    // Without a delegate a click on a leaf has no effect, and the next line shows that a later
    // change of the old selection doesn't move the browser.
    Click("list", "Large Hall");
    selection->leaf.Set(LeafPath{{}, "Init"});
    EXPECT_EQ(GetTexts("header"), "Root|Halls|");
    // Only the fixture holds the delegate now: the browser has kept no reference.
    EXPECT_EQ(selection.use_count(), 1);
}

// Each of these makes new rows.
TEST_F(HierarchyBrowserTest, LeavesTheKeysAtARowThatChangesItsLook) {
    window->GetContentView()->AddChild(browser);
    browser->SetProvider(&provider);
    browser->SetSelectionDelegate(selection);
    browser->GetCurrentPath().Set(DirectoryPath{"Halls"});
    UI::Frame& frame = editor.GetFrame();
    // Compares windows but returns the label, because the row that has the keys may be a new
    // object with the same name. An empty text means that no row has them.
    const auto getRowWithKeys = [&] {
        for (const auto& button : GetButtons(false))
            if (&button->GetBackingWindow() == frame.GetFocusWindow())
                return button->GetLabel().GetText();
        return std::string();
    };
    const auto click = [&](std::size_t row) {
        // New rows have no place until they are laid out, and the click needs their position.
        editor.GetPicture(); // lays out the rows
        const UI::Rect place = GetButtons(false)[row]->GetBackingWindow().GetFrameRect();
        editor.GetView().Click({place.left + 9, place.top + 9});
    };
    editor.GetView().TakeKeys();
    frame.SetFocus(&GetButtons(false).back()->GetBackingWindow());
    editor.GetView().Press(Platform::KeyCharacters::Enter);
    EXPECT_EQ(getRowWithKeys(), "Small Hall");
    // However late the change comes, the keys must pass to the new row, since Enter had been
    // pressed on the old one.
    editor.Advance(5000); // the user listens
    selection->modified.Set(true);
    EXPECT_EQ(getRowWithKeys(), "*Small Hall");
    editor.GetView().Show(false); // the user starts the music in the host's window
    // The row is replaced while the window is hidden. The keys must still return to its successor
    // when the window comes back.
    selection->modified.Set(false);
    editor.GetView().Show(true);
    editor.GetView().TakeKeys();
    EXPECT_EQ(getRowWithKeys(), "Small Hall");
    selection->modified.Set(true);
    // After a click the keys are free for the host.
    click(0);
    EXPECT_EQ(getRowWithKeys(), "");
    selection->modified.Set(false);
    // "Large Hall" is selected and unmodified, so this click chooses nothing and makes no new
    // rows. The keys stay until the next change replaces the row.
    click(0);
    EXPECT_EQ(getRowWithKeys(), "Large Hall"); // there was nothing to do
    selection->modified.Set(true);
    EXPECT_EQ(getRowWithKeys(), "");
    frame.SetFocus(&GetButtons(false).back()->GetBackingWindow());
    // Another directory has other rows, so the keys are not passed on even though a row had them.
    browser->GetCurrentPath().Set(DirectoryPath{});
    EXPECT_EQ(getRowWithKeys(), "");
}

TEST_F(HierarchyBrowserTest, MayEndWithAnyChoice) {
    browser->SetProvider(&provider);
    browser->SetSelectionDelegate(selection);
    Tracker tracker;
    // Drops the fixture's reference in the middle of the browser's own click handling, inside
    // SelectLeaf().
    selection->leaf.GetValueSignal().Connect(tracker, [this](const auto&) { browser = nullptr; });
    Click("list", "Init");
    EXPECT_EQ(browser, nullptr);
    // Both signals must find no listener left of the browser that has gone.
    provider.changed.Emit();
    selection->modified.Set(true);
}

TEST_F(HierarchyBrowserTest, BeginsAtTheTopOfEachDirectory) {
    // Both directories get lists of equal length, so the old scroll position would fit the new one
    // and could stay unnoticed.
    provider.directories["Halls/"] = provider.directories["Rooms/"] = std::vector<std::string>(50, "Long");
    browser->SetProvider(&provider);
    const auto getTop = [this] {
        Kelvane::ViewPicture picture(*browser); // lays it out
        return GetButtons(false).front()->GetOriginInWindow().y;
    };
    browser->GetCurrentPath().Set(DirectoryPath{"Halls"});
    const float top = getTop();
    Kelvane::VisitHierarchy(*browser, [](Kelvane::View& view) {
        if (auto* const list = dynamic_cast<Kelvane::ScrollView*>(&view))
            list->ScrollWheel(Kelvane::WheelInput({.deltaY = -100}, {}));
    });
    EXPECT_LT(getTop(), top);
    browser->GetCurrentPath().Set(DirectoryPath{"Rooms"});
    // The same height as before scrolling, although nobody has turned the wheel back.
    EXPECT_EQ(getTop(), top);
}

TEST_F(HierarchyBrowserTest, ScrollsToWhatTabReaches) {
    provider.directories[""] = std::vector<std::string>(50, "Long");
    browser->SetProvider(&provider);
    window->GetContentView()->AddChild(browser);
    editor.GetPicture(); // lays it out
    const auto rows = GetButtons(false);
    const auto getTop = [&](std::size_t row) { return rows[row]->GetOriginInWindow().y; };
    const float top = getTop(0), bottom = browser->GetBounds().height;
    editor.GetView().TakeKeys();
    editor.GetFrame().SetFocus(&rows[29]->GetBackingWindow());
    // Giving a row the focus directly doesn't scroll; moving there with Tab does.
    EXPECT_EQ(getTop(0), top);
    editor.GetView().Press(Platform::KeyCharacters::Tab);
    // Row 30 begins far below the 160 pixels of the browser, so it can be between these limits
    // only if the list has scrolled to it.
    EXPECT_GT(getTop(30), top);
    EXPECT_LT(getTop(30) + rows[30]->GetBounds().height, bottom);

    // The user has turned the wheel, and comes back from the host's window with a click on another row.
    dynamic_cast<Kelvane::ScrollView&>(*rows[0]->GetParent()->GetParent()).ScrollToStart();
    editor.GetView().Show(false);
    editor.GetView().Show(true);
    editor.GetView().TakeKeys();
    EXPECT_EQ(editor.GetFrame().GetFocusWindow(), &rows[30]->GetBackingWindow());
    // The focus returns to row 30 with the window, but the list stays where the user left it.
    // Scrolling now would move the rows away from under the mouse.
    EXPECT_EQ(getTop(0), top);
}

TEST_F(HierarchyBrowserTest, ShortensNamesAndNotArrows) {
    const std::string name(30, 'W');
    // An entry for the deepest directory is enough to open it. Three names of 30 letters on 260
    // pixels would leave less than 3 pixels for each letter, so they have to be shortened.
    provider.directories[name + "/" + name + "/" + name + "/"] = {};
    browser->SetProvider(&provider);
    browser->GetCurrentPath().Set(DirectoryPath{name, name, name});
    Kelvane::ViewPicture(*browser, 2).Write("HierarchyBrowser-long");
    const auto header = browser->GetChildren()[0]->GetChildren();
    const Kelvane::Rect arrow = header[2]->GetFrame();
    EXPECT_GE(arrow.width, 4); // its margins
    // Every second child from here on is an arrow. All must be as wide as the first, which shows
    // that only the names give way.
    for (std::size_t i = 2; i < header.size(); i += 2)
        EXPECT_EQ(header[i]->GetFrame().width, arrow.width);
    EXPECT_LE(header.back()->GetFrame().x + header.back()->GetFrame().width, browser->GetBounds().width);
}

// With WRITE_PICTURES set there is a picture to look at.
TEST_F(HierarchyBrowserTest, DrawsWhatItShows) {
    browser->SetProvider(&provider);
    browser->SetSelectionDelegate(selection);
    selection->leaf.Set(LeafPath{{"Halls"}, "Small Hall"});
    for (const int scale : {1, 2})
        Kelvane::ViewPicture(*browser, scale).Write("HierarchyBrowser@" + std::to_string(scale));
    const Kelvane::ViewPicture picture(*browser);
    // "Small Hall" is the third row, two rows of 18 pixels below the first, and 9 is half a row.
    // At x = 200 the point is to the right of the text.
    EXPECT_EQ(picture.At(200, 33 + 3 + 2 + 2 * 18 + 9), 0x0000FFu); // the selected row
    EXPECT_EQ(picture.At(200, 33 + 3 + 2 + 9), 0u);
    GetButtons(false).front()->MouseEntered(Kelvane::MouseInput({}, {}));
    // A picture keeps the state in which it was taken, so a new one is needed after the mouse has
    // entered.
    EXPECT_EQ(Kelvane::ViewPicture(*browser).At(200, 33 + 3 + 2 + 9), 0x808080u); // the row under the mouse
}

} // namespace

} // namespace KelvaneAudio
