/*
 * Builds the layout around a product's views and dresses it from properties. A header with the
 * product's logo and name, room for further content and the company's logo stands above a body
 * that holds the content pane and ioPane side by side. Init makes the views, and ApplyProperties
 * copies colours, images and the margin into them, at the end of Init and at each later change.
 */
#include "PluginCore/Window/Kelvane/PluginShell.h"

#include "Kelvane/Primitive/ImageView.h"

namespace Kelvane {

namespace {

// None when the resource is missing.
Parsed<std::optional<Image>> LoadDefault(const char* path) {
    auto image = Image::Load(path);
    return {image ? std::optional(std::move(image.GetValue())) : std::nullopt, {}};
}

void SetBackground(Pane& pane, const Color& color) {
    SetProperty<PaneProperties::BackgroundColor>(pane, color);
}

} // namespace

namespace PluginShellProperties {

// A change of one property applies them all again.
void ShellProperty::Changed(PluginShell& shell) { shell.ApplyProperties(); }

Parsed<std::optional<Image>> ProductLogoImage::Default() { return LoadDefault("UI/png/qlm-badge.png"); }

Parsed<std::optional<Image>> ProductNameImage::Default() { return LoadDefault("UI/png/qlm-title.png"); }

Parsed<std::optional<Image>> CompanyLogoImage::Default() { return LoadDefault("UI/png/Qlm-logo.png"); }

} // namespace PluginShellProperties

PluginShell::PluginShell(const Rect& viewFrame) : View(viewFrame), HasProperties(*this) {}

void PluginShell::Init() {
    GetFlex().SetFlexDirection(FlexDirection::Column);

    headerPane = MakeView<ShellPane>(DefaultFrame);
    // The header keeps its height when the shell is too low for its content.
    headerPane->GetFlex().SetFlexShrink(0);
    headerPane->GetFlex().SetAlignItems(FlexAlignment::Stretch);
    headerPane->GetFlex().SetAlignContent(FlexAlignment::Center);
    // Fills the two members passed by reference; the order of the calls is the order in the
    // header.
    const auto addPicture = [this](std::shared_ptr<ShellPane>& pane,
                                   std::shared_ptr<Primitive::ImageView>& view, FlexAlignment alignment) {
        pane = MakeView<ShellPane>(DefaultFrame);
        view = MakeView<Primitive::ImageView>(DefaultFrame);
        view->GetFlex().SetAlignSelf(alignment);
        pane->AddChild(view);
        headerPane->AddChild(pane);
    };
    addPicture(productLogoPane, productLogoView, FlexAlignment::FlexStart);
    addPicture(productNamePane, productNameView, FlexAlignment::Center);
    headerContentView = MakeView<View>(DefaultFrame);
    // Takes the free space of the header, which pushes the company's logo to the far end.
    headerContentView->GetFlex().SetFlexGrow(1);
    headerPane->AddChild(headerContentView);
    addPicture(companyLogoPane, companyLogoView, FlexAlignment::Center);
    AddChild(headerPane);

    bodyPane = MakeView<ShellPane>(DefaultFrame);
    bodyPane->GetFlex().SetFlexGrow(1);
    bodyPane->GetFlex().SetFlexDirection(FlexDirection::Row);
    bodyPane->GetFlex().SetAlignItems(FlexAlignment::Stretch);
    AddChild(bodyPane);
    pluginContentPane = MakeView<ShellPane>(DefaultFrame);
    // The content takes up free width in the row, while ioPane is kept from shrinking when width
    // is short.
    pluginContentPane->GetFlex().SetFlexGrow(5);
    bodyPane->AddChild(pluginContentPane);
    ioPane = MakeView<ShellPane>(DefaultFrame);
    ioPane->GetFlex().SetFlexDirection(FlexDirection::Row);
    ioPane->GetFlex().SetFlexShrink(0);
    bodyPane->AddChild(ioPane);

    // Brings in values set before the views existed, for which ApplyProperties returned early.
    ApplyProperties();
}

void PluginShell::ApplyProperties() {
    using namespace PluginShellProperties;
    // Of the views used below, ioPane is the last that Init makes, so once it is set, the others
    // exist too.
    if (!ioPane)
        return;
    SetBackground(*pluginContentPane, GetProperty<PluginBackgroundColor>(*this));
    SetBackground(*headerPane, GetProperty<HeaderBackgroundColor>(*this));
    SetBackground(*ioPane, GetProperty<IOBackgroundColor>(*this));
    productLogoView->SetImage(GetProperty<ProductLogoImage>(*this));
    productNameView->SetImage(GetProperty<ProductNameImage>(*this));
    companyLogoView->SetImage(GetProperty<CompanyLogoImage>(*this));
    // One margin serves both ends: right of the company's logo and left of the product's name.
    const float margin = GetProperty<HeaderMargin>(*this);
    companyLogoView->GetFlex().SetMargin(FlexEdge::Right, margin);
    productNameView->GetFlex().SetMargin(FlexEdge::Left, margin);
}

} // namespace Kelvane
