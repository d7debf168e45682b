/*
 * Opens and deletes the panel that names a destination; both calls test the same string of the
 * text, so a text that opened nothing also deletes nothing.
 */
#include "game/world/TransitionCaption.h"

#include "core/base/CExoLocString.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/overlays/Prompts.h"

void ShowTransitionCaption(const CExoLocString& text) {
    if (text.GetString(0).IsEmpty())
        return;
    if (auto* caption = Gui().Open<CGuiAreaTransition>())
        caption->SetAreaTransitionText(text);
}

void RemoveTransitionCaption(const CExoLocString& text) {
    if (!text.GetString(0).IsEmpty())
        Gui().DeletePanel(Panel::AreaTransition);
}
