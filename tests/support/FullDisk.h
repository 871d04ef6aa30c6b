// Lets every file end at a given size, as on a full disk.
#pragma once

#include <sys/resource.h>

#include <csignal>

class FullDisk {
public:
    explicit FullDisk(rlim_t largestFile) {
        getrlimit(RLIMIT_FSIZE, &previousLimit);
        previousHandler = std::signal(SIGXFSZ, SIG_IGN);
        const rlimit limit{largestFile, previousLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }

    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &previousLimit);
        std::signal(SIGXFSZ, previousHandler);
    }

    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit previousLimit;
    void (*previousHandler)(int);
};
