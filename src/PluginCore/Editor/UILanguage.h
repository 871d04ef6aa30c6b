// The language that the user prefers.
#pragma once

#include "VyxBase/Util/String.h"

// The user's first preferred language if the help exists in it and no region is named, else "en".
String GetSystemUILanguage();
