/*
 * Searches a private fontconfig set that holds the system's and the added fonts, without those
 * that lack outlines or are variable. Each search locks the one Installed object, takes in the
 * files added since the last search, and only then looks at the set. Searches by family or
 * nearness build a pattern, let the configuration extend it and have fontconfig pick the closest
 * font; FindFamily then checks whether that font really answers the request. Adding a file only
 * queues it under a separate mutex, so it doesn't wait for a search.
 */
#include "Platform/Graphics/SystemFonts.h"

#include "Platform/Base/Text.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <memory>
#include <mutex>
#include <set>
#include <utility>
#include <vector>

namespace Platform::Graphics {

namespace {

struct Deleter {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }

    void operator()(FcCharSet* characters) const { FcCharSetDestroy(characters); }
};

using PatternPointer = std::unique_ptr<FcPattern, Deleter>;

// Font files that wait for the next search, since reading the system's list takes its time.
class AddedFiles {
public:
    void Add(const std::string& file) {
        const std::lock_guard guard(mutex);
        // A path is queued only once in the life of the process; adding it again does nothing.
        if (known.insert(file).second)
            waiting.push_back(file);
    }

    std::vector<std::string> Take() {
        const std::lock_guard guard(mutex);
        return std::exchange(waiting, {});
    }

    static AddedFiles& Get() {
        // Never deleted, so it can still be used while other static objects are destroyed at exit.
        static AddedFiles& files = *new AddedFiles;
        return files;
    }

private:
    std::mutex mutex;
    std::set<std::string> known;
    std::vector<std::string> waiting;
};

// A configuration of our own: the host's stays as it is. Kept until the process ends, as fontconfig's are.
struct Installed {
    FcConfig* const configuration = FcInitLoadConfigAndFonts();
    FcFontSet* const fonts = FcFontSetCreate(); // the ones with outlines
    // How many of the configuration's application fonts have been looked at, including those that
    // were left out.
    int added = 0;
    std::mutex mutex;

    Installed() {
        if (configuration)
            Take(FcConfigGetFonts(configuration, FcSetSystem), 0);
    }

    void Take(const FcFontSet* all, int first) {
        for (int i = first; all && i < all->nfont; ++i) {
            FcBool hasOutlines = FcFalse, isVariable = FcFalse;
            FcPatternGetBool(all->fonts[i], FC_OUTLINE, 0, &hasOutlines);
            FcPatternGetBool(all->fonts[i], FC_VARIABLE, 0, &isVariable);
            if (!hasOutlines || isVariable) // of a variable font, its named instances are listed too
                continue;
            // The set stores the pointer without a reference of its own, and the configuration
            // holds the same pattern.
            FcPatternReference(all->fonts[i]);
            FcFontSetAdd(fonts, all->fonts[i]);
        }
    }

    // With the mutex held.
    void TakeAddedFiles() {
        for (const std::string& file : AddedFiles::Get().Take())
            if (configuration)
                FcConfigAppFontAddFile(configuration, reinterpret_cast<const FcChar8*>(file.c_str()));
        const FcFontSet* all = configuration ? FcConfigGetFonts(configuration, FcSetApplication) : nullptr;
        // New files go to the end of the application fonts. With 3 seen before and a file of 2
        // faces added, only indices 3 and 4 are looked at; starting from 0 would enter the old
        // ones twice.
        Take(all, added);
        added = all ? all->nfont : 0;
    }

