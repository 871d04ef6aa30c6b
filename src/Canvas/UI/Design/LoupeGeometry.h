// Which pixels of a frame a loupe shows, where it shows them, and which of them are measured.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <optional>

namespace UI {

// Points are those of the frame, except for the view, which is in the loupe.
class LoupeGeometry {
public:
    // Called for each drawing. Without a mouse the loupe is frozen and stays where it is, as far as the frame
    // still has that place. False when not even one pixel fits above the controls.
    bool Update(Size loupe, Size frame, int newZoom, std::optional<Point> mouse);

    const Rect& GetSourceArea() const { return sourceArea; }

    const Rect& GetViewRect() const { return viewRect; }

    int GetZoom() const { return zoom; }

    // Both corners included.
    Rect GetMeasured() const;
    // The same in the loupe.
    Rect GetOutline() const;

    // While the loupe is frozen, at points of the loupe: a press begins to measure, a drag goes on.
    void PickAt(Point viewPoint);
    void MeasureTo(Point viewPoint);

    void EndMeasuring() { anchor = cursor; }

private:
    Point ToFrame(Point viewPoint) const;

    Rect sourceArea, viewRect;
    Point centre;
    Point cursor, anchor; // corners of what is measured
    int zoom = 0;
};

} // namespace UI
