// The parameters of one part of the reverb, and how its size shows and is typed as a time.
#pragma once

#include "Kelvane/ValueReadout.h"

#include <array>
#include <optional>
#include <string>

namespace Controller {
class BoolParam;
class EnumParam;
class FloatParam;
class KeyValueCoding;
} // namespace Controller

namespace OrvelReverb {

// They belong to the product's context. What it doesn't have is null.
struct ReverbSection {
    std::string name{}; // for screen readers
    Controller::FloatParam* level = nullptr;
    Controller::FloatParam* size = nullptr;      // takes the time along
    Controller::FloatParam* sizeAlone = nullptr; // of the tails only
    Controller::FloatParam* time = nullptr;
    Controller::BoolParam* bypass = nullptr;
    // Of the tails only.
    Controller::EnumParam* type = nullptr;
    Controller::EnumParam* note = nullptr; // the time while it is synchronised
    Controller::BoolParam* syncSwitch = nullptr;
};

// Early reflections, medium tail, large tail.
using ReverbSections = std::array<ReverbSection, 3>;

ReverbSections FindReverbSections(Controller::KeyValueCoding& values);

// The name of the note while the time is synchronised.
std::string FormatSectionTime(const ReverbSection& section, int decimalsBelowTen, int decimalsFromTen);

// The size that gives the typed time. A note is set at once, with its size, and so is a time that no size
// could give.
std::optional<Kelvane::TypedValue> ParseSectionTime(const ReverbSection& section, const std::string& text);

} // namespace OrvelReverb
