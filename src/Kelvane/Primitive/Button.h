// The drawn half of every toolkit button: background, border, text and picture, and how it is pressed.
#pragma once

#include "Kelvane/DrawContext.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Primitive/ImageView.h"
#include "Kelvane/Primitive/Label.h"
#include "Kelvane/UIControl.h"

#include <array>
#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Kelvane::Primitive {

class Button : public View,
               public ViewHierarchyListener,
               public KeyboardListener,
               public MouseListener,
               public UIControl {
public:
    enum class Mode { Normal, Hover, Pressed, HoverPressed };
    enum class State { Inactive, Active };

    static constexpr std::size_t ModeCount = 4, StateCount = 2;

    struct Handlers {
        std::function<void()> onInteractionStarted;
        std::function<void()> onPrimaryActionPerformed; // not after a release beside the button
        std::function<void()> onInteractionEnded;       // always
    };

    explicit Button(const Rect& viewFrame = {});

    void Init() override;
    void Draw(DrawContext& context, const Rect& viewBounds) override;

    // A mode without a look of its own takes that of a simpler mode, but a state never takes that of the
    // other state. Colours of background and border show at the next drawing.
    void SetBackgroundColor(const std::optional<Color>& color, Mode mode, State state);
    void SetBorderColor(const std::optional<Color>& color, Mode mode, State state);
    void SetTextColor(const std::optional<Color>& color, Mode mode, State state);
    void SetImage(const std::optional<Image>& image, Mode mode, State state);

    void SetText(const std::optional<std::string>& newText);
    void SetTextPosition(ButtonTextPosition position); // beside the picture
    void SetTextImageSpacing(float spacing);
    void SetCornerRadius(const CornerRadius& radius);
    void SetBorderWidth(float width);
    void SetActive(bool newActive);

    void SetHandlers(Handlers newHandlers) { handlers = std::move(newHandlers); }

    // Clicks the button as the keyboard does.
    void Click();

    Label& GetLabel() const { return *label; }

    ImageView& GetImageView() const { return *imageView; }

    void OnFocusLost() override;

    void ViewWillMoveToWindow(const std::shared_ptr<Window>& newWindow) override;

    void MouseEntered(const Event&) override { Change(hovered, true); }

    void MouseExited(const Event&) override { Change(hovered, false); }

    void MouseDown(const Event& event) override;
    void MouseUp(const Event& event) override;
    bool KeyDown(const Event& event) override;
    bool KeyUp(const Event& event) override;

    Platform::AccessibleControl Describe() override;

private:
    enum class InteractionSource { Keyboard, Mouse, None }; // None while the last one ends

    // By state and mode.
    template <typename T>
    using Table = std::array<std::array<std::optional<T>, ModeCount>, StateCount>;

    template <typename T>
    static void Store(Table<T>& table, const std::optional<T>& value, Mode mode, State state) {
        table[static_cast<std::size_t>(state)][static_cast<std::size_t>(mode)] = value;
    }

    template <typename T>
    const std::optional<T>& LookUp(const Table<T>& table) const;

    void Change(bool& flag, bool value);
    void UpdateContents();
    void SetContents(const std::vector<std::shared_ptr<View>>& contents);
    void BeginInteraction(InteractionSource source);
    void EndInteraction(bool isAction);
    void EndKeyPress();

    CornerRadius cornerRadius = 3.f;
    float borderWidth = 1;
    Table<Color> backgroundColors, borderColors, textColors;
    Table<Image> images;
    std::optional<std::string> text;
    ButtonTextPosition textPosition = ButtonTextPosition::Left;
    float textImageSpacing = 5;
    bool hovered = false, pressed = false, active = false;
    Handlers handlers;
    std::optional<InteractionSource> interaction;
    const std::shared_ptr<ImageView> imageView;
    const std::shared_ptr<Label> label;
};

} // namespace Kelvane::Primitive
