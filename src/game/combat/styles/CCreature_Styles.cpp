// The styles that a creature knows, and the switch from one to another.

#include "core/base/CExoDebug.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CTargetingSystem.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/CGameObject_Effects.h"
#include "game/effects/EffectRow.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/overlays/Prompts.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"

#include <algorithm>

namespace {

// The uses of a temporary style between its last blow and the switch back.
constexpr int UsedUp = -10;
// The value of Status::TransformedByStyle while the creature returns to its own form.
constexpr uint32_t ReturningFromForm = 2;

bool HasOpponent(CCreature& player) {
    return std::ranges::any_of(Objects().GetAll(ObjectType::Creature), [&](CGameObject* object) {
        return player.IsValidCombatTarget(object->AsCCreature());
    });
}

// A style that costs something is only held for a while, and nobody returns to it.
void RememberStyle(CCreature& creature) {
    const int style = creature.GetCurrentStyle();
    if (TableRow(RulesTable::Styles, style).Int("StyleCost") <= 0)
        creature.m_nPreviousStyle = style;
}

// Picking up the weapon that it holds already gives a creature all its uses back.
void RenewTemporaryStyle(CCreature& creature, int duration) {
    const int regained = duration - std::exchange(creature.m_nTemporaryStyleUses, duration);
    if (auto* panel = Gui().Find<CPanelImprovWeapon>(); panel && regained >= 1 && creature.IsPlayer())
        panel->ModValue(regained);
}

} // namespace

CStyleDescriptor* CCreature::GetCurrentStyleDescriptor() const {
    if (const size_t index = std::max(m_nCurrentStyleIndex, 0); index < m_lstStyles.size())
        return m_lstStyles[index].get();
    CExoDebug::Assert(__LINE__, __FILE__, "This creature knows no styles.");
    static CStyleDescriptor none;
    return &(none = {});
}

CStyleDescriptor* CCreature::GetValidStyleDescriptor() const {
    return GetStyle(m_nCurrentStyleIndex) != NoStyle ? m_lstStyles[m_nCurrentStyleIndex].get() : nullptr;
}

int CCreature::GetCurrentStyle() const {
    m_nCurrentStyleIndex = std::max(m_nCurrentStyleIndex, 0);
    return GetCurrentStyleDescriptor()->m_nStyleId;
}

uint8_t CCreature::GetCurrentStyleLevel() const {
    m_nCurrentStyleIndex = std::max(m_nCurrentStyleIndex, 0);
    return GetCurrentStyleDescriptor()->m_nStyleLevel;
}

int CCreature::GetStyleIndex(int style) const {
    const auto found = std::ranges::find(m_lstStyles, style, &CStyleDescriptor::m_nStyleId);
    return style >= 0 && found != m_lstStyles.end() ? static_cast<int>(found - m_lstStyles.begin()) : -1;
}

int CCreature::GetStyle(int index) const {
    if (index < 0 || index >= std::ssize(m_lstStyles) || !m_lstStyles[index]->IsValid())
        return NoStyle;
    return m_lstStyles[index]->m_nStyleId;
}

int CCreature::GetNumValidStyles() const {
    return static_cast<int>(std::ranges::count_if(m_lstStyles, &CStyleDescriptor::IsValid));
}

void CCreature::AddStyle(int style) {
    if (GetHasStyle(style))
        return;
    const auto removed =
        std::ranges::find(m_lstStyles, style | CStyleDescriptor::RemovedBit, &CStyleDescriptor::m_nStyleId);
    const auto& entry = removed != m_lstStyles.end()
                            ? *removed
                            : m_lstStyles.emplace_back(std::make_unique<CStyleDescriptor>());
    entry->Init(style, 0, GetAppearanceType());
}

void CCreature::RemoveStyle(int style) {
    for (int index = GetStyleIndex(style); index != -1; index = GetStyleIndex(style)) {
        m_lstStyles[index]->MarkRemoved();
        if (index == m_nCurrentStyleIndex)
            m_nCurrentStyleIndex = std::max(GetStyleIndex(m_nPreviousStyle), 0);
    }

    if (CPlayerCreature* player = AsCPlayerCreature()) {
        std::ranges::replace(player->m_cStyleMapping.m_nStyles, style, CStyleMapping::Empty);
        if (CPanelCombatStyleSelector1* selector = Gui().m_pStyleSelector)
            selector->SetupIcons();
    }
}

void CCreature::SetCurrentStyle(int style) {
    if (const int index = GetStyleIndex(style); index != -1)
        m_nCurrentStyleIndex = index;
}

int CCreature::GetRequirementForStyle(int style, Stat stat, int* noStat) const {
    const int cost = TableRow(RulesTable::Styles, style).Int("StyleCost");
    const TableRow requirement(RulesTable::TransformedStates, cost);
    if (cost < 1 || requirement.Int("Stat") != static_cast<int>(stat))
        return 0;
    if (noStat)
        *noStat = requirement.Int("NoStat", *noStat);
    return requirement.Int("Condition");
}

bool CCreature::CanAffordStyleSwitch(int style, bool) {
    return FloatToInt(m_fChi) >= GetRequirementForStyle(style, Stat::Chi);
}

