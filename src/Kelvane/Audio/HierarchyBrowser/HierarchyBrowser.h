// Shows one directory of a tree at a time, below the way that leads to it, and lets the user pick a leaf.
#pragma once

#include "Kelvane/Audio/HierarchyBrowser/CurrentPathStorage.h"
#include "Kelvane/Audio/HierarchyBrowser/HierarchyBrowserProperties.h"
#include "Kelvane/FlexView.h"
#include "Kelvane/Image.h"

#include <memory>

namespace Kelvane {
class Button;
class Pane;
class ScrollView;

namespace Primitive {
class Button;
}
} // namespace Kelvane

namespace KelvaneAudio {

class HierarchyBrowser : public Kelvane::FlexView,
                         public Kelvane::HasProperties<HierarchyBrowser, HierarchyBrowserProperties::All> {
public:
    explicit HierarchyBrowser(const Kelvane::Rect& viewFrame = {});
    ~HierarchyBrowser() override;

    void Init() override;

    // The provider has to live longer; null for none.
    void SetProvider(VyxBase::Hierarchy::Provider* provider);
    void SetSelectionDelegate(std::shared_ptr<HierarchySelectionDelegate> delegate);

    // Lists the directory again, for owners who know more than the provider.
    void Refresh() { pathStorage->Refresh(); }

    Controller::Param<CurrentPath>& GetCurrentPath() { return currentPath; }

private:
    friend struct HierarchyBrowserProperties::HeaderProperty;
    friend struct HierarchyBrowserProperties::ItemProperty;
    friend struct HierarchyBrowserProperties::HierarchyProvider;
    friend struct HierarchyBrowserProperties::SelectionDelegate;
    friend struct HierarchyBrowserProperties::PaneBorderColor;
    friend struct HierarchyBrowserProperties::HeaderHeight;
    friend struct HierarchyBrowserProperties::ScrollBarColor;

    using LeafPath = VyxBase::Hierarchy::LeafPath;
    using DirectoryPath = VyxBase::Hierarchy::DirectoryPath;
    using DrawnButton = Kelvane::Primitive::Button;

    struct Items {
        CurrentPath path;
        CurrentEntries entries;
        std::optional<LeafPath> selectedLeaf;
        bool isSelectionModified = false;

        bool operator==(const Items&) const = default;
    };

    void FollowDelegate();

    // The way to the directory. Each rebuild replaces all of it but the way back.
    void refreshHeader();
    void ApplyHeaderGeometry();
    std::shared_ptr<DrawnButton> MakeBackButton();
    void ShowBackButton();
    void AddSeparator();
    void AddHeaderButton(const std::string& text, bool isCurrent, bool isClickable, DirectoryPath target);

    // The directory's contents, likewise.
    void refreshItemList();
    void AddLeaf(const LeafPath& leaf);
    void AddDirectory(const std::string& name, DirectoryPath path);
    void StyleItem(DrawnButton& button, const Kelvane::Typeface& font, bool isSelected,
                   bool isModified) const;

    CurrentPathStorage* const pathStorage; // of the next one
    Controller::Param<CurrentPath> currentPath;
    Controller::Param<std::optional<LeafPath>> selectedLeaf;
    Controller::Param<bool> selectionModified;
    Items items; // as they are listed
    std::shared_ptr<Kelvane::FlexView> headerView;
    std::shared_ptr<Kelvane::View> itemListView;
    std::shared_ptr<Kelvane::ScrollView> scrollView;
    std::shared_ptr<Kelvane::Pane> listPane;
    const Kelvane::Image separatorImage, backImage, folderImage, chevronImage;
    const std::shared_ptr<DrawnButton> backButton;
    std::unique_ptr<Tracker> delegateTracker;
    Tracker tracker; // goes first, so that nothing is rebuilt in the teardown
};

} // namespace KelvaneAudio
