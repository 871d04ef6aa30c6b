/*
 * Keeps the width of each text, font and scale in a hash map, and carries it from one run to the
 * next in a file. The constructor that takes a folder loads that file, Lookup and Store then work
 * on the map, and the destructor saves it. Successful lookups raise a hit count, by which Trim
 * decides what to drop once the map is too large. The change times of the font files are saved
 * beside the widths, and a difference in one of them makes the next load start empty.
 */
#include "Canvas/UI/Text/StringWidthCache.h"

#include "VyxBase/Util/FileStream.h"
#include "VyxBase/Util/Folder.h"
#include "VyxBase/Util/ResourceRegistry.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <map>
#include <tuple>
#include <unordered_map>
#include <vector>

namespace UI {

namespace {

// Load stops without widths when either number differs, so a change to what WriteWidth and
// ReadWidth exchange needs a new Version.
constexpr std::uint32_t Magic = 0x34134132, Version = 4;
constexpr const char* FileName = "stringCache.dat";

// What a width is taken to occupy when the cache decides whether it is too large.
constexpr std::uint32_t EntrySize = 192;
// At 192 bytes a width, the first allows 5461 widths in memory and the second 2730 in the file.
constexpr std::uint32_t MemoryLimit = 1024 << 10, FileLimit = 512 << 10;

// What tells two widths apart. The order is that of the file, and of widths worth the same.
struct Key {
    String text;
    FontDescription font;
    float scale;

    auto GetFlags() const {
        return std::tuple(static_cast<std::int32_t>(font.systemRenderer),
                          static_cast<std::int32_t>(font.antialias),
                          static_cast<std::int32_t>(font.rendererKind), font.forceAutoHint, font.condensed,
                          font.bold, font.italic, font.underline);
    }

    // Leaves out the fallback name and the path. The path isn't written to the file, so a loaded
    // key lacks it and must still match a lookup whose description has one.
    friend bool operator==(const Key& a, const Key& b) {
        return a.text == b.text && a.font.faceIndex == b.font.faceIndex && a.scale == b.scale &&
               a.font.name == b.font.name && a.font.size == b.font.size && a.GetFlags() == b.GetFlags();
    }

    friend bool operator<(const Key& a, const Key& b) {
        if (!(a.text == b.text))
            return b.text < a.text;
        if (a.font.faceIndex != b.font.faceIndex) // descending; a missing index is the smallest
            return b.font.faceIndex < a.font.faceIndex;
        if (a.scale != b.scale)
            return a.scale > b.scale;
        if (!(a.font.name == b.font.name))
            return a.font.name < b.font.name;
        if (a.font.size != b.font.size)
            return a.font.size < b.font.size;
        return a.GetFlags() < b.GetFlags();
    }
};

struct KeyHash {
    std::size_t operator()(const Key& key) const {
        // Adding 0.0F turns -0.0F into 0.0F: the two compare equal, so they must hash alike. Face
        // index and flags are left out, which only costs collisions, as the comparison tells such
        // keys apart.
        const std::size_t numbers = std::bit_cast<std::uint32_t>(key.font.size + 0.0F) * 31ULL +
                                    std::bit_cast<std::uint32_t>(key.scale + 0.0F);
        return std::hash<String>()(key.text) ^ std::hash<String>()(key.font.name) * 31 ^ numbers;
    }
};

struct Width {
    std::uint32_t pixels = 0;
    std::uint32_t hits = 0;
};

// The low 32 bits of seconds; 0 for a file that isn't there.
std::uint32_t GetTime(const FilePath& path) {
    const auto times = Util::File(path).GetModificationTime();
    return times ? static_cast<std::uint32_t>(times.GetValue().lastModification) : 0;
}

// Collects the file in memory, so that it is written in one step.
class MemoryStream final : public Util::DataStream {
public:
    const Bytes& GetBytes() const { return bytes; }

    bool IsAtEnd() const override { return false; }

    // Writes go to the end, so the position is the size. Seek has no effect, and a count must be
    // known before it is written.
    std::int64_t GetPosition() const override { return static_cast<std::int64_t>(bytes.size()); }

    std::uint64_t GetSize() const override { return bytes.size(); }

