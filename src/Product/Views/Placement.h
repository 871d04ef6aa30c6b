// Places that many of the editor's views have in their parents.
#pragma once

#include "Canvas/UI/Window.h"
#include "Kelvane/View.h"

namespace OrvelReverb {

inline void CoverParent(Kelvane::View& view) {
    view.GetFlex().SetFlexPosition(Kelvane::FlexPosition::Absolute);
    view.GetFlex().SetPosition(Kelvane::FlexEdge::All, 0);
}

inline void SetSize(Kelvane::View& view, float width, float height) {
    view.GetFlex().SetWidth(width);
    view.GetFlex().SetHeight(height);
}

// A hidden view leaves its room to others.
inline void SetInLayout(Kelvane::View& view, bool isShown) {
    view.GetBackingWindow().SetVisible(isShown);
    view.GetFlex().SetFlexPosition(isShown ? Kelvane::FlexPosition::Relative
                                           : Kelvane::FlexPosition::Absolute);
}

} // namespace OrvelReverb
