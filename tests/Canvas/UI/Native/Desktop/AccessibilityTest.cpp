// The editor as screen readers find it, on a message bus of its own.
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/Widgets/Scrolling/ScrollView.h"
#include "support/Editor.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <future>
#include <sstream>
#include <string>
#include <vector>

namespace UI {

namespace {

// Standard error is folded into the output, so that a refused call returns its error text like any
// other answer; the last check of the first test searches for one. The call blocks until the
// command has closed its output.
std::string Execute(const std::string& command) {
    std::string output;
    FILE* const pipe = popen((command + " 2>&1").c_str(), "r");
    for (int c = std::fgetc(pipe); c != EOF; c = std::fgetc(pipe))
        output += static_cast<char>(c);
    pclose(pipe);
    return output;
}

using Words = std::vector<std::string>;

// Only those that begin with the letter, if one is given.
Words GetWords(const std::string& text, char first = 0) {
    // Splits at white space, so it suits both an address on a line of its own and the indented
    // replies of dbus-send. The letter sorts a reply by kind: in a list of children, bus names
    // begin with a colon and object paths with a slash.
    Words words;
    std::istringstream stream(text);
    for (std::string word; stream >> word;)
        if (!first || word[0] == first)
            words.push_back(word);
    return words;
}

class AccessibilityTest : public testing::Test {
protected:
    AccessibilityTest() {
        // With --fork the command returns as soon as the bus is up, having printed first the
        // address and then the process id, in the order in which they are read here.
        std::istringstream(Execute("dbus-daemon --session --fork --print-address=1 --print-pid=1")) >>
            address >> daemon;
        // Both the library and the dbus-send processes find the session bus through this variable.
        // The editor member exists by now, but the host windows come later, from Open.
        setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), true);
    }

    ~AccessibilityTest() override {
        // Without a daemon the id is zero, and a signal to process zero would reach the whole
        // process group, the test included.
        if (daemon > 0)
            kill(daemon, SIGTERM);
        unsetenv("DBUS_SESSION_BUS_ADDRESS");
    }

    // The canvas has to allow accessibility before its window is created. The caller owns the
    // window and must let go of it before the fixture ends, as it uses the canvas of the fixture's
    // editor.
    std::unique_ptr<Native::HostWindow> Open() {
        auto& canvas = editor.GetCanvas();
        canvas.accessibilityEnabled = true;
        auto window = Native::GetPlatformSupportFactory().CreateHostWindow(&canvas, "Accessible");
        int parent = 0;
        window->Create(&parent, "", Rect::At(0, 0, 200, 100), false, true, {}, false);
        return window;
    }

    // As another program, which the editor has to answer meanwhile.
    std::string Ask(const std::string& bus, const std::string& service, const std::string& path,
                    const std::string& call) {
        // The command runs on a thread of its own because the answer comes from this very process.
        // If the test thread waited for it idly, nobody would handle the editor's events and the
        // call would get no reply.
        auto answer = std::async(std::launch::async, Execute,
                                 "dbus-send " + bus + " --print-reply=literal --dest=" + service + ' ' +
                                     path + ' ' + call);
        // Looks for the answer every 5 milliseconds and lets the editor work in between.
        while (answer.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready)
            editor.RunEvents();
        return answer.get();
    }

    std::string address;
    pid_t daemon = 0;
    TestSupport::Editor editor;
};

