/*
 * Gives the cursor shapes their text names and registers them with the property serializer as the
 * type "Cursor". Properties can then name a shape by its text.
 */
#include "Canvas/UI/CursorShape.h"

#include "VyxBase/Property/PropertySerializer.h"

namespace UI {

// Position is the only link between a name and its shape, so the order must follow the
// enumeration: "Blank" has index 8, the value of CursorShape::Blank. A new shape needs its name at
// the same place and a larger size in both declarations. A missing name would leave a null pointer
// at the end.
const std::array<const char*, 22> CursorShapeNames = {"Arrow",
                                                      "Hourglass",
                                                      "Hand",
                                                      "Arrow All",
                                                      "Arrow NE-SW",
                                                      "Arrow N-S",
                                                      "Arrow NW-SE",
                                                      "Arrow W-E",
                                                      "Blank",
                                                      "I-Beam",
                                                      "H-Beam",
                                                      "Cross",
                                                      "Zoom In",
                                                      "Zoom Out",
                                                      "Custom I-Beam",
                                                      "Custom H-Beam",
                                                      "Custom Cross",
                                                      "Hand Grab Open",
                                                      "Hand Grab Closed",
                                                      "Lasso",
                                                      "Magic Wand",
                                                      "Custom"};

void RegisterCursorShape(Util::PropertySerializer& serializer) {
    serializer.RegisterNamedEnumType<CursorShape>("Cursor", CursorShapeNames);
}

} // namespace UI
