// Base of the windows that show a tool tip's text, each skin in its own look.
#pragma once

#include "Canvas/UI/Window.h"

#include <vector>

namespace UI {

class Font;

class ToolTip : public Window {
public:
    explicit ToolTip(Frame* windowFrame, String windowName = "ToolTip");

    // Fits the window to the text.
    void SetText(const String& newText);

    const String& GetText() const { return text; }

    const std::vector<String>& GetLines() const { return lines; }

    int GetMaxLineWidth() const;

    // These take effect with the next text. Lines break after a space or "-" where possible.
    int wrapWidth = 0;
    bool wrap = false;
    checked_value<unsigned> font{};

protected:
    Font* GetFont() const;

private:
    // Gives the window the size that its lines need.
    virtual void ResizeToText() = 0;

    String GetWrapped() const;

    String text; // as it was given
    std::vector<String> lines;
};

} // namespace UI