TEST_F(AccessibilityTest, TellsScreenReadersOfItsControls) {
    const std::string properties = "org.freedesktop.DBus.Properties.";
    const auto window = Open(); // before anybody listens
    // Screen readers announce themselves by setting this property. The window is open already, so
    // it has to notice the change and can't rely on a look at the start.
    Ask("--session", "org.a11y.Bus", "/org/a11y/bus",
        properties + "Set string:org.a11y.Status string:IsEnabled variant:boolean:true");
    // The accessibility bus is separate from the session bus, and its address has to be asked for.
    // All further questions go there.
    const std::string bus =
        "--bus=" +
        GetWords(Ask("--session", "org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus.GetAddress")).front();

    Frame* const frame = window->GetFrame();
    auto* const group = new Window(frame, nullptr, "Settings");
    new PushButton(frame, group, "Play Button");
    auto* const box = new CheckBox(frame, group, "Loop Button", "Loop");
    ComboBox combo(frame, group, "Mode ComboBox");
    combo.SetItems({"Hall", "Plate"});
    auto* const list = new ListBox(frame, nullptr, "Presets ListBox");
    list->SetWindowRect(0, 0, 100, 100);
    for (const char* const row : {"One", "Two"})
        list->InsertItem(row);

    const std::string top = "/org/a11y/atspi/accessible/root";
    const auto programs =
        GetWords(Ask(bus, "org.a11y.atspi.Registry", top, "org.a11y.atspi.Accessible.GetChildren"), ':');
    ASSERT_EQ(programs.size(), 1u);
    // The sole program in the registry is this one, so its bus name serves for all questions
    // below.
    const auto ask = [&](const std::string& path, const std::string& call) {
        return Ask(bus, programs[0], path, "org.a11y.atspi." + call);
    };
    const auto getChildren = [&](const std::string& path) {
        return GetWords(ask(path, "Accessible.GetChildren"), '/');
    };
    // The value comes last in the reply, after the word for its variant. Taking the last word
    // works only for values of one word: of "Loop Button" just "Button" would be left.
    const auto get = [&](const std::string& path, const std::string& interface, const std::string& name) {
        return GetWords(Ask(bus, programs[0], path,
                            properties + "Get string:org.a11y.atspi." + interface + " string:" + name))
            .back();
    };
    const auto getName = [&](const std::string& path) { return get(path, "Accessible", "Name"); };

    const auto frames = getChildren(top);
    ASSERT_EQ(frames.size(), 1u);
    // The list box itself doesn't appear: its rows "One" and "Two" follow the group as parts 1 and
    // 2.
    const auto parts = getChildren(frames[0]);
    ASSERT_EQ(parts.size(), 3u); // the rows stand beside the group
    EXPECT_EQ(getName(parts[0]), "Settings");
    EXPECT_EQ(getName(parts[2]), "Two");
    // The check box is number 2 here, which its own GetIndexInParent has to confirm below, and the
    // combo box is number 3.
    const auto controls = getChildren(parts[0]);
    ASSERT_EQ(controls.size(), 4u); // with the check box's label
    EXPECT_EQ(getName(controls[0]), "Play");
    EXPECT_EQ(getName(controls[2]), "Loop");
    EXPECT_EQ(GetWords(ask(controls[2], "Accessible.GetRoleName")), (Words{"check", "box"}));
    EXPECT_EQ(GetWords(ask(controls[2], "Accessible.GetIndexInParent")), (Words{"int32", "2"}));

    // An action may have its effect after the reply has gone out, so the events are run once more
    // before the result is checked.
    ask(controls[2], "Action.DoAction int32:0");
    editor.RunEvents();
    EXPECT_TRUE(box->IsChecked());
    ask(parts[2], "Action.DoAction int32:0");
    editor.RunEvents();
    EXPECT_EQ(list->GetSelection(), 1u);
    // With a height of 20 and the first row in view, the second one is hidden, so giving it the
    // focus has to scroll the list down.
    list->SetWindowRect(0, 0, 100, 20); // one row
    list->EnsureItemVisible(0);
    ask(parts[2], "Component.GrabFocus");
    editor.RunEvents();
    EXPECT_GT(list->GetScrollView().GetScrollPosition().m_y, 0);
    // The text is written in lower case on purpose: it has to select the item "Plate", whose own
    // spelling is then read back.
    ask(controls[3], "EditableText.SetTextContents string:plate");
    editor.RunEvents();
    EXPECT_EQ(combo.GetSelectedIndex(), 1u);
    EXPECT_EQ(GetWords(ask(controls[3], "Text.GetText int32:0 int32:-1")), Words{"Plate"});

    // The focus, also that of the open list's items.
    const auto getFocused = [&](const std::string& path) {
        constexpr unsigned focused = 1 << 12;
        // The states come as an array of 32-bit numbers, printed as "array [ uint32 N ...", so the
        // fourth word is the number with the lowest 32 bits.
        const auto words = GetWords(ask(path, "Accessible.GetState"));
        return words.size() > 3 && std::stoul(words[3]) & focused;
    };
    Native::GetPlatformSupportFactory().MakeKeyWindow(window->GetNativeView());
    frame->SetFocus(&combo);
    EXPECT_TRUE(getFocused(controls[3]));
    // The answer has to be set up before the question is asked. It runs while the inline field is
    // open, the only time when the field can be found in the tree, and returns nothing, as a user
    // who cancels.
    editor.GetDesktop().WillAnswer(Platform::MemoryDesktop::TextAnswer([&](const auto&) {
        const auto field = getChildren(frames[0]).back();
        EXPECT_EQ(getName(field), "Mode");
        EXPECT_TRUE(getFocused(field));
        return std::nullopt;
    }));
    String text("any");
    Native::GetPlatformSupportFactory().EditTextInline(*frame, {}, text);
    // The open list is a second window beside the frame. Its items lie one level below its first
    // child, and the focus is on item 1, which was selected by text above.
    combo.OpenPopup({}, false);
    const auto withList = getChildren(top);
    ASSERT_EQ(withList.size(), 2u);
    const auto items = getChildren(getChildren(withList[1]).front());
    ASSERT_EQ(items.size(), 2u);
    EXPECT_TRUE(getFocused(items[1]));
    // Choosing an item also closes the list, so the program is back to one window.
    ask(items[0], "Action.DoAction int32:0");
    editor.RunEvents();
    EXPECT_EQ(combo.GetSelectedIndex(), 0u);
    EXPECT_EQ(getChildren(top).size(), 1u);

    // A screen reader may keep the path of a control that is gone. A question to it must bring an
    // error, not reach the deleted check box.
    delete box;
    EXPECT_NE(ask(controls[2], "Accessible.GetRoleName").find("UnknownMethod"), std::string::npos);
}

TEST_F(AccessibilityTest, OpensTheEditorBesideABusThatKeepsSilent) {
    const int bus = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    // A bind with nothing but the family makes Linux choose a free abstract name, so no file is
    // left behind and parallel runs don't collide.
    sockaddr_un place{.sun_family = AF_UNIX, .sun_path = {}};
    socklen_t size = sizeof place.sun_family; // so that the system finds a name
    ASSERT_EQ(bind(bus, reinterpret_cast<const sockaddr*>(&place), size), 0);
    size = sizeof place;
    getsockname(bus, reinterpret_cast<sockaddr*>(&place), &size);
    ASSERT_EQ(listen(bus, 1), 0);
    // An abstract name starts after a zero byte, and the size counts the family and that byte too.
    // For a name of five characters the size is 8, and 8 - 2 - 1 gives 5.
    const std::string name(place.sun_path + 1, size - sizeof place.sun_family - 1);
    // Connecting succeeds, as the socket listens, but nobody ever accepts or replies. The fixture
    // still ends its own daemon, which it knows by its process id.
    setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:abstract=" + name).c_str(), true);
    const auto start = std::chrono::steady_clock::now();
    // The window lives only until the end of this line, so the time measured includes closing it.
    EXPECT_TRUE(Open()->GetNativeView());
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // the time-out is 25
    close(bus);
}

} // namespace

} // namespace UI
