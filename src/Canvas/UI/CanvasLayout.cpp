/*
 * Reads layout files and applies them to a tree of windows. A Document parses the file without
 * touching a window; its Apply then hands the root element to a Reader, which walks down the
 * elements, finds or creates the windows, and sets their visibility, geometry and properties. A
 * nested layout is read on the way and goes through the same walk, with the chain of open keys
 * guarding against cycles. Since window code runs in between, the Reader checks after such calls
 * that the frame and the window still exist.
 */
#include "Canvas/UI/CanvasLayout.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/CanvasLayoutFormat.h"
#include "Canvas/UI/FocusNavigation.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/WindowDesignInterface.h"
#include "Canvas/UI/WindowFactory.h"
#include "Canvas/UI/WindowReference.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"
#include "VyxBase/Util/File.h"
#include "VyxBase/Util/ResourceRegistry.h"

#include <tinyxml.h>

#include <algorithm>

namespace UI::CanvasLayout {
namespace {

// A missing attribute and an empty one look the same to callers, so an empty X leaves the position
// alone.
String GetAttribute(const TiXmlElement& element, const char* name) {
    const char* value = element.Attribute(name);
    return value ? value : "";
}

bool HasAnyAttribute(const TiXmlElement& element, std::initializer_list<const char*> names) {
    return std::ranges::any_of(names,
                               [&](const char* name) { return !GetAttribute(element, name).IsEmpty(); });
}

// Null unless the file is a whole layout.
std::shared_ptr<TiXmlDocument> Parse(std::span<const std::uint8_t> file) {
    // The copy adds the terminating zero that TinyXML's Parse relies on; the span has none.
    const std::string text(file.begin(), file.end());
    auto xml = std::make_shared<TiXmlDocument>();
    xml->Parse(text.c_str(), nullptr, TIXML_ENCODING_UTF8);
    const bool isLayout =
        !xml->Error() && xml->RootElement() && xml->RootElement()->ValueStr() == Element::Root;
    return isLayout ? xml : nullptr;
}

// A damaged file in the override folder leaves the built-in one in force. What a designer has just saved is
// read from the disk itself: the registry notices changes by the second.
std::shared_ptr<TiXmlDocument> Read(const Frame& frame, const String& key) {
    // The canvas is checked before the name is built, because GetResourceName dereferences it.
    if (key.IsEmpty() || !frame.GetCanvas())
        return nullptr;
    const String name = GetResourceName(frame, key);
    auto& registry = Util::ResourceRegistry::Instance();
    if (const FilePath& folder = registry.GetOverrideFolder(); !folder.IsEmpty())
        if (const auto file = Util::File::ReadWholeFile(FilePath::Combine(folder, name)))
            if (auto xml = Parse(file.GetValue()))
                return xml;
    return Parse(registry.GetBuiltInData(name));
}

// Hooks and signals of the windows run on the way and may delete the window or the frame.
class Reader {
public:
    explicit Reader(Frame& layoutFrame)
        : frame(layoutFrame), canvas(*layoutFrame.GetCanvas()), frameToken(layoutFrame.GetToken()) {}

    // Elements take effect in file order, and observers hear of each property at once, unlike in
    // ApplyChild. A layout named by the root itself is loaded first, so that what this file says
    // comes later and wins. Without a window, the child elements stand for top-level windows and
    // properties are passed over.
    void ApplyRoot(const TiXmlElement& root, Fennick::DesignInterface* window, const String& key) {
        keysBeingLoaded.push_back(key);
        const Target target(window);
        if (window && HasAnyAttribute(root, {Attribute::X, Attribute::Width}))
            ReadRect(*window, root);
        if (window && IsThere(target))
            LoadSubLayout(*window, root, false);
        for (auto* child = root.FirstChildElement(); child && IsThere(target);
             child = child->NextSiblingElement()) {
            if (IsWindowElement(*child))
                ApplyChild(window, *child);
            else if (window)
                ApplyProperty(*window, *child).Release();
        }
        // A key is barred only while its file is open: two siblings may both use layout B, but B
        // inside B is skipped. An early return above would leave the key barred for the rest of
        // the walk.
        keysBeingLoaded.pop_back();
    }

private:
    // The window that is being laid out; none stands for the frame.
    struct Target {
        // Must be made before the first call that may delete the window. Afterwards the known
        // pointer may dangle, so it is only compared with null; the reference tells whether the
        // window is still there.
        explicit Target(Fennick::DesignInterface* target)
            : known(dynamic_cast<WindowDesignInterface*>(target)),
              window(known ? known->GetWindow() : nullptr) {}

