/*
 * Keeps a column of icons for events, each with an optional time of expiry, and an amount of money
 * beside its icon. AddStatus decides whether a status is shown and in which way; the entries in
 * m_entries give the order of the column. Removal only marks a gap, and the next Draw drops
 * expired entries, closes the gaps and then paints. The money text has no place of its own:
 * PositionMoneyText derives it from the money icon and hides it when there is none.
 */
#include "game/hud/CPanelPlayerStatus.h"

#include "core/base/FormatText.h"
#include "game/Game.h"
#include "game/app/CWorldTimer.h"
#include "game/app/Editions.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"

namespace {

constexpr CGuiExtent Place{15, 120, 100, 500};
constexpr int IconSize = 32;
// The icon's 32 and a gap of 5, so the third icon stands at 2 * 37 = 74.
constexpr int IconPitch = 37;
constexpr int ShadowOffset = 2;

const char* IconOf(PlayerStatus status) {
    switch (status) {
    case PlayerStatus::JournalUpdated:
    case PlayerStatus::TaskCompleted:
        return "ui_i_journal";
    case PlayerStatus::Cutscene:
        return "ui_i_cutscene";
    case PlayerStatus::LevelUp:
        return "ui_i_levelup";
    case PlayerStatus::Money:
        return "ui_i_money";
    case PlayerStatus::Good:
        return "ui_i_good";
    case PlayerStatus::Evil:
        return "ui_i_evil";
    default:
        return "";
    }
}

// These two statuses share one icon and both blink with a sound.
bool IsAboutJournal(PlayerStatus status) {
    return status == PlayerStatus::JournalUpdated || status == PlayerStatus::TaskCompleted;
}

void PlaceIcon(CGuiLabel& icon, int top) {
    // The full square is set each time because UnstretchObject narrows whatever width it finds;
    // without this an icon would get thinner with each repositioning.
    icon.SetExtent({0, top, IconSize, IconSize});
    UnstretchObject(Centred, icon);
}

void Blink(CGuiEventScheduler& scheduler, bool withSound) {
    constexpr int Blinks = 3;
    constexpr float FadeSeconds = 0.2f, Beat = 0.5f;
    // Replacing drops a blink still under way, so a status that is added again starts over. The
    // icon then fades out at 0.5, 1.5 and 2.5 seconds and in at 1, 2 and 3, and so ends visible.
    scheduler.AddEventFade(0, 1, FadeStep, FadeSeconds, 0, GuiEventType::Replace);
    if (withSound)
        scheduler.AddEventSound("gui_journal_entry", Beat, GuiEventType::Append);
    float delay = 0;
    for (int blink = 0; blink < Blinks; ++blink) {
        scheduler.AddEventFade(1, 0, FadeStep, FadeSeconds, delay += Beat, GuiEventType::Append);
        scheduler.AddEventFade(0, 1, FadeStep, FadeSeconds, delay += Beat, GuiEventType::Append);
    }
}

} // namespace

CPanelPlayerStatus::CPanelPlayerStatus(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("playerstatus");
    InitControl(m_lMoneyText, "lMoneyText");
    InitControl(m_lMoneyTextShadow, "lMoneyTextB");
    StopLoadFromLayout();
    // The text begins where the icon ends. This must precede PositionMoneyText, which keeps the
    // left edge, width and height it finds.
    SetMoneyTextExtent({IconSize, m_lMoneyText.m_Extent.top, m_lMoneyText.m_Extent.width, IconSize});
    PositionMoneyText(); // hides it until there is a coin
    SetExtent(Place);
}

void CPanelPlayerStatus::AddStatus(PlayerStatus status, float seconds, int amount, const char* icon) {
    switch (status) {
    case PlayerStatus::Paused:
        return;
    case PlayerStatus::Cutscene:
        return AddFarRightStatus(status);
    case PlayerStatus::LevelUp:
        if (Player() && !Player()->m_bPolymorphed)
            AddStandardStatus(status, seconds, icon);
        return;
    case PlayerStatus::Money:
        if (amount == 0 || Gui().GetPanel(Panel::Store))
            return;
        // The icon must exist before InitMoneyText, which looks it up to place and show the text.
        AddStandardStatus(status, seconds, icon);
        InitMoneyText(amount);
        return Gui().PlayGuiSound(GuiSound::Money);
    default:
        return AddStandardStatus(status, seconds, icon);
    }
}

int CPanelPlayerStatus::GetIndexOfStatus(PlayerStatus status) const {
    const auto found = std::ranges::find(m_entries, status, &CPlayerStatusData::m_nStatus);
    return found == m_entries.end() ? -1 : static_cast<int>(found - m_entries.begin());
}

bool CPanelPlayerStatus::GetExtentOfStatusIcon(PlayerStatus status, CGuiExtent* extent) const {
    const int index = GetIndexOfStatus(status);
    // The caller's extent is left untouched when the status isn't shown.
    if (index >= 0 && extent)
        *extent = m_entries[index]->m_Icon.m_Extent;
    return index >= 0;
}

