// The two halves of a switch of styles, between which the new style's resources are loaded.

#include "core/base/Log.h"
#include "core/resources/CExoResMan.h"
#include "engine/objects/Gob.h"
#include "engine/text/ConsoleText.h"
#include "game/cameras/CCamTransitionManager.h"
#include "game/cameras/CCameraCombat.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/styles/CStyleTreeStorage.h"
#include "game/combat/styles/CTransformationList.h"
#include "game/creatures/CreatureCrust.h"
#include "game/effects/CGameEffect.h"
#include "game/effects/EffectRow.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

constexpr int AnimSetPriority = 9;
// The seconds after a switch for which a style is free.
constexpr float StyleCostDelay = 4;
// The forms of a transformation that have a human skeleton.
constexpr int HumanForms[] = {48, 60};

int StyleCostOf(int style) {
    return TableRow(RulesTable::Styles, style).Int("StyleCost");
}

// A style without images, or whose images are missing, takes its resources from wherever they are.
void AddImage(const CResRef& image, bool background) {
    if (!image.IsValid())
        return;
    const CExoString path = StyleImagePath(image);
    // The request is made in both cases, but a failure is logged only for a load in the
    // foreground. StartStyleSwitchAnimations asks in the background first, and LoadStyleResources
    // asks again when the image is needed.
    if (!g_pExoResMan->AddResourceImageFile(path, background, 1, 1) && !background)
        LogLine("CCombatAnimation: The style's resource image %s is missing.", path.CStr());
}

// A style without an image counts as not loading, so it never holds up a switch.
bool IsLoading(const CResRef& image) {
    return image.IsValid() &&
           g_pExoResMan->GetResourceImageFileState(StyleImagePath(image)) == CExoResMan::ImageLoading;
}

// The player must never be recorded as returning to the form that he is leaving.
void CorrectAppearances(const CPlayerCreature& player, CTransformation& entry) {
    // These are references, so the corrections below are written straight into the entry.
    int& current = entry.m_nAppearance;
    int& previous = entry.m_nReturnAppearance;
    LogLine("FinishStyleSwitchAnimations: Setting Previous Appearance to: %i (or %i) (C->Apprnce:%i %i) "
            "PS:%i s:%i\n",
            previous, player.m_nAppearanceBeforeTransform, current, player.m_nBaseAppearance,
            entry.m_nReturnStyle, entry.m_nStyle);

    // Forms 48 and 60 have to be listed, since their human skeleton would make them look like the
    // player's own body.
    const bool transformed = !player.GetAppearanceRow().Text("Skeleton").CompareNoCase("human") ||
                             std::ranges::count(HumanForms, current) > 0;
    if (!transformed) {
        // The player is in his own body here, so the two are the wrong way round. An entry with 5
        // as current and 52 as previous comes out with 52 and 5.
        std::swap(current, previous);
        LogLine("****\n*\nFinishStyleSwitchAnimations: ERROR Swapping appearances to ensure can transform "
                "back.(%i,%i) \n*\n****\n",
                current, previous);
    } else if (previous == current) {
        previous = player.m_nBaseAppearance;
        LogLine("****\n*\nFinishStyleSwitchAnimations: ERROR Fixing previous appearence to creature original "
                "appearence.(%i,%i) \n*\n****\n",
                current, previous);
    }
}

void EndTransformedCamera(CPlayerCreature& player) {
    CCameraCombat* camera =
        player.m_pCamTransitionManager ? player.m_pCamTransitionManager->m_pCombatCamera.get() : nullptr;
    // Only the camera of a transformation is put back. Any other behaviour was set for another
    // reason and stays.
    if (camera && camera->GetCombatCameraBehavior() == CombatCameraBehavior::Transformed)
        camera->SetCombatCameraBehavior(CombatCameraBehavior::Default);
}

} // namespace

