#pragma once

// A grid of cells that is drawn like an image, such as the fog over a map. A cell is white, and so takes the
// tint, or clear. Row 0 is drawn at the bottom. The caller deletes what NewCZypGUIBitfield returns.

#include "engine/gui/CZypGUIImage.h"

class CZypGUIBitfield : public CZypGUIImage {
public:
    virtual int GetArrayWidth() = 0;
    virtual int GetArrayHeight() = 0;
    // The caller sets the cells afterwards. A side below 1 leaves no cells.
    virtual void ResizeArray(int width, int height) = 0;

    // One number for each cell, row by row. 0 is clear.
    virtual void GetBits(int* cells) = 0;
    virtual void SetBits(const int* cells) = 0;

    // Cell c of a row is bit c % 32 of its word c / 32. Here a bit that is set means clear.
    virtual void GetBitsToBitfield(unsigned int* const* rows) = 0;
    virtual void SetBitsFromBitfield(const unsigned int* const* rows) = 0;
    // Right and bottom are the first column and row that stay as they are.
    virtual void SetBitsFromBitfield(const unsigned int* const* rows, int left, int top, int right,
                                     int bottom) = 0;
};

CZypGUIBitfield* NewCZypGUIBitfield();
