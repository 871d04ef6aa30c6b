// The FreeType library and the faces that fonts of one file share.
#pragma once

#include "VyxBase/Util/LockOnAccess.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <map>
#include <memory>
#include <utility>

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace UI {

struct FontDescription;

using FreeTypeFace = Atomic::LockOnAccessInstance<FT_FaceRec_*>;

// Null if FreeType couldn't start. Made at the first use and never destroyed, since fonts may outlive
// everything else. Its lock is that of every face.
Atomic::LockOnAccessInstance<FT_LibraryRec_*>& GetFreeTypeLibrary();

// A face stays open as long as a font holds it. [main thread]
class FreeTypeFontFaceCache : noncopyable {
public:
    // Of the description only the path counts. Null when the file can't be opened as a font.
    std::shared_ptr<FreeTypeFace> GetFace(const FontDescription& description, std::int32_t faceIndex);

private:
    std::map<std::pair<std::int32_t, String>, std::weak_ptr<FreeTypeFace>> faces;
};

} // namespace UI
