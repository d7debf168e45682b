#pragma once

// Small things that many panels do.

#include "gui/CGuiEventScheduler.h"

class CGuiButton;
class CGuiLabel;
class CGuiText;
class CResRef;

// A wide screen stretches the GUI. These narrow a picture so that it keeps its shape.
enum KeepCentred : bool { FromLeft = false, Centred = true };
void UnstretchExtent(KeepCentred centred, CGuiExtent& extent);
void UnstretchDrawable(KeepCentred centred, CGuiDrawable& drawable);
void UnstretchObject(KeepCentred centred, CGuiObject& object);

// Each keeps the other half of the extent.
void MoveTo(CGuiObject& object, int left, int top);
void Resize(CGuiObject& object, int width, int height);

// Moves the mouse's pointer to a point of the GUI's screen.
void PutPointerAt(GuiPoint point);

// The usual step of a fade's opacity.
inline constexpr float FadeStep = 0.05f;
// Drops the pending fades; the opacity holds from the next update.
void SetAlphaAtOnce(CGuiEventScheduler& scheduler, float alpha);

// The opacity of what can't be used now.
inline constexpr float DisabledAlpha = 0.3f;
// Dims a button that can't be used. It takes the focus and presses all the same, so that its screen can say
// why.
void ShowEnabled(CGuiButton& button, bool enabled);

// The width of the text in the fewest lines that fit the limit. A word that is wider gives the least width
// that can be had.
int WidthOfFewestLines(CGuiText& text, int limit);
// At the width that the text has.
int HeightOfText(CGuiText& text);

void ShowNumber(CGuiLabel& label, int number);

// The name has a "%s" for the code of a language: the player's where there is such a picture, else English.
CResRef LocalizedImage(const CExoString& name);

// A text of the talk table for the hero's gender, with its tokens replaced.
CExoString FetchText(uint32_t strRef);
// For the gender of the talk table's token object.
CExoString ReplaceTokens(CExoString text);
