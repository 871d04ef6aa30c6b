// The parameters of one part of the reverb, and how its size is shown and typed as a time.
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

// The parameters belong to the product's context; missing ones are null.
struct ReverbSection {
    std::string name{}; // for screen readers
    Controller::FloatParam* level = nullptr;
    Controller::FloatParam* size = nullptr;      // changes the time with it
    Controller::FloatParam* sizeAlone = nullptr; // for the tails only
    Controller::FloatParam* time = nullptr;
    Controller::BoolParam* bypass = nullptr;
    // For the tails only.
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