bool CCreature::StartStyleSwitch(int style, bool force, int value) {
    if (IsPlayer())
        ZypPostString("StartStyleSwitch", 10, 5, 3);
    if ((GetStatus(Status::Transforming) && !force) || GetStatus(Status::StayTransformed))
        return true;

    const int index = GetStyleIndex(style);
    if (index == -1)
        return false;
    CStyleDescriptor& target = *m_lstStyles[index];
    if (index == m_nCurrentStyleIndex) {
        // A weapon or a form that is used up is left all the same.
        const bool isUsedUp = m_nTemporaryStyleUses == UsedUp || m_cTransformationList->IsEnding(style);
        if (m_pCombatAnimation && !isUsedUp)
            m_pCombatAnimation->CancelPendingStyleSwitches();
        if (IsInCombatMode() && m_nTemporaryStyleUses >= 1)
            RenewTemporaryStyle(*this, target.m_nDuration);
        return false;
    }

    if (IsInCombatMode() && m_pCombatAnimation) {
        auto element = CCombatAnimationElement::Meta(MetaKind::StyleSwitch);
        element.m_nMoveRow = index;
        element.m_nStyle = style;
        element.m_nStyleLevel = target.m_nStyleLevel;
        m_pCombatAnimation->QueueCombatAnimation(element);
    } else if (target.m_nDuration >= 1) {
        target.MarkRemoved();
        return false;
    } else {
        RememberStyle(*this);
        m_nCurrentStyleIndex = index;
    }
    m_nStyleSwitchValue = value;
    return true;
}

void CCreature::CountTimeSpentInStyle() {
    constexpr float MicrosecondsPerSecond = 1e6f;
    if (CStyleDescriptor* current = GetValidStyleDescriptor()) {
        const uint64_t spent = WorldTimer().GetSnapshotTime() - m_nCombatStartTime;
        current->m_fTimeSpentInStyle += static_cast<float>(spent) / MicrosecondsPerSecond;
    }
}

void CCreature::StyleSwitchProgression(int index, int style) {
    if (index != m_nCurrentStyleIndex) {
        if (m_nTemporaryStyleUses == 0)
            RememberStyle(*this);
        CountTimeSpentInStyle();
    }
    RemoveTemporaryStyle(m_nCurrentStyleIndex);
    m_nCombatStartTime = WorldTimer().GetSnapshotTime();

    const CTemporaryStyle* held = m_cTransformationList->GetCurrentTransformation();
    if (held && !GetStatus(Status::TransformedByStyle))
        m_pEffects->RemoveEffectById(held->m_nEffectId);

    if (const int transformation = ResolveTransformation(style, false); transformation > 0) {
        if (auto effect = CCampaign::Create2DAEffect(EffectRow::Transformation, transformation)) {
            effect->SetInteger(1, style);
            effect->SetInteger(2, GetCurrentStyle());
            ApplyEffect(std::move(effect));
        }
    }

    m_nTemporaryStyleUses = m_lstStyles[index]->m_nDuration;
    m_bTemporaryStyle = m_nTemporaryStyleUses != 0;
}

bool CCreature::FinishStyleSwitch(int style) {
    CPanelCombatStyleSelector1* selector = IsPlayer() ? Gui().m_pStyleSelector.Get() : nullptr;
    if (!selector) {
        m_pCombatAI->Initialize();
        return false;
    }

    selector->SetToStyleId(style);
    if (HasOpponent(*this))
        m_pCombatAI->m_bStatusChanged = true;
    if (IsInCombatMode()) {
        m_pCombatAI->SetCreatureVariables(m_TargetingSystem->GetMainCombatTarget(), true);
        m_pCombatAI->SetDamageRanges();
    }
    return true;
}

int CCreature::ResolveTransformation(int style, bool rawValue) {
    // The style list may hold 0 or -1 for a style that changes no form.
    int transformation = std::max(TableRow(RulesTable::Styles, style).Int("Transformation"), 0);
    if (rawValue)
        return transformation;

    CTemporaryStyle* held = m_cTransformationList->GetCurrentTransformation();
    if (transformation == 0 && GetStatus(Status::Transformed) && held && held->AsCTransformation()) {
        transformation = held->AsCTransformation()->m_nReturnTransformation;
        if (!GetStatus(Status::TransformedByStyle))
            SetStatus(Status::TransformedByStyle, true, ReturningFromForm);
    }
    return GetStatus(Status::Transforming) ? 0 : std::max(transformation, 0);
}

void CCreature::SwitchToPreviousStyle() {
    if (m_lstStyles.empty()) {
        CExoDebug::Assert(__LINE__, __FILE__, "This creature knows no styles.");
        return;
    }
    if (!GetHasStyle(m_nPreviousStyle))
        m_nPreviousStyle = m_lstStyles.front()->m_nStyleId;
    StartStyleSwitch(m_nPreviousStyle, false, 1);
}

void CCreature::RemoveTemporaryStyle(int index) {
    if (m_nTemporaryStyleUses <= 0 && m_nTemporaryStyleUses != UsedUp)
        return;
    m_nTemporaryStyleUses = 0;
    m_bTemporaryStyle = false;
    if (IsPlayer())
        Gui().DeletePanel(Panel::ImprovWeapon);
    if (GetStyle(index) != NoStyle)
        m_lstStyles[index]->MarkRemoved();
}

void CCreature::DecrementTemporaryStyleDuration() {
    if (auto* panel = Gui().Find<CPanelImprovWeapon>(); panel && IsPlayer())
        panel->ModValue(-1);
    if (--m_nTemporaryStyleUses < 1) {
        m_nTemporaryStyleUses = UsedUp;
        SwitchToPreviousStyle();
    }
}
