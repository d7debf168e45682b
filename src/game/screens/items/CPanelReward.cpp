/*
 * Builds the rows of gains and losses, fits the pop-up to them and closes it. The Add functions
 * and RemoveItem only store finished rows in two vectors, which own them. Draw notices when a list
 * shows fewer rows than its vector holds, lends it the rows, and lays out the whole panel before
 * drawing. Several rewards added between two frames therefore cost one layout. Closing can start a
 * script on the player.
 */
#include "game/screens/items/CPanelReward.h"

#include "core/base/FormatText.h"
#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/screens/BrowsedList.h"
#include "game/world/TableRow.h"
#include "platform/services/Achievements.h"

namespace {

enum RewardText : uint32_t { ExperienceLine = 46320, SilverLine = 46321, StylePrefix = 129030 };

struct Trophy {
    uint32_t itemName;
    Achievements::AchievementId achievement;
};

// The items are told apart by the reference of their name, not by their line in the table, so
// items that share a name count alike. The first two names lead to the same achievement.
constexpr Trophy Trophies[] = {{117193, 17}, {117199, 17}, {124421, 35}};

uint32_t GetItemStrRefFromIndex(int item) {
    return TableRow(RulesTable::Items, item).Int("STRREF_NAME");
}

CExoString GetItemIconFromIndex(int item) {
    return TableRow(RulesTable::Items, item).Text("ICON");
}

constexpr int LeastRowHeight = 32;

// Adds up the rows themselves and not the list's own extent, so it gives the height the list would
// need without scrolling, and 0 for an empty one.
int GetIdealHeightForListbox(const CGuiListBox& list) {
    int height = 0;
    for (const CGuiControl* row : list.m_Items)
        height += row->m_Extent.height;
    return height;
}

// Gives the bottom of the list. One without rows is hidden with its heading, and takes no room. One that is
// higher than its room shows whole rows, and scrolls.
int PlaceList(CGuiListBox& list, CGuiLabel& heading, int top, int room) {
    int height = GetIdealHeightForListbox(list);
    list.m_nFlags.visible = heading.m_nFlags.visible = height > 0;
    if (height == 0)
        return top;
    // Counts in rows of the least height: a room of 100 gives 3 rows, or 96. At least one row is
    // kept, so a room of 20 still gives 32 and the list then exceeds its room.
    if (height > room)
        height = std::max(room / LeastRowHeight, 1) * LeastRowHeight;
    list.SetExtent({list.m_Extent.left, top + heading.m_Extent.height, list.m_Extent.width, height});
    return list.m_Extent.Bottom();
}

bool Scrolls(const CGuiListBox& list) {
    return list.m_nFlags.visible && list.m_nListFlags.scrollBarShown;
}

} // namespace

CPanelReward::CPanelReward(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("rewards");
    InitControl(m_lbText, "ListBoxText");
    InitControl(m_btnDone, "ButtonDone");
    InitControl(m_lblHeader, "lHeader");
    InitControl(m_lbRemoved, "LBRemoved");
    InitControl(m_lblRemoved, "lRemoved");
    StopLoadFromLayout();

    CGuiTextParams& caption = m_btnDone.m_Text.m_Params;
    caption.SetText(ReplaceTokens(caption.m_sText));
    m_btnDone.IgnoreMouse();
    for (CGuiListBox* list : {&m_lbText, &m_lbRemoved}) {
        list->IgnoreMouse();
        list->SetClickSelectItems(true);
        list->m_nListFlags.noSelection = true;
    }
    AddEvent({GuiEvent::Accept, GuiEvent::Back}, this, &CPanelReward::OnDone);
    AddEvent(GuiEvent::PrimaryButton, this, &CPanelReward::OnPointer);
    AddEvent(GuiEvent::Up, this, &CPanelReward::OnUp);
    AddEvent(GuiEvent::Down, this, &CPanelReward::OnDown);
    SetActiveControl(&m_lbText, Silently);
    // There are no rows yet, so this hides both lists and leaves a small frame around the button.
    ResizeForCurrentControls();
}

void CPanelReward::AddRewardXP(int experience) {
    AddDescLabel(FormatText(FetchText(ExperienceLine), experience), "ui_ex_xpoints");
}

void CPanelReward::AddRewardSilver(int amount) {
    AddDescLabel(FormatText(FetchText(SilverLine), amount), "ui_i_money");
}

void CPanelReward::AddRewardItem(int item) {
    const uint32_t name = GetItemStrRefFromIndex(item);
    // The search doesn't stop at a match, and the row is added whether or not there was one.
    for (const Trophy& trophy : Trophies)
        if (trophy.itemName == name)
            Achievements::UnlockAchievement(trophy.achievement);
    AddText(name, GetItemIconFromIndex(item));
}

void CPanelReward::AddRewardStyle(uint32_t style) {
    const CStyleGroup unknown;
    const CStyleGroup* found = FindStyleGroup(static_cast<int>(style));
    const CStyleGroup& group = found ? *found : unknown;
    if (group.m_nDuration == 0)
        AddDescLabel(FetchText(StylePrefix) + FetchText(group.m_nNameRef), group.m_refIcon.GetResRefStr());
}

void CPanelReward::AddText(uint32_t strRef, const CExoString& icon) {
    AddDescLabel(FetchText(strRef), icon);
}

void CPanelReward::AddDescLabel(const CExoString& text, const CExoString& icon) {
    AddButtonToArray(text, icon, m_aRewardRows);
}

