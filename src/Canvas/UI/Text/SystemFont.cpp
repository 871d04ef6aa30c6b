/*
 * Turns a font description into a font of the system, going from the most exact match to the
 * loosest. FindSystemFont tries both names with their style, then each name plain, as a family and
 * by the language it stands for, and ends with whatever is nearest to a sans-serif font. The other
 * two functions deal with files: one checks that the file of a found font exists, the other
 * searches the font folders by file name.
 */
#include "Canvas/UI/Text/SystemFont.h"

#include "Canvas/UI/Text/FontDescription.h"
#include "VyxBase/Util/File.h"
#include "VyxBase/Util/SpecialFolders.h"

namespace UI {

using Platform::Graphics::SystemFont;
using Platform::Graphics::SystemFonts;

namespace {

// Names that stand for the letters of a language, which another font can lend as well.
struct Lender {
    const char* name;
    const char* language;
};

constexpr Lender Lenders[] = {{"New Gulim", "ko"}, {"Microsoft JhengHei", "zh-tw"}};

// Such as "Arial-BoldItalicMT" or "Helvetica-Oblique".
std::string MakePostScriptName(const String& family, const FontDescription& description) {
    const bool isOblique = family == "Courier" || family == "Helvetica";
    std::string name = family.GetBytes() + '-';
    // Condensed, bold and italic together make "Helvetica-CondensedBoldOblique" of "Helvetica".
    if (description.condensed)
        name += "Condensed";
    if (description.bold)
        name += "Bold";
    if (description.italic)
        name += isOblique ? "Oblique" : "Italic";
    return family == "Arial" ? name + "MT" : name;
}

} // namespace

std::optional<SystemFont> FindSystemFont(const FontDescription& description) {
    if (!description.path.IsEmpty())
        SystemFonts::AddFile(FilePath(description.path).ToPortableNoTrailingSlash().GetBytes());

    const String names[] = {description.name, description.fallbackName};
    const String empty("");
    // Both names are tried with the style before either is tried without, so a bold fallback font
    // wins over a main font that has only its plain form. Condensed alone doesn't lead here.
    if (description.bold || description.italic)
        for (const String& name : names)
            if (!name.IsEmpty())
                if (auto found = SystemFonts::FindByPostScriptName(
                        MakePostScriptName(name.ReplaceAll(" ", empty), description)))
                    return found;

    SystemFonts::Request request{{}, description.bold ? 700 : 400, description.italic};
    for (const String& name : names) {
        if (name.IsEmpty())
            continue;
        if (auto found = SystemFonts::FindByPostScriptName(name.ReplaceAll(" ", empty).GetBytes()))
            return found;
        request.family = name.GetBytes();
        if (auto found = SystemFonts::FindFamily(request))
            return found;
        for (const Lender& lender : Lenders)
            if (name == lender.name) {
                request.language = lender.language;
                // Ends the search even if nothing was found: a fallback name after this one isn't
                // tried.
                return SystemFonts::FindNearest(request);
            }
    }
    request.family = "sans-serif";
    return SystemFonts::FindNearest(request);
}

FilePath GetSystemFontFileLocation(const SystemFont& font, String& postScriptName) {
    // Set even when the file is gone and the returned path is null.
    postScriptName = String(font.postScriptName);
    const FilePath path{String(font.file)};
    return Util::File::Exists(path) ? path : FilePath();
}

String FindFontFile(const String& name, bool bold, bool italic) {
    const String file = name + (bold ? " Bold" : "") + (italic ? " Italic" : "") + ".ttf";
    for (const FilePath& folder : Util::GetFontFolders()) {
        const FilePath path = FilePath::Combine(folder, file);
        // The first folder that has the file wins. A missing bold or italic file isn't replaced by
        // the plain one.
        if (Util::File::Exists(path))
            return path.GetText();
    }
    return {};
}

} // namespace UI
