// Playing requests, and the records that are kept of them.

#include "game/animation/CAnimationSystem.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "engine/animation/AnimRun.h"
#include "engine/models/Model.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/animation/ExpectedAnimation.h"
#include "game/creatures/CCreature.h"
#include "game/world/CRules.h"
#include "platform/text/Ascii.h"

#include <ranges>

namespace {

// An object's list is cleaned when it has more records than this.
constexpr size_t MostRecords = 13;
// Transitions may have transitions of their own, and a table may lead them round in a circle.
constexpr int DeepestTransition = 8;
// Row 999 is the last that passes the check in StoreAnimation.
constexpr int RowLimit = 1000;

// The name starts as an empty text because callers make a string_view of it, which must not be
// built from a null pointer.
const char* RunName(CZypObject& model, int index) {
    const char* name = "";
    model.GetAnimationState(index, &name, nullptr, nullptr, nullptr, nullptr);
    return name;
}

// False for an object that is no creature, so such an object can still return to its resting
// animation.
bool IsInCombatMode(CObjectId object) {
    const CCreature* creature = FindCreature(object);
    return creature && creature->IsInCombatMode();
}

} // namespace

// The body decides. A missing head or one that fails doesn't change the result.
bool CAnimationSystem::Models::Play(const char* name, const CAnimation& request) const {
    const auto play = [&](CZypObject* model) {
        return model && PlayExpectedAnimation(*model, name, request.m_fPlaySpeed, request.m_nEngineFlags,
                                              request.m_fStartTime, request.m_fBlendTime);
    };
    if (!play(body))
        return false;
    play(head);
    return true;
}

// Clears both parts, so that the head doesn't go on to something the body has dropped.
void CAnimationSystem::Models::RemoveQueuedRuns() const {
    for (const SafePointer<CZypObject>* model : {&body, &head}) {
        if (*model)
            (*model)->PlayAnimation(nullptr, 1, AnimFlag::RemoveQueued, 0, DefaultTransition, nullptr);
    }
}

// True if the body's run of that name has finished and its animation is a gob animation. Only then
// does PlayAnimation forbid reuse of the run.
bool CAnimationSystem::Models::HasArrivedBy(const char* name) const {
    const AnimRun* run = body ? body->GetAnimation(name, nullptr, nullptr) : nullptr;
    return run && run->m_eState == AnimRunState::Finished && run->m_pAnimation->isGobAnimation;
}

// Stays at -1 without a body, so a caller that adds lengths up has to clamp it.
float CAnimationSystem::Models::GetLength(const CExoString& name) const {
    float length = -1;
    if (body)
        body->GetAnimation(name.CStr(), nullptr, &length);
    return length;
}

// The names are copied so that GetAnimationName can hand out references. The table itself is kept
// as well, because Row still reads priority types, engine flags and twitch delays from it.
CAnimationSystem::CAnimationSystem()
    : m_table(std::make_unique<C2DA>("animations")) {
    m_table->Load2DArray();
    for (int row = 0; row < m_table->GetNumRows(); ++row)
        m_names.push_back(TableRow(m_table.get(), row).Text(AnimationColumn::Name));

    // A priority type is the row number in this table, so the order of its rows matters.
    C2DA priorities("animpriority");
    priorities.Load2DArray();
    for (int index = 0; index < priorities.GetNumRows(); ++index) {
        const TableRow row(&priorities, index);
        m_priorities.push_back({row.Int("TypeID"), row.Int("BlockedBy")});
    }
}

CAnimationSystem::~CAnimationSystem() = default;

TableRow CAnimationSystem::Row(AnimationId id) const {
    return {m_table.get(), RowOf(id)};
}

// An id outside the table gets an empty name, which PlayAnimation treats as nothing to play. The
// mode has no influence.
const CExoString& CAnimationSystem::GetAnimationName(AnimationId id, eAnimationMode) const {
    static const CExoString none;
    return RowOf(id) >= 0 && RowOf(id) < std::ssize(m_names) ? m_names[RowOf(id)] : none;
}

