/*
 * Opens the shared-data library and looks up its functions by name, once per process. The first
 * call of LoadBundle runs Load with that call's path, and later calls get the same table. That
 * first call may come from the supplier which a static initialiser hands to the main lock.
 * IsBundleLoaded reads a separate flag and loads nothing.
 */
#include "IPC/Transport/Library.h"

#include "Platform/Base/MainLock.h"
#include "VyxBase/Util/DynamicLibrary.h"
#include "VyxBase/Util/SpecialFolders.h"

#include <atomic>

namespace SharedDataMux {

namespace {

constexpr const char* bundleName = "Ombrel 3.bundle";

// Initialised at compile time, so it can be read even while other static objects are being set up.
constinit std::atomic<bool> isLoaded = false;

// No path looks for the installed folder, an empty one gives the bare bundle name, and any other
// is used as it is.
FilePath ChoosePath(const std::optional<String>& path) {
    if (path)
        return FilePath::AsFolderPath(path->IsEmpty() ? String(bundleName) : *path);
    return Util::FindInstalledFolder(String("Quellmark/Ombrel 3/") + bundleName);
}

Functions Load(const std::optional<String>& path) {
    Util::DynamicLibrary bundle(ChoosePath(path), Util::DynamicLibrary::Kind::Bundle);
    Functions functions;
    // All pointers stay null and the flag stays false, which callers see as a missing library.
    if (!bundle.Open())
        return functions;
    // Function is deduced from the member passed in, so nothing checks that the name belongs to
    // that member.
    const auto find = [&bundle]<typename Function>(const char* name, Function*& function) {
        function = bundle.GetFunction<Function>(name);
    };
    find("GetDataInput", functions.getDataInput);
    find("CreateRegistry", functions.createRegistry);
    find("GetSources", functions.getSources);
    find("PostAudioData", functions.postAudioData);
    find("PostMessageData", functions.postMessageData);
    find("SendMessageData", functions.sendMessageData);
    find("WaitForMessages", functions.waitForMessages);
    find("ReceiveMessages", functions.receiveMessages);
    find("RegisterSink", functions.registerSink);
    find("RegisterSource", functions.registerSource);
    find("Subscribe", functions.subscribe);
    find("UnregisterSink", functions.unregisterSink);
    find("UnregisterSource", functions.unregisterSource);
    find("EnterMainThread", functions.enterMainThread);
    find("LeaveMainThread", functions.leaveMainThread);
    find("GetProperties", functions.getProperties);
    find("SetProperty", functions.setProperty);
    find("GetSamplingRate", functions.getSamplingRate);
    find("GetChannelCount", functions.getChannelCount);
    find("Unsubscribe", functions.unsubscribe);
    find("PostSettle", functions.postSettle);
    isLoaded = true;
    return functions;
}

// The library holds the lock that all plug-ins in the process share, so the lock's first use loads it.
[[maybe_unused]] const bool suppliesMainLock = [] {
    Platform::MainLock::SetSupplier([]() -> std::optional<Platform::MainLock::Functions> {
        const Functions& functions = LoadBundle();
        // Entering without being able to leave, or the reverse, would be useless, so the supplier
        // offers both or neither.
        if (!functions.enterMainThread || !functions.leaveMainThread)
            return {};
        return Platform::MainLock::Functions{functions.enterMainThread, functions.leaveMainThread};
    });
    return true;
}();

} // namespace

const Functions& LoadBundle(const std::optional<String>& path) {
    // Threads that call during the load wait for it. A failed load is kept as well: there is no
    // second try, even with another path.
    static const Functions functions = Load(path);
    return functions;
}

bool IsBundleLoaded() { return isLoaded; }

} // namespace SharedDataMux
