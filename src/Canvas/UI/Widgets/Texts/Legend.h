// Explains colours: a row of small swatches with a label beside each.
#pragma once

#include "Canvas/UI/Window.h"
#include "Controller/BoolParamMemory.h"

#include <memory>
#include <optional>
#include <vector>

namespace UI {

class Text;

// As large as its entries, which can only be added.
class Legend : public Window {
public:
    struct Item {
        std::shared_ptr<Controller::BoolParamMemory> visibility; // false: the swatch is only an outline
        std::vector<unsigned> colors;                            // one, or two for the halves
        Text* label;
        Rect swatch{};
        std::optional<float> fillRatio{}; // of the swatch's width; unset for all of it
    };

    Legend(Frame* windowFrame, Window* windowParent, String windowName);

    void AddItem(unsigned swatchColor, const String& label, std::optional<unsigned> textColor = {});

    std::vector<Item>& GetItems() { return items; }

    // Call this after changing the measures below.
    void UpdateLayout();

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "Legend"; }

    bool OnMouseDown(Point point, unsigned flags) override;

    Signal<unsigned> ItemClickedSignal;

    int swatchWidth = 15, swatchHeight = 4;
    int gap = 8; // between a swatch and its label
    bool alignRight = true;
    unsigned backgroundColor = 0;

private:
    int GetRequiredWidth() const;
    bool IsTextOnLeft() const;
    void DrawSwatch(DrawContext& context, const Item& item) const;

    std::vector<Item> items;
    int requiredWidth = 0;
};

} // namespace UI