CPlayerStatusData& CPanelPlayerStatus::AddIcon(PlayerStatus status, const char* icon, int top) {
    // Each entry has its own allocation, so the label's address that AddControl receives stays
    // valid when the vector grows or moves its elements.
    CPlayerStatusData& entry = *m_entries.emplace_back(std::make_unique<CPlayerStatusData>());
    entry.m_nStatus = status;
    entry.m_Icon.m_Border.m_Params.SetFillImage(icon ? icon : IconOf(status));
    AddControl(&entry.m_Icon);
    PlaceIcon(entry.m_Icon, top);
    return entry;
}

void CPanelPlayerStatus::AddStandardStatus(PlayerStatus status, float seconds, const char* icon) {
    if (E3 && IsAboutJournal(status))
        return;
    // A journal status finds the entry of the other one too. That entry keeps the status and
    // picture it was made with; only its time and blink are renewed.
    const auto shown = std::ranges::find_if(m_entries, [status](const auto& entry) {
        return entry->m_nStatus == status || (IsAboutJournal(entry->m_nStatus) && IsAboutJournal(status));
    });
    CPlayerStatusData& entry = shown != m_entries.end()
                                   ? **shown
                                   : AddIcon(status, icon, IconPitch * static_cast<int>(m_entries.size()));
    // Zero or less gives the greatest possible time, so the entry stays until it is removed.
    entry.m_nExpireTime = seconds > 0 ? RealTimer().GetSnapshotTime() + ToMicroseconds(seconds) : UINT64_MAX;
    Blink(entry.m_Icon.m_EventScheduler, IsAboutJournal(status));
}

void CPanelPlayerStatus::AddFarRightStatus(PlayerStatus status) {
    if (!IsStatusActive(status))
        AddIcon(status, nullptr, m_Extent.height - IconSize);
}

void CPanelPlayerStatus::RemoveStatusAtIndex(int index) {
    // GetIndexOfStatus gives -1 for a status that isn't shown, so removing one does nothing.
    if (index < 0 || index >= std::ssize(m_entries))
        return;
    // The panel must let go of the label first, since erasing the entry destroys it.
    RemoveControl(&m_entries[index]->m_Icon);
    m_entries.erase(m_entries.begin() + index);
    m_hasGaps = true;
    PositionMoneyText();
}

void CPanelPlayerStatus::UpdateListToTime(uint64_t now) {
    // Runs backwards because each removal shifts the later entries down by one.
    for (int index = static_cast<int>(m_entries.size()) - 1; index >= 0; --index)
        if (m_entries[index]->m_nExpireTime <= now)
            RemoveStatusAtIndex(index);
}

void CPanelPlayerStatus::RepositionLabels() {
    for (int index = 0; index < std::ssize(m_entries); ++index)
        PlaceIcon(m_entries[index]->m_Icon, IconPitch * index);
    PositionMoneyText();
}

void CPanelPlayerStatus::Draw(float dt) {
    UpdateListToTime(RealTimer().GetSnapshotTime());
    if (std::exchange(m_hasGaps, false))
        RepositionLabels();
    if (!m_entries.empty())
        CGuiPanel::Draw(dt);
}

void CPanelPlayerStatus::InitMoneyText(int amount) {
    // The shadow goes first, so that the text is brought to the front after it and lies on top.
    for (CGuiLabel* label : {&m_lMoneyTextShadow, &m_lMoneyText}) {
        label->m_Text.m_Params.SetText(FormatText("%d", amount));
        if (m_Controls.Contains(label))
            BringControlToFront(label);
    }
    // Only the text is resized here; PositionMoneyText hands its extent on to the shadow.
    Resize(m_lMoneyText, m_lMoneyText.m_Text.GetIdealWidth(1), m_lMoneyText.m_Extent.height);
    // The panel grows for a long amount but doesn't shrink again. A right edge at 112 exceeds the
    // first width of 100 and makes it 114, with room for the shadow.
    if (m_Extent.width < m_lMoneyText.m_Extent.Right())
        Resize(*this, m_lMoneyText.m_Extent.Right() + ShadowOffset, m_Extent.height);
    PositionMoneyText();
}

void CPanelPlayerStatus::PositionMoneyText() {
    CGuiExtent icon;
    const bool shown = GetExtentOfStatusIcon(PlayerStatus::Money, &icon);
    m_lMoneyText.m_nFlags.visible = m_lMoneyTextShadow.m_nFlags.visible = shown;
    CGuiExtent text = m_lMoneyText.m_Extent;
    // Aligns the middles: an icon at 37 with a height of 32 puts a text of height 32 at 37 + 16 -
    // 16 = 37.
    text.top = icon.top + icon.height / 2 - text.height / 2;
    SetMoneyTextExtent(text);
}

void CPanelPlayerStatus::SetMoneyTextExtent(const CGuiExtent& extent) {
    m_lMoneyText.SetExtent(extent);
    m_lMoneyTextShadow.SetExtent(
        {extent.left + ShadowOffset, extent.top + ShadowOffset, extent.width, extent.height});
}
