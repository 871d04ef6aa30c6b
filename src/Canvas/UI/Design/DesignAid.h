// What design mode and its tool windows tell each other.
#pragma once

#include "Canvas/UI/Design/DesignGeometry.h"
#include "Controller/BoolParamConfigFile.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamConfigFile.h"
#include "VyxBase/Util/Signal.h"

#include <optional>

namespace UI {

class Canvas;
class Design;
class Frame;
class Window;

// One per canvas, from the first design mode on. The tools derive from it; without them it shows nothing.
// [main thread]
class DesignAid {
public:
    explicit DesignAid(Canvas& canvas);
    virtual ~DesignAid() = default;

    // The frame that is being designed.
    Frame* GetDesignFrame() const { return designFrame; }

    void SetDesignFrame(Frame* frame);
    // The design mode of that frame.
    Design* GetDesign() const;

    // One line for the user: what a command has done, or what it waits for.
    virtual void ShowMessage(const String& /*text*/) {}

    // The selection or its geometry has changed.
    virtual void UpdateStatus() {}

    enum class Tool { Aid, PropertyEditor, WindowMaker, WindowTree };

    virtual void ShowTool(Tool) {}

    virtual void HideTool(Tool) {}

    virtual bool IsToolShown(Tool) const { return false; }

    // Remembers the user's choice.
    void TogglePropertyEditor();

    // The row selected in the window tree.
    virtual void SelectAdjacentRow(bool /*next*/) {}

    virtual void ExpandSelectedRow(bool /*expand*/) {}

    // The loupe. False without one.
    virtual bool ToggleLoupeFreeze() { return false; }

    virtual void OnPointerEntered(Frame&) {}

    // Lines over the whole frame, drawn by the overlay.
    struct Grid {
        int columnStep, rowStep; // above 0
        std::uint32_t color;
    };

    void SetOverlayGrids(std::vector<Grid> newGrids, std::uint8_t newOpacity);

    const std::vector<Grid>& GetOverlayGrids() const { return overlayGrids; }

    std::uint8_t GetGridOpacity() const { return gridOpacity; }

    // In the order of selection.
    DesignItems selectedWindows;

    // Switches on the design mode of all frames.
    Controller::BoolParamMemory forced{false};
    Controller::BoolParamConfigFile snapToGuides;
    Controller::BoolParamConfigFile propertyEditorVisible;
    Controller::FloatParamConfigFile guideImageOpacity; // in percent

    Signal<> selectionChanged;
    Signal<> designFrameChanged;
    Signal<> placementEnded; // of a new window, also when nothing was placed
    Signal<> reparented;
    Signal<> layoutChanged;  // a layout file was loaded, or saved by the property editor
    Signal<> propertyEdited; // by the property editor
    Signal<> gridsChanged;
    // A window has left its frame and may be half destroyed: it serves only to be forgotten.
    Signal<Window*> windowLeft;

private:
    Frame* designFrame = nullptr;
    std::vector<Grid> overlayGrids;
    std::uint8_t gridOpacity = 255;
};

} // namespace UI
