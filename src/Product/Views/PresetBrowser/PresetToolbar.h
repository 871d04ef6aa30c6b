// Buttons that delete, update, rename and add presets.
#pragma once

#include "Kelvane/ModalIsActiveStorage.h"
#include "Kelvane/View.h"
#include "Product/Views/PresetBrowser/HierarchyBrowserPopupDelegate.h"

#include <memory>
#include <optional>

namespace Kelvane {
class Button;
}

namespace KelvaneAudio {
class HierarchyBrowser;
}

namespace OrvelReverb {

class DeletePresetWarning;

class PresetToolbar : public Kelvane::View {
public:
    // If no preset is loaded, new ones go where the browser is. The field for a new name covers the title.
    PresetToolbar(std::shared_ptr<KelvaneAudio::HierarchyBrowser> presetBrowser,
                  std::shared_ptr<Kelvane::View> presetTitle);
    ~PresetToolbar() override;

    void Init() override;

    // Without a delegate all buttons are disabled.
    void SetDelegate(const std::optional<HierarchyBrowserPopupDelegate>& newDelegate);

private:
    void Update();
    void AskToDelete();
    void Delete();
    void Overwrite();
    void Rename();
    void SaveNew();

    const std::shared_ptr<KelvaneAudio::HierarchyBrowser> browser;
    const std::shared_ptr<Kelvane::View> title;
    const std::shared_ptr<Kelvane::Button> deleteButton, updateButton, renameButton, newButton;
    const std::shared_ptr<DeletePresetWarning> warning;
    Kelvane::ModalIsActiveStorage warningShown;
    std::optional<VyxBase::Hierarchy::LeafPath> presetToDelete;
    std::optional<HierarchyBrowserPopupDelegate> delegate;
    std::unique_ptr<Tracker> delegateTracker;
    const Tracker tracker;
};

} // namespace OrvelReverb
