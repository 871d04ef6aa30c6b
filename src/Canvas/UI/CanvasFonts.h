// The fonts of an editor by number, and the faces that lend them the characters they lack.
#pragma once

#include "VyxBase/Util/String.h"
#include "VyxBase/Util/Types.h"

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>

namespace UI {

class Canvas;
class Font;
class FreeTypeFontFaceCache;
class RenderedTextCache;
class StringWidthCache;

struct FontCacheOptions {
    bool enabled = false;
    std::optional<String> cacheFile; // the folder where measured widths outlive the editor
};

// [main thread]
class CanvasFonts : noncopyable {
public:
    using SharedFont = std::shared_ptr<Font>;

    CanvasFonts(Canvas& owner, const FontCacheOptions& options);
    ~CanvasFonts();

    bool IsEmpty() const { return fonts.empty(); }

    // Font 0 when there is none of this number, unless exactly this one is wanted; null if that is missing.
    Font* GetFont(checked_value<unsigned> id, bool exactOnly) const;
    void SetFont(unsigned id, SharedFont font);

    // Faces 0 to 2 are made when first asked for.
    Font* GetFallbackFace(checked_value<unsigned> index);
    void SetFallbackFace(unsigned index, SharedFont face);

    FreeTypeFontFaceCache& GetFreeTypeFaceCache() { return *freeTypeFaces; }

    RenderedTextCache& GetRenderedTextCache() { return *renderedTexts; }

    // Null when widths are measured again each time.
    const std::shared_ptr<StringWidthCache>& GetStringWidthCache() const { return stringWidths; }

    // Applied to every text before it is measured or drawn.
    std::function<String(const String&)> textTransform;

private:
    using Table = std::map<unsigned, SharedFont>;

    static Font* Find(const Table& table, checked_value<unsigned> id, bool exactOnly);

    Canvas& canvas;
    const std::unique_ptr<FreeTypeFontFaceCache> freeTypeFaces;
    const std::unique_ptr<RenderedTextCache> renderedTexts;
    std::shared_ptr<StringWidthCache> stringWidths;
    Table fonts;
    Table fallbackFaces;
    std::array<bool, 3> fallbackCreated{};
};

} // namespace UI
