// The lists of crusts: making, finding, finishing and postponing them.

#include "game/effects/visual/CCrustEffect.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "engine/objects/Gob.h"
#include "engine/scene/CZypRenderOptions.h"
#include "game/Game.h"
#include "game/animation/CCreatureAppearance.h"
#include "game/app/CWorldTimer.h"
#include "game/creatures/CCreature.h"
#include "game/effects/visual/CCrustVisualEffect.h"
#include "game/effects/visual/EffectModels.h"
#include "game/world/CRules.h"
#include "sound/CSoundCue.h"

#include <algorithm>

namespace {

// The first row of the table names the nodes, and the second is a heading.
constexpr int NodeRow = 0;
constexpr int FirstCrustRow = 2;
// For crusts that stand in the world without a row or an owner. Finishing by owner and row passes
// over negative rows, so they have to be finished by id.
constexpr int NoRow = -1;

// Raised before use, so the first crust gets 1 and an empty id can stand for no crust.
uint32_t s_lastCrustNumber = 0;

// Null for an owner that can't wear a crust.
CCreature* FindWearer(CObjectId owner) {
    // An owner that exists but isn't updateable counts as no wearer, just like one that is gone.
    CCreature* creature = FindCreature(owner);
    return creature && creature->IsUpdateable() ? creature : nullptr;
}

// What the creature's kind of skeleton has for that name: a bone, or a model.
CExoString SkeletonEntry(const CCreature& creature, const CExoString& name) {
    return creature.m_pAppearance
               ? TableRow(RulesTable::Skeletons, creature.m_pAppearance->m_nCrustSkeleton).Text(name.CStr())
               : CExoString();
}

// Names without the prefix are returned unchanged. For a wildcard node the skeleton's entry is
// taken: "Spine" gives "Spine", "OmenBase" gives the name of the body model, or nothing without a
// body, and a missing entry falls back to the node's own name.
CExoString ResolveWildCardBoneName(const CCreature& creature, const CExoString& node) {
    const CExoString prefix = "WildCard";
    const CExoString bone =
        node.ComparePrefixNoCase(prefix, prefix.GetLength()) ? SkeletonEntry(creature, node) : "";
    if (bone.IsEmpty())
        return node;
    if (!bone.CompareNoCase("OmenBase"))
        return bone;
    return creature.GetBodyModel() ? creature.GetBodyModel()->GetModelName() : "";
}

} // namespace

// These lists own the crusts, and a crust is in one of them at a time. Those in the second get no
// updates until they are restored.
CCrustEffect::List CCrustEffect::m_lstActiveEffects;
CCrustEffect::List CCrustEffect::m_lstPostponedEffects;

CCrustEffect::CCrustEffect(int row, CObjectId owner)
    : m_id{++s_lastCrustNumber}
    , m_nRow(row)
    , m_oidOwner(owner)
    , m_sEndAnimation(EffectAnimation::Cessation)
    , m_oSoundCue(std::make_unique<CSoundCue>()) {}

// Clean drops crusts without deactivating them, so leaving the list of the level of detail can't
// be left to Deactivate.
CCrustEffect::~CCrustEffect() {
    LeaveLodList();
}

void CCrustEffect::InitializeColumnIndexLUTs() {
    CCrustVisualEffect::InitializeColumnIndexLUTs();
}

int CCrustEffect::GetCount() {
    return static_cast<int>(m_lstActiveEffects.size() + m_lstPostponedEffects.size());
}

// Postponed crusts count towards the limit as well, since each of them may come back.
bool CCrustEffect::CanCreate() {
    return enable_crusteffects && GetCount() < MaximumCount;
}

// Postponed crusts are searched too, so an id that somebody holds stays good while its crust is
// put aside.
CCrustEffect* CCrustEffect::Find(CrustId id) {
    for (const List* list : {&m_lstActiveEffects, &m_lstPostponedEffects})
        if (const auto found = std::ranges::find(*list, id, &CCrustEffect::m_id); found != list->end())
            return found->get();
    return nullptr;
}

