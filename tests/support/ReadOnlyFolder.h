// Keeps the calling thread from writing to a folder, even as root.
#pragma once

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <array>
#include <filesystem>

// Takes away the folder's write permission and the thread's right to ignore it, and gives both
// back at the end. Destroy it on the thread that made it, since capabilities belong to a thread.
class ReadOnlyFolder {
public:
    explicit ReadOnlyFolder(std::filesystem::path path) : folder(std::move(path)) {
        std::filesystem::permissions(folder, std::filesystem::perms(0555));
        syscall(SYS_capget, &header, previousRights.data());
        auto rights = previousRights;
        // Cleared in the effective set only: the permitted set keeps it, which lets the destructor
        // raise it again.
        rights[0].effective &= ~(1u << CAP_DAC_OVERRIDE);
        syscall(SYS_capset, &header, rights.data());
    }

    ~ReadOnlyFolder() {
        syscall(SYS_capset, &header, previousRights.data());
        std::filesystem::permissions(folder, std::filesystem::perms(0755));
    }

    ReadOnlyFolder(const ReadOnlyFolder&) = delete;
    ReadOnlyFolder& operator=(const ReadOnlyFolder&) = delete;

private:
    const std::filesystem::path folder;
    // The 0 stands for the calling thread.
    __user_cap_header_struct header{_LINUX_CAPABILITY_VERSION_3, 0};
    std::array<__user_cap_data_struct, _LINUX_CAPABILITY_U32S_3> previousRights{};
};
