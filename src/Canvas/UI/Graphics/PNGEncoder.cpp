/*
 * Saves a bitmap as a PNG file, either with the given options or with the best that a search
 * finds. EncodePNGFile first probes the destination, then gets rows from MakePNGRows or
 * PNGSizeSearch, and Save compresses them in memory before it touches the file.
 */
#include "Canvas/UI/Graphics/PNGEncoder.h"

#include "Canvas/UI/Graphics/PNGCompressor.h"
#include "Canvas/UI/Graphics/PNGSizeSearch.h"
#include "VyxBase/Util/File.h"

#include <new>

namespace UI {

namespace {

using Util::File;

// Leaves the file as it is.
bool CanOpen(const FilePath& path) {
    // Opening may create a missing file, so this remembers whether to remove it again; appending
    // keeps the content of one that exists.
    const bool existed = File::Exists(path);
    File file(path);
    if (!file.Open(File::OpenMode::Write | File::OpenMode::Append))
        return false;
    (void)file.Close();
    if (!existed)
        (void)file.Remove();
    return true;
}

PNGResult Save(const FilePath& path, const PNGRows& rows, const PNGEncodeOptions& options) {
    const auto file = CompressPNG(rows, options);
    if (!file)
        return PNGResult::Failed;
    const auto written = File::WriteWholeFile(path, *file);
    if (!written)
        return written.GetError().GetCode() == File::Error::Open ? PNGResult::CannotOpen : PNGResult::Failed;
    return PNGResult::Written;
}

} // namespace

PNGResult EncodePNGFile(const String& path, Bmp::Bitmap& bitmap, bool sixteenBit, bool optimise,
                        const PNGProgress& progress, const PNGEncodeOptions& options) {
    const FilePath destination(path);
    // Asked first, so that a search of seconds isn't spent on a path that can't be written.
    if (!CanOpen(destination))
        return PNGResult::CannotOpen;
    try {
        if (!optimise)
            return Save(destination, MakePNGRows(bitmap, sixteenBit, options.tryPalette, options.sortPalette),
                        options);
        PNGSizeSearch search(bitmap, sixteenBit, progress, options);
        if (!search.Run())
            return PNGResult::Stopped;
        const auto best = search.GetBestOptions();
        return Save(destination, search.GetRows(best), best);
    } catch (const std::bad_alloc&) {
        return PNGResult::Failed;
    }
}

} // namespace UI
