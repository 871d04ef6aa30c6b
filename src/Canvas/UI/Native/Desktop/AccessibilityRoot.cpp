/*
 * Builds the tree of nodes that assistive technology walks for the frames of a canvas. A Program
 * holds the nodes of the frames and a cache of nodes for windows and combo box items, which work
 * out parent, children and state from the live windows when asked. A Session, shared by the frames
 * of a canvas, pairs the program with the bus that is told of changes. An AccessibilityRoot adds
 * its frame's node when it is made, drops the nodes of removed windows, and detaches the frame at
 * the end, because a node may outlive what it describes.
 */
#include "Canvas/UI/Native/Desktop/AccessibilityRoot.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/AccessibleWindow.h"
#include "Canvas/UI/Native/Desktop/AccessibleControls.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/HostWindow.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Canvas/UI/Widgets/Buttons/Button.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBox.h"
#include "Canvas/UI/Widgets/ComboBox/ComboBoxPopup.h"
#include "Canvas/UI/Widgets/Lists/ListBox.h"
#include "Canvas/UI/WindowReference.h"
#include "Platform/Window/AccessibilityBus.h"
#include "Platform/Window/Desktop.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>

namespace UI::Native {

namespace {

using Platform::AccessibleControl, Platform::AccessibleNode;
using Role = Platform::AccessibleRole;
using Node = AccessibleNode::Pointer;
using Nodes = std::vector<Node>;

// Null if no FrameView belongs to the frame's native view, so callers have to check.
Platform::View* GetView(const Frame& frame) {
    const auto frameView = FrameView::Find(frame.GetNativeView());
    return frameView ? frameView->GetView() : nullptr;
}

// In the pixels of the screen.
Platform::Rect GetRectOnScreen(const Frame& frame, const Rect& rect) {
    const auto* const view = GetView(frame);
    if (!view)
        return {};
    const Platform::Rect place = view->GetRectOnScreen();
    // Positions are added in points and rounded once after scaling. At a scale of 1.5, 11 + 5
    // gives 24, while rounding 16.5 and 7.5 separately would give 25.
    const auto toPixels = [scale = view->GetScale()](int points) {
        return static_cast<int>(std::lround(static_cast<float>(points) * scale));
    };
    return {toPixels(place.x + rect.left), toPixels(place.y + rect.top), toPixels(rect.GetWidth()),
            toPixels(rect.GetHeight())};
}

// The rows of a list take its place among its siblings.
bool IsPartOfList(const Window& window) {
    // Looks one level up only, which covers the list and the content window that holds its rows.
    // GetNodes and GetGroup both use this, so that neither of those windows becomes a group.
    return dynamic_cast<const ListBox*>(&window) || dynamic_cast<const ListBox*>(window.GetParent());
}

class FrameNode;
class QuestionNode;

// All frames of a canvas, as one program. Nodes are made when somebody asks.
class Program final : public AccessibleNode, public std::enable_shared_from_this<Program> {
public:
    explicit Program(const String& canvasName) : name(canvasName) {}

    AccessibleControl Describe() override { return {.role = Role::Application, .name = name.GetBytes()}; }

    Node GetParent() override { return nullptr; }

    Nodes GetChildren() override;

    Platform::Rect GetRectOnScreen() override { return {}; }

    Node FindFocus() override;
    // The question that the user is answering in that window.
    Node FindQuestion(const Node& frame);

    Node GetNode(Window& window);
    // An item of a combo box, which has no window.
    Node GetItem(ComboBox& box, unsigned index);
    Nodes GetNodes(const std::vector<Window*>& windows);
    // The group that a window's node is in.
    Node GetGroup(const Window& window);
    // The text beside a control that has no name.
    static std::string FindLabel(const Window& control);

    // Drops the node of the window and those of its items, from number 0 to the highest. Without
    // this, a new window at the same address would be given the node of the old one.
    void Forget(const Window* window) {
        nodes.erase(nodes.lower_bound({window, 0}), nodes.upper_bound({window, ~0u}));
    }

    // Each AccessibilityRoot adds its node here and takes it out again.
    std::vector<std::shared_ptr<FrameNode>> frames;

private:
    Node FindFocus(const Frame& frame);

    const String name;
    // Kept between calls, so that an unchanged question keeps the same node.
    std::shared_ptr<QuestionNode> question;
    // Ordered by window first, so the nodes of one window lie side by side and can be erased as a
    // range.
    std::map<std::pair<const Window*, unsigned>, Node> nodes; // 0 is the window, then its items
};

// The program owns this node, and the node refers back weakly, so the two do not keep each other
// alive.
class FrameNode final : public AccessibleNode, public std::enable_shared_from_this<FrameNode> {
public:
    FrameNode(Frame& shownFrame, std::weak_ptr<Program> itsProgram)
        : frame(&shownFrame), program(std::move(itsProgram)) {}

