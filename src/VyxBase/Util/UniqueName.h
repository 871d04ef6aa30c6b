// Tells copies of one display name apart by a number.
#pragma once

#include "VyxBase/Util/String.h"

#include <span>

// The name itself when no other equals it, else "name 2" or the number after the highest one in use.
String MakeUniqueName(const String& name, std::span<const String> others);
