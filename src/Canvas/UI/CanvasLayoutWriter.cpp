/*
 * Saves a tree of windows as layout files in the override folder, in the form that the reader in
 * CanvasLayout.cpp takes back. Save checks that there is a place to write to and starts a Writer,
 * which builds one XML document per file. Walking down the children, it starts a further file
 * whenever a window has a layout key of its own. All these files share one failure flag, which
 * decides the result of Save.
 */
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/CanvasLayout.h"
#include "Canvas/UI/CanvasLayoutFormat.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Window.h"
#include "Canvas/UI/WindowFactory.h"
#include "Fennick/DesignInterface.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Util/File.h"
#include "VyxBase/Util/Folder.h"
#include "VyxBase/Util/ResourceRegistry.h"

#include <tinyxml.h>

#include <typeindex>

namespace UI::CanvasLayout {
namespace {

class Writer {
public:
    Writer(Frame& layoutFrame, const FilePath& resourceFolder)
        : frame(layoutFrame), canvas(*layoutFrame.GetCanvas()), folder(resourceFolder) {}

    // Goes on after a failure, so that as much as possible is kept.
    void WriteFile(Fennick::DesignInterface* window, const String& key, bool withRoot) {
        // The document owns every node linked into it and deletes them all when it goes out of
        // scope, so nothing here is deleted by hand.
        TiXmlDocument document;
        document.LinkEndChild(new TiXmlDeclaration("1.0", "", "yes"));
        auto* root = new TiXmlElement(Element::Root);
        document.LinkEndChild(root);
        if (window && withRoot && window->GetDynamicLayout() != LayoutSaveMode::SaveChildrenSeparately) {
            WriteRect(*window, *root, {true, true, true, true});
            WriteProperties(*window, *root);
        }
        if (window)
            WriteChildren(*window, *root);
        else
            for (const Window* topLevelWindow : frame.GetTopLevelWindows())
                WriteChild(*topLevelWindow->GetDesignInterface(), *root);

        TiXmlPrinter printer;
        document.Accept(&printer);
        // The same path that the reader tries first, so a saved layout takes precedence over the
        // built-in one from then on.
        const FilePath path = FilePath::Combine(folder, GetResourceName(frame, key));
        if (!Util::Folder::Create(path.GetParentFolder()) || !Util::File::WriteWholeFile(path, printer.Str()))
            failed = true;
    }

    bool HasFailed() const { return failed; }

private:
    // Sizes are written, not edges: left 10 and right 109 give X 10 and Width 100, from which
    // ReadRect computes 109 again.
    static void WriteRect(Fennick::DesignInterface& window, TiXmlElement& element, LayoutSaveFlags flags) {
        const Rect rect = window.GetRect();
        const auto write = [&element](bool save, const char* name, int value) {
            if (save)
                element.SetAttribute(name, value);
        };
        write(flags.x, Attribute::X, rect.left);
        write(flags.y, Attribute::Y, rect.top);
        write(flags.width, Attribute::Width, rect.GetWidth());
        write(flags.height, Attribute::Height, rect.GetHeight());
    }

    void WriteProperties(Fennick::DesignInterface& window, TiXmlElement& element) const {
        const auto* holder = window.GetPropertyHolder();
        if (!holder)
            return;
        for (const auto& property : canvas.GetPropertySerializer().SerializeProperties(*holder)) {
            // The reader ignores a property without a name or type, so writing one would be
            // pointless.
            if (property.name.IsEmpty() || property.typeName.IsEmpty())
                continue;
            auto* entry = new TiXmlElement(Element::Property);
            element.LinkEndChild(entry);
            entry->SetAttribute(Attribute::Name, property.name.GetCString());
            entry->SetAttribute(Attribute::Type, property.typeName.GetCString());
            entry->SetAttribute(Attribute::Value, property.text.GetCString());
        }
    }

    void WriteChildren(Fennick::DesignInterface& window, TiXmlElement& element) {
        for (auto* child : window.GetChildren())
            WriteChild(*child, element);
    }

    // Adds one element for the window, and goes on to its children either in this document or in a
    // file of their own. Dialogs are left out together with all they contain.
    void WriteChild(Fennick::DesignInterface& window, TiXmlElement& parent) {
        const auto mode = window.GetDynamicLayout();
        const bool isNew = window.IsCreatedByFactory();
        const String* className =
            isNew ? canvas.GetWindowFactory().FindClassName(std::type_index(window.GetTypeInfo())) : nullptr;
        // A window of an unknown class couldn't be created again.
        if (window.IsDialog() || (isNew && !className))
            return;

        auto* element = new TiXmlElement(isNew ? Element::NewChild : Element::Child);
        parent.LinkEndChild(element);
        element->SetAttribute(Attribute::Name, window.GetName().GetCString());
        if (isNew)
            element->SetAttribute(Attribute::Type, className->GetCString());
        // The comparison relies on the order in which the modes are declared. A window that was
        // there already and is in a mode from SaveChildrenOnly on gets no geometry, visibility or
        // properties here, but a created one does in any mode except that NoSave omits its
        // geometry.
        if (isNew || mode < LayoutSaveMode::SaveChildrenOnly) {
            const LayoutSaveFlags flags = window.GetSaveFlags();
            if (mode != LayoutSaveMode::NoSave)
                WriteRect(window, *element, flags);
            if (window.IsHiddenByLayout())
                element->SetAttribute(Attribute::Hidden, "true");
            if (flags.properties)
                WriteProperties(window, *element);
        }
        if (const auto key = window.GetLayoutKey()) {
            // Written without its root, since this element already carries what is saved of the
            // window itself. The file is written whatever the mode, and even if the element is
            // dropped below.
            WriteFile(&window, *key, false);
            // For an unlinked layout the attribute is left out; the reader then asks the window
            // for its key.
            if (window.IsSubLayoutLinked())
                element->SetAttribute(Attribute::Layout, key->GetCString());
        } else if (mode != LayoutSaveMode::SaveChildrenSeparately && mode != LayoutSaveMode::NoSave) {
            WriteChildren(window, *element);
        }
        // A new window's element stays even when it is bare, as it is what creates the window on
        // loading.
        const bool saysNothing = !isNew && !element->Attribute(Attribute::X) &&
                                 !element->Attribute(Attribute::Width) &&
                                 !element->Attribute(Attribute::Layout) && element->NoChildren();
        // Also deletes the element, so it must not be used after this.
        if (saysNothing)
            parent.RemoveChild(element);
    }

    Frame& frame;
    Canvas& canvas;
    const FilePath folder;
    // Once set, it stays set for all files of this save.
    bool failed = false;
};

} // namespace

bool Save(Frame& frame, Fennick::DesignInterface* window, const String& layoutKey, bool withRoot) {
    const FilePath& folder = Util::ResourceRegistry::Instance().GetOverrideFolder();
    // The canvas must be there before the Writer is made, because its constructor dereferences it.
    if (layoutKey.IsEmpty() || folder.IsEmpty() || !frame.GetCanvas())
        return false;
    Writer writer(frame, folder);
    writer.WriteFile(window, layoutKey, withRoot);
    return !writer.HasFailed();
}

} // namespace UI::CanvasLayout