    AccessibleControl Describe() override {
        auto* const view = frame ? GetView(*frame) : nullptr;
        std::string title = view ? view->GetTitle() : std::string();
        // A view without a title falls back on the name of the canvas.
        if (title.empty() && frame)
            title = frame->GetCanvas()->GetName().GetBytes();
        return {.role = Role::Frame, .name = std::move(title)};
    }

    Node GetParent() override { return program.lock(); }

    Nodes GetChildren() override;

    Platform::Rect GetRectOnScreen() override {
        return frame ? Native::GetRectOnScreen(*frame, Rect::At({}, frame->GetSize())) : Platform::Rect();
    }

    bool IsVisible() override {
        const auto* const host = frame ? frame->hostWindow : nullptr;
        // A frame inside a window that it does not own counts as visible even if its host window
        // says otherwise.
        return host && (host->IsVisible() || !host->OwnsTopLevelWindow());
    }

    bool IsActive() override {
        const auto* const view = frame ? GetView(*frame) : nullptr;
        return view && view->HasKeys();
    }

    Frame* frame; // null once it is gone

private:
    const std::weak_ptr<Program> program;
};

// Holds its window through a reference and asks for it anew in every method. Once the window is
// gone, the node answers with empty values instead of touching it.
class WindowNode : public AccessibleNode {
public:
    WindowNode(Window& shownWindow, std::weak_ptr<Program> itsProgram)
        : program(std::move(itsProgram)), reference(&shownWindow) {}

    AccessibleControl Describe() override {
        Window* const window = Get();
        if (!window)
            return {};
        if (auto control = DescribeControl(*window)) {
            // Only a control without a name of its own borrows the text of a label beside it.
            if (control->name.empty())
                control->name = program.lock()->FindLabel(*window);
            return std::move(*control);
        }
        // The names of the toolkit's windows mean nothing to the user.
        return {.name = dynamic_cast<AccessibleWindow*>(window) ? "" : window->GetName().GetBytes()};
    }

    Node GetParent() override {
        const Window* const window = Get();
        return window ? program.lock()->GetGroup(*window) : nullptr;
    }

    Nodes GetChildren() override {
        Window* const window = Get();
        // A control is a leaf, whatever windows it is made of. Only windows without a description
        // have children here.
        return window && !DescribeControl(*window) ? program.lock()->GetNodes(GetContent(*window)) : Nodes();
    }

    Platform::Rect GetRectOnScreen() override {
        const Window* const window = Get();
        if (!window)
            return {};
        // A button's hit rectangle is relative to the button, so it is moved by the button's
        // position to match the frame rectangle used otherwise.
        const auto* const button = dynamic_cast<const Button*>(window);
        const Rect rect = button && !button->GetHitRect().IsEmpty()
                              ? button->GetHitRect().Moved(window->GetPosition())
                              : window->GetFrameRect();
        return Native::GetRectOnScreen(*window->GetFrame(), rect);
    }

    bool IsEnabled() override { return Get() && Get()->IsEnabled() && Get()->AreAncestorsEnabled(); }

    bool IsVisible() override { return Get() && Get()->IsEffectivelyVisible(); }

    Node GetSelectedItem() override {
        auto* const box = dynamic_cast<ComboBox*>(Get());
        const auto index = box ? box->GetSelectedIndex() : std::nullopt;
        return index ? program.lock()->GetItem(*box, *index) : nullptr;
    }

    void TakeFocus() override {
        // Scrolling comes first, so that the checks below see the window as it is afterwards. They
        // ask for the window again instead of using this pointer.
        if (Window* const window = Get())
            BringIntoView(*window);
        if (IsEnabled() && IsVisible())
            Get()->GetFrame()->SetFocus(Get());
    }

protected:
    // Null once it has left the frame.
    Window* Get() const {
        // A result that is not null also means that the window has a frame and the program is
        // alive. That is why the methods use GetFrame() and program.lock() without a check of
        // their own.
        Window* const window = reference.Get();
        return window && window->GetFrame() && !program.expired() ? window : nullptr;
    }

    const std::weak_ptr<Program> program;

private:
    const WindowReference reference;
};

// Refers to the combo box and a position in it, not to a certain item. If the items change, the
// node describes whatever is at that position now.
class ItemNode final : public WindowNode {
public:
    ItemNode(ComboBox& box, unsigned itemIndex, const std::weak_ptr<Program>& itsProgram)
        : WindowNode(box, itsProgram), index(itemIndex) {}

