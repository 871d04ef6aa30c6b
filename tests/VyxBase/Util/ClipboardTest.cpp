/*
 * Puts text and numbered private data on the clipboard and checks which calls add to it and which
 * replace it. The pasteboard is shared, so it is emptied first.
 */
#include "VyxBase/Util/Clipboard.h"

#include "Platform/Base/Pasteboard.h"

#include <gmock/gmock.h>

namespace {

namespace Clipboard = Util::Clipboard;
using Clipboard::Bytes;

TEST(Clipboard, HoldsTextAndPrivateDataTogether) {
    Platform::Pasteboard::Replace(nullptr);
    EXPECT_TRUE(Clipboard::GetString().IsNull());
    Clipboard::Set(4021, {1, 2}, "text");
    Clipboard::Set(4021, {}, "");
    // Without a number there is nothing to store the bytes under, and the earlier content stays.
    Clipboard::Set({}, {3}, "");
    EXPECT_EQ(Clipboard::GetString(), "text");
    EXPECT_TRUE(Clipboard::HasData(4021));
    EXPECT_EQ(Clipboard::GetData(4021, 2), (Bytes{1, 2}));
    // Two bytes are stored; asking with 1 gives nothing instead of a shortened piece.
    EXPECT_EQ(Clipboard::GetData(4021, 1), std::nullopt);
    EXPECT_EQ(Clipboard::GetData(7, 2), std::nullopt);
    EXPECT_EQ(Platform::Pasteboard::Get().GetContent("4021"), (Bytes{1, 2}));
    // A text set alone drops the private data. The byte is not valid UTF-8 and leaves an empty
    // text, which differs from null.
    Clipboard::Set("\xFF");
    EXPECT_FALSE(Clipboard::HasData(4021));
    EXPECT_EQ(Clipboard::GetString(), "");
    EXPECT_FALSE(Clipboard::GetString().IsNull());
}

} // namespace
