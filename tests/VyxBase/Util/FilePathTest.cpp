/*
 * Checks how path texts are made absolute, normalized, split, joined and compared. Most cases go
 * through Check, which runs a table of inputs through one operation and tells a null result from
 * an empty one. Paths that start with a tilde depend on HOME, so that test changes the variable
 * and puts it back.
 */
#include "VyxBase/Util/FilePath.h"

#include "VyxBase/Util/Types.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

namespace {

struct Case {
    const char* input;
    const char* expected; // null: a null text
};

// Takes a plain function pointer, so the lambdas passed in must not capture anything.
void Check(std::initializer_list<Case> cases, String (*operation)(const String&)) {
    for (const auto& [input, expected] : cases) {
        const String result = operation(input);
        EXPECT_EQ(result, expected) << "for " << input;
        EXPECT_EQ(result.IsNull(), expected == nullptr) << "for " << input;
    }
}

TEST(FilePath, IsAbsoluteOnceBuilt) {
    const char* home = std::getenv("HOME");
    // Keeps a copy of the value, because the pointer from getenv may no longer be valid after
    // setenv. The guard also runs if the test ends early.
    const Util::ScopeGuard restoreHome(
        [home = std::string(home ? home : "/")] { setenv("HOME", home.c_str(), 1); });
    setenv("HOME", "/home/u", 1);
    const std::string here = std::filesystem::current_path().string();
    const auto text = [](const String& path) { return FilePath(path).GetText(); };
    // Only a tilde alone or before a slash means the home folder; "~u" is an ordinary relative
    // name. The joined strings live until the call ends, so their pointers stay valid in the
    // table.
    Check({{"   ", nullptr},
           {"~", "/home/u/"},
           {"~/x", "/home/u/x"},
           {"/a//b/", "/a//b/"},
           {"\\a", "\\a"},
           {"rel/x", (here + "/rel/x").c_str()},
           {"~u", (here + "/~u").c_str()}},
          text);
    // With HOME missing, the tilde counts as the root.
    unsetenv("HOME");
    Check({{"~/x", "/x"}}, text);
}

// The result ends in a slash even for a file name. A ".." removes the folder before it, skipping a
// "." in between: "/a/./../b" becomes "/b/". It is dropped at the root but kept at the start of a
// relative path.
TEST(FilePath, Normalizes) {
    Check({{"", "/"},
           {"//", "/"},
           {"/a//b/../c", "/a/c/"},
           {"C:\\x\\y", "C:/x/y/"},
           {"a/./b/", "a/./b/"},
           {"//host/share", "//host/share/"},
           {"/../x", "/x/"},
           {"/a/../../x", "/x/"},
           {"/a/./../b", "/b/"},
           {"../../x", "../../x/"}},
          &FilePath::Normalize);
}

TEST(FilePath, TellsItsParts) {
    Check({{"/u/file.txt", "/u/"}, {"/u/folder/", "/u/"}, {"/file", "/"}, {"/", nullptr}, {"", nullptr}},
          [](const String& path) { return FilePath(path).GetParentFolder().GetText(); });
    Check({{"/a/b/", "b"}, {"/a/b.txt", "b.txt"}, {"/", ""}},
          [](const String& path) { return FilePath(path).GetLastComponent(); });
    // A dot with nothing behind it gives null, no dot an empty text. Dots in parent folders do not
    // count.
    Check({{"/a/b.txt", "txt"}, {"/a/b", ""}, {"/a/b.", nullptr}, {"/a/.cfg", "cfg"}, {"/a.d/b", ""}},
          [](const String& path) { return FilePath(path).GetExtension(); });
    Check({{"/a/b/", "b"}, {"/", nullptr}, {"", nullptr}}, &FilePath::GetDisplayName);
    // A backslash at the end already counts as a separator, so no slash is added.
    Check({{"/a", "/a/"}, {"/a/", "/a/"}, {"/a\\", "/a\\"}},
          [](const String& path) { return FilePath::AsFolderPath(path).GetText(); });
    Check({{"/a/b/", "/a/b"}, {"/", ""}}, [](const String& path) { return FilePath(path).GetPath(); });
    for (const char* root : {"", "/", "//", ".", "./"})
        EXPECT_TRUE(FilePath::IsRoot(root)) << root;
    EXPECT_FALSE(FilePath::IsRoot("/a"));
}

// Combine puts the texts together as they are, so the folder must already end in a slash;
// otherwise "/a" and "b.txt" become "/ab.txt". Append adds a slash at the end, not between the
// parts.
TEST(FilePath, JoinsWithoutAddingASeparator) {
    EXPECT_EQ(FilePath::Combine(String("/a/"), "b.txt").GetText(), "/a/b.txt");
    EXPECT_EQ(FilePath::Combine(String("/a"), "b.txt").GetText(), "/ab.txt");
    EXPECT_EQ(FilePath::Append(String("/a/"), "b").GetText(), "/a/b/");
}

TEST(FilePath, OrdersWithoutCaseAndSpelling) {
    const FilePath a("/A/b"), same("/a//x/..\\B/"), later("/a/c");
    // Neither is less than the other, so an ordered container would treat them as one key. Case,
    // the doubled slash, the "..", the backslash and the final slash make no difference.
    EXPECT_FALSE(a < same || same < a);
    EXPECT_TRUE(a < later);
}

} // namespace
