/*
 * Finds an open typeface for a font description and prepares text for it. ResolveTypeface tries
 * the families in order, and a Resolver sends each to the named typefaces or to the embedded
 * resources. Both ways end in a cache of their own, so a typeface is opened once and then shared.
 */
#include "Kelvane/Typeface.h"

#include "VyxBase/Util/ResourceRegistry.h"

#include <utf8proc.h>

#include <cstdlib>
#include <map>
#include <memory>
#include <tuple>

namespace Kelvane {

namespace {

using Platform::Graphics::TypefacePointer;

const char* GetFamilyName(GenericFamily family) {
    switch (family) {
    case GenericFamily::Serif: return "Times New Roman";
    case GenericFamily::Monospace: return "Courier";
    default: return "Arial";
    }
}

// Typefaces stay open from the first text to the last: opening one takes longer than the text.
template <typename Key>
class Cache {
public:
    // Calls make only for a key that isn't known yet.
    template <typename Make>
    TypefacePointer Get(Key key, const Make& make) {
        if (const auto known = typefaces.find(key); known != typefaces.end())
            return known->second;
        TypefacePointer made = make();
        // A failure isn't kept, so the next request tries again, for instance once a resource has
        // become available.
        if (made)
            typefaces.emplace(std::move(key), made);
        return made;
    }

private:
    std::map<Key, TypefacePointer> typefaces;
};

TypefacePointer OpenResource(const std::string& name) {
    // Allocated and never deleted, so the cache can still be used while other static objects are
    // destroyed at exit.
    static auto& cache = *new Cache<std::string>;
    return cache.Get(name, [&]() -> TypefacePointer {
        const auto data = Util::ResourceRegistry::Instance().GetResourceData(String(name));
        return data.empty() ? nullptr : Platform::Graphics::Typeface::FromData(data);
    });
}

// One overload for each kind of family in the variant. It refers to the typeface for weight and
// style, so it mustn't outlive it.
struct Resolver {
    const Typeface& typeface;

    TypefacePointer operator()(GenericFamily family) const {
        return (*this)(std::string(GetFamilyName(family)));
    }

    TypefacePointer operator()(const std::string& name) const {
        return MakeNamedTypeface(name, typeface.bold, typeface.style);
    }

    TypefacePointer operator()(const FontResource& resource) const { return OpenResource(resource.name); }
};

} // namespace

Typeface Typeface::FromFontSource(FontSource source) {
    Typeface typeface;
    if (auto* const family = std::get_if<Family>(&source))
        typeface.families = {std::move(*family)};
    else
        typeface.families = std::move(std::get<std::vector<Family>>(source));
    return typeface;
}

TypefacePointer ResolveTypeface(const Typeface& typeface) {
    // The first family that yields a typeface wins; later ones are fallbacks. For a missing
    // resource followed by Serif, the result is Times New Roman.
    for (const Typeface::Family& family : typeface.families)
        if (auto found = std::visit(Resolver{typeface}, family))
            return found;
    // The last resort, also for an empty list, is regular Arial, whatever weight and style were
    // asked for.
    return MakeNamedTypeface("Arial", 0, 0);
}

TypefacePointer MakeNamedTypeface(const std::string& family, std::uint32_t bold, std::uint32_t style) {
    static auto& cache = *new Cache<std::tuple<std::string, bool, bool>>;
    // Reduced to two flags before the lookup, so bold values of 1 and 700 share one cache entry.
    // Only style 1 counts as italic.
    const bool isBold = bold != 0, isItalic = style == 1;
    return cache.Get({family, isBold, isItalic}, [&] {
        return Platform::Graphics::Typeface::FromName(family, isBold ? 700 : 400, isItalic);
    });
}

TypefacePointer MakeSkTypeface(const SingleFamilyFont& font) {
    const auto* const generic = std::get_if<GenericFamily>(&font.family);
    return MakeNamedTypeface(generic ? GetFamilyName(*generic) : std::get<std::string>(font.family),
                             font.bold, font.style);
}

// Joins letters with their combining marks where a single character exists: e followed by U+0301,
// three bytes, becomes the two bytes of é.
std::string PrecomposedUTF8(const std::string& text) {
    utf8proc_uint8_t* composed = nullptr;
    const auto length = utf8proc_map(reinterpret_cast<const utf8proc_uint8_t*>(text.data()),
                                     static_cast<utf8proc_ssize_t>(text.size()), &composed,
                                     static_cast<utf8proc_option_t>(UTF8PROC_STABLE | UTF8PROC_COMPOSE));
    // utf8proc allocates the result with malloc, so free must release it, even if building the
    // string below throws.
    const std::unique_ptr<utf8proc_uint8_t, decltype(&std::free)> owner(composed, &std::free);
    // A negative length is an error, such as invalid UTF-8; the text then comes back unchanged.
    return length < 0
               ? text
               : std::string(reinterpret_cast<const char*>(composed), static_cast<std::size_t>(length));
}

} // namespace Kelvane