        const WindowDesignInterface* const known; // null for what isn't a window
        const WindowReference window;
    };

    // For a target that isn't a window, only the frame's life can be checked.
    bool IsThere(const Target& target) const {
        return !frameToken.expired() && (!target.known || target.window.Get());
    }

    static bool IsWindowElement(const TiXmlElement& element) {
        return element.ValueStr() == Element::Child || element.ValueStr() == Element::NewChild;
    }

    Fennick::DesignInterface* FindChild(Fennick::DesignInterface* parent, const String& name) const {
        if (parent)
            return FindChildByName(parent, name);
        const Window* window = frame.FindTopLevelWindowByName(name);
        return window ? window->GetDesignInterface() : nullptr;
    }

    // The name may also be the element's leading text, as in a Child element that just contains
    // Gain. An existing child is looked up, while a new one goes straight to the factory and needs
    // a type as well. Null makes the caller skip the element with all that is inside it.
    Fennick::DesignInterface* FindOrCreate(Fennick::DesignInterface* parent, const TiXmlElement& element) {
        String name = GetAttribute(element, Attribute::Name);
        if (const auto* text = element.FirstChild() ? element.FirstChild()->ToText() : nullptr;
            name.IsEmpty() && text)
            name = text->Value();
        if (name.IsEmpty())
            return nullptr;
        if (element.ValueStr() == Element::Child)
            return FindChild(parent, name);
        const String type = GetAttribute(element, Attribute::Type);
        auto* created =
            type.IsEmpty() ? nullptr : canvas.GetWindowFactory().Create(type, &frame, parent, name);
        if (created) {
            // This mark makes the writer save the window as NewChild again, with its type.
            created->SetCreatedByFactory(true);
            created->SetDynamicLayout(LayoutSaveMode::Save);
        }
        return created;
    }

    // The order matters: the nested layout comes before this element's own children and
    // properties, which can thus override it. Child windows are handled before properties,
    // wherever they stand in the file.
    void ApplyChild(Fennick::DesignInterface* parent, const TiXmlElement& element) {
        auto* window = FindOrCreate(parent, element);
        if (!window)
            return;
        const Target target(window);
        // Three cases: "true" hides the window, no value shows it again only if a layout had
        // hidden it, and another value such as "false" changes nothing.
        const String hidden = GetAttribute(element, Attribute::Hidden);
        if (hidden == "true") {
            window->SetHiddenByLayout(true);
            window->SetVisible(false);
        } else if (hidden.IsEmpty() && window->IsHiddenByLayout()) {
            window->SetHiddenByLayout(false);
            window->SetVisible(true);
        }
        if (IsThere(target) &&
            HasAnyAttribute(element, {Attribute::X, Attribute::Y, Attribute::Width, Attribute::Height}))
            ReadRect(*window, element);
        if (IsThere(target) && hidden == "true")
            window->SetVisible(false); // the new size may have shown it
        if (IsThere(target))
            LoadSubLayout(*window, element, true);

        for (auto* child = element.FirstChildElement(); child && IsThere(target);
             child = child->NextSiblingElement())
            if (IsWindowElement(*child))
                ApplyChild(window, *child);
        // All properties are set before the first observer hears of one.
        std::vector<Util::PropertyChange> changes;
        for (auto* child = element.FirstChildElement(); child && IsThere(target);
             child = child->NextSiblingElement())
            if (!IsWindowElement(*child))
                changes.push_back(ApplyProperty(*window, *child));
        // Observers hear of the changes by creation index, not by place in the file; equal indexes
        // keep the file's order.
        std::ranges::stable_sort(changes, {}, &Util::PropertyChange::GetCreationIndex);
        for (auto& change : changes)
            change.Release();
        if (IsThere(target))
            window->OnCreatedInDesign();
    }

    // Values that are absent keep the present geometry, and text that isn't a number counts as 0.
    // Right and bottom edges are inclusive: for a window from 10 to 59, X 30 moves it to 30 to 79,
    // and Width 100 then puts the right edge at 30 + 100 - 1 = 129.
    static void ReadRect(Fennick::DesignInterface& window, const TiXmlElement& element) {
        Rect rect = window.GetRect();
        const auto read = [&element](const char* name) -> std::optional<int> {
            const String text = GetAttribute(element, name);
            return text.IsEmpty() ? std::nullopt : std::optional(text.ToInt().value_or(0));
        };
        if (const auto x = read(Attribute::X))
            rect = rect.Moved({WrapSubtract(*x, rect.left), 0});
        if (const auto y = read(Attribute::Y))
            rect = rect.Moved({0, WrapSubtract(*y, rect.top)});
        if (const auto width = read(Attribute::Width))
            rect.right = WrapSubtract(WrapAdd(rect.left, *width), 1);
        if (const auto height = read(Attribute::Height))
            rect.bottom = WrapSubtract(WrapAdd(rect.top, *height), 1);
        // The design rectangle takes only the size, with its origin at zero. SetRect comes last,
        // as the window may be gone after it.
        window.SetDesignRect(Rect::At({}, rect.GetSize()));
        window.SetRect(rect);
    }

