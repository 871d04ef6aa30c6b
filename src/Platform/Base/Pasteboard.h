// What the user copied, as contents by type.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Platform {

// This one keeps what is copied inside the process; the window layer replaces it by the desktop's.
// [main thread]
class Pasteboard {
public:
    using Bytes = std::vector<std::uint8_t>;
    using Contents = std::map<std::string, Bytes>;

    static constexpr const char* plainText = "text/plain;charset=utf-8";

    static Pasteboard& Get();
    // Null brings back the one inside the process.
    static void Replace(std::unique_ptr<Pasteboard> pasteboard);

    virtual ~Pasteboard() = default;

    virtual void SetContents(Contents newContents) { contents = std::move(newContents); }

    virtual std::optional<Bytes> GetContent(const std::string& type) const;

private:
    Contents contents;
};

} // namespace Platform
