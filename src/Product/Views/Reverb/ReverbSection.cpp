/*
 * Collects the parameters of the three sections and converts between a section's size and the time
 * shown for it. FormatSectionTime gives the note's name or the seconds. ParseSectionTime goes the
 * other way: it returns a size for the caller to set, or sets parameters itself and returns
 * nothing.
 */
#include "Product/Views/Reverb/ReverbSection.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Controller/KeyValueCoding.h"
#include "Product/Views/Reverb/NoteDivisions.h"

namespace OrvelReverb {

namespace {

// The note is checked too, so that callers can use it without a test of their own.
bool IsSynced(const ReverbSection& section) {
    return section.syncSwitch && section.syncSwitch->GetValue() && section.note;
}

float GetLength(unsigned note) { return Controller::GetNoteLength(Controller::DecayNotes, note); }

} // namespace

ReverbSections FindReverbSections(Controller::KeyValueCoding& values) {
    // The prefix is joined to each name without a dot, so it must end where the parameter's own
    // name begins: "dsp.Reverb.ReverbTailOne" gives "dsp.Reverb.ReverbTailOneBypass". The size is
    // a macro with a full name of its own.
    const auto findTail = [&values](const char* name, const std::string& prefix, std::string_view size) {
        return ReverbSection{.name = name,
                             .level = values.GetFloatParam(prefix + "ReverbLevel"),
                             .size = values.GetFloatParam(size),
                             .sizeAlone = values.GetFloatParam(prefix + "ReverbSize"),
                             .time = values.GetFloatParam(prefix + "ReverbTime"),
                             .bypass = values.GetBoolParam(prefix + "Bypass"),
                             .type = values.GetEnumParam(prefix + "ReverbType"),
                             .note = values.GetEnumParam(prefix + "HostSyncReverbTime"),
                             .syncSwitch = values.GetBoolParam(prefix + "HostSyncReverbTimeEnabled")};
    };
    // The fields not named here stay null, so this section is never synchronised and its typed
    // times are read as numbers.
    return {ReverbSection{.name = "early reflections",
                          .level = values.GetFloatParam("dsp.Reverb.ReverbEarlyOneEarlyLevel"),
                          .size = values.GetFloatParam("macro.EarlySize"),
                          .time = values.GetFloatParam("dsp.Reverb.ReverbEarlyOneEarlyTime"),
                          .bypass = values.GetBoolParam("dsp.Reverb.ReverbEarlyOneBypass")},
            findTail("medium size reverb", "dsp.Reverb.ReverbTailOne", "macro.TailSize"),
            findTail("large size reverb", "dsp.Reverb.ReverbTailTwo", "macro.DistanceSize")};
}

std::string FormatSectionTime(const ReverbSection& section, int decimalsBelowTen, int decimalsFromTen) {
    if (IsSynced(section))
        return section.note->GetValueName(section.note->GetValue()).GetBytes();
    if (!section.time)
        return {};
    const float time = section.time->GetValue();
    // With 2 and 1 decimals, 9.5 is written as "9.50" and 12.5 as "12.5".
    return String::FromDouble(time, static_cast<unsigned>(time >= 10 ? decimalsFromTen : decimalsBelowTen))
        .GetBytes();
}

// An empty result means either that the text was of no use or that the parameters are already set.
std::optional<Kelvane::TypedValue> ParseSectionTime(const ReverbSection& section, const std::string& text) {
    const auto typed = ParseTime(text, section.syncSwitch, Controller::DecayNotes);
    if (!typed || !section.size || !section.time)
        return std::nullopt;
    const float size = section.size->GetValue();
    if (const auto* note = std::get_if<unsigned>(&*typed)) {
        // Choosing the current note again changes nothing.
        if (!section.note || !section.sizeAlone || *note == section.note->GetValue())
            return std::nullopt;
        // A size that changes the time with it would choose a note by itself, which may be another one.
        section.sizeAlone->Set(size * GetLength(*note) / GetLength(section.note->GetValue()));
        // Set after the size, whose ratio needs the old note's length. With a size of 0.4, a note
        // twice as long gives 0.8; had the note been set first, the ratio would be 1.
        section.note->Set(*note);
        return std::nullopt;
    }
    const float time = section.time->GetValue();
    // No ratio can be formed with a time of 0, so the typed time is set directly.
    if (time == 0) {
        Kelvane::SetTypedValue(section.time, *typed);
        return std::nullopt;
    }
    // Takes time as proportional to size: at a size of 0.5 and 2 seconds, typing 3 gives 0.75.
    // Notes have returned above, so a float is left.
    return std::get<float>(*typed) * size / time;
}

} // namespace OrvelReverb
