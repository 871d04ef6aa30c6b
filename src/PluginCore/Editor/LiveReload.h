// Recreates the instance when files of the developer's resource folder change.
#pragma once

#include "Canvas/UI/FileChangeChecker.h"
#include "VyxBase/Util/Types.h"

#include <functional>
#include <memory>

namespace UI {
class Canvas;
}

// "reinstantiate.txt" in the folder names the files, one per line. [main thread]
class LiveReload : public Trackable, noncopyable {
public:
    LiveReload(UI::Canvas& editorCanvas, std::function<void()> onChange);

private:
    // Follows the canvas's setting of the folder.
    void Watch(const String& folder);

    UI::Canvas& canvas;
    const std::function<void()> reinstantiate;
    std::unique_ptr<UI::FileChangeChecker> checker;
};
