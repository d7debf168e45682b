// What is played in place of a request, or before it: variants, twitches and transitions.

#include "engine/animation/AnimRun.h"
#include "engine/animation/Random.h"
#include "game/Game.h"
#include "game/animation/CAnimationSystem.h"
#include "game/app/CAppBase.h"
#include "game/world/CGameObject.h"
#include "game/world/CRules.h"
#include "game/world/TableRow.h"

namespace {

// The player shows these twitches only when nobody has touched the controls for a while.
constexpr int BoredGroup = 0x20000;
constexpr float SecondsUntilBored = 60;

// How a choice changes the counts of how often two twitches were played lately.
constexpr int ChosenGains = 4;
constexpr int PassedOverLoses = 5;

// The twitch of the chain at which the sum of the weights reaches the value. None when the chain ends before.
AnimationId FindTwitchAt(AnimationId first, float sum, float value) {
    const CAnimationContainer& animations = g_pRules->m_animations;
    for (AnimationId id = first; id != AnimationId::None; id = animations.GetNextTwitchAnim(id)) {
        sum += animations.GetTwitchWeight(id);
        if (sum >= value)
            return id;
    }
    return AnimationId::None;
}

// Takes the one that was played less of late.
AnimationId ChooseLessPlayed(AnimationId lower, AnimationId upper) {
    CAnimationContainer& animations = g_pRules->m_animations;
    int lowerCount = animations.GetTwitchOverplayed(lower),
        upperCount = animations.GetTwitchOverplayed(upper);
    const bool takesUpper = lowerCount > upperCount;
    int& chosen = takesUpper ? upperCount : lowerCount;
    int& passedOver = takesUpper ? lowerCount : upperCount;
    chosen += ChosenGains;
    if (passedOver != chosen)
        passedOver -= PassedOverLoses;
    animations.SetTwitchOverplayed(lower, std::max(lowerCount, 0));
    animations.SetTwitchOverplayed(upper, std::max(upperCount, 0));
    return takesUpper ? upper : lower;
}

} // namespace

// False when a twitch is wanted and there is none.
bool CAnimationSystem::ChooseAnimation(CAnimation& request, const CAnimation& current,
                                       CGameObject& object) const {
    if (!request.Has(RequestFlag::NoModification)) {
        if (const auto modFlags = static_cast<int>(object.GetAnimModFlags()))
            FindAlternateAnimation(request, modFlags);
    }
    if (!request.Has(RequestFlag::Twitch) || request.m_nAnimationId != current.m_nAnimationId)
        return true;

    auto blockedGroups = static_cast<int>(object.GetAnimGroupsBlocked());
    if (object.AsCPlayerCreature() && App().GetSecondsSinceInput() > SecondsUntilBored)
        blockedGroups &= ~BoredGroup;
    if (!FindRandomTwitchAnimation(request, blockedGroups))
        return false;
    request.m_nEngineFlags |= AnimFlag::PlayOnce;
    return true;
}

bool CAnimationSystem::FindAlternateAnimation(CAnimation& request, int modFlags) const {
    const CAnimationContainer& animations = g_pRules->m_animations;
    AnimationId best = AnimationId::None;
    for (AnimationId id = animations.GetNextModification(request.m_nAnimationId);
         id != AnimationId::None && animations.GetModFlags(id) <= modFlags;
         id = animations.GetNextModification(id)) {
        if ((animations.GetModFlags(id) & ~modFlags) == 0)
            best = id;
    }
    if (best == AnimationId::None || !Row(request.m_nAnimationId).Exists())
        return false;
    request.m_nAnimationId = best;
    LoadAnimation(request);
    return true;
}

// Two random points fall into one group, and the less played of the two twitches there is taken.
bool CAnimationSystem::FindRandomTwitchAnimation(CAnimation& request, int blockedGroups) const {
    const int ownGroups = Row(request.m_nAnimationId).Int(AnimationColumn::Groups);
    std::vector<CTwitchGroupStruct> candidates;
    float total = 0;
    for (const CTwitchGroupStruct& group : g_pRules->m_animations.GetTwitchGroups()) {
        if (group.group & ownGroups && !(group.group & blockedGroups)) {
            candidates.push_back(group);
            total += group.totalWeight;
        }
    }
    if (candidates.empty())
        return false;

    const float first = total * RandomUpToOne();
    float before = 0;
    auto group = candidates.begin();
    for (; group + 1 != candidates.end() && before + group->totalWeight < first; ++group)
        before += group->totalWeight;
    const float second = before + group->totalWeight * RandomUpToOne();
    const AnimationId lower = FindTwitchAt(group->first, before, std::min(first, second));
    const AnimationId upper = FindTwitchAt(group->first, before, std::max(first, second));
    if (upper == AnimationId::None)
        return false;
    request.m_nAnimationId = ChooseLessPlayed(lower, upper);
    return true;
}

float CAnimationSystem::DrawTwitchDelay(AnimationId id) const {
    constexpr float Spread = 0.4f;
    const auto delay = static_cast<float>(Row(id).Int(AnimationColumn::TwitchDelay));
    return delay * (1 + Spread * RandomEitherWay());
}

// Whether the column of `a` names one of the groups of `b`.
bool CAnimationSystem::ShareGroups(AnimationId a, AnimationColumn column, AnimationId b) const {
    return (Row(a).Int(column) & Row(b).Int(AnimationColumn::Groups)) != 0;
}

std::optional<CAnimation> CAnimationSystem::GetTransitionAnim(const CAnimation& current,
                                                              const CAnimation& request) const {
    using enum AnimationColumn;
    const AnimationId from = current.m_nAnimationId, to = request.m_nAnimationId;
    if (const int in = Row(to).Int(TransitionIn); in > 0 && ShareGroups(to, TransitionInFromGroups, from))
        return CAnimation(AnimationIdOf(in), request.m_oidObject, request.m_eMode);
    if (const int out = Row(from).Int(TransitionOut);
        out > 0 && ShareGroups(from, TransitionOutToGroups, to)) {
        CAnimation transition(AnimationIdOf(out), request.m_oidObject, current.m_eMode);
        transition.m_nFlags = RequestFlag::NoTransition;
        return transition;
    }
    return std::nullopt;
}

bool CAnimationSystem::GetShouldSync(const CAnimation& current, const CAnimation& request) const {
    return ShareGroups(request.m_nAnimationId, AnimationColumn::SyncWithGroups, current.m_nAnimationId);
}