    static Installed& Get() {
        static Installed& installed = *new Installed;
        return installed;
    }
};

// Copies the text, which belongs to the pattern. An index past the last value gives an empty
// string, and the loops over family names end on that.
std::string GetText(FcPattern* pattern, const char* property, int index = 0) {
    FcChar8* text = nullptr;
    if (FcPatternGetString(pattern, property, index, &text) != FcResultMatch)
        return {};
    return reinterpret_cast<const char*>(text);
}

SystemFont Describe(FcPattern* pattern) {
    SystemFont font{GetText(pattern, FC_FILE), 0, GetText(pattern, FC_POSTSCRIPT_NAME)};
    FcPatternGetInteger(pattern, FC_INDEX, 0, &font.faceIndex);
    return font;
}

// The family and all that the configuration puts in its place.
PatternPointer MakePattern(const Installed& installed, const SystemFonts::Request& request) {
    PatternPointer pattern(FcPatternCreate());
    if (!request.family.empty())
        FcPatternAddString(pattern.get(), FC_FAMILY,
                           reinterpret_cast<const FcChar8*>(request.family.c_str()));
    // Fontconfig has its own scale of weights: 400 becomes 80, and 700 becomes 200.
    FcPatternAddInteger(pattern.get(), FC_WEIGHT, FcWeightFromOpenType(request.weight));
    FcPatternAddInteger(pattern.get(), FC_SLANT, request.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    if (!request.language.empty())
        FcPatternAddString(pattern.get(), FC_LANG,
                           reinterpret_cast<const FcChar8*>(request.language.c_str()));
    if (!request.text.empty()) {
        const std::unique_ptr<FcCharSet, Deleter> characters(FcCharSetCreate());
        for (std::string_view rest = request.text; !rest.empty();)
            FcCharSetAddChar(characters.get(), TakeCodePoint(rest));
        // The pattern keeps its own reference to the characters, so ours may go at the end of the
        // block.
        FcPatternAddCharSet(pattern.get(), FC_CHARSET, characters.get());
    }
    // The configuration's rules come first, as the defaults only fill in what is still unset.
    // Matching expects both to have been done.
    FcConfigSubstitute(installed.configuration, pattern.get(), FcMatchPattern);
    FcDefaultSubstitute(pattern.get());
    return pattern;
}

// Returns a new pattern that the caller owns, or null without any fonts. Otherwise the closest
// font comes back, however little it resembles the request.
PatternPointer Match(const Installed& installed, FcPattern* pattern) {
    if (!installed.fonts->nfont)
        return {};
    FcFontSet* sets[] = {installed.fonts};
    FcResult result = FcResultNoMatch;
    return PatternPointer(FcFontSetMatch(installed.configuration, sets, 1, pattern, &result));
}

// Spaces and the case of letters don't count.
std::string Normalise(const std::string& family) {
    // "DejaVu Sans" and "dejavusans" become equal. Only A to Z are lowered; the bytes of other
    // letters stay as they are.
    std::string letters;
    for (const char letter : family)
        if (letter != ' ')
            letters += letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter;
    return letters;
}

// A font can list several family names, for example in different languages, and one that fits is
// enough.
bool HasFamily(FcPattern* pattern, const std::string& family) {
    const std::string wanted = Normalise(family);
    std::string name;
    for (int i = 0; !(name = GetText(pattern, FC_FAMILY, i)).empty(); ++i)
        if (Normalise(name) == wanted)
            return true;
    return false;
}

} // namespace

void SystemFonts::AddFile(const std::string& file) { AddedFiles::Get().Add(file); }

std::optional<SystemFont> SystemFonts::FindByPostScriptName(const std::string& name) {
    Installed& installed = Installed::Get();
    const std::lock_guard guard(installed.mutex);
    installed.TakeAddedFiles();
    for (int i = 0; !name.empty() && i < installed.fonts->nfont; ++i)
        if (GetText(installed.fonts->fonts[i], FC_POSTSCRIPT_NAME) == name)
            return Describe(installed.fonts->fonts[i]);
    return {};
}

std::optional<SystemFont> SystemFonts::FindFamily(const Request& request) {
    Installed& installed = Installed::Get();
    const std::lock_guard guard(installed.mutex);
    installed.TakeAddedFiles();
    if (request.family.empty())
        return {};
    const PatternPointer pattern = MakePattern(installed, request), found = Match(installed, pattern.get());
    if (!found)
        return {};
    if (HasFamily(found.get(), request.family))
        return Describe(found.get());

    // A font that replaces every unknown family doesn't count as a replacement for this one.
    Request unknown = request;
    // Weight, slant, language and text stay the same, so what differs between the two patterns
    // comes from the family name alone.
    unknown.family = "No such family";
    const PatternPointer anything = MakePattern(installed, unknown);
    std::string family;
    // Suppose the rules add "Nimbus Sans" for Helvetica and "DejaVu Sans" for everything. The
    // first is only in the request's pattern and is accepted; the second is in both and is
    // refused.
    for (int i = 0; !(family = GetText(found.get(), FC_FAMILY, i)).empty(); ++i)
        if (HasFamily(pattern.get(), family) && !HasFamily(anything.get(), family))
            return Describe(found.get());
    return {};
}

std::optional<SystemFont> SystemFonts::FindNearest(const Request& request) {
    Installed& installed = Installed::Get();
    const std::lock_guard guard(installed.mutex);
    installed.TakeAddedFiles();
    const PatternPointer pattern = MakePattern(installed, request), found = Match(installed, pattern.get());
    return found ? std::optional(Describe(found.get())) : std::nullopt;
}

} // namespace Platform::Graphics
