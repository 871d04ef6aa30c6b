// Another program of ours that runs beside the host, with a socket to talk to it.
#pragma once

#include <sys/types.h>

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Platform {

// The child finds the socket's other end as its standard input, and no other descriptor of the host's but the
// error stream. It is killed with this object, however busy it is.
class ChildProcess {
public:
    // Doesn't search PATH. Variables with one of these beginnings are left out of the environment. Null when
    // the system refuses, with the reason in errno.
    static std::unique_ptr<ChildProcess> Start(const std::string& path,
                                               const std::vector<std::string_view>& leftOut = {});
    ~ChildProcess();
    ChildProcess(const ChildProcess&) = delete;
    ChildProcess& operator=(const ChildProcess&) = delete;

    int GetSocket() const { return socket; }

private:
    ChildProcess(pid_t started, int connected) : process(started), socket(connected) {}

    const pid_t process;
    const int socket;
};

} // namespace Platform
