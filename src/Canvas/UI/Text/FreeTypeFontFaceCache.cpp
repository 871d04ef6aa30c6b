/*
 * Opens font files and hands out shared faces, all guarded by the one lock of the library. The
 * cache holds weak pointers, so the last font to let go closes the face.
 */
#include "Canvas/UI/Text/FreeTypeFontFaceCache.h"

#include "Canvas/UI/Text/FontDescription.h"
#include "VyxBase/Util/FilePath.h"

#include <ft2build.h>
#include FT_FREETYPE_H

namespace UI {

namespace {

// Closes the face under its own lock, which is the library's.
void CloseFace(FreeTypeFace* holder) {
    // The lock is released at the end of this statement, before its holder is deleted.
    FT_Done_Face(*holder->Access());
    delete holder;
}

} // namespace

Atomic::LockOnAccessInstance<FT_LibraryRec_*>& GetFreeTypeLibrary() {
    static auto& library = *[] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made))
            made = nullptr;
        return new Atomic::LockOnAccessInstance<FT_LibraryRec_*>(
            made, new Atomic::CriticalSection("FreeType Critical Section"));
    }();
    return library;
}

std::shared_ptr<FreeTypeFace> FreeTypeFontFaceCache::GetFace(const FontDescription& description,
                                                             std::int32_t faceIndex) {
    if (description.path.IsEmpty())
        return {};
    // Makes an empty entry for a new key. If opening fails it stays empty, so the next call tries
    // again.
    auto& known = faces[{faceIndex, description.path}];
    if (auto face = known.lock())
        return face;

    const String path = FilePath(description.path).ToPortableNoTrailingSlash();
    FT_Face opened = nullptr;
    auto& library = GetFreeTypeLibrary();
    {
        const auto access = library.Access();
        if (!*access || FT_New_Face(*access, path.GetCString(), faceIndex, &opened))
            return {};
    }
    // FreeType changes the library when faces open or close, so faces share its lock.
    const std::shared_ptr<FreeTypeFace> face(new FreeTypeFace(opened, library.GetLock()), CloseFace);
    known = face;
    return face;
}

} // namespace UI
