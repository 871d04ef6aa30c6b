/*
 * Checks that errors keep category, code, message, path and arguments apart, and that a variant of
 * error types hands on those of the error it was made from. The placeholders are filled in only
 * for the description.
 */
#include "VyxBase/Util/ErrorVariant.h"
#include "VyxBase/Util/FileError.h"
#include "VyxBase/Util/FilePath.h"

#include <gmock/gmock.h>

namespace {

using Util::FileError;

// A second kind for the variant, with a null message that has to stay null.
class OtherError final : public Util::BasicError<OtherError> {
public:
    OtherError() : BasicError("Other", 3, nullptr) {}
};

TEST(Error, FillsItsMessageWithItsArguments) {
    const FileError error = FileError::ErrorForFolder(4, "%1/%2/%3", FilePath("/a/b/"))
                                .AddArgument(-1)
                                .AddArgument(4294967295u)
                                .AddArgument(18446744073709551615ull);
    EXPECT_EQ(error.GetDescription(), "-1/4294967295/18446744073709551615");
    EXPECT_EQ(error.GetMessage(), "%1/%2/%3");
    EXPECT_EQ(error.GetPath(), "/a/b/");
    EXPECT_EQ(FileError(4, "", FilePath("/a/b.txt")).GetPath(), "/a/b.txt");
}

TEST(Error, KeepsItsKindInAVariant) {
    using Variant = Util::ErrorVariant<FileError, OtherError>;
    const Variant file = FileError(FileError::Remove, "Remove failed", FilePath("/a"));
    EXPECT_EQ(file.GetCategory(), "File");
    EXPECT_EQ(file.GetCode(), 6);
    EXPECT_EQ(file.GetDescription(), "Remove failed");
    // An error without arguments has no storage for them.
    EXPECT_EQ(file.GetArguments().data(), nullptr);
    const Variant other = OtherError();
    EXPECT_EQ(other.GetCode(), 3);
    EXPECT_TRUE(other.GetMessage().IsNull());
}

} // namespace