// Fills in the bits that PlayAnimation compares. A request blocked by 6 is refused while an
// animation with type bits 4 runs, since 6 & 4 isn't 0.
void CAnimationSystem::LoadAnimation(CAnimation& request) const {
    const int type = Row(request.m_nAnimationId).Int(AnimationColumn::PriorityType);
    const Priority priority = type >= 0 && type < std::ssize(m_priorities) ? m_priorities[type] : Priority{};
    request.m_nTypeBits = priority.typeId;
    request.m_nBlockedBy = priority.blockedBy;
}

// --- Playing

PlayResult CAnimationSystem::PlayAnimation(CAnimation& request) {
    CGameObject* object = FindObject(request.m_oidObject);
    const CAnimBase* animBase = object ? object->GetAnimBase() : nullptr;
    if (!animBase || !animBase->GetModel())
        return PlayResult::NotPlayed;
    CZypObject* head = animBase->GetModel(ModelPart::Head);
    // A head that is the same model as the body is left out, or each call would reach that model
    // twice.
    const Models models{animBase->GetModel(), head == animBase->GetModel() ? nullptr : head};

    // Holding this pointer keeps the record in use, so the cleaning in StoreAnimation can't drop
    // it. The copy below gives the later steps a value even when there is no record.
    const Record playing = FindCurrentRecord(object);
    const CAnimation current = playing ? *playing : CAnimation();
    // Forced requests ignore priorities. So do queued ones, which don't interrupt what is running.
    const bool unblockable = request.Has(RequestFlag::Forced) || request.m_nEngineFlags & AnimFlag::Queued;
    if (!unblockable && request.m_nBlockedBy & current.m_nTypeBits)
        return PlayResult::Refused;
    if (!ChooseAnimation(request, current, *object))
        return PlayResult::NotPlayed;
    // Read only after ChooseAnimation, since the request may name another animation by then.
    const AnimationId id = request.m_nAnimationId;
    const CExoString& name = GetAnimationName(id);
    // A name that starts with an asterisk counts as an empty table entry.
    if (name.IsEmpty() || name[0] == '*')
        return PlayResult::NotPlayed;

    // The record is a copy made at this point. Changes to the request further down don't reach it,
    // and it stays in the list even if nothing is played in the end.
    const Record kept = request.Has(RequestFlag::NotKept) ? nullptr : StoreAnimation(request, models);
    // Goes before the request itself, because a transition that plays turns the request into a
    // queued one.
    PlayTransition(request, current, models);
    if (request.m_fBlendTime < 0)
        request.m_fBlendTime = g_pRules->m_animations.GetTransTime(id);
    const bool loops = g_pRules->m_animations.GetLooping(id);
    // Set before Synchronize, which refuses an animation that plays once and is already at its
    // end.
    if (!loops)
        request.m_nEngineFlags |= AnimFlag::PlayOnce;
    const bool returns =
        !loops && !request.Has(RequestFlag::NoReturn) && !IsInCombatMode(request.m_oidObject);
    if (!Synchronize(request, current, models))
        return PlayResult::Refused;
    // Added after Synchronize, so flags from the table have no influence on its decision.
    request.m_nEngineFlags |= Row(id).Int(AnimationColumn::EngineFlags);

    // A length of 1.5 at speed 2 adds 0.75. It is a sum because a nested call for a transition can
    // add its own part. Measuring comes before the exit for requests that aren't to be played.
    if (request.Has(RequestFlag::Measure) && request.m_fPlaySpeed != 0)
        m_fMeasuredLength += std::max(models.GetLength(name), 0.0f) / request.m_fPlaySpeed;
    if (request.Has(RequestFlag::DoNotPlay))
        return PlayResult::NotPlayed;
    // Taken up again, that run would move the model by its whole way once more, all at once.
    if (models.HasArrivedBy(name.CStr()))
        request.m_nEngineFlags |= AnimFlag::NeverReuse;
    const bool played = models.Play(name.CStr(), request);
    // The resting animation isn't queued behind itself.
    if (returns && id != request.m_nReturnAnimation)
        QueueReturnAnimation(request, models);
    if (kept)
        StartTwitchTimer(kept);
    return played ? PlayResult::Played : PlayResult::NotPlayed;
}

