// Data that a window offers while the user drags it.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <vector>

namespace UI {
struct DIBits;
}

// The type "String" is plain text for everybody; others are understood only by programs of the same maker.
// Must outlive the drag. Points are on the screen.
class DragSource : public noncopyable {
public:
    using StringProvider = std::function<String()>;
    using DataProvider = std::function<void(std::vector<std::uint8_t>& data)>;

    DragSource() = default;
    virtual ~DragSource() = default;

    Signal<UI::Point> DragBegan, DragMoved;
    Signal<UI::Point, unsigned> DragEnded; // with what was done: 0 for nothing

    std::shared_ptr<UI::DIBits> image; // shown under the mouse
    UI::Point hotSpot;                 // the image's point that the mouse holds
    unsigned operations = 0;           // those allowed, combined: 1 copy, 2 move, 4 link

    // By type. Text wins over data of the same type.
    std::map<String, StringProvider> textProviders;
    std::map<String, DataProvider> dataProviders;

    std::set<String> GetTypes() const;
    // Empty when the type has none.
    StringProvider GetStringProvider(const String& type) const;
    DataProvider GetDataProvider(const String& type) const;
};
