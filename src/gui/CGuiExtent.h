#pragma once

// Rectangles in GUI units: the screen is 640 x 480 of them, whatever its pixels, and y grows downward. A
// panel's extent lies on the screen, a control's in its panel, and a row's in the item area of its list.

#include <cstdint>

class CResGFF;
struct CResStruct;

struct GuiPoint {
    int32_t x = 0;
    int32_t y = 0;
};

// 1 at 16:9, the shape of screen for which layouts are made, and more on a narrower one.
float ScreenNarrowness();

struct CGuiExtent {
    // Reads the struct "EXTENT". Without one the extent stays as it is.
    //
    // A wide screen stretches the GUI. With the fields MIDDLEX and MIDDLEY the extent keeps the shape that it
    // has on a screen of 16:9: on others it shrinks towards that point.
    void Load(CResGFF* layout, CResStruct& owner);

    // The width or height is negative where the two don't overlap.
    static CGuiExtent Intersection(const CGuiExtent& a, const CGuiExtent& b);
    // All four edges count as inside.
    bool Contains(int x, int y) const { return x >= left && x <= Right() && y >= top && y <= Bottom(); }

    int32_t Right() const { return left + width; }
    int32_t Bottom() const { return top + height; }
    bool IsEmpty() const { return width < 1 || height < 1; }
    // Sliders and bars take their direction from this.
    bool IsVertical() const { return height > width; }

    friend bool operator==(const CGuiExtent&, const CGuiExtent&) = default;

    int32_t left = 0;
    int32_t top = 0;
    int32_t width = 0;
    int32_t height = 0;
};
