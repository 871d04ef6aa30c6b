/*
 * Keeps one process-wide pointer, null until something registers; the last registration wins.
 */
#include "Canvas/UI/DesignTools.h"

namespace UI {
namespace {

DesignTools* registered = nullptr;

} // namespace

DesignTools* DesignTools::Get() { return registered; }

void DesignTools::Register(DesignTools* tools) { registered = tools; }

} // namespace UI
