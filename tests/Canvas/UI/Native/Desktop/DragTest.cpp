/*
 * Checks drags in both directions. Outgoing ones start at the host window, which gathers the
 * contents from a DragSource or a file path and hands them to the desktop, whose prepared answer
 * inspects them. Incoming ones are played to the view as DragOver, DragLeave and Drop, and end at
 * a window that accepts their types or, for files, at the signals of the host window.
 */
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Native/DragInfo.h"
#include "Canvas/UI/Native/DragSource.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/Pasteboard.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace UI::Native {
namespace {

using Contents = Platform::Pasteboard::Contents;
using Lines = std::vector<std::string>;

Platform::Pasteboard::Bytes ToBytes(const std::string& text) { return {text.begin(), text.end()}; }

// Writes down what reaches it, so that a test can compare the whole sequence of calls.
class Target final : public Window {
public:
    Target(Frame& windowFrame, std::set<String> types) : Window(&windowFrame, nullptr, "Target") {
        SetWindowRect(0, 0, 50, 50);
        SetAcceptedDragTypes(std::move(types));
    }

    unsigned OnDragOver(Point at, DragInfo& drag) override {
        lines.push_back("over " + std::to_string(at.m_x));
        // The base class decides by the accepted types, so this override only listens.
        return Window::OnDragOver(at, drag);
    }

    void OnDragLeave() override { lines.push_back("leave"); }

    bool OnDrop(Point, DragInfo& drag) override {
        String text = "none";
        // Lists all types the drag offers, also those the window hasn't asked for, as long as they
        // can be read as text.
        for (const String& type : drag.GetTypes())
            if (drag.GetString(type, text))
                lines.push_back(type.GetBytes() + "=" + text.GetBytes());
        return takesDrops;
    }

    Lines lines;
    bool takesDrops = true;
};

TEST(Drags, OfferTheDataOfTheirSource) {
    TestSupport::Editor editor;
    DragSource source;
    source.operations = 0x7;
    // Text and data are both offered under "String", and the text has to win: the byte 1 appears
    // nowhere in the contents expected below. "Nothing" has an empty function and is left out.
    source.textProviders["String"] = [] { return String("text"); };
    source.dataProviders["String"] = [](auto& data) { data = {1}; };
    source.dataProviders["Preset"] = [](auto& data) { data = {1, 2}; };
    source.dataProviders["Nothing"] = {};
    Lines events;
    Tracker tracker;
    source.DragBegan.Connect(tracker, [&](Point) { events.push_back("began"); });
    source.DragEnded.Connect(tracker, [&](Point at, unsigned operation) {
        events.push_back("ended " + std::to_string(at.m_x) + " " + std::to_string(operation));
    });
    // The answer has to be in place before StartDrag, which asks for it at once.
    editor.GetDesktop().WillAnswer([](const Platform::DragSpec& drag) -> Platform::DragResult {
        EXPECT_EQ(drag.contents, (Contents{{Platform::Pasteboard::plainText, ToBytes("text")},
                                           {"com.quellmark.datatype.Preset", {1, 2}}}));
        EXPECT_EQ(drag.operations, 7u);
        // This call is what leads to DragBegan, while DragEnded takes its point and operation from
        // the result returned below, hence "ended 30 2".
        drag.began({});
        return {.started = true, .operation = 2, .at = {30, 40}};
    });
    editor.GetHostWindow().StartDrag(source);
    EXPECT_EQ(events, (Lines{"began", "ended 30 2"}));

    editor.GetDesktop().WillAnswer([](const Platform::DragSpec& drag) -> Platform::DragResult {
        // A path becomes a file address with its space written as %20 and a line end of two
        // characters.
        EXPECT_EQ(drag.contents, (Contents{{"text/uri-list", ToBytes("file:///a%20b\r\n")}}));
        return {};
    });
    editor.GetHostWindow().DragFile("/a b", {}, DIBSection(), {});
}

TEST(Drags, ReachTheWindowThatWantsThem) {
    TestSupport::Editor editor;
    auto* const target = new Target(editor.GetFrame(), {"String", "Preset"});
    auto& view = editor.GetView();
    const Contents text{{Platform::Pasteboard::plainText, ToBytes("hello")}};
    const Contents preset{{"com.quellmark.datatype.Preset", ToBytes("p")}, {"image/png", ToBytes("i")}};
    EXPECT_EQ(view.DragOver({5, 5}, text), 1u);
    EXPECT_EQ(view.DragOver({6, 5}, text), 1u);
    EXPECT_EQ(view.DragOver({90, 90}, text), 0u);
    EXPECT_EQ(view.DragOver({7, 5}, preset), 1u);
    EXPECT_TRUE(view.Drop({7, 5}, preset));
    // The move to 5 that enters the target is accepted but leaves no line, so the list begins with
    // 6. On the drop the editor's own type is back to its short name, while the foreign one keeps
    // its full name.
    EXPECT_EQ(target->lines, (Lines{"over 6", "leave", "over 7", "Preset=p", "image/png=i"}));

    // The next drag starts over, and its exit doesn't reach the target of the last one.
    target->lines.clear();
    EXPECT_EQ(view.DragOver({90, 90}, text), 0u);
    view.DragLeave();
    EXPECT_TRUE(target->lines.empty());
    // The target lies under this point, but it doesn't accept pictures.
    EXPECT_EQ(view.DragOver({5, 5}, {{"image/png", {}}}), 0u);
}

TEST(Drags, OfFilesGoToTheHostWindow) {
    TestSupport::Editor editor;
    auto& hostWindow = editor.GetHostWindow();
    auto& view = editor.GetView();
    Lines events;
    Tracker tracker;
    hostWindow.FileDragMoved.Connect(tracker, [&](const Point&) { events.push_back("moved"); });
    hostWindow.DragExited.Connect(tracker, [&] { events.push_back("exited"); });
    hostWindow.FilesDropped.Connect(tracker, [&](const std::vector<String>& files) {
        for (const String& file : files)
            events.push_back(file.GetBytes());
    });
    const Contents files{{"text/uri-list", ToBytes("file:///one\r\nfile:///two\r\n")}};
    EXPECT_EQ(view.DragOver({1, 1}, files), 0u); // nobody asked for files
    EXPECT_TRUE(events.empty());

    // From here on the host window takes files anywhere in the frame, with no child window
    // involved.
    hostWindow.AcceptFileDrops();
    EXPECT_EQ(view.DragOver({1, 1}, files), 1u);
    view.DragLeave();
    EXPECT_EQ(events, (Lines{"moved", "exited"}));
    events.clear();
    // A drop follows a DragOver, as on a real desktop, so "moved" comes before the paths.
    view.DragOver({1, 1}, files);
    EXPECT_TRUE(view.Drop({1, 1}, files));
    EXPECT_EQ(events, (Lines{"moved", "/one", "/two"}));

    // A source that allows nothing but moving its files is turned away, both on the way and at the
    // drop.
    EXPECT_EQ(view.DragOver({1, 1}, files, Platform::DragOperations::Move), 0u);
    EXPECT_FALSE(view.Drop({1, 1}, files, Platform::DragOperations::Move));
    // While the frame's input is blocked, even files that were welcome before are refused.
    editor.GetFrame().inputBlockCount = 1;
    view.DragOver({1, 1}, files);
    EXPECT_FALSE(view.Drop({1, 1}, files));
}

} // namespace
} // namespace UI::Native
