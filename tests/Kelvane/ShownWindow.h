// A toolkit window on the tests' desktop.
#pragma once

#include "Kelvane/View.h"
#include "Kelvane/Window.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

#include <memory>

namespace Kelvane {

class ShownWindow : public testing::Test {
protected:
    ShownWindow() {
        // The editor keeps its host window.
        const std::shared_ptr<UI::Native::HostWindow> host(std::shared_ptr<void>(), &editor.GetHostWindow());
        window = std::make_shared<Window>(
            std::shared_ptr<UI::Canvas>(std::shared_ptr<void>(), &editor.GetCanvas()), host);
    }

    TestSupport::Editor editor;
    std::shared_ptr<Window> window;
};

} // namespace Kelvane
