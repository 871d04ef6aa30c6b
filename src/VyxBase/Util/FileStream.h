// Typed values in and out of a file.
#pragma once

#include "VyxBase/Util/DataStream.h"
#include "VyxBase/Util/File.h"

namespace Util {

class FileStream final : public DataStream {
public:
    // Throws DataStreamIO when the file can't be opened.
    FileStream(const FilePath& path, File::OpenMode mode);

    // Whoever saves calls this last: a full disk often shows only here, and the destructor drops the error.
    void Close();

    bool IsAtEnd() const override { return file.IsAtEnd(); }

    std::int64_t GetPosition() const override;
    std::uint64_t GetSize() const override;
    void Seek(std::int64_t position) override;

private:
    String TryRead(void* buffer, std::uint32_t count) override;
    String TryWrite(const void* buffer, std::uint32_t count) override;

    File file;
};

} // namespace Util