void CPanelReward::RemoveItem(int item) {
    AddButtonToArray(FetchText(GetItemStrRefFromIndex(item)), GetItemIconFromIndex(item), m_aRemovedRows);
}

void CPanelReward::AddButtonToArray(const CExoString& text, const CExoString& icon, Rows& rows) {
    // Rows for the losses are also modelled on the prototype of the gains, so both lists look the
    // same. Without a prototype the reward gets no row.
    const auto* prototype = m_lbText.GetProtoItem<CGuiButton>();
    if (!prototype)
        return;
    const int width = RowWidth(m_lbText);
    auto row = std::make_unique<CGuiIconTextButton>();
    // The row starts at the least height, because the text can be measured only once the row has
    // its width and its text. A text 50 high then makes the row 50 high, and one of 20 leaves it
    // at 32.
    row->Initialize(prototype->m_Text, prototype->m_Border, prototype->m_Hilight, width, LeastRowHeight,
                    false);
    row->InitializeIcon(icon, icon, CResRef(), false, FillStyle::Centre);
    FixIconSize(*row);
    row->m_Text.m_Params.SetText(text);
    Resize(*row, width, std::max(HeightOfText(row->m_Text), LeastRowHeight));
    rows.push_back(std::move(row));
}

bool CPanelReward::Refill(CGuiListBox& list, const Rows& rows) {
    // Comparing the counts is enough, because rows are only ever added to the vectors. Code that
    // replaced or removed a row would have to force a refill.
    if (list.GetCount() == std::ssize(rows))
        return false;
    std::vector<CGuiControl*> borrowed;
    for (const auto& row : rows)
        borrowed.push_back(row.get());
    // The list doesn't own the rows. A growing vector moves its pointers but not the controls, so
    // the addresses lent earlier remain good.
    list.AddControls(borrowed, {.ownItems = false, .unequal = true, .prune = true});
    return true;
}

void CPanelReward::Draw(float dt) {
    // Both lists have to be refilled in the same frame, so the first result is kept and the second
    // call stands on the left of the operator. On the right it would be skipped whenever there
    // were gains.
    const bool gained = Refill(m_lbText, m_aRewardRows);
    if (Refill(m_lbRemoved, m_aRemovedRows) || gained)
        ResizeForCurrentControls();
    CGuiPanel::Draw(dt);
}

void CPanelReward::ResizeForCurrentControls() {
    constexpr int Margin = 8, Gap = 14;
    const int frame = m_pBackground->m_Params.GetBorderDim();
    const int losses = GetIdealHeightForListbox(m_lbRemoved);
    // What is left for rows once margins, frame, headings, gap and button are taken off. The
    // heading of the losses counts only when there are some.
    const int room = CManagerVorlings::ScreenHeight - 2 * (Margin + frame) - m_lblHeader.m_Extent.height -
                     (losses > 0 ? m_lblRemoved.m_Extent.height : 0) - Gap - m_btnDone.m_Extent.height;
    // The losses may use what the gains leave, but at least half. With a room of 300, gains of 200
    // and losses of 250, they may have 150; the gains get the other 150, and each list shows 128.
    // With losses of 50 the gains may use 250, and both fit whole.
    const int roomForLosses = std::max(room - GetIdealHeightForListbox(m_lbText), room / 2);

    const int belowGains = PlaceList(m_lbText, m_lblHeader, frame, room - std::min(losses, roomForLosses));
    // Each part is placed under the one before, so the order matters. Without losses PlaceList
    // returns the same position, and the button moves up to the gains.
    MoveTo(m_lblRemoved, m_lblRemoved.m_Extent.left, belowGains);
    const int belowLosses = PlaceList(m_lbRemoved, m_lblRemoved, belowGains, roomForLosses);
    MoveTo(m_btnDone, m_btnDone.m_Extent.left, belowLosses + Gap);
    // A list that doesn't scroll ignores the mouse, so a press on it counts as a press on the
    // panel. This has to follow PlaceList, which decides whether the list is visible.
    for (CGuiListBox* list : {&m_lbText, &m_lbRemoved})
        list->m_nFlags.ignoresMouse = !Scrolls(*list);

    const int height = m_btnDone.m_Extent.Bottom() + frame;
    SetExtent({(CManagerVorlings::ScreenWidth - m_Extent.width) / 2,
               (CManagerVorlings::ScreenHeight - height) / 2, m_Extent.width, height});
}

// Rows that scroll can be dragged, so a press on them doesn't close the pop-up.
void CPanelReward::OnPointer(CGuiControl* control, long value) {
    // The position is taken relative to the panel, as the extents of its lists are.
    const GuiPoint point = CGuiManager::m_MouseInfo.PositionIn(this);
    for (const CGuiListBox* list : {&m_lbText, &m_lbRemoved})
        if (Scrolls(*list) && list->m_Extent.Contains(point.x, point.y))
            return;
    OnDone(control, value);
}

// The gains have the focus, and so hear of the directions anyway.
void CPanelReward::OnUp(CGuiControl*, long value) {
    // Passing the direction on lets one key move both lists.
    m_lbRemoved.HandleInputEvent(GuiEvent::Up, value);
}

void CPanelReward::OnDown(CGuiControl*, long value) {
    m_lbRemoved.HandleInputEvent(GuiEvent::Down, value);
}

void CPanelReward::OnDone(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    Gui().DeletePanel(this);
    // Nothing runs when no script was set or there is no player.
    if (CExoString script = m_sDoneScript; !script.IsEmpty() && Player())
        Scripts().RunScript(&script, Player()->GetId(), true);
}
