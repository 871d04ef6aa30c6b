// The keys of design mode.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"

#include <algorithm>

namespace UI {

namespace {

// HandleKey ignores the whole range from shiftKey to optionKey, so 17 is dropped along with the
// two named codes.
constexpr unsigned shiftKey = 16, optionKey = 18, plusKey = 187, minusKey = 189, slashKey = 191,
                   openBracketKey = 219, closeBracketKey = 221;

Native::PlatformSupportFactoryImpl& Platform() { return Native::GetPlatformSupportFactory(); }

using Tool = DesignAid::Tool;

// The start is a frame position, but SetRect takes the item's own coordinates, so the rectangle is
// shifted by the difference. An item with own left 20 and frame left 120, sent to 150, gets an
// offset of 30 and a new left of 50. The start has 64 bits so that callers can add up positions
// without overflow before they limit them.
void MoveTo(DesignItem& item, Axis axis, std::int64_t start) {
    const Rect rect = item.GetRect();
    const auto offset = static_cast<int>(start - GetSpan(GetFrameRect(item), axis).first);
    item.SetRect(rect.Moved(axis == Axis::X ? Point{offset, 0} : Point{0, offset}));
}

int GetLength(DesignItem& item, Axis axis) { return GetSpan(item.GetRect(), axis).GetLength(); }

} // namespace

// One row of the key table. The lambdas in the table capture nothing, which is what lets them
// convert to the plain function pointer here; whatever they need must come through their two
// arguments.
struct Design::KeyCommand {
    // Runs the action on the aid if there is one and otherwise does nothing, so a key command
    // needs no check of its own.
    template <typename Action>
    static void WithAid(const Design& design, Action action) {
        if (design.aid)
            action(*design.aid);
    }

    unsigned key;
    void (*run)(Design& design, unsigned heldKeys); // as in InputFlag
};

// One row of the alignment table in RunPendingCommand: the key, what to measure along which axis,
// and the message that Align shows at the end.
struct Design::Alignment {
    enum Place { First, Last, Centre, Length };

    unsigned key;
    Axis axis;
    Place place;
    const char* message;