// Looks at active crusts only. With skipFinishing false, one that is already ending is found as
// well, which lets Create use it again.
CrustId CCrustEffect::IsEffectActive(CObjectId owner, int row, bool skipFinishing) {
    for (const auto& crust : m_lstActiveEffects)
        if (crust->m_oidOwner == owner && crust->m_nRow == row && !(skipFinishing && crust->IsFinishing()))
            return crust->m_id;
    return {};
}

// --- Making.

CrustId CCrustEffect::Create(int row, CObjectId owner, EffectLodability lodability, int duration,
                             bool inheritAlpha, bool inheritSpeed, int rumbleCount) {
    if (row < FirstCrustRow || !CanCreate())
        return {};
    if (!g_pRules->GetTable(RulesTable::VisualCrusts)) {
        CExoDebug::Warning(__LINE__, __FILE__, "CCrustEffect::Create(): Could Not load visualcrusts.2da");
        return {};
    }
    // A crust of the same row on the same owner is used again, even if it is finishing. If the
    // owner can't wear it any more, that old crust goes too. Destroying an empty id does nothing.
    const CrustId running = IsEffectActive(owner, row, false);
    CCreature* creature = FindWearer(owner);
    if (!creature) {
        Destroy(running);
        return {};
    }

    CCrustEffect& crust =
        running ? *Find(running) : *m_lstActiveEffects.emplace_back(new CCrustEffect(row, owner));
    // Has to leave before the lodability changes, for a crust that is used again may be listed
    // under the old one.
    crust.LeaveLodList();
    crust.m_eLodability = lodability;
    // AddParts hands these flags to the parts as it hangs them on the body, so they must be set
    // before it runs.
    crust.m_nAttachFlags =
        (inheritAlpha ? AttachFlag::ModAlpha : 0) | (inheritSpeed ? AttachFlag::AnimationSpeeds : 0);
    crust.m_nTimeLeft = duration;
    crust.m_sEndAnimation = EffectAnimation::Cessation;
    crust.m_nEndSoundVariation = EffectSound::Cessation;
    // A crust that is used again keeps its parts. They are moved to the creature instead of being
    // loaded a second time.
    if (running)
        crust.Reposition(*creature);
    else
        crust.AddParts(*creature);
    crust.Activate(rumbleCount);
    return crust.m_id;
}

CrustId CCrustEffect::CreateFireAndForget(const CResRef& model, const Vector& position,
                                          EffectLodability lodability, int duration,
                                          const Vector& direction) {
    auto part =
        CanCreate() ? CCrustVisualEffect::LoadVisualEffect(model, CCrustVisualEffect::NoMaterial) : nullptr;
    // A direction that points straight up or down, or nowhere, has no yaw, and the part is placed
    // with an angle of 0.
    const bool hasHeading = direction.x != 0 || direction.y != 0;
    // The part is loaded and placed before a crust is made for it, so a failure leaves nothing
    // behind in the list.
    if (!part || !part->Place(position, Quaternion(zaxis, hasHeading ? DegToRad(Yaw(direction)) : 0)))
        return {};
    CCrustEffect& crust = *m_lstActiveEffects.emplace_back(new CCrustEffect(NoRow, {}));
    crust.m_lstCrustVisualEffects.push_back(std::move(part));
    crust.m_bPositional = true;
    crust.m_nTimeLeft = duration;
    crust.m_eLodability = lodability;
    crust.Activate(1);
    return crust.m_id;
}

// But for two columns, the table consists of pairs: a visual effect and its material.
void CCrustEffect::AddParts(CCreature& creature) {
    // The table is dereferenced unchecked, because Create has made sure of it.
    const C2DA& table = *g_pRules->GetTable(RulesTable::VisualCrusts);
    const TableRow nodes(&table, NodeRow), row(&table, m_nRow);
    const int soundColumn = table.GetColumnIndex("Sound");
    const int postponeableColumn = table.GetColumnIndex("Postponeable");
    const int positionColumn = table.GetColumnIndex("PositionMdl");
    m_sSound = row.Text(soundColumn);
    m_bPostponeable = row.Int(postponeableColumn, 1) != 0;
    // Say columns 1 and 2 are a pair, 3 is Sound, and 4 and 5 are a pair. At 1 the pair is read
    // and the extra step below leads to 2, and the loop's own to 3. Sound is skipped alone, which
    // leads to 4, the next pair. Skipping two columns there would take materials for visual
    // effects from then on.
    for (int column = 1; column < table.GetNumColumns(); ++column) {
        if (column == soundColumn || column == postponeableColumn)
            continue;
        if (nodes.Has(column) && row.Has(column))
            AddPart(creature, row.Int(column), row.Int(column + 1, CCrustVisualEffect::NoMaterial),
                    nodes.Text(column), column == positionColumn);
        ++column;
    }
}

