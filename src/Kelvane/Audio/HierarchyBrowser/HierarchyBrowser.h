// Shows one directory of a tree at a time, below the path that leads to it, and lets the user pick a leaf.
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

    // The provider must outlive the browser; null for none.
    void SetProvider(VyxBase::Hierarchy::Provider* provider);
    void SetSelectionDelegate(std::shared_ptr<HierarchySelectionDelegate> delegate);

    // Lists the directory again, for owners who know of changes that the provider doesn't report.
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

    // The path to the directory. Each rebuild replaces everything except the back button.
    void refreshHeader();
    void ApplyHeaderGeometry();
    std::shared_ptr<DrawnButton> MakeBackButton();
    void ShowBackButton();
    void AddSeparator();
    void AddHeaderButton(const std::string& text, bool isCurrent, bool isClickable, DirectoryPath target);

    void ShowItems(Items now);
    // The directory's contents. Each rebuild replaces everything.
    void refreshItemList();
    void AddLeaf(const LeafPath& leaf);
    void AddDirectory(const std::string& name, DirectoryPath path);
    void StyleItem(DrawnButton& button, const Kelvane::Typeface& font, bool isSelected,
                   bool isModified) const;

    CurrentPathStorage* const pathStorage; // owned by the next member
    Controller::Param<CurrentPath> currentPath;
    Controller::Param<std::optional<LeafPath>> selectedLeaf;
    Controller::Param<bool> selectionModified;
    Items items; // what the list shows
    std::shared_ptr<Kelvane::FlexView> headerView;
    std::shared_ptr<Kelvane::View> itemListView;
    std::shared_ptr<Kelvane::ScrollView> scrollView;
    std::shared_ptr<Kelvane::Pane> listPane;
    const Kelvane::Image separatorImage, backImage, folderImage, chevronImage;
    const std::shared_ptr<DrawnButton> backButton;
    std::unique_ptr<Tracker> delegateTracker;
    Tracker tracker; // destroyed first, so that nothing is rebuilt in the teardown
};

} // namespace KelvaneAudio