// Starts the first half: the old style is put away, the new images are requested and the switch
// animation is queued. Update calls the second half once they are loaded. The refusals come before
// anything is changed, so a false answer leaves the current style intact.
bool CCombatAnimation::StartStyleSwitchAnimations(int style, uint8_t level, int styleIndex) {
    CCreature& creature = *m_pCreature;
    if (creature.IsPlayer())
        ZypPostString("StartStyleSwitchAnimations", 10, 6, 3);
    // The style may have been taken from the creature while the switch waited.
    if (creature.IsDeadOrDying() || creature.GetStyle(styleIndex) != style)
        return false;
    if (creature.IsPlayer() && StyleCostOf(style) > 0 && !creature.CanAffordStyleSwitch(style, true))
        return false;

    // The list is emptied first and the loop runs over the old contents, because RemoveStuntModel
    // erases from the member while the loop is going on.
    for (const int loaded : std::exchange(m_aStuntStyles, {}))
        RemoveStuntModel(loaded);
    m_nSwitchFromStyle = creature.GetCurrentStyle();
    m_aStuntStyles.push_back(m_nSwitchFromStyle);
    m_nSwitchToStyle = style;
    m_nSwitchToLevel = level;

    Set(Status::StyleSwitchPending, false);
    Set(Status::SwitchingStyle, true);
    // Cleared so that LoadStyleResources adds the new style's image in the foreground once.
    creature.m_bStyleImageLoaded = false;
    if (const CStyleGroup* group = FindStyleGroup(style)) {
        AddImage(group->m_refStyleImage, true);
        if (group->m_refAnimSet.IsValid())
            AddImage(group->m_refAnimSetImage, true);
    }

    Reset();
    creature.m_nBlockAnimation = CombatAnim::Block;
    // The switch borrows the block animation. Its kind sets it apart from a real block, so
    // FinishElement treats its end as the end of the switch animation.
    QueueCombatAnimation(MakeElement(CombatAnim::Block, ElementKind::StyleSwitch));
    m_bStyleSwitchAnimPlaying = true;
    creature.UnEquipWeapons();
    FinishStyleCrusts(m_nSwitchFromStyle, creature.GetId());

    // This is called while the current index still names the old style.
    creature.StyleSwitchProgression(styleIndex, style);
    creature.m_nCurrentStyleIndex = styleIndex;
    return true;
}

// A style without a group has nothing to load and counts as ready, or the switch would wait for
// ever. The image of the animation set matters only when there is a set, which is also the
// condition for requesting it.
bool CCombatAnimation::CheckStyleLoadStatus() const {
    const CStyleGroup* group = FindStyleGroup(m_nSwitchToStyle);
    return !group || !(IsLoading(group->m_refStyleImage) ||
                       (group->m_refAnimSet.IsValid() && IsLoading(group->m_refAnimSetImage)));
}

void CCombatAnimation::FinishStyleSwitchAnimations(int style) {
    CCreature& creature = *m_pCreature;
    // The flag holds for one switch only. LeaveCombatAnimations sets it when it has reset the
    // animations itself.
    if (!std::exchange(m_bSkipStuntRemoval, false))
        RemoveStuntModel(m_nSwitchFromStyle);
    LoadStyleResources(style);

    // The cost is applied first, since its effect's id goes into the record of the way back.
    RecordWayBack(style, ApplyStyleCost(style));
    if (CPlayerCreature* player = creature.AsCPlayerCreature())
        EndTransformedCamera(*player);

    if (!Has(Status::Supporting))
        creature.EquipWeapons(true);
    creature.FinishStyleSwitch(style);
    // Cleared before the ready stance is played, and so that Update doesn't finish the same switch
    // again.
    Set(Status::SwitchingStyle, false);

    Reset();
    // The queue has lost a block that was held through the switch. The ready stance takes it up again.
    creature.EndBlockEffects();
    if (creature.IsInCombatMode())
        PlayReadyAnimation();
    if (const CStyleGroup* group = FindStyleGroup(creature.GetCurrentStyle());
        group && group->m_nSwitchInCrust > 0)
        CreatureCrust::Start(group->m_nSwitchInCrust, creature.GetId(), EffectLodability::Exempt);
}

void CCombatAnimation::LoadStyleResources(int style) {
    CStyleGroup* group = FindStyleGroup(style);
    if (!group)
        return;
    // The flag is set as it is tested, so a second call during the same switch doesn't add the
    // image again.
    if (group->m_refStyleImage.IsValid() && !std::exchange(m_pCreature->m_bStyleImageLoaded, true))
        AddImage(group->m_refStyleImage, false);
    if (!group->m_refAnimSet.IsValid())
        return;

    AddImage(group->m_refAnimSetImage, false);
    const CExoString set = group->m_refAnimSet.GetResRefStr();
    for (Gob* model : m_pCreature->GetModels()) {
        if (!model->IsAddInAnimationLoaded(set.CStr())) {
            // The count goes up for each model and not for each creature: one with two models adds
            // 2, and RemoveStuntModel takes 1 off for each model again.
            ++group->m_nAnimSetLoads;
            model->LoadAddInAnimations(set.CStr(), AnimSetPriority);
        }
    }
}