void CAnimationSystem::PlayTransition(CAnimation& request, const CAnimation& current, const Models& models) {
    using namespace RequestFlag;
    if (request.Has(NoTransition) || request.m_nEngineFlags & AnimFlag::NoFadeIn)
        return;
    std::optional<CAnimation> transition = GetTransitionAnim(current, request);
    if (!transition)
        return;
    // The depth is a member because the nesting runs through PlayAnimation. Eight transitions can
    // be nested; at the ninth this ends the descent.
    if (transition->m_nAnimationId == request.m_nAnimationId || m_transitionDepth >= DeepestTransition) {
        CExoDebug::Warning(__LINE__, __FILE__, "Animation Data Error!: Transition from anim to itself.");
        return;
    }
    // NoReturn keeps a resting animation from being queued between the transition and the request.
    // IsReturn makes StoreAnimation skip its cleaning for this record.
    transition->m_nFlags |= (request.m_nFlags & Inherited) | NoReturn | IsTransition | IsReturn;
    transition->m_nEngineFlags |= AnimFlag::PlayOnce;

    ++m_transitionDepth;
    const PlayResult result = PlayAnimation(*transition);
    --m_transitionDepth;
    // Without a transition on the model the request isn't queued and starts at once.
    if (result != PlayResult::Played)
        return;
    request.m_nEngineFlags |= AnimFlag::Queued;
    // A transition that starts now makes earlier queued runs obsolete. If it was queued itself,
    // perhaps behind a transition of its own, clearing the queue would remove it too. The request
    // isn't in the queue yet.
    if (!(transition->m_nEngineFlags & AnimFlag::Queued))
        models.RemoveQueuedRuns();
}

// False for an animation that plays once, and would start at its end.
bool CAnimationSystem::Synchronize(CAnimation& request, const CAnimation& current,
                                   const Models& models) const {
    // Synchronizing is either asked for by flag or decided by GetShouldSync, which NoAutomaticSync
    // switches off. If neither applies, the start time stays as requested.
    const bool automatic = !request.Has(RequestFlag::NoAutomaticSync) && GetShouldSync(current, request);
    if (!models.body || !(automatic || request.Has(RequestFlag::Sync)))
        return true;
    float time, length;
    const bool runs =
        models.body->GetAnimation(GetAnimationName(current.m_nAnimationId).CStr(), &time, &length);
    // Carries the share over, not the seconds: 0.9 of 1.2 is 0.75, so a new animation of length 2
    // starts at 1.5. `time` and `length` are read only if the current animation was found.
    const float phase = runs && length > 0 ? std::max(time, 0.0f) / length : 0;
    if (phase >= 1 && request.m_nEngineFlags & AnimFlag::PlayOnce)
        return false;
    request.m_fStartTime = phase * models.GetLength(GetAnimationName(request.m_nAnimationId));
    return true;
}

void CAnimationSystem::QueueReturnAnimation(const CAnimation& request, const Models& models) {
    CAnimation next(request.m_nReturnAnimation, request.m_oidObject, request.m_eMode);
    next.m_nEngineFlags = AnimFlag::Queued;
    next.m_nFlags = RequestFlag::IsReturn;
    // A variant of the resting animation that doesn't loop would otherwise return to rest without end.
    if (request.Has(RequestFlag::IsReturn))
        next.m_nFlags |= RequestFlag::NoReturn;
    // Names the return animation and touches only the body, unlike RemoveQueuedRuns, which passes
    // no name and clears the head as well.
    if (models.body)
        models.body->PlayAnimation(GetAnimationName(next.m_nAnimationId).CStr(), 1, AnimFlag::RemoveQueued, 0,
                                   DefaultTransition, nullptr);
    // When the request is itself waiting in the queue, clearing it would remove the request before
    // it was played.
    if (!(request.m_nEngineFlags & AnimFlag::Queued))
        models.RemoveQueuedRuns();
    // The Queued flag set above lets this call pass the priority check, so the running animation
    // can't block it.
    PlayAnimation(next);
}

