#include "VyxBase/Util/FileError.h"

#include "VyxBase/Util/FilePath.h"

namespace Util {

FileError::FileError(int errorCode, const char* errorMessage, const FilePath& errorPath,
                     std::optional<int> error)
    : BasicError("File", errorCode, errorMessage),
      path(errorPath.ToPortableNoTrailingSlash()),
      systemError(error) {}

FileError FileError::ErrorForFolder(int code, const char* message, const FilePath& path,
                                    std::optional<int> systemError) {
    FileError error(code, message, path, systemError);
    error.path = path.ToPortable();
    return error;
}

FileError FileError::ForPath(const FilePath& known) const {
    FileError error = *this;
    error.path = known.ToPortableNoTrailingSlash();
    return error;
}

} // namespace Util