    void LoadSubLayout(Fennick::DesignInterface& window, const TiXmlElement& element, bool isChild) {
        String key = GetAttribute(element, Attribute::Layout);
        const bool isNamedHere = !key.IsEmpty();
        // The writer names only linked layouts in the parent's file. For an unlinked one, the key
        // must therefore come from the window itself.
        if (!isNamedHere && isChild && !window.IsSubLayoutLinked())
            key = window.GetLayoutKey().value_or("");
        // A layout that contains itself would never end.
        if (key.IsEmpty() || std::ranges::count(keysBeingLoaded, key) != 0)
            return;
        const Target target(&window);
        if (const auto xml = Read(frame, key))
            ApplyRoot(*xml->RootElement(), &window, key);
        // Recorded even if the file could not be read, so that a later save puts the children into
        // a file of that key.
        if (isNamedHere && IsThere(target)) {
            window.SetDynamicLayout(LayoutSaveMode::SaveChildrenSeparately);
            window.SetLayoutKey(key);
        }
    }

    // Sets the value but leaves the change unreleased, so the caller decides when observers hear
    // of it. What doesn't fit yields an empty change and leaves the property as it was.
    Util::PropertyChange ApplyProperty(Fennick::DesignInterface& window, const TiXmlElement& element) {
        auto* holder = window.GetPropertyHolder();
        const String type = GetAttribute(element, Attribute::Type),
                     name = GetAttribute(element, Attribute::Name);
        if (!holder || element.ValueStr() != Element::Property || type.IsEmpty() || name.IsEmpty())
            return {};
        const String text = GetAttribute(element, Attribute::Value);
        // Without a style sheet the text is taken literally; with one, a value that can't be
        // resolved drops the property.
        const auto resolved =
            canvas.GetStyleSheet() ? canvas.GetStyleSheet()->ResolveValue(text) : checked_value<String>(text);
        if (!resolved)
            return {};
        auto change = canvas.GetPropertySerializer().DeserializeProperty(*holder, name, type, resolved.Get());
        if (!change)
            return {};
        // Keeps the text from the file beside the value that the style sheet gave for it.
        if (resolved.Get() != text)
            holder->GetProperties().find(name)->storedText = text;
        // Classes are applied now, not on release, so properties further down in the file are set
        // after them. Each class may run window code, hence the check before every one.
        if (name == "Class") {
            std::vector<String> classes;
            resolved.Get().Simplified().Split(' ', classes);
            const Target target(&window);
            for (const String& className : classes)
                if (IsThere(target))
                    holder->ApplyClass(className);
        }
        return change;
    }

    Frame& frame;
    Canvas& canvas;
    // Expires with the frame, and must be tested before the frame reference is used again.
    const std::weak_ptr<const void> frameToken;
    std::vector<String> keysBeingLoaded;
};

} // namespace

// The frame must have a canvas. Folder "Layouts" and key "Main" give "Layouts/Main.layout", both
// for the built-in resource and below the override folder.
String GetResourceName(const Frame& frame, const String& layoutKey) {
    return frame.GetCanvas()->GetLayoutFolder() + "/" + layoutKey + ".layout";
}

Document::Document(const Frame& frame, const String& layoutKey)
    : key(layoutKey), xml(Read(frame, layoutKey)) {}

// Only for a document that tests true, as the root is dereferenced unchecked. The final hook is
// called here and not in ApplyRoot, because a nested layout's window gets it from ApplyChild and
// would otherwise hear it twice.
void Document::Apply(Frame& frame, Fennick::DesignInterface* window) const {
    const auto* known = dynamic_cast<WindowDesignInterface*>(window);
    const WindowReference reference(known ? known->GetWindow() : nullptr);
    Reader(frame).ApplyRoot(*xml->RootElement(), window, key);
    if (window && (!known || reference.Get()))
        window->OnCreatedInDesign();
}

bool Load(Frame& frame, Fennick::DesignInterface* window, const String& layoutKey) {
    const Document document(frame, layoutKey);
    if (document)
        document.Apply(frame, window);
    return static_cast<bool>(document);
}

} // namespace UI::CanvasLayout
