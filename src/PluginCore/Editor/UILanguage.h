// The language that the user prefers.
#pragma once

#include "VyxBase/Util/String.h"

// The user's first preferred language, where the help exists in it, else "en".
String GetSystemUILanguage();
