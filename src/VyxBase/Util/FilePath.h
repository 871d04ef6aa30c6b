// A file-system location: absolute once built from text, with a trailing '/' for folders.
#pragma once

#include "VyxBase/Util/String.h"

// The text stays as it was given, apart from being made absolute; only the portable forms are normalised.
// A null path stands for no path at all. [any thread]
class FilePath {
public:
    FilePath() = default;
    // Expands a leading "~" and makes relative texts absolute; null for a text of white space alone.
    FilePath(const String& text);
    static FilePath FromCString(const char* text);
    static FilePath AsFolderPath(const String& text);

    static FilePath AsFolderPath(const FilePath& path) { return AsFolderPath(path.text); }

    // Joins without adding a separator: the folder has to be in folder form.
    static FilePath Combine(const FilePath& folder, const String& name);
    // The same, in folder form.
    static FilePath Append(const FilePath& folder, const String& relative);

    bool IsNull() const { return text.IsNull(); }

    bool IsEmpty() const { return text.IsEmpty(); }

    const String& GetText() const { return text; }

    String ToPortable() const; // normalised, always with a trailing '/'
    String ToPortableNoTrailingSlash() const;

    String GetPath() const { return ToPortableNoTrailingSlash(); }

    FilePath GetParentFolder() const;
    static FilePath GetParentFolder(const String& path); // null for a root
    String GetLastComponent() const;
    String GetExtension() const; // empty without a '.', null when the '.' is the last byte
    static bool IsRoot(const String& path);
    static String GetDisplayName(const String& path);

    static String MakeAbsolute(const String& text);
    // One kind of separator, none twice except at the front, ".." resolved, exactly one '/' at the end.
    static String Normalize(const String& text);

    // Letter case, kind and number of separators make no difference, except for two at the front.
    friend bool operator<(const FilePath& a, const FilePath& b);

private:
    String text;
};
