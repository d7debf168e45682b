/*
 * Lets the player put the style selected on the style page into one of four quick slots. A
 * direction, by key or by click, only stores the choice and previews it on the cross; accepting it
 * asks before another style is replaced. The mapping itself is done by the style page, so that
 * page must still be open at the end. Slot numbers tie everything together: they index the table
 * of layout tags, the arms, the slot data and the click handlers.
 */
#include "game/screens/styles/CPanelMappingCross.h"

#include "game/Game.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/player/CStyleMapping.h"
#include "game/screens/styles/CPanelStyle.h"
#include "game/screens/styles/HeroStyles.h"

namespace {

constexpr uint32_t NoDirectionText = 72175, ReplaceQuestion = 4241;

// The layout tags of one arm's three labels, and the picture of the cross with that arm lit.
struct Arm {
    const char *iconTag, *nameTag, *levelTag;
    const char* litCross;
};

// In the order of the quick slots.
constexpr Arm Arms[] = {
    {"LabelLeft", "LabelNameLeft", "lStyleLvlL", "ui_ex_cbasel"},
    {"LabelRight", "LabelNameRight", "lStyleLvlR", "ui_ex_cbaser"},
    {"LabelUp", "LabelNameUp", "lStyleLvlT", "ui_ex_cbaseu"},
    {"LabelDown", "LabelNameDown", "lStyleLvlB", "ui_ex_cbased"},
};

void ShowName(CGuiLabel& label, const CStyleMapInfo& style) {
    label.m_Text.m_Params.SetStrRef(style.m_nStyleId == CStyleMapping::Empty ? EmptySlotText
                                                                             : style.m_nNameRef);
}

} // namespace

CPanelMappingCross::CPanelMappingCross(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    LoadControls();
    AddEvent(GuiEvent::Accept, this, &CPanelMappingCross::OnAction);
    AddEvent({GuiEvent::Back, GuiEvent::MenuBack, GuiEvent::RightButtonDown}, this,
             &CPanelMappingCross::OnBackButton);
    AddEvent(GuiEvent::Left, this, &CPanelMappingCross::OnLeft);
    AddEvent(GuiEvent::Right, this, &CPanelMappingCross::OnRight);
    AddEvent(GuiEvent::Up, this, &CPanelMappingCross::OnUp);
    AddEvent(GuiEvent::Down, this, &CPanelMappingCross::OnDown);

    // The style to map comes from the style page. If that is closed or has no selection, m_ToMap
    // keeps its initial value.
    const auto* page = manager->Find<CPanelStyle>();
    if (const CStyleDescriptor* selected = page ? page->GetSelectedStyle() : nullptr)
        SetData(m_ToMap, selected->m_nStyleId);
    ShowName(m_lToName, m_ToMap);
    m_lToLevel.m_Border.m_Params.SetFillImage(m_ToMap.m_strLevelImage);
    SetupIcons();
    SetActiveControl(&m_lCross, Silently);
    m_lbStyles.m_nFlags.visible = false;
}

void CPanelMappingCross::LoadControls() {
    StartLoadFromLayout("stylemap");
    for (int slot = 0; slot < DirectionCount; ++slot) {
        InitControl(m_arms[slot].icon, Arms[slot].iconTag);
        InitControl(m_arms[slot].name, Arms[slot].nameTag);
        InitControl(m_arms[slot].level, Arms[slot].levelTag);
        for (CGuiLabel* label : {&m_arms[slot].icon, &m_arms[slot].name, &m_arms[slot].level}) {
            // OnArmClicked reads the slot back from here, so a click on the icon, the name or the
            // level does the same.
            label->m_nUserData = slot;
            BindClick(*label, this, &CPanelMappingCross::OnArmClicked);
        }
    }
    m_captions.Load(*this, {"lTitle", "LabelA", "LabelB", "LabelDPad", "LabelDPadText", "lInstructions",
                            "lReplace", "lTo"});
    InitControl(m_lAText, "LabelAText");
    InitControl(m_lBText, "LabelBText");
    BindClick(m_lAText, this, &CPanelMappingCross::OnAction);
    BindClick(m_lBText, this, &CPanelMappingCross::OnBackButton);
    InitControl(m_lCross, "LabelCross");
    InitControl(m_lbStyles, "ListBoxStyles");
    InitControl(m_lReplaceName, "lReplaceName");
    InitControl(m_lReplaceLevel, "lReplaceLevel");
    InitControl(m_lToName, "lToName");
    InitControl(m_lToLevel, "lToLevel");
    StopLoadFromLayout();
}

// Refreshes the style cross on each removal that comes through here, whether or not a style was
// mapped.
void CPanelMappingCross::SetToBeDeleted(RemovalTime time) {
    RefreshStyleCross();
    CGuiPanel::SetToBeDeleted(time);
}

