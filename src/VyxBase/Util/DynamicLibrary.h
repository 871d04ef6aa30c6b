// A library or bundle loaded while the program runs.
#pragma once

#include "VyxBase/Util/FilePath.h"
#include "VyxBase/Util/Types.h"

namespace Util {

// Only Close unloads the library, not the destructor. [one thread]
class DynamicLibrary : noncopyable {
public:
    enum class Kind { Library, Bundle };

    DynamicLibrary(FilePath libraryPath, Kind libraryKind)
        : path(std::move(libraryPath)), kind(libraryKind) {}

    // A bundle only has to exist: its module is loaded for the first symbol.
    bool Open();
    void Close();

    bool IsOpen() const { return open; }

    // Null when it isn't open or has no such function.
    void* GetSymbol(const String& name);

    template <typename Function>
    Function* GetFunction(const String& name) {
        return reinterpret_cast<Function*>(GetSymbol(name));
    }

private:
    bool LoadModule();

    const FilePath path;
    const Kind kind;
    bool open = false;
    void* module = nullptr;
};

} // namespace Util