// Sends the request through PlayAnimation without storing or playing it. The three flags stay set
// in the caller's request. The result is 0 if PlayAnimation leaves before it measures, for example
// when the request is blocked.
float CAnimationSystem::CalculateAnimationLength(CAnimation& request) {
    m_fMeasuredLength = 0;
    request.m_nFlags |= RequestFlag::NotKept | RequestFlag::Measure | RequestFlag::DoNotPlay;
    PlayAnimation(request);
    return m_fMeasuredLength;
}

// --- Records

CAnimation* CAnimationSystem::GetCurrentAnimation(CGameObject* object) {
    // The plain pointer doesn't count as a use of the record. A later cleaning of the list can
    // delete it, so it shouldn't be kept.
    return FindCurrentRecord(object).get();
}

// Goes through the body's runs from the last index down and returns the newest record with the
// same name. A run without a record, such as one started past this system, is skipped in favour of
// the next. The shared pointer keeps the record alive for the caller.
CAnimationSystem::Record CAnimationSystem::FindCurrentRecord(CGameObject* object) {
    CZypObject* body = object && object->GetAnimBase() ? object->GetAnimBase()->GetModel() : nullptr;
    if (!body)
        return nullptr;
    const CAnimationList& records = m_Animations[object->GetId()];
    for (int run = body->GetNumberAnimations() - 1; run >= 0; --run) {
        const std::string_view name = RunName(*body, run);
        for (const Record& record : records | std::views::reverse) {
            if (EqualsIgnoringCase(GetAnimationName(record->m_nAnimationId).CStr(), name))
                return record;
        }
    }
    return nullptr;
}

CAnimationSystem::Record CAnimationSystem::StoreAnimation(const CAnimation& request, const Models& models) {
    if (RowOf(request.m_nAnimationId) >= RowLimit)
        CExoDebug::Assert(__LINE__, __FILE__,
                          "CAnimationSystem::StoreAnimation(): the animation's row is too high");
    CAnimationList& records = m_Animations[request.m_oidObject];
    // With a limit of 13, the list is cleaned when it holds 14 records and another arrives.
    // Returns and transitions are added without cleaning.
    if (records.size() > MostRecords && !request.Has(RequestFlag::IsReturn))
        CleanAnimList(records, models);
    return records.emplace_back(std::make_shared<CAnimation>(request));
}

// Keeps the records that are in use, and the newest of the others for each run of the body.
void CAnimationSystem::CleanAnimList(CAnimationList& records, const Models& models) const {
    // The second pointer in this list raises the use count to 2, which saves a record from the
    // erase below. A record already spared no longer matches a count of 1, so two runs with the
    // same name save two different records.
    CAnimationList spared;
    for (int run = models.body->GetNumberAnimations() - 1; run >= 0; --run) {
        const std::string_view name = RunName(*models.body, run);
        const auto newest = std::find_if(records.rbegin(), records.rend(), [&](const Record& record) {
            return record.use_count() == 1 &&
                   EqualsIgnoringCase(GetAnimationName(record->m_nAnimationId).CStr(), name);
        });
        if (newest != records.rend())
            spared.push_back(*newest);
    }
    std::erase_if(records, [](const Record& record) { return record.use_count() == 1; });
}

void CAnimationSystem::StartTwitchTimer(const Record& record) {
    // Animations with a delay below 1 have no timer.
    if (Row(record->m_nAnimationId).Int(AnimationColumn::TwitchDelay) < 1)
        return;
    // A timer that came with the request and is still running is kept. A new delay is drawn only
    // when there is none.
    if (record->m_fTwitchTimer <= 0)
        record->m_fTwitchTimer = DrawTwitchDelay(record->m_nAnimationId);
    m_lstTimed.push_back(record);
}

void CAnimationSystem::Update(float dt) {
    // A twitch adds to the list. What it adds starts to count in the next frame.
    for (const std::weak_ptr<CAnimation>& timed : std::exchange(m_lstTimed, {})) {
        // The shared pointer keeps the record in use while its update may play something and clean
        // the list. A record that no longer exists is dropped here, and so is one whose update
        // returns true.
        const Record record = timed.lock();
        if (record && !record->Update(dt))
            m_lstTimed.push_back(record);
    }
}
