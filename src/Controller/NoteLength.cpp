#include "Controller/NoteLength.h"

namespace Controller {

namespace {

// Presets hold these texts, and projects their numbers: none may change, and new ones go to the end.
constexpr std::array<const char*, NoteCount> Names{
    "1/128T", "1/128", "1/128.", "1/64T", "1/64", "1/64.", "1/32T", "1/32", "1/32.", "1/16T", "1/16",
    "1/16.",  "1/8T",  "1/8",    "1/8.",  "1/4T", "1/4",   "1/4.",  "1/2T", "1/2",   "1/2.",  "1T",
    "1",      "1.",    "2T",     "2",     "2.",   "4T",    "4",     "4.",   "8T",    "8",     "8.",
};

} // namespace

std::vector<String> GetNoteNames(NoteRange notes) {
    return {Names.begin() + notes.first, Names.begin() + notes.last + 1};
}

} // namespace Controller
