// The error of every file and folder operation.
#pragma once

#include "VyxBase/Util/BasicError.h"

#include <optional>

class FilePath;

namespace Util {

// Also known as Util::File::Error.
class FileError : public BasicError<FileError> {
public:
    enum Code { Query = 0, Open = 2, Read = 3, Write = 4, Close = 5, Remove = 6, Rename = 7 };

    FileError(int code, const char* message, const FilePath& path, std::optional<int> systemError = {});
    // Keeps the trailing '/' in the path.
    static FileError ErrorForFolder(int code, const char* message, const FilePath& path,
                                    std::optional<int> systemError = {});

    const String& GetPath() const { return path; }

    // The same failure, naming the file that the caller knows.
    FileError ForPath(const FilePath& known) const;

    // errno of the failed call, 0 when a file ended too early. None if no call failed, or for folders and
    // modification times.
    std::optional<int> GetSystemError() const { return systemError; }

private:
    String path;
    std::optional<int> systemError;
};

} // namespace Util