    AccessibleControl Describe() override {
        auto* const box = GetBox();
        if (!box)
            return {};
        return {.role = Role::MenuItem,
                .name = box->GetItems()[index].GetBytes(),
                .help = box->GetPopup() ? box->GetPopup()->GetToolTip().GetBytes() : "",
                .isSelected = box->GetSelectedIndex() == index,
                .press = [box, item = index] {
                    if (!box->IsPopupOpen())
                        return box->Select(item);
                    // Choosing may already do away with the popup; the reference tells whether
                    // there is still one to close.
                    const WindowReference popup(box->GetPopup());
                    box->GetPopup()->ChooseItem(item);
                    if (popup.Get())
                        box->GetPopup()->Close();
                }};
    }

    Node GetParent() override {
        auto* const box = GetBox();
        if (!box)
            return nullptr;
        // Has to agree with GetNodes, which lists the items in place of an open popup. While the
        // popup is closed, the box itself is the parent.
        return box->IsPopupOpen() ? program.lock()->GetGroup(*box->GetPopup())
                                  : program.lock()->GetNode(*box);
    }

    Platform::Rect GetRectOnScreen() override {
        const auto* const box = GetBox();
        // Without an open popup the item has no place of its own, so the box's rectangle stands
        // in.
        if (!box || !box->IsPopupOpen())
            return WindowNode::GetRectOnScreen();
        const auto& popup = *box->GetPopup();
        return Native::GetRectOnScreen(*popup.GetFrame(),
                                       popup.GetItemRect(index).Moved(popup.GetPosition()));
    }

    // The inherited method would return the selected item of the box, and so make one item the
    // selection of another.
    Node GetSelectedItem() override { return nullptr; }

private:
    ComboBox* GetBox() const {
        auto* const box = dynamic_cast<ComboBox*>(Get());
        // The items may have become fewer since the node was made. With three items left, a node
        // with index 3 gets null and describes nothing.
        return box && index < box->GetItems().size() ? box : nullptr;
    }

    const unsigned index;
};

// An item of a menu, or a text field: the desktop has it, and it is gone with the answer.
class QuestionNode final : public AccessibleNode {
public:
    QuestionNode(std::weak_ptr<AccessibleNode> itsFrame, AccessibleControl found)
        : frame(std::move(itsFrame)), control(std::move(found)) {}

    void Update(AccessibleControl found) {
        // FindQuestion recognises a question by its name, so the name stays while the rest is
        // replaced.
        found.name = control.name;
        control = std::move(found);
    }

    const std::string& GetName() const { return control.name; }

    AccessibleControl Describe() override { return control; }

    Node GetParent() override { return frame.lock(); }

    Nodes GetChildren() override { return {}; }

