// The field in which the user edits a line of text over a view.
#pragma once

#include "Platform/Base/Timer.h"
#include "Platform/Graphics/Canvas.h"
#include "Platform/Graphics/Font.h"
#include "Platform/Window/AccessibleControl.h"
#include "Platform/Window/EditableText.h"
#include "Platform/Window/Picture.h"
#include "Platform/Window/TextFieldSpec.h"
#include "Platform/Window/View.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <string>

namespace Platform {

class TextField final : public ViewClient {
public:
    TextField(const TextFieldSpec& itsSpec, const Graphics::Font& defaultFont);

    // In the view over which it opens.
    Rect GetRect() const { return rect; }

    // The view that shows the field, once it is open.
    void SetView(View* newView);

    void Accept() { isDone = isAccepted = true; }

    bool IsDone() const { return isDone; }

    // For screen readers.
    AccessibleControl Describe() const;

    // Nothing when the user gave up.
    std::optional<std::string> GetResult() const;

    Pixels Paint(std::span<const Rect> dirty) override;
    bool OnInput(const Input& input) override;

    void OnResized(Size) override {}

    void OnChanged(Change) override {}

private:
    void OnKey(const Input& key);
    void RunCommand(char16_t character);
    void Type(const Input& key);
    void OnMouse(const Input& input);
    void Redraw();

    void Draw(Graphics::Canvas& canvas) const;

    float GetOffset(std::size_t place) const;
    std::size_t FindPlace(int x) const;
    void ScrollToCaret();

    const TextFieldSpec spec;
    const Graphics::Font font;
    Rect rect;
    View* view = nullptr;
    EditableText text;
    float textStart = 0; // in the field
    bool isSelecting = false;
    bool isCaretVisible = false; // until the first tick
    bool isDone = false;
    bool isAccepted = false;
    Picture picture;
    std::unique_ptr<Timer> blink;
};

} // namespace Platform
