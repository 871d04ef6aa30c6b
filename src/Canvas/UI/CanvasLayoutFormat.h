// The names of elements and attributes in layout files.
#pragma once

namespace UI::CanvasLayout {

namespace Element {

constexpr const char* Root = "VyxCanvasLayout-1"; // with the format's version
constexpr const char* Child = "Child";            // a window that is there already
constexpr const char* NewChild = "NewChild";      // one that the layout creates
constexpr const char* Property = "Property";

} // namespace Element

namespace Attribute {

constexpr const char* Name = "Name";
constexpr const char* Type = "Type";
constexpr const char* X = "X";
constexpr const char* Y = "Y";
constexpr const char* Width = "Width";
constexpr const char* Height = "Height";
constexpr const char* Hidden = "Hidden";
constexpr const char* Layout = "Layout"; // the key of the file that holds the children
constexpr const char* Value = "Value";

} // namespace Attribute

} // namespace UI::CanvasLayout
