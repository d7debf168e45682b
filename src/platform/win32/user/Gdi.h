#pragma once

// Device contexts and the bitmap that each of them has selected. They describe a window's size and take its
// gamma ramp; nothing is drawn through them.

#include "platform/win32/WindowsTypes.h"

#include <memory>
#include <vector>

struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight; // below 0 when the top row comes first
    WORD biPlanes;
    WORD biBitCount;
    DWORD biCompression;
    DWORD biSizeImage;
    LONG biXPelsPerMeter;
    LONG biYPelsPerMeter;
    DWORD biClrUsed;
    DWORD biClrImportant;
};

struct RGBQUAD {
    BYTE rgbBlue;
    BYTE rgbGreen;
    BYTE rgbRed;
    BYTE rgbReserved;
};

struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];
};

struct BITMAP {
    LONG bmType;
    LONG bmWidth;
    LONG bmHeight;
    LONG bmWidthBytes;
    WORD bmPlanes;
    WORD bmBitsPixel;
    LPVOID bmBits;
};

struct DIBSECTION {
    BITMAP dsBm;
    BITMAPINFOHEADER dsBmih;
    DWORD dsBitfields[3];
    HANDLE dshSection;
    DWORD dsOffset;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40 && sizeof(BITMAP) == 32 && sizeof(DIBSECTION) == 104);

// A device context, with one reference more for the caller.
HDC GetDC(HWND window);
int ReleaseDC(HWND window, HDC context);

// Red, green and blue, 256 entries each.
// The ramp is accepted and has no effect: the blitter applies the gamma, in a window as on the full screen.
BOOL SetDeviceGammaRamp(HDC context, LPVOID ramp);

class HGDIOBJ_Mac {
public:
    virtual ~HGDIOBJ_Mac() = default;
};

class HDC_Mac : public HGDIOBJ_Mac {
public:
    // Null stands for the desktop.
    explicit HDC_Mac(HWND window);
    ~HDC_Mac() override;
    HDC_Mac(const HDC_Mac&) = delete;
    HDC_Mac& operator=(const HDC_Mac&) = delete;

    HWND window;
    int references = 1;
    HBITMAP_Mac* bitmap = nullptr;
    bool creating = true; // a bitmap can be selected only while the context is made
};

class HBITMAP_Mac : public HGDIOBJ_Mac {
public:
    HBITMAP_Mac(const BITMAPINFO& info, UINT usage, bool withPixels, bool dibSection);

    // Returns the bitmap that was selected before, and null when this one can't be.
    virtual HBITMAP_Mac* SelectObject(HDC_Mac* context);
    virtual void UnselectObject(HDC_Mac* context);

    // Fills a BITMAP or, for a DIB section, a DIBSECTION; returns its size, and 0 when the given one is too
    // small.
    virtual int GetObjectA(int size, void* out) const;
    virtual int GetObjectW(int size, void* out) const;

    void Release();

    int references = 1;
    int selections = 0;
    UINT usage;
    BITMAPINFOHEADER header;
    std::vector<RGBQUAD> colours;
    int stride;
    std::vector<BYTE> pixels;
    bool dibSection;
};
