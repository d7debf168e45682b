/*
 * Shows special weapons as icons that slide round a ring of fixed places, along with the score
 * texts. The constructor records the icons' layout extents as those places, SetIndices assigns the
 * weapons, and Cycle turns the ring. An icon keeps its weapon while it moves: m_aSlotOf tells its
 * place, and m_nCurrent is the icon in front. The score labels are set up only in high score mode.
 */
#include "game/minigame/panels/CMGSpecials.h"

#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/minigame/CMiniGame.h"

namespace {

constexpr float TurnSeconds = 0.2f;

const CMGWeaponParams* WeaponRow(int row) {
    return g_pMiniGame ? g_pMiniGame->m_ObjManager.WeaponRow(row) : nullptr;
}

void FadeIcon(CGuiLabel& icon, bool inFront) {
    constexpr float Dimmed = 0.4f, Step = 0.1f;
    icon.m_EventScheduler.AddEventFade(icon.m_Border.m_Params.m_fAlpha, inFront ? 1 : Dimmed,
                                       inFront ? Step : -Step, TurnSeconds, 0, GuiEventType::Append);
}

} // namespace

CMGSpecials::CMGSpecials(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_mgspecials");
    for (int slot = 0; slot < SlotCount; ++slot) {
        InitControl(m_icons[slot], "LabelSpecial" + CExoString(slot));
        UnstretchObject(Centred, m_icons[slot]);
        m_aSlotExtents[slot] = m_icons[slot].m_Extent;
        if (slot > 0)
            FadeIcon(m_icons[slot], false);
    }
    InitControl(m_name, "LabelName");
    if (g_pMiniGame && g_pMiniGame->m_bHighScoreMode) {
        InitTwins(m_highCaption, "LabelHigh");
        InitTwins(m_highScore, "LabelScoreH");
        InitTwins(m_score, "LabelScore");
    }
    StopLoadFromLayout();
}

void CMGSpecials::InitTwins(Twins& twins, const CExoString& tag) {
    InitControl(twins[0], tag);
    InitControl(twins[1], tag + "S");
}

void CMGSpecials::SetIndices(const MGSpecialRows& rows) {
    m_aWeapons = rows;
    for (int slot = 0; slot < SlotCount; ++slot) {
        m_nCount += rows[slot] != NoRow;
        if (const CMGWeaponParams* weapon = WeaponRow(rows[slot]))
            m_icons[slot].m_Border.m_Params.SetFillImage(weapon->m_Icon);
        else
            SetAlphaAtOnce(m_icons[slot].m_EventScheduler, 0);
    }
    m_name.m_nFlags.visible = m_nCount > 0;
    if (rows.front() != NoRow) {
        m_nCurrent = 0;
        ShowName();
    }
}

void CMGSpecials::ShowName() {
    const CMGWeaponParams* weapon = WeaponRow(m_aWeapons[m_nCurrent]);
    m_name.m_Text.m_Params.SetText(weapon ? FetchText(static_cast<uint32_t>(weapon->m_nNameStrRef)) : "");
    // The space around the text is measured before the resize, so that it stays the same for a
    // name of any length.
    const int frame = m_name.m_Extent.width - m_name.m_Text.m_Extent.width;
    Resize(m_name, m_name.m_Text.GetIdealWidth(1) + frame, m_name.m_Extent.height);
}

void CMGSpecials::Cycle(int step) {
    if (m_nCount < 2 || m_nCurrent == None)
        return;
    // Adding SlotCount keeps -1 from giving a negative remainder. From icon 0 a step of 1 selects
    // icon 2, which moves from place 2 to place 0. With weapons only in 0 and 1 that would bring
    // up the empty icon, so the step is reversed and icon 1 comes to the front.
    const auto wrapped = [](int slot) { return (slot + SlotCount) % SlotCount; };
    if (m_aWeapons[wrapped(m_nCurrent - step)] == NoRow)
        step = -step;
    m_nCurrent = wrapped(m_nCurrent - step);
    ShowName();

    for (int slot = 0; slot < SlotCount; ++slot) {
        CGuiLabel& icon = m_icons[slot];
        const int place = m_aSlotOf[slot] = wrapped(m_aSlotOf[slot] + step);
        icon.m_EventScheduler.AddEventMove(icon.m_Extent, m_aSlotExtents[place], TurnSeconds, 0,
                                           GuiEventType::Append);
        // An icon without a weapon gets no fade, and so stays invisible while it moves.
        if (WeaponRow(m_aWeapons[slot]))
            FadeIcon(icon, place == 0);
    }
}

void CMGSpecials::ShowNumber(Twins& twins, int number) {
    const CExoString text(number);
    for (CGuiLabel& label : twins)
        if (label.m_Text.m_Params.m_sText != text)
            label.m_Text.m_Params.SetText(text);
}

void CMGSpecials::SetScore(int score) {
    ShowNumber(m_score, score);
    // Until SetHighScore is called the high score is -1, so even a score of 0 appears in its
    // place.
    if (score > m_nHighScore)
        ShowNumber(m_highScore, score);
}

void CMGSpecials::SetHighScore(int score) {
    m_nHighScore = score;
    ShowNumber(m_highScore, score);
}