// The tame stand-ins of gory models never hang on the body.
void CCrustEffect::AddPart(CCreature& creature, int visualEffect, int material, CExoString node,
                           bool positional) {
    Gob* body = creature.GetBodyModel();
    if (!body)
        return;
    // Everything else is hung on a bone. PositionMdl and the low gore models are placed at the
    // creature's position instead, and they make the whole crust positional, so that Reposition
    // turns it with the body.
    if (!positional && !CCrustVisualEffect::UsesLowGoreModel(visualEffect))
        return AddVisualEffect(creature, visualEffect, material, ResolveWildCardBoneName(creature, node));
    m_bPositional = true;
    auto part = CCrustVisualEffect::LoadVisualEffect(visualEffect, material);
    if (part && part->Place(creature.GetPosition(), body->GetOrientation()))
        m_lstCrustVisualEffects.push_back(std::move(part));
}

void CCrustEffect::AddVisualEffect(CCreature& creature, int visualEffect, int material,
                                   const CExoString& node) {
    // With this number the model isn't fixed by the table of visual effects. The creature's
    // skeleton names it, under the name of the node.
    constexpr int ModelOfSkeleton = 1;
    auto part = visualEffect == ModelOfSkeleton
                    ? CCrustVisualEffect::LoadVisualEffect(SkeletonEntry(creature, node), material)
                    : CCrustVisualEffect::LoadVisualEffect(visualEffect, material);
    const float scale = creature.GetAppearanceRow().Float("CharacterScale", 1);
    // A part that can't be loaded or hung is dropped, and the crust goes on with the others. The
    // body model was checked by AddPart.
    if (part && part->HangOn(*creature.GetBodyModel(), node, m_nAttachFlags, scale))
        m_lstCrustVisualEffects.push_back(std::move(part));
}

void CCrustEffect::Reposition(CCreature& creature) {
    constexpr float NearEnough = 0.5f;
    if (m_lstCrustVisualEffects.empty())
        return;
    const Vector position = creature.GetPosition();
    // The first part speaks for all. If it is 0.3 away from the creature nothing is moved, and if
    // it is 0.8 away every part is put at the creature's position.
    const bool hasMoved =
        magnitude(m_lstCrustVisualEffects[0]->m_pModel->GetPosition() - position) > NearEnough;
    for (const auto& part : m_lstCrustVisualEffects) {
        if (hasMoved)
            part->m_pModel->SetPosition(position);
        if (m_bPositional && creature.GetBodyModel())
            part->m_pModel->SetOrientation(creature.GetBodyModel()->GetOrientation());
    }
}

// --- Finishing.

void CCrustEffect::Finish(CrustId id, bool now) {
    // A postponed crust gets no updates in which it could play an ending, so it is destroyed at
    // once, whatever the caller asked for.
    if (std::ranges::count(m_lstPostponedEffects, id, &CCrustEffect::m_id) > 0)
        Destroy(id);
    else if (CCrustEffect* crust = Find(id))
        crust->FinishNowOrLater(now);
}

// A postponed crust that is finished must not come back with the owner's old form.
void CCrustEffect::Finish(CObjectId owner, int row, bool now) {
    // Several crusts may match, and all of them are told to finish. They are left in their lists,
    // and UpdateCrustEffects clears them out later.
    for (const List* list : {&m_lstActiveEffects, &m_lstPostponedEffects})
        for (const auto& crust : *list)
            if (row >= 0 && crust->m_oidOwner == owner && crust->m_nRow == row)
                crust->FinishNowOrLater(now);
}