void CPanelMappingCross::SetupIcons() {
    for (int slot = 0; slot < DirectionCount; ++slot)
        LoadStyle(slot);
    SetDefaultData();
}

void CPanelMappingCross::LoadStyle(int slot) {
    SetData(m_aSlots[slot], StyleInSlot(slot));
}

// An unknown style leaves the record as it was, so an empty slot keeps its initial contents.
void CPanelMappingCross::SetData(CStyleMapInfo& info, int style) {
    if (const CStyleDescriptor* known = KnownStyle(style))
        info = {style, known->m_nNameRef, known->m_sIconRef, known->m_nStyleLevel,
                PictureOfStyleLevel(known->m_nStyleLevel)};
}

// Puts each arm back to what its slot really holds, which also wipes out a preview.
void CPanelMappingCross::SetDefaultData() {
    for (int slot = 0; slot < DirectionCount; ++slot)
        m_arms[slot].Show(m_aSlots[slot]);
}

void CPanelMappingCross::StyleLabels::Show(const CStyleMapInfo& style) {
    icon.m_Border.m_Params.SetFillImage(style.m_strIcon);
    ShowName(name, style);
    level.m_Border.m_Params.SetFillImage(style.m_strLevelImage);
}

void CPanelMappingCross::OnLeft(CGuiControl*, long value) {
    Choose(CStyleMapping::Left, value);
}

void CPanelMappingCross::OnRight(CGuiControl*, long value) {
    Choose(CStyleMapping::Right, value);
}

void CPanelMappingCross::OnUp(CGuiControl*, long value) {
    Choose(CStyleMapping::Up, value);
}

void CPanelMappingCross::OnDown(CGuiControl*, long value) {
    Choose(CStyleMapping::Down, value);
}

// A click on an arm counts as a press of its direction.
void CPanelMappingCross::OnArmClicked(CGuiControl* label, long) {
    using Self = CPanelMappingCross;
    // The order has to match that of the quick slots, since the label's user data picks the
    // handler: 2 calls OnUp.
    constexpr std::array Handlers = {&Self::OnLeft, &Self::OnRight, &Self::OnUp, &Self::OnDown};
    (this->*Handlers[label->m_nUserData])(label, GuiPress);
}

void CPanelMappingCross::Choose(int direction, long value) {
    if (!IsStep(value))
        return;
    // Nothing is mapped yet; OnAction uses the stored direction later.
    m_nDirection = static_cast<uint8_t>(direction);
    Hilight(direction);
}

// The arm shows the style that would come, and the labels beside the cross the one that would go.
void CPanelMappingCross::Hilight(int direction) {
    // Undoes the last preview first. After Left and then Up, the left arm shows its own style
    // again and only the upper one the new style.
    SetDefaultData();
    ShowName(m_lReplaceName, m_aSlots[direction]);
    m_lReplaceLevel.m_Border.m_Params.SetFillImage(PictureOfStyleLevel(m_aSlots[direction].m_nLevel));
    m_lCross.m_Border.m_Params.SetFillImage(Arms[direction].litCross);
    // With no style to map, the arm goes on showing its own.
    if (m_ToMap.m_nStyleId != CStyleMapping::Empty)
        m_arms[direction].Show(m_ToMap);
}

void CPanelMappingCross::OnAction(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    const int present = StyleInSlot(m_nDirection);
    // Asks only if a different style would be lost. With style 5 to map, a slot that holds 3
    // brings up the question, while an empty one or one that already holds 5 is mapped at once.
    if (m_nDirection == NoDirection)
        CPanelConfirmation::Tell(NoDirectionText);
    else if (present != CStyleMapping::Empty && present != m_ToMap.m_nStyleId)
        CPanelConfirmation::Ask(ReplaceQuestion)
            .OnOk(this, &CPanelMappingCross::OnMappingReplaceConfirmation);
    else
        MapAndClose();
}

void CPanelMappingCross::OnMappingReplaceConfirmation(CGuiControl*, long value) {
    if (!IsPress(value))
        return;
    // The question is still open at this point and has to be removed along with this panel.
    Gui().DeletePanel(Panel::Confirmation);
    MapAndClose();
}

void CPanelMappingCross::MapAndClose() {
    // Only the direction is handed over; the page maps its own current style, not the copy in
    // m_ToMap.
    if (auto* page = Gui().Find<CPanelStyle>())
        page->MapCurrentStyle(m_nDirection);
    Gui().DeletePanel(this);
}

void CPanelMappingCross::OnBackButton(CGuiControl*, long value) {
    // Leaves without mapping, so a direction chosen before has no effect.
    if (IsPress(value))
        Gui().DeletePanel(this);
}
