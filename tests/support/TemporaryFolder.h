// A folder of its own for each test that touches the disk.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string pattern = (std::filesystem::temp_directory_path() / "reverb-XXXXXX").string();
        path = mkdtemp(pattern.data()) + std::string("/");
    }

    ~TemporaryFolder() { std::filesystem::remove_all(path); }

    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    // With a trailing '/'.
    const std::string& GetPath() const { return path; }

    std::string operator/(const std::string& name) const { return path + name; }

private:
    std::string path;
};
