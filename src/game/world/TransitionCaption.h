#pragma once

// The caption that tells where a trigger or a placeable leads. An empty text neither shows nor removes one.

class CExoLocString;

void ShowTransitionCaption(const CExoLocString& text);
void RemoveTransitionCaption(const CExoLocString& text);
