// Reports when files on disk change.
#pragma once

#include "Canvas/UI/SimpleTimer.h"
#include "VyxBase/Util/FilePath.h"
#include "VyxBase/Util/Signal.h"

#include <cstdint>
#include <filesystem>
#include <memory>
#include <vector>

namespace UI {

// Only files that exist at the start are watched. One that is deleted is announced, and again when it is
// back. A slot may destroy the checker. [main thread]
class FileChangeChecker : public Trackable {
public:
    FileChangeChecker(std::uint32_t milliseconds, std::vector<FilePath>&& paths,
                      std::shared_ptr<CanvasUICodeToken> uiToken);

    Connectable<const FilePath&>& GetChangedSignal() { return changed; }

    // What the timer does.
    void Check();

private:
    struct WatchedFile {
        FilePath path;
        std::filesystem::file_time_type stamp; // the modification time, the earliest while it can't be read
    };

    Signal<const FilePath&> changed;
    std::vector<WatchedFile> files;
    SimpleTimer timer;
};

} // namespace UI
