#pragma once

// Looking at the running game and its saves, for the tests of the campaign.

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/support/GameBench.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

// Whether a message box tells this text. Any box is closed afterwards.
inline bool TakeMessage(GameBench& game, uint32_t strRef) {
    const auto* box = Gui().Find<CPanelConfirmation>();
    if (!box)
        return false;
    const bool tells = box->m_LabelConfirmation.m_Text.m_Params.m_sText == FetchText(strRef);
    Gui().DeletePanel(Panel::Confirmation);
    game.Step(2);
    return tells;
}

inline std::filesystem::path ArchiveOf(const GameBench& game, const std::string& save) {
    return game.Home() / "saves" / save / "save.sac";
}
