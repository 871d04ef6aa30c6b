// Base of controls that edit one number, for callers that don't depend on their looks.
#pragma once

#include "Canvas/UI/ParamView.h"
#include "Canvas/UI/Window.h"
#include "Fennick/CanFocus.h"

namespace UI {

class Slider;

// Without a parameter it has one of its own, from 0 to 1. [main thread]
class SliderGroupBase : public Window, public ParamView<float>, public Fennick::CanFocus {
public:
    SliderGroupBase(Frame* windowFrame, Window* windowParent, String windowName,
                    Controller::FloatParam* parameter)
        : Window(windowFrame, windowParent, std::move(windowName)), ParamView(*this, parameter) {}

    virtual String GetLabelText() const = 0;
    virtual Slider* GetSlider() const = 0;

    // For callers other than the user. By default emits neither a signal nor an undo description.
    virtual void SetParamValue(float value) { GetController()->Set(value); }

    String GetTypeName() const override { return "SliderGroupBase"; }

    bool IsContainer() const override { return false; }

    bool IsControl() const override { return true; }
};

} // namespace UI
