// The language that the system's user prefers.
#pragma once

#include "VyxBase/Util/String.h"

// The first preferred one, where the help exists in it, else "en".
String GetSystemUILanguage();
