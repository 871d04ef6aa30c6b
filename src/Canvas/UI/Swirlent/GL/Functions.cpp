/*
 * Fills the table of OpenGL functions from one list of names, so that members and lookups can't
 * differ.
 */
#include "Canvas/UI/Swirlent/GL/Functions.h"

namespace Swirlent::GL {

bool Functions::Load(const std::function<void*(const char* name)>& find) {
// Clear is looked up as "glClear". The first missing name ends the loading, with the later members
// unset.
#define SWIRLENT_GL_LOAD(name)                                                                               \
    name = reinterpret_cast<decltype(name)>(find("gl" #name));                                               \
    if (!name)                                                                                               \
        return false;
    SWIRLENT_GL_FUNCTIONS(SWIRLENT_GL_LOAD)
#undef SWIRLENT_GL_LOAD
    return true;
}

} // namespace Swirlent::GL
