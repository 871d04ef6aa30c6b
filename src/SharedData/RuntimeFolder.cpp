/*
 * Sets up a private folder per user, in which processes find each other's sockets, draw common
 * numbers from a mapped file and take turns through a lock file. The constructor does all the
 * setup; if any of it fails, the path stays empty and numbers come from a counter of this process
 * alone. IsUsable should be asked before the lock or the sockets are used.
 */
#include "SharedData/RuntimeFolder.h"

#include "Platform/Base/FileLock.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>

namespace SharedData {

namespace {

constexpr const char* folderName = "quellmark-data-mux-1"; // the number is the version of the frames' format
constexpr const char* socketExtension = ".socket";

std::string ChoosePath() {
    const char* const runtime = std::getenv("XDG_RUNTIME_DIR");
    // A relative path would depend on the working directory, so it is ignored. The fallback is
    // shared by all users and therefore contains the user's number.
    if (runtime && *runtime == '/')
        return std::string(runtime) + "/" + folderName;
    return std::string("/tmp/") + folderName + "-" + std::to_string(getuid());
}

// Where everybody can write, somebody else may have made the folder first.
bool IsPrivate(const std::string& folder) {
    struct stat status{};

    // lstat doesn't follow a symbolic link, so a link to a suitable folder is refused too. Mode
    // 0700 passes, while 0750 leaves 050 and fails.
    return lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid() &&
           (status.st_mode & 077) == 0;
}

std::uint32_t* MapCounter(const std::string& file) {
    const int descriptor = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0600);
    if (descriptor < 0)
        return nullptr;
    void* memory = MAP_FAILED;
    // On a full disk, touching an unallocated page would crash the process.
    if (posix_fallocate(descriptor, 0, sizeof(std::uint32_t)) == 0)
        memory = mmap(nullptr, sizeof(std::uint32_t), PROT_READ | PROT_WRITE, MAP_SHARED, descriptor, 0);
    // The mapping stays valid without the descriptor.
    close(descriptor);
    return memory == MAP_FAILED ? nullptr : static_cast<std::uint32_t*>(memory);
}

} // namespace

RuntimeFolder::RuntimeFolder() {
    const std::string chosen = ChoosePath();
    // The result doesn't matter, as the folder usually exists already; the check that follows
    // decides.
    mkdir(chosen.c_str(), 0700);
    if (!IsPrivate(chosen))
        return;
    if (auto* const shared = MapCounter(chosen + "/counter")) {
        counter = shared;
        path = chosen;
    }
}

std::uint32_t RuntimeFolder::TakeNumber() {
    // Atomic across processes, since they map the same file. The order of other memory accesses is
    // irrelevant, only the number must be unique. fetch_add returns the old value, so a new
    // counter's 0 gives 1.
    return std::atomic_ref(*counter).fetch_add(1, std::memory_order_relaxed) + 1;
}

bool RuntimeFolder::RunAlone(const std::function<void()>& function,
                             std::chrono::milliseconds patience) const {
    const int lock = open((path + "/lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    const bool isAlone = Platform::LockFile(lock, patience);
    if (isAlone)
        function();
    if (lock >= 0)
        close(lock);
    return isAlone;
}

std::string RuntimeFolder::GetSocketPath(std::uint32_t number) const {
    return path + "/" + std::to_string(number) + socketExtension;
}

std::vector<std::string> RuntimeFolder::FindSockets() const {
    std::vector<std::string> sockets;
    std::error_code ignored;
    // If the folder can't be opened, the loop is empty. The lock and the counter have no extension
    // and are passed over.
    for (const auto& entry : std::filesystem::directory_iterator(path, ignored))
        if (entry.path().extension() == socketExtension)
            sockets.push_back(entry.path().string());
    return sockets;
}

} // namespace SharedData
