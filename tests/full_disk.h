// full_disk.h: while one lives, no file can grow beyond a size, as on a disk that is full.
#pragma once

#include <sys/resource.h>

#include <csignal>

class FullDisk {
public:
    explicit FullDisk(rlim_t size) {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit small{size, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, handler);
    }
    FullDisk(const FullDisk&) = delete;

private:
    void (*const handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
};