    Platform::Rect GetRectOnScreen() override {
        // A question has no rectangle of its own here and reports that of its frame.
        return frame.expired() ? Platform::Rect() : frame.lock()->GetRectOnScreen();
    }

private:
    const std::weak_ptr<AccessibleNode> frame;
    AccessibleControl control;
};

Nodes FrameNode::GetChildren() {
    const auto owner = program.lock();
    if (!frame || !owner)
        return {};
    Nodes children = owner->GetNodes(frame->GetTopLevelWindows());
    // The question comes last among the children, and only in the active frame.
    if (const Node question = IsActive() ? owner->FindQuestion(shared_from_this()) : nullptr)
        children.push_back(question);
    return children;
}

Nodes Program::GetChildren() {
    Nodes shown;
    // The call through the base class is virtual, so FrameNode's own test decides which frames are
    // shown.
    std::ranges::copy_if(frames, std::back_inserter(shown), &AccessibleNode::IsVisible);
    return shown;
}

Node Program::GetNode(Window& window) {
    // The lookup adds an empty entry, which is filled at once. Later calls return the same node
    // until Forget, so nodes can be compared by address.
    auto& node = nodes[{&window, 0}];
    if (!node)
        node = std::make_shared<WindowNode>(window, weak_from_this());
    return node;
}

Node Program::GetItem(ComboBox& box, unsigned index) {
    // Number 0 belongs to the box itself, so item 0 is stored under 1 and item 2 under 3.
    auto& node = nodes[{&box, index + 1}];
    if (!node)
        node = std::make_shared<ItemNode>(box, index, weak_from_this());
    return node;
}

// The visible controls, and the groups that hold at least two. Other windows are replaced by what is in them.
Nodes Program::GetNodes(const std::vector<Window*>& windows) {
    Nodes shown;
    for (Window* const window : windows) {
        if (!window->IsVisible())
            continue;
        // The search stops at a control; what is inside it gets no nodes of its own.
        if (DescribeControl(*window)) {
            shown.push_back(GetNode(*window));
        } else if (const auto* const popup = dynamic_cast<ComboBoxPopup*>(window)) {
            // A closed popup adds nothing. The items of an open one are put directly among the
            // popup's siblings.
            for (unsigned i = 0; popup->IsOpen() && i < popup->GetComboBox().GetItems().size(); ++i)
                shown.push_back(GetItem(popup->GetComboBox(), i));
        } else if (auto inner = GetNodes(GetContent(*window)); inner.size() >= 2 && !IsPartOfList(*window)) {
            // A panel with two buttons appears as one group, and the buttons are found when that
            // group is asked for its children.
            shown.push_back(GetNode(*window));
        } else {
            // A panel with a single button vanishes and the button takes its place; an empty panel
            // leaves nothing. The contents of a list also move up, however many there are.
            std::ranges::move(inner, std::back_inserter(shown));
        }
    }
    return shown;
}

Node Program::GetGroup(const Window& window) {
    // Finds the nearest window above that GetNodes would show as a group, by the same two tests.
    // If one of them changes without the other, a node's parent may no longer list it as a child.
    for (Window* above = window.GetParent(); above; above = above->GetParent())
        if (!IsPartOfList(*above) && GetNodes(GetContent(*above)).size() >= 2)
            return GetNode(*above);
    // With no group above, the parent is the node of the window's frame, or null if that frame is
    // not in the program.
    const auto found = std::ranges::find(frames, window.GetFrame(), &FrameNode::frame);
    return found == frames.end() ? nullptr : *found;
}

std::string Program::FindLabel(const Window& control) {
    if (!control.GetParent())
        return {};
    std::string label;
    // Later labels overwrite earlier ones up to the control, so the nearest one before it wins.
    // With none before, the loop runs on and the last one after it is taken: for control, "Hz",
    // "Rate" the result is "Rate".
    for (Window* const sibling : control.GetParent()->GetChildren()) {
        if (sibling == &control && !label.empty())
            break; // the label before the control wins
        if (const auto text = sibling == &control ? std::nullopt : DescribeControl(*sibling);
            text && text->role == Role::Label && sibling->IsVisible())
            label = text->name;
    }
    return label;
}

Node Program::FindFocus() {
    const auto active = std::ranges::find_if(frames, &AccessibleNode::IsActive);
    if (active == frames.end())
        return nullptr;
    // A question goes before the focused control. Reading the frame is possible here because a
    // node without one is never active.
    const Node asked = FindQuestion(*active);
    return asked ? asked : FindFocus(*(*active)->frame);
}

Node Program::FindQuestion(const Node& frame) {
    const auto* const desktop = Platform::Desktop::Get();
    auto found = desktop ? desktop->DescribeQuestion() : std::nullopt;
    if (!found) {
        // Forgetting the node makes the next question a new one, even if it has the same name.
        question = nullptr;
        return nullptr;
    }
    const auto owner = std::ranges::find(frames, frame);
    if (const Node control = owner == frames.end() ? nullptr : FindFocus(*(*owner)->frame);
        control && found->name.empty()) // a text field is called after what it edits
        found->name = control->Describe().name;
    // The same name means the same question, so a text field keeps its node while its text
    // changes. Moving to a menu item with another name makes a new node.
    if (question && question->GetName() == found->name)
        question->Update(std::move(*found));
    else
        question = std::make_shared<QuestionNode>(frame, std::move(*found));
    return question;
}

Node Program::FindFocus(const Frame& frame) {
    Window* const focus = frame.GetFocusWindow();
    // While a combo box is open, the focus is reported on the highlighted item, not on the popup.
    if (const auto* const popup = dynamic_cast<ComboBoxPopup*>(focus); popup && popup->GetHighlight())
        return GetItem(popup->GetComboBox(), *popup->GetHighlight());
    // A list with a selection passes the focus on to its selected row.
    if (const auto* const list = dynamic_cast<ListBox*>(focus); list && list->GetSelection())
        return GetNode(*list->GetRows()[*list->GetSelection()]);
    // The parts of a control have no nodes.
    Window* control = nullptr;
    // The loop goes on to the top, so the outermost control wins. This fits GetNodes, which never
    // looks inside a control.
    for (Window* window = focus; window; window = window->GetParent())
        if (DescribeControl(*window))
            control = window;
    return control ? GetNode(*control) : nullptr;
}

// Shared by the frames of a canvas.
struct Session {
    Session(const Canvas& canvas, std::shared_ptr<Platform::RunLoopGuard> guard)
        : program(std::make_shared<Program>(canvas.GetName())), bus(program, std::move(guard)) {}

