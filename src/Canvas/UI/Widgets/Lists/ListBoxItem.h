// One row of a list box.
#pragma once

#include "Canvas/UI/Text/DefaultFont.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Window.h"

#include <memory>
#include <optional>

namespace Controller {
class BoolParam;
class FloatParam;
} // namespace Controller

namespace UI {

class Image;

// Colours are 0xAARRGGBB. In place of unset ones the row uses its own, or none.
struct ListBoxColors {
    std::optional<unsigned> text{};
    std::optional<unsigned> selectedText{};
    std::optional<unsigned> highlightBackground{};
    std::optional<unsigned> selectedBackground{};
    std::optional<unsigned> background{};
    std::optional<unsigned> highlightText{};
};

// What all rows of a list have in common.
struct ListBoxLook {
    ListBoxColors colors{};
    std::optional<unsigned> dividerColor{};
    DefaultFont font = DefaultFont::Normal;
    bool iconOnLeft = false;
    bool highlightsIcon = true; // the background lies behind the icon too
    int margin = 0;             // around the background; moves an icon on the right in by twice as much
    int leftMargin = 4;
    unsigned cornerRadius = 0;
    std::optional<EllipsisMode> ellipsisMode{}; // for texts that don't fit
};

// Created by its list. Fields may be changed at any time, and take effect with the next painting.
class ListBoxItem : public Window {
public:
    ListBoxItem(Frame* windowFrame, Window* windowParent, String windowName,
                std::shared_ptr<const ListBoxLook> listLook);

    // The row keeps the parameter. Later calls do nothing.
    void AttachScrubText(std::shared_ptr<Controller::FloatParam> param);
    void AttachCheckBox(std::shared_ptr<Controller::BoolParam> param);

    // The text with number and colour.
    String GetWholeText() const;
    // Where the icon before the text ends; 0 without one.
    int GetLeftIconEnd() const;

    void Draw(DrawContext& context) override;

    bool IsContainer() const override { return false; }

    String GetTypeName() const override { return "ListBox"; }

    void OnScaleFactorChanged() override { Invalidate(); }

    String text;
    std::shared_ptr<Image> icon;
    std::optional<unsigned> swatchColor; // in a box before the text
    bool showsSwatchValue = true;
    std::optional<int> number;   // after the text
    Window* accessory = nullptr; // the text starts after it
    bool selected = false;
    bool highlighted = false;

private:
    int GetTextLeft() const;
    Rect GetBackgroundRect() const;
    void DrawBackground(DrawContext& context) const;
    void DrawText(DrawContext& context) const;
    void DrawIcon(DrawContext& context) const;

    const std::shared_ptr<const ListBoxLook> look;
    std::shared_ptr<Controller::FloatParam> numberParam;
    std::shared_ptr<Controller::BoolParam> switchParam;
};

} // namespace UI