    // Measures in frame coordinates, so that items with different parents can be compared. Length
    // leaves the switch and is the value returned after it.
    int Measure(DesignItem& item) const {
        const Span span = GetSpan(GetFrameRect(item), axis);
        switch (place) {
        case First: return span.first;
        case Last: return span.last;
        case Centre: return span.GetCentre();
        case Length: break;
        }
        return span.GetLength();
    }
};

// The table is built at the first call and kept. HandleKey takes the first row whose key matches,
// so a second row for the same key would never run; variants with modifiers must be told apart
// inside the row's function.
const std::vector<Design::KeyCommand>& Design::GetKeyCommands() {
    using InputFlag::Command, InputFlag::Option, InputFlag::Shift;
    constexpr auto deleteSelected = [](Design& design, unsigned) {
        design.DeleteCreatedWindows();
        design.DeleteSelectedGuides();
    };
    // Tab and N go to the next sibling, and Shift turns the direction round.
    constexpr auto selectSibling = [](Design& design, unsigned held) {
        design.SelectSibling(!(held & Shift));
    };
    static const std::vector<KeyCommand> commands{
        {KeyCode::Backspace, deleteSelected},
        {KeyCode::Delete, deleteSelected},
        {KeyCode::Tab, selectSibling},
        {'N', selectSibling},
        {'A', [](Design& design, unsigned held) { design.BeginAlign(held & Shift); }},
        {'B', [](Design& design, unsigned held) { design.ToggleOriginalGeometry(held & Command); }},
        {'C', [](Design& design, unsigned) { design.SelectFirstChild(); }},
        {'D',
         [](Design& design, unsigned held) {
             // With Command this deselects. Without it the forced flag flips, but only while the
             // Aid tool is shown.
             if (held & Command)
                 design.DeselectAll();
             else
                 KeyCommand::WithAid(design, [](DesignAid& aid) {
                     if (aid.IsToolShown(Tool::Aid))
                         aid.forced.Set(!aid.forced.GetValue());
                 });
         }},
        {'E',
         [](Design& design, unsigned) {
             KeyCommand::WithAid(design, [](DesignAid& aid) { aid.TogglePropertyEditor(); });
         }},
        {'F',
         [](Design& design, unsigned held) {
             if (held & Option)
                 KeyCommand::WithAid(design, [](DesignAid& aid) { aid.ToggleLoupeFreeze(); });
             else
                 design.FindWindowByName();
         }},
        {'G', [](Design& design, unsigned) { design.ToggleSnapToGuides(); }},
        {'H', [](Design& design, unsigned) { design.ToggleDesignAidVisible(); }},
        {'I', [](Design& design, unsigned) { design.ToggleCrosshair(); }},
        {'J', [](Design& design, unsigned) { design.DumpWindowTree(); }},
        {'L',
         [](Design& design, unsigned held) {
             if (held & Command)
                 design.ReloadLayout();
         }},
        {'M',
         [](Design& design, unsigned) {
             KeyCommand::WithAid(design, [](DesignAid& aid) { aid.ShowTool(Tool::WindowMaker); });
         }},
        {'P', [](Design& design, unsigned) { design.SelectParent(); }},
        {'R', [](Design& design, unsigned) { design.BeginReparent(design.selection); }},
        {'S',
         [](Design& design, unsigned held) {
             // The argument is true unless Option is held as well. Without Shift the key only
             // starts the spacing command, and a second key picks the kind.
             if (held & Shift)
                 design.SaveSelectionLayout(!(held & Option));
             else
                 design.BeginSpace();
         }},
        {'T',
         [](Design& design, unsigned) {
             KeyCommand::WithAid(design, [](DesignAid& aid) { aid.ShowTool(Tool::WindowTree); });
         }},
        {'Z',
         [](Design& design, unsigned held) {
             // Z without Command does nothing. This key may repeat, so holding it steps through
             // several changes.
             if (!(held & Command))
                 return;
             if (held & Shift)
                 design.Redo();
             else
                 design.Undo();
         }},
        {'0',
         [](Design& design, unsigned) {
             KeyCommand::WithAid(design, [](DesignAid& aid) { aid.SelectAdjacentRow(true); });
         }},
        {'9',
         [](Design& design, unsigned) {
             KeyCommand::WithAid(design, [](DesignAid& aid) { aid.SelectAdjacentRow(false); });
         }},
        {'1', [](Design& design, unsigned) { design.ToggleNoSelect(); }},
        {'2', [](Design& design, unsigned) { design.ClearNoSelect(); }},
        {plusKey,
         [](Design& design, unsigned) {
             KeyCommand::WithAid(design, [](DesignAid& aid) { aid.ExpandSelectedRow(true); });
         }},
        {minusKey,
         [](Design& design, unsigned) {
             KeyCommand::WithAid(design, [](DesignAid& aid) { aid.ExpandSelectedRow(false); });
         }},
        {openBracketKey, [](Design& design, unsigned) { design.ToggleCenterLines(); }},
        {closeBracketKey, [](Design& design, unsigned) { design.ToggleEdgeLines(); }},
        {slashKey, [](Design& design, unsigned) { design.ToggleSelectionOutlines(); }},
    };
    return commands;
}

// Sorts a key press in a fixed order: arrows nudge at once, even while a command is pending; then
// unwanted repeats are dropped; then a pending command gets the key; and only then is the key
// table searched. Key releases and modifier keys on their own are ignored.
void Design::HandleKey(bool keyUp, unsigned keyCode, bool repeat) {
    if (keyUp || (keyCode >= shiftKey && keyCode <= optionKey))
        return;
    // The keys that go on acting while held down. Arrows aren't listed because they return before
    // this list is consulted.
    constexpr std::array<unsigned, 5> repeatingKeys{'0', '9', 'F', 'Z', KeyCode::Tab};
    // Indexed by the distance of the key code from KeyCode::Left, so the order has to stay that of
    // the key codes: left, up, right, down.
    constexpr Point directions[] = {{-1, 0}, {0, -1}, {1, 0}, {0, 1}};
    if (keyCode == KeyCode::Escape)
        Deselect();
    if (keyCode >= KeyCode::Left && keyCode <= KeyCode::Down)
        return Run([&] { Nudge(directions[keyCode - KeyCode::Left]); });
    if (repeat && std::ranges::find(repeatingKeys, keyCode) == repeatingKeys.end())
        return;
    // While a command waits for its second key, letters have the meaning of that command, so the
    // table must not see them.
    if (pending)
        return Run([&] { RunPendingCommand(keyCode); });
    Run([&] {
        const auto found = std::ranges::find(GetKeyCommands(), keyCode, &KeyCommand::key);
        if (found != GetKeyCommands().end())
            found->run(*this, Platform().GetModifiers());
    });
}

// Moves the selected guides and the selected items by 1 pixel, or by 10 with Shift. With Control
// the items are resized instead, by their right and bottom edges, while the guides still move.
void Design::Nudge(Point direction) {
    const int step = Platform().IsShiftKeyDown() ? 10 : 1;
    const Point delta{direction.m_x * step, direction.m_y * step};
    // This has to come before the positions change, while the old places of the guides are still
    // known.
    InvalidateGuides();
    for (const Axis axis : bothAxes)
        for (const std::size_t index : GetGuides(axis).selected) {
            int& guide = GetGuides(axis).positions[index];
            // The inner maximum keeps the upper limit from dropping below 0, since std::clamp
            // requires that its limits are in order.
            guide = std::clamp(guide + Get(delta, axis), 0, std::max(0, GetFrameSpan(axis).last));
        }
    RefreshGuides();
    const bool resizes = Platform().IsControlKeyDown();
    // The loop runs over a copy, so it stays valid even if the selection changes while rectangles
    // are being set.
    for (DesignItem* item : DesignItems(selection)) {
        const Rect rect = item->GetRect();
        if (resizes)
            SetRect(*item,
                    {rect.left, WrapAdd(rect.right, delta.m_x), rect.top, WrapAdd(rect.bottom, delta.m_y)},
                    {1, 1});
        else
            SetRect(*item, rect.Moved(delta));
    }
}

// Commands of two keys.

void Design::BeginAlign(bool toMaximum) {
    // Aligning compares items with each other, so one alone has nothing to align to. The direction
    // is settled here, and RunPendingCommand reads the edge or size from the next key.
    if (selection.size() < 2)
        return ShowMessage("Select two or more windows to align them");
    Begin(toMaximum ? Command::AlignToMaximum : Command::AlignToMinimum);
}

void Design::BeginSpace() {
    if (selection.size() < 2)
        return ShowMessage("Select two or more windows to space them evenly");
    Begin(Command::Space);
}

void Design::BeginReparent(const DesignItems& items) {
    // The test for an empty list is needed because all_of is true for one.
    if (items.empty() || !std::ranges::all_of(items, &DesignItem::IsCreatedByFactory))
        return ShowMessage("Select one or more dynamically created windows to allow reparenting");
    // The candidates are kept apart from the selection, as presses may change the selection while
    // this command stays pending.
    reparentCandidates = items;
    Begin(Command::Reparent);
}

// Only stores what to make. The window is created by PlaceWindow at the next press of the left
// button, which also supplies the position.
void Design::BeginPlacement(const String& className, const String& windowName, DesignItem* parent) {
    placeClassName = className;
    placeWindowName = windowName;
    placeParent = parent;
    Begin(Command::Place);
}

// Takes the second key of a command. Place and Reparent don't use keys, and with fewer than two
// selected items there is nothing to arrange; in these cases the command also stays pending.
void Design::RunPendingCommand(unsigned keyCode) {
    static constexpr Alignment alignments[] = {
        {'L', Axis::X, Alignment::First, "Aligned left"},
        {'R', Axis::X, Alignment::Last, "Aligned right"},
        {'T', Axis::Y, Alignment::First, "Aligned top"},
        {'B', Axis::Y, Alignment::Last, "Aligned bottom"},
        {'C', Axis::X, Alignment::Centre, "Aligned horizontal centers"},
        {'V', Axis::Y, Alignment::Centre, "Aligned vertical centers"},
        {'W', Axis::X, Alignment::Length, "Matched widths"},
        {'H', Axis::Y, Alignment::Length, "Matched heights"},
    };
    if (pending == Command::Place || pending == Command::Reparent || selection.size() < 2)
        return; // the key is swallowed
    // The command is cleared before it runs, so an unknown key ends it too, and SpaceByValue can
    // begin a new one.
    const Command command = *std::exchange(pending, std::nullopt);
    if (command == Command::Space) {
        // H and V space evenly between the outer windows, while X and Y ask for a distance first.
        if (keyCode == 'H' || keyCode == 'V')
            return SpaceEvenly(keyCode == 'H' ? Axis::X : Axis::Y);
        if (keyCode == 'X' || keyCode == 'Y')
            return SpaceByValue(keyCode == 'X' ? Axis::X : Axis::Y);
    } else if (command == Command::SpaceByX || command == Command::SpaceByY) {
        return; // its value is being typed
    } else if (const auto* found = std::ranges::find(alignments, keyCode, &Alignment::key);
               found != std::end(alignments)) {
        return Align(*found, command == Command::AlignToMaximum);
    }
    ShowMessage("Unknown key");
}

// Brings all selected items to the smallest or largest measured value. With left edges at 10 and
// 40 and toMaximum false, the target is 10 and the second item moves by -30. The selection must
// not be empty, which RunPendingCommand ensures.
void Design::Align(const Alignment& alignment, bool toMaximum) {
    InvalidateSelection();
    std::vector<int> values;
    // All values are taken before anything moves, because moving an item can also shift the frame
    // position of its children.
    for (DesignItem* item : selection)
        values.push_back(alignment.Measure(*item));
    const int target = toMaximum ? *std::ranges::max_element(values) : *std::ranges::min_element(values);
    for (std::size_t i = 0; i < selection.size(); ++i) {
        DesignItem& item = *selection[i];
        const Axis axis = alignment.axis, other = GetOther(axis);
        const Rect rect = item.GetRect();
        const int first = GetSpan(rect, axis).first;
        // Matching a length keeps the first edge and moves the last. Both ends count, hence the 1:
        // first 5 and target 20 give last 24.
        if (alignment.place == Alignment::Length)
            item.SetRect(MakeRect(axis, {first, WrapAdd(first, target - 1)}, GetSpan(rect, other)));
        else
            MoveTo(item, axis, std::int64_t{GetSpan(GetFrameRect(item), axis).first} + target - values[i]);
    }
    OnGeometryChanged();
    ShowMessage(alignment.message);
}

// Sorts a copy by the first edge in the frame, so the order of the selection itself is untouched.
// Items that start at the same place keep their selection order.
DesignItems Design::SortSelection(Axis axis) const {
    DesignItems items = selection;
    std::ranges::stable_sort(items, {},
                             [axis](DesignItem* item) { return GetSpan(GetFrameRect(*item), axis).first; });
    return items;
}

// Spreads the items between the first start and the farthest end. Windows at 0 to 9, 20 to 29 and
// 51 to 60 leave 60 - 0 - 30 = 30, so the step is 30 / 2 + 1 = 16 and they start at 0, 25 and 50.
// The division drops the remainder, so the last window may end a little before its old end.
void Design::SpaceEvenly(Axis axis) {
    InvalidateSelection();
    const DesignItems items = SortSelection(axis);
    const int start = GetSpan(GetFrameRect(*items[0]), axis).first;
    int end = start, sum = 0;
    for (DesignItem* item : items) {
        // The item that starts last need not be the one that reaches farthest, so the end is a
        // maximum over all of them.
        end = std::max(end, GetSpan(GetFrameRect(*item), axis).last);
        sum += GetLength(*item, axis);
    }
    // The step leads from the last pixel of one window to the first of the next. At least two
    // items are required here, or this would divide by zero. Windows that together exceed the room
    // get a step below 1 and overlap.
    const int step = (end - start - sum) / (static_cast<int>(items.size()) - 1) + 1;
    int position = start;
    for (DesignItem* item : items) {
        MoveTo(*item, axis, position);
        position += GetLength(*item, axis) - 1 + step;
    }
    OnGeometryChanged();
    ShowMessage(axis == Axis::X ? "Spaced windows evenly horizontally" : "Spaced windows evenly vertically");
}

// False when nothing was entered, or the frame has gone meanwhile.
bool Design::EnterText(String& text) {
    // The token expires with the frame, which can happen while the text is being edited.
    const auto alive = frame.GetToken();
    return Platform().EditTextInline(frame, {200, frame.GetSize().m_yHeight - 39}, text, 200) &&
           !alive.expired();
}

// Asks for a distance and lays the items out one after another from the first. With lengths 10 and
// 20 and a distance of 5, a first item at 0 puts the second at 15 and a third at 40, as long as
// their parents have room.
void Design::SpaceByValue(Axis axis) {
    // Keeps a command pending during the input, so that keys arriving meanwhile don't start
    // commands from the table.
    Begin(axis == Axis::X ? Command::SpaceByX : Command::SpaceByY);
    const auto alive = frame.GetToken();
    String text;
    const bool isEntered = EnterText(text);
    // Nothing of the design may be touched once the frame has gone, so this comes before the
    // pending command is ended.
    if (alive.expired())
        return;
    EndPendingCommand();
    const auto distance = isEntered ? text.ToInt() : std::nullopt;
    // Text that isn't a number changes nothing. The selection is checked again because it may have
    // been emptied during the input.
    if (!distance || selection.empty())
        return;
    InvalidateSelection();
    const DesignItems items = SortSelection(axis);
    std::int64_t position = GetSpan(GetFrameRect(*items[0]), axis).first;
    for (DesignItem* item : items) {
        const int length = GetLength(*item, axis);
        DesignItem* const parent = item->GetParent();
        // The room is in frame coordinates, like the position. An item without a parent is limited
        // by the frame.
        const Span room =
            parent ? GetSpan(GetFrameRect(*parent), axis) : Span{0, GetFrameSpan(axis).last + 1};
        // The outer maximum wins, so an item longer than its room starts at the room's first edge.
        // The next item follows from the limited position, not from the one first computed.
        position = std::max<std::int64_t>(room.first, std::min<std::int64_t>(position, room.last - length));
        MoveTo(*item, axis, position);
        position += std::int64_t{length} + *distance;
    }
    OnGeometryChanged();
    ShowMessage(String("Spaced windows %1 by %2 pixels")
                    .Arg(axis == Axis::X ? "horizontally" : "vertically")
                    .Arg(String::FromInt(*distance)));
}

} // namespace UI
