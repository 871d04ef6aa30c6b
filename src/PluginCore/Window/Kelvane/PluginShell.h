// The stage of a product's editor: a header with logos, and below it the product's content and its outputs.
#pragma once

#include "Kelvane/Pane.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/ImageTypes.h"
#include "Kelvane/Property/NumberTypes.h"

#include <memory>

namespace Kelvane {

namespace Primitive {
// Named without a definition, which is enough here because the shell holds these views through
// shared_ptr.
class ImageView;
}

// Declared ahead of the class because ShellProperty takes a reference to it, while the class
// itself needs the finished property list as a template argument.
class PluginShell;

namespace PluginShellProperties {

// A change is shown at once.
struct ShellProperty {
    // PluginShell is still an incomplete type here, so the body has to stand where the class is
    // defined.
    static void Changed(PluginShell& shell);
};

// Each property passes itself to PropertyDefinition and inherits Changed from ShellProperty. A new
// one must also be entered in All, the list that PluginShell hands to HasProperties.
struct PluginBackgroundColor
    : PropertyDefinition<PluginBackgroundColor, ColorPropertyType, "Plugin Background Color">,
      ShellProperty {
    static Parsed<Color> Default() { return {Color::FromRGB(0x13161A), {}}; }
};

struct HeaderBackgroundColor
    : PropertyDefinition<HeaderBackgroundColor, ColorPropertyType, "Header Background Color">,
      ShellProperty {
    static Parsed<Color> Default() { return {Color::FromRGB(0x313A42), {}}; }
};

struct IOBackgroundColor : PropertyDefinition<IOBackgroundColor, ColorPropertyType, "IO Background Color">,
                           ShellProperty {
    static Parsed<Color> Default() { return {Color::FromRGB(0x434C54), {}}; }
};

// The value is optional, so having no image is a valid state.
struct ProductLogoImage
    : PropertyDefinition<ProductLogoImage, OptionalProperty<ImagePropertyType>, "Product Logo Image">,
      ShellProperty {
    static Parsed<std::optional<Image>> Default();
};

struct ProductNameImage
    : PropertyDefinition<ProductNameImage, OptionalProperty<ImagePropertyType>, "Product Name Image">,
      ShellProperty {
    static Parsed<std::optional<Image>> Default();
};

// The property's text differs from the name of the type, so a search for one doesn't find the
// other.
struct CompanyLogoImage
    : PropertyDefinition<CompanyLogoImage, OptionalProperty<ImagePropertyType>, "Quellmark Logo Image">,
      ShellProperty {
    static Parsed<std::optional<Image>> Default();
};

struct HeaderMargin : PropertyDefinition<HeaderMargin, FloatPropertyType, "Header Margin">, ShellProperty {
    static Parsed<float> Default() { return {10, {}}; }
};

using All = PropertyList<PluginBackgroundColor, HeaderBackgroundColor, IOBackgroundColor, ProductLogoImage,
                         ProductNameImage, CompanyLogoImage, HeaderMargin>;

} // namespace PluginShellProperties

// A pane that only shows: clicks and the wheel go to what lies behind it.
class ShellPane final : public Pane {
public:
    using Pane::Pane;

    // The flag is set through a const reference, so Event must let this member change even in a
    // const object. A handler that isn't overridden in this class keeps the behaviour of Pane.
    void MouseDown(const Event& event) override { event.ignored = true; }

    void MouseUp(const Event& event) override { event.ignored = true; }

    void MouseMoved(const Event& event) override { event.ignored = true; }

    void MouseEntered(const Event& event) override { event.ignored = true; }

    void MouseExited(const Event& event) override { event.ignored = true; }

    void RightMouseDown(const Event& event) override { event.ignored = true; }

    void RightMouseUp(const Event& event) override { event.ignored = true; }

    void ScrollWheel(const Event& event) override { event.ignored = true; }
};

// The getters return references to the shell's own pointers. Copy the shared_ptr to keep a pane
// for longer than the shell lives.
class PluginShell : public View,
                    public HasPropertiesBase,
                    public HasProperties<PluginShell, PluginShellProperties::All> {
public:
    // Being explicit, it keeps a Rect from turning into a shell unasked.
    explicit PluginShell(const Rect& viewFrame = {});

    void Init() override;

    // For the product's controls beside its name.
    const std::shared_ptr<View>& GetHeaderContentView() const { return headerContentView; }

    // For the product itself, and for its outputs at the right.
    const std::shared_ptr<ShellPane>& GetPluginContentPane() const { return pluginContentPane; }

    const std::shared_ptr<ShellPane>& GetIOPane() const { return ioPane; }

    // Shows the properties as they are now.
    void ApplyProperties();

private:
    // These start out null, as a shared_ptr does, so a getter called before they are assigned
    // returns an empty pointer.
    std::shared_ptr<ShellPane> headerPane, productNamePane, companyLogoPane, productLogoPane, bodyPane,
        pluginContentPane, ioPane;
    std::shared_ptr<View> headerContentView;
    std::shared_ptr<Primitive::ImageView> productLogoView, productNameView, companyLogoView;
};

} // namespace Kelvane
