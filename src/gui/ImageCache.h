#pragma once

// Pictures that are drawn without a control. Each is loaded once, and kept as long as the GUI manager lives.

class CZypGUIImage;

CZypGUIImage* GetCachedGuiImage(const char* name);
void ClearCachedGuiImages();
