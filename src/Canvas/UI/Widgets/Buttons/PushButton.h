// A button with a caption, and with a label above it if wanted.
#pragma once

#include "Canvas/UI/Widgets/Buttons/Button.h"

#include <memory>
#include <optional>

namespace UI {

class Font;
class MultiText;
struct DIBits;

// Starting values only: the constructor copies them into properties, and later changes go through
// those. The label's colour is not among them and starts as white.
struct PushButtonOptions {
    String caption{""};
    String label{""};
    unsigned borderColor = 0xFFFFFFFF;
    unsigned fillColor = 0xFF000000;
    unsigned captionColor = 0xFFFFFFFF;
};

class PushButton : public Button {
public:
    PushButton(Frame* windowFrame, Window* windowParent, String windowName,
               const PushButtonOptions& options = {});
    // Defined in the source file, where MultiText is complete, as the unique_ptr needs that to
    // delete it.
    ~PushButton() override;

    String GetCaptionText() const { return GetProperty<String>("Caption Text"); }

    // Goes through the property, so its change handler drops the old picture and repaints.
    void SetCaption(const String& text) override { SetProperty<String>("Caption Text", text); }

    // Measured at the frame's scale factor; 0 while there is no font.
    int GetCaptionTextWidth() const;

    // Whether the caption is kept as a picture instead of being drawn from text each time.
    bool IsPreRenderedCaption() const { return GetProperty<bool>("Enable Pre-rendered Caption Text"); }

    unsigned GetCaptionColor() const { return captionColor; }

    unsigned GetFillColor() const { return fillColor; }

    unsigned GetBorderColor() const { return borderColor; }

    unsigned GetLabelColor() const { return labelColor; }

    // For the undo description.
    virtual String GetUndoValueText() const { return {}; }

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "PushButton"; }

    void OnShow() override;
    void OnHide() override;
    void OnEnableChanged() override;
    void OnRectChanged() override;
    void ApplyAppearance() override;
    void OnScaleFactorChanged() override;

protected:
    // Called by this class's Draw after the box, so it paints on top of the fill.
    virtual void DrawCaption(DrawContext& context);
    Font* GetCaptionFont() const;

private:
    void AddCaptionProperties(const PushButtonOptions& options);
    void AddColorProperty(const char* property, unsigned& copy);
    void ForgetRenderedCaption();
    void RenderCaption(const String& caption);
    void MakeLabel(const String& text);
    void OnLabelTextChanged();
    void FitLabel();

    // Copies of the colour properties, updated by their change handlers, so that painting needs no
    // lookup by name.
    unsigned captionColor, labelColor = 0xFFFFFFFF, borderColor, fillColor;
    // Null until DrawCaption needs it, and again after ForgetRenderedCaption.
    std::shared_ptr<DIBits> renderedCaption;
    // Null until there is a label text, so each use checks it first.
    std::unique_ptr<MultiText> label;
};

} // namespace UI