void CCrustEffect::FinishWithAnimation(CObjectId owner, int row, const CExoString& animation, bool now) {
    CCrustEffect* crust = row >= 0 ? Find(IsEffectActive(owner, row, false)) : nullptr;
    if (!crust)
        return;
    // The ending has to be chosen before the crust is told to finish. Create sets both fields back
    // to Cessation when it uses the crust again.
    crust->m_nEndSoundVariation = EffectSound::OwnEnding;
    crust->m_sEndAnimation = animation;
    crust->FinishNowOrLater(now);
}

void CCrustEffect::FinishAll(CObjectId owner, bool now) {
    for (const List* list : {&m_lstActiveEffects, &m_lstPostponedEffects})
        for (const auto& crust : *list)
            if (crust->m_oidOwner == owner)
                crust->FinishNowOrLater(now);
}

// Deactivated first, while the crust still exists, and erased afterwards. An id that isn't found
// changes nothing.
void CCrustEffect::Destroy(CrustId id) {
    if (CCrustEffect* crust = Find(id))
        crust->Deactivate();
    for (List* list : {&m_lstActiveEffects, &m_lstPostponedEffects})
        std::erase_if(*list, [id](const auto& crust) { return crust->m_id == id; });
}

void CCrustEffect::Clean() {
    m_lstPostponedEffects.clear();
    m_lstActiveEffects.clear();
}

void CCrustEffect::PostponeAllEffects(CObjectId owner) {
    // Goes backwards, and RestorePostponedEffects does so too, which brings back the old order.
    // Active crusts A, B, C are postponed as C, B, A and restored from the end as A, B, C.
    for (auto crust = m_lstActiveEffects.rbegin(); crust != m_lstActiveEffects.rend(); ++crust) {
        if ((*crust)->m_oidOwner != owner || (*crust)->IsFinishing())
            continue;
        if ((*crust)->m_bPostponeable) {
            (*crust)->m_oSoundCue->Stop(1);
            // The move leaves a null in the active list. The nulls are erased after the loop,
            // since erasing here would upset the iteration.
            m_lstPostponedEffects.push_back(std::move(*crust));
        } else {
            (*crust)->FinishNowOrLater(false);
        }
    }
    std::erase(m_lstActiveEffects, nullptr);
}

// The new crust takes over the id, which somebody may still hold.
void CCrustEffect::RestorePostponedEffects(CObjectId owner) {
    // Counting down keeps the remaining indices right, because Destroy removes the crust at the
    // current index and shifts just those behind it.
    for (size_t index = m_lstPostponedEffects.size(); index-- > 0;) {
        const CCrustEffect& old = *m_lstPostponedEffects[index];
        if (old.m_oidOwner != owner || old.IsFinishing())
            continue;
        // Copied out, because the reference dies with the old crust in Destroy. That has to come
        // before Create, so that the old crust's place under the limit is free for the new one. If
        // Create fails, the crust is gone for good.
        const auto [id, row, lodability, timeLeft] =
            std::tuple(old.m_id, old.m_nRow, old.m_eLodability, old.m_nTimeLeft);
        Destroy(id);
        if (CCrustEffect* crust = Find(Create(row, owner, lodability, timeLeft)))
            crust->m_id = id;
    }
}

// A crust ends with its owner. Otherwise those that wait to be finished would use up the limit in time.
void CCrustEffect::UpdateCrustEffects(float seconds) {
    if (!enable_crusteffects)
        return;
    const int milliseconds = FloatToInt(seconds * CWorldTimer::MILLISECONDS_IN_SECOND);
    for (const auto& crust : m_lstActiveEffects) {
        // Crusts without an owner, as CreateFireAndForget makes them, are left to their own time.
        if (crust->m_oidOwner.IsValid() && !FindWearer(crust->m_oidOwner))
            crust->Deactivate();
        crust->Update(milliseconds);
    }
    // Ended crusts are erased after the loop, which must not lose elements while it runs.
    std::erase_if(m_lstActiveEffects, [](const auto& crust) { return crust->m_nState == State::Ended; });
    // Postponed crusts aren't updated, so they are swept here if they were finished or their owner
    // is gone. The owner merely has to exist: one that isn't updateable for the moment keeps them.
    std::erase_if(m_lstPostponedEffects,
                  [](const auto& crust) { return crust->IsFinishing() || !FindCreature(crust->m_oidOwner); });
}