    void Seek(std::int64_t) override {}

private:
    String TryRead(void*, std::uint32_t) override { return "Nothing to read."; }

    String TryWrite(const void* buffer, std::uint32_t count) override {
        const auto* const first = static_cast<const std::uint8_t*>(buffer);
        bytes.insert(bytes.end(), first, first + count);
        return {};
    }

    Bytes bytes;
};

} // namespace

struct StringWidthCache::Impl {
    FilePath folder{}; // null: in memory only
    std::unordered_map<Key, Width, KeyHash> widths{};
    std::map<String, std::uint32_t> fontFiles{}; // with the times they were changed

    void Trim(std::uint32_t limit, std::uint32_t evicted);
    void RecordFile(const FilePath& path);
    bool AreFontFilesUnchanged() const;
    void Load();
    void Save();
    void ReadWidth(Util::DataStream& stream);
    static void WriteWidth(Util::DataStream& stream, const Key& key, const Width& width);
};

StringWidthCache::StringWidthCache() : impl(std::make_unique<Impl>()) {}

StringWidthCache::StringWidthCache(String folder) : impl(std::make_unique<Impl>()) {
    impl->folder = FilePath::AsFolderPath(folder);
    impl->Load();
}

StringWidthCache::~StringWidthCache() { impl->Save(); }

std::optional<std::uint32_t> StringWidthCache::Lookup(const String& text, const FontDescription& description,
                                                      float scale) {
    const auto found = impl->widths.find({text, description, scale});
    if (found == impl->widths.end())
        return {};
    ++found->second.hits;
    return found->second.pixels;
}

void StringWidthCache::Store(const String& text, const FontDescription& description, std::uint32_t width,
                             float scale) {
    const bool hasFile = !description.path.IsEmpty();
    if ((!hasFile && description.systemRenderer != 1) || text.IsEmpty())
        return;
    const auto [stored, isNew] = impl->widths.try_emplace({text, description, scale}, Width{width});
    if (!isNew) {
        ++stored->second.hits;
        return;
    }
    if (hasFile)
        impl->RecordFile(description.path);
    // The product's own fonts are in its archive.
    if (description.name.EndsWith(".ttf"))
        impl->RecordFile(Util::ResourceRegistry::Instance().GetArchivePath());
    // May erase the entry just stored, which has 0 hits, so its iterator must not be used after
    // this. The 5462nd width sets it off; 2730 go and 2732 stay, which leaves room for many more
    // before the next pass.
    impl->Trim(MemoryLimit, MemoryLimit / 2);
}

void StringWidthCache::Impl::RecordFile(const FilePath& path) {
    const String name = path.ToPortableNoTrailingSlash();
    // The first time seen is kept. If the font file changes during the run, the widths measured
    // before no longer fit it, and the old time makes the next Load drop them.
    if (!name.IsEmpty() && !fontFiles.contains(name))
        fontFiles.emplace(name, GetTime(path));
}

void StringWidthCache::Impl::Trim(std::uint32_t limit, std::uint32_t evicted) {
    if (evicted > limit || widths.size() * EntrySize <= limit)
        return;
    // The least valuable ones go: those that were hardly asked for, and were quick to measure.
    using Entry = std::pair<std::uint32_t, const Key*>;
    std::vector<Entry> entries;
    // A width of 99 pixels with 3 hits is worth 300; one of 299 pixels with no hits is worth 0 and
    // goes first. The added 1 lets hits count for a width of 0 too. The key pointers stay valid
    // because an unordered_map doesn't move its elements, even while others are erased.
    for (const auto& [key, width] : widths)
        entries.emplace_back((width.pixels + 1) * width.hits, &key);
    const auto count =
        static_cast<std::ptrdiff_t>(std::min<std::size_t>(evicted / EntrySize, entries.size()));
    // Keys are unique, so they settle every tie, and the choice doesn't depend on the hash order.
    const auto isWorthLess = [](const Entry& a, const Entry& b) {
        return a.first != b.first ? a.first < b.first : *a.second < *b.second;
    };
    std::nth_element(entries.begin(), entries.begin() + count, entries.end(), isWorthLess);
    for (auto entry = entries.begin(); entry != entries.begin() + count; ++entry)
        widths.erase(widths.find(*entry->second));
}

bool StringWidthCache::Impl::AreFontFilesUnchanged() const {
    // GetTime gives 0 for a missing file, which would equal a 0 recorded earlier, so existence is
    // asked for separately.
    return std::all_of(fontFiles.begin(), fontFiles.end(), [](const auto& file) {
        return Util::File::Exists(file.first) && GetTime(file.first) == file.second;
    });
}

void StringWidthCache::Impl::Load() {
    const FilePath path = FilePath::Combine(folder, FileName);
    if (!Util::File::Exists(path))
        return;
    try {
        Util::FileStream stream(path, Util::File::OpenMode::Read);
        if (stream.Read<std::uint32_t>() != Magic || stream.Read<std::uint32_t>() != Version)
            return;
        for (auto count = stream.Read<std::uint32_t>(); count > 0; --count) {
            String name;
            stream.ReadString(name);
            fontFiles[name] = stream.Read<std::uint32_t>();
        }
        // Comes before the widths because a saved width doesn't say which file it was measured
        // with: one changed file rules out all of them. The times must go too, as RecordFile
        // wouldn't replace them and they would fail the next Load again.
        if (!AreFontFilesUnchanged()) {
            fontFiles.clear();
            return;
        }
        for (auto count = stream.Read<std::uint32_t>(); count > 0; --count)
            ReadWidth(stream);
    } catch (const Util::Exception::DataStreamIO&) { // what was read until then is good
    }
}

void StringWidthCache::Impl::ReadWidth(Util::DataStream& stream) {
    Key key;
    FontDescription& font = key.font;
    stream.ReadString(key.text);
    stream >> key.scale;
    // The flag tells whether an index follows. The order of the reads must match the writes in
    // WriteWidth.
    if (stream.Read<bool>())
        font.faceIndex = stream.Read<std::uint32_t>();
    stream.ReadString(font.name).ReadString(font.fallbackName);
    stream >> font.size >> font.systemRenderer >> font.antialias >> font.rendererKind >> font.forceAutoHint >>
        font.condensed >> font.bold >> font.italic >> font.underline;
    const Width width{stream.Read<std::uint32_t>()};
    // Added only when it has been read completely, so a file that ends in the middle of a width
    // leaves no partial entry. Hits start at 0 again.
    widths.try_emplace(std::move(key), width);
}

void StringWidthCache::Impl::Save() {
    if (folder.IsNull())
        return;
    // Shrinks the map itself, which nothing needs afterwards, as only the destructor calls Save.
    // 5000 widths drop to 2270, and those that were loaded but not asked for in this run are among
    // the first to go.
    Trim(FileLimit, FileLimit);
    if (!Util::Folder::Exists(folder) && !Util::Folder::Create(folder))
        return;

    MemoryStream stream;
    stream << Magic << Version << static_cast<std::uint32_t>(fontFiles.size());
    for (const auto& [name, time] : fontFiles)
        stream.WriteString(name) << time;
    std::vector<const std::pair<const Key, Width>*> entries;
    for (const auto& entry : widths)
        entries.push_back(&entry);
    // Sorting makes the bytes of the file independent of the hash order.
    std::sort(entries.begin(), entries.end(),
              [](const auto* a, const auto* b) { return a->first < b->first; });
    stream << static_cast<std::uint32_t>(entries.size());
    for (const auto* entry : entries)
        WriteWidth(stream, entry->first, entry->second);
    // A failure leaves the old file: its widths only have to be measured again.
    (void)Util::File::WriteWholeFile(FilePath::Combine(folder, FileName), stream.GetBytes());
}

void StringWidthCache::Impl::WriteWidth(Util::DataStream& stream, const Key& key, const Width& width) {
    const FontDescription& font = key.font;
    stream.WriteString(key.text) << key.scale << font.faceIndex.has_value();
    if (font.faceIndex)
        stream << *font.faceIndex;
    stream.WriteString(font.name).WriteString(font.fallbackName)
        << font.size << font.systemRenderer << font.antialias << font.rendererKind << font.forceAutoHint
        << font.condensed << font.bold << font.italic << font.underline << width.pixels;
}

} // namespace UI