    // Has to be declared before the bus, which is constructed from it.
    const std::shared_ptr<Program> program;
    Platform::AccessibilityBus bus;
};

class AccessibilityRoot final : public AccessibilityServerRoot {
public:
    AccessibilityRoot(Frame& frame, std::shared_ptr<Session> itsSession)
        : session(std::move(itsSession)), node(std::make_shared<FrameNode>(frame, session->program)) {
        session->program->frames.push_back(node);
    }

    // May run after OnFrameDestroyed has been called; the second time there is nothing left to
    // clear or erase.
    ~AccessibilityRoot() override { OnFrameDestroyed(); }

    // Nothing to do, as nodes are made when somebody asks for them.
    void OnWindowCreated(Window*) override {}

    void OnWindowRemoved(Window* window) override { session->program->Forget(window); }

    void OnFocusChanged(Window*) override { session->bus.Update(); }

    void OnTreeChanged() override { session->bus.Update(); }

    void OnFrameDestroyed() override {
        // Others may still hold the node. Without its frame it has no children, no rectangle and
        // is not visible.
        node->frame = nullptr;
        std::erase(session->program->frames, node);
    }

private:
    const std::shared_ptr<Session> session;
    const std::shared_ptr<FrameNode> node;
};

} // namespace

std::unique_ptr<AccessibilityServerRoot> MakeAccessibilityRoot(Frame& frame) {
    Canvas& canvas = *frame.GetCanvas();
    if (!canvas.accessibilityEnabled)
        return nullptr;
    auto& shared = canvas.GetSharedObjects()["Accessibility"];
    // The canvas's entry does not keep the session alive, the roots do. After the last root is
    // gone, the next frame makes a new one. The cast is unchecked, so nothing but a Session may be
    // stored under this key.
    auto session = std::static_pointer_cast<Session>(shared.lock());
    if (!session) {
        // Without a code token from the canvas, the bus gets no guard.
        auto guard = canvas.GetCodeToken() ? std::make_shared<UICodeGuard>(canvas.GetCodeToken()) : nullptr;
        session = std::make_shared<Session>(canvas, std::move(guard));
        shared = session;
    }
    return std::make_unique<AccessibilityRoot>(frame, std::move(session));
}

std::string DrawAccessibilityTree(Frame& frame) {
    // A program of its own, so that drawing leaves the nodes of the running session alone. The
    // frame has to be in it, or GetGroup would find no parent for the top windows.
    const auto program = std::make_shared<Program>("");
    const Node top = program->frames.emplace_back(std::make_shared<FrameNode>(frame, program));
    std::ostringstream graph;
    // The address of a node serves as its name in the graph. This works because the program
    // returns the same node for a window each time.
    const auto quote = [](const void* object) {
        return (std::ostringstream() << '"' << object << '"').str();
    };
    // A lambda cannot name itself, so it is handed to itself for the recursion.
    const auto draw = [&](const auto& self, Window& window, const Node& parent) -> void {
        const Node node = program->GetNode(window), group = program->GetGroup(window);
        const std::string from = quote(node.get());
        const auto found = group->GetChildren();
        // Checks both directions against each other: the node names its group, and this tells
        // whether the group lists the node too.
        const bool isFound = std::ranges::find(found, node) != found.end();
        graph << from << " [label=\"" << node->Describe().name << "\\n"
              << node.get() << "\" color=" << (isFound ? "red" : "black") << "];\n";
        if (isFound)
            graph << from << " -> " << quote(group.get()) << " [color=red style=dotted];\n";
        // The black lines follow the real windows, dotted to the parent and solid to the children.
        // The red ones follow what the nodes report.
        graph << from << " -> " << quote(parent.get()) << " [style=dotted];\n";
        for (Window* const child : window.GetChildren()) {
            self(self, *child, node);
            graph << from << " -> " << quote(program->GetNode(*child).get()) << ";\n";
        }
        for (const Node& child : node->GetChildren())
            graph << from << " -> " << quote(child.get()) << " [color=red];\n";
    };
    for (Window* const window : frame.GetTopLevelWindows())
        draw(draw, *window, top);
    return graph.str();
}

} // namespace UI::Native
