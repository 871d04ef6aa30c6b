// One of several choices, which stands for one value of a parameter.
#pragma once

#include "Canvas/UI/ParamView.h"
#include "Canvas/UI/Widgets/Buttons/Button.h"
#include "Canvas/UI/WindowReference.h"

#include <memory>
#include <optional>

namespace UI {

class Image;
class Text;

// Without a parameter, a button group makes sure that only one is selected.
class RadioButton : public Button, public ParamView<unsigned> {
public:
    RadioButton(Frame* windowFrame, Window* windowParent, String windowName, const String& buttonText = "");
    ~RadioButton() override;

    bool IsSelected() const { return selected; }

    // Null once the label is gone.
    Text* GetLabel() const;

    // Sets the parameter, if there is one; deselecting is then up to the parameter.
    void SetSelected(bool select);

    // Whether a parameter says what is selected.
    bool IsBound() const { return bound; }

    unsigned GetButtonNumber() const { return GetProperty<unsigned>("ButtonNumber"); }

    // Emitted when a click has selected the button.
    Signal<>& GetUserSelectedSignal() { return userSelected; }

    Signal<>& GetSelectionChangedSignal() { return selectionChanged; }

    void Draw(DrawContext& context) override;

    String GetTypeName() const override { return "RadioButton"; }

    void OnShow() override;
    void OnHide() override;
    void OnEnableChanged() override;
    void OnRectChanged() override;
    void OnAlphaChanged() override;
    bool OnMouseDown(Point point, unsigned flags) override;

    void OnMouseEnter(Point, unsigned) override { SetHovered(true); }

    void OnMouseLeave(Point, unsigned) override { SetHovered(false); }

    void OnControllerChanged() override;

private:
    void AddRadioProperties();
    void OnClicked();
    void Reset();
    void OnParameterChanged();
    void SendUndo();
    void LoadImage(std::shared_ptr<Image>& image, const char* property);
    void AutoSize();
    void SetHovered(bool hover);

    std::optional<unsigned> GetTint() const;
    void DrawBox(DrawContext& context) const;

    Signal<> userSelected, selectionChanged;
    Connection parameterConnection;
    bool bound = false;
    bool selected = false;
    bool hovered = false;
    std::shared_ptr<Image> onImage, offImage;
    WindowReference label; // owned by the parent
};

} // namespace UI
