// Names the loaded preset, steps through the presets and opens a browser of them.
#pragma once

#include "Kelvane/Audio/HierarchyBrowser/HierarchyBrowserProperties.h"
#include "Kelvane/FlexView.h"
#include "Kelvane/PopupModalMixin.h"
#include "Kelvane/UIControl.h"
#include "Product/Views/PresetBrowser/HierarchyBrowserPopupDelegate.h"

#include <memory>

namespace Kelvane {
class Button;
}

namespace KelvaneAudio {
class HierarchyBrowser;
}

namespace OrvelReverb {

class PresetToolbar;

namespace HierarchyBrowserPopupProperties {

// Shown while no preset is loaded.
struct UnloadedCaption
    : Kelvane::PropertyDefinition<UnloadedCaption, Kelvane::StringPropertyType, "Unloaded Caption"> {
    static Kelvane::Parsed<std::string> Default() { return {"Empty", {}}; }
};

struct Delegate
    : Kelvane::PropertyDefinition<
          Delegate, Kelvane::OptionalProperty<HierarchyBrowserPopupDelegatePropertyType>, "Delegate"> {};

// Passed on to the browser.
using KelvaneAudio::HierarchyBrowserProperties::RootFolderName;

using All = Kelvane::PropertyList<UnloadedCaption, Delegate, RootFolderName>;

} // namespace HierarchyBrowserPopupProperties

class HierarchyBrowserPopup
    : public Kelvane::FlexItemView,
      public Kelvane::HasToolTip,
      public Kelvane::PopupModalMixin<HierarchyBrowserPopup>,
      public Kelvane::HasProperties<HierarchyBrowserPopup, HierarchyBrowserPopupProperties::All> {
public:
    explicit HierarchyBrowserPopup(const Kelvane::Rect& viewFrame = {});
    ~HierarchyBrowserPopup() override;

    void Init() override;

    void didSet(HierarchyBrowserPopupProperties::UnloadedCaption) { UpdateCaption(); }

    void didSet(HierarchyBrowserPopupProperties::Delegate);
    void didSet(HierarchyBrowserPopupProperties::RootFolderName);

protected:
    void layoutChildren() override;
    void WillLayoutModal() override;

private:
    void FillPane();
    void UpdateCaption();
    // Loads the neighbour of the loaded preset, in the order of the browser's lists.
    void Step(bool backwards);

    const std::shared_ptr<KelvaneAudio::HierarchyBrowser> browser;
    const std::shared_ptr<Kelvane::Button> presetButton;
    const std::shared_ptr<PresetToolbar> toolbar;
    std::unique_ptr<Tracker> delegateTracker;
    const Tracker tracker;
};

} // namespace OrvelReverb
