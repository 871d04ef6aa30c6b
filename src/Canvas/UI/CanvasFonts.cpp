/*
 * Keeps an editor's fonts in two tables by number, one for fonts set from outside and one for
 * fallback faces, which can also be made on demand. Both tables go through the same lookup, which
 * turns to entry 0 when a number is missing. Callers get plain pointers, while the tables share
 * ownership of the fonts behind them.
 */
#include "Canvas/UI/CanvasFonts.h"

#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Text/FreeTypeFontFaceCache.h"
#include "Canvas/UI/Text/RenderedTextCache.h"
#include "Canvas/UI/Text/StringWidthCache.h"
#include "VyxBase/Util/ConfigFile.h"

#include <utility>

namespace UI {

namespace {

// No cache while the system's renderer is forced: it would measure the saved widths differently.
std::shared_ptr<StringWidthCache> MakeStringWidthCache(const FontCacheOptions& options) {
    if (!options.enabled || Util::ConfigFile("com.quellmark").GetInt("ForceSystemFontRenderer", 0) != 0)
        return nullptr;
    return options.cacheFile ? std::make_shared<StringWidthCache>(*options.cacheFile)
                             : std::make_shared<StringWidthCache>();
}

} // namespace

CanvasFonts::CanvasFonts(Canvas& owner, const FontCacheOptions& options)
    : canvas(owner),
      freeTypeFaces(std::make_unique<FreeTypeFontFaceCache>()),
      renderedTexts(std::make_unique<RenderedTextCache>()),
      stringWidths(MakeStringWidthCache(options)) {}

// Defined here because unique_ptr needs the complete cache types to delete them, and the header
// only declares them.
CanvasFonts::~CanvasFonts() = default;

Font* CanvasFonts::GetFont(checked_value<unsigned> id, bool exactOnly) const {
    return Find(fonts, id, exactOnly);
}

// Ends the table's hold on the font that had this number, so a pointer got from GetFont earlier
// may dangle afterwards.
void CanvasFonts::SetFont(unsigned id, SharedFont font) { fonts[id] = std::move(font); }

// While face 1 is being made, a nested request for it skips the creation, finds no entry 1 and
// gets face 0, or null if that is missing too.
Font* CanvasFonts::GetFallbackFace(checked_value<unsigned> index) {
    constexpr std::array faces = {"Arial Unicode MS", "New Gulim", "Microsoft JhengHei"};
    // Marked first: a font asks for the fallback faces while it is made, this one included.
    if (index && *index < faces.size() && !std::exchange(fallbackCreated[*index], true))
        SetFallbackFace(*index, std::make_shared<Font>(&canvas, FontDescription{.name = faces[*index],
                                                                                .fallbackName = "Arial",
                                                                                .size = 11,
                                                                                .antialias = 1}));
    return Find(fallbackFaces, index, false);
}

void CanvasFonts::SetFallbackFace(unsigned index, SharedFont face) { fallbackFaces[index] = std::move(face); }

Font* CanvasFonts::Find(const Table& table, checked_value<unsigned> id, bool exactOnly) {
    auto found = table.find(id.Get());
    if (found == table.end() && !exactOnly)
        found = table.find(0);
    return found != table.end() ? found->second.get() : nullptr;
}

} // namespace UI