// Gives the id of the effect that drains the player while he stays in the style, or 0.
uint64_t CCombatAnimation::ApplyStyleCost(int style) {
    const int cost = StyleCostOf(style);
    auto effect = m_pCreature->IsPlayer() && cost >= 1
                      ? CCampaign::Create2DAEffect(EffectRow::StyleCost, cost)
                      : nullptr;
    if (!effect)
        return 0;
    // The id is read before the effect is moved away, after which the pointer is empty.
    const uint64_t id = effect->m_nId;
    effect->SetCreator(m_pCreature->GetId());
    effect->m_fDelay = StyleCostDelay;
    effect->m_bScripted = true;
    m_pCreature->ApplyEffect(std::move(effect));
    return id;
}

void CCombatAnimation::RecordWayBack(int style, uint64_t costEffect) {
    CCreature& creature = *m_pCreature;
    CTransformationList& list = *creature.m_cTransformationList;
    const CTemporaryStyle* last = list.GetCurrentTransformation();
    // The details are copied before the list is cleared, as the entry they come from goes with it.
    const CTemporaryStyle::Info before = last ? last->GetInfo() : CTemporaryStyle::Info();
    list.ClearAllTransformations();
    // Only the player pays for a style, but whoever changes his body needs it back.
    const bool transforms = creature.ResolveTransformation(style, true) > 0;
    // A player without a cost gets no entry even if he transforms, and another creature gets one
    // only if it transforms.
    if (costEffect == 0 && (creature.IsPlayer() || !transforms))
        return;

    auto entry = transforms ? std::make_unique<CTransformation>() : std::make_unique<CTemporaryStyle>();
    entry->m_nStyle = style;
    // The first return style is carried along. Going from style 1 to 2 and then to 3, the entry
    // for 3 still leads back to 1, not to 2. The appearance below follows the same rule.
    entry->m_nReturnStyle = before.returnStyle != -1 ? before.returnStyle : creature.m_nPreviousStyle;
    entry->m_nEffectId = costEffect;
    if (CTransformation* form = entry->AsCTransformation()) {
        form->m_nAppearance = creature.GetAppearanceType();
        form->m_nReturnAppearance =
            before.returnAppearance != -1 ? before.returnAppearance : creature.m_nAppearanceBeforeTransform;
        // The value of the status is stored in the entry before the status is cleared.
        form->m_nReturnTransformation = static_cast<int>(creature.GetStatusFlag(Status::TransformApplied));
        Set(Status::TransformApplied, false);
        if (const CPlayerCreature* player = creature.AsCPlayerCreature())
            CorrectAppearances(*player, *form);
    }
    list.AddTransformation(std::move(entry), true);
}

void CCombatAnimation::CancelPendingStyleSwitches() {
    CCombatAnimationElement* pending = FindMeta(MetaKind::StyleSwitch);
    if (!pending)
        return;
    *pending = {};
    // The element was blanked in place, which leaves a gap. If the queue can't be brought into
    // order around it, it is emptied.
    if (!m_cQueue.ResynchAnimQueue())
        m_cQueue.Reset();
}

void CCombatAnimation::RemoveStuntModel(int style) {
    CStyleGroup* group = FindStyleGroup(style);
    if (!m_pCreature->m_pAnimBase || !group)
        return;
    const CExoString set = group->m_refAnimSet.GetResRefStr();
    for (Gob* model : m_pCreature->GetModels()) {
        if (!set.IsEmpty() && model->IsAddInAnimationLoaded(set.CStr())) {
            model->RemoveAddInAnimations(set.CStr());
            // The count stops at 0, so a removal without a matching load can't make it negative.
            group->m_nAnimSetLoads = std::max(group->m_nAnimSetLoads - 1, 0);
        }
        if (!m_pCreature->IsInCombatMode())
            model->SetForceAnimate(false);
    }
    m_pCreature->RemoveStyleRIM(style);
    // Erasing the style here keeps the next switch from removing it a second time.
    std::erase(m_aStuntStyles, style);
}
