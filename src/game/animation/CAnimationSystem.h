#pragma once

// Decides which animation an object's model really plays.
//
// A request may be blocked by the current animation, replaced by a variant, preceded by a transition and
// followed by a return to rest. The system keeps a record of what it has played, and lets idle creatures
// twitch now and then. The application owns the one instance and updates it once a frame. Playing fires the
// model's events, which may make further requests.

#include "core/base/CExoString.h"
#include "core/base/SafePointer.h"
#include "game/animation/CAnimation.h"

#include <map>
#include <memory>
#include <optional>
#include <vector>

class C2DA;
class CGameObject;
class CZypObject;
class TableRow;

enum class AnimationColumn;

enum class PlayResult { NotPlayed = 0, Played = 1, Refused = 2 };

class CAnimationSystem {
public:
    // The resource manager must be there.
    CAnimationSystem();
    ~CAnimationSystem();

    // The request is left as it was played, with its variant and the flags that it gained.
    PlayResult PlayAnimation(CAnimation& request);
    // In seconds, with the transition that would come first. Nothing is played.
    float CalculateAnimationLength(CAnimation& request);
    // The record of what the object's body plays, or null. It is valid until the next request.
    CAnimation* GetCurrentAnimation(CGameObject* object);
    // Empty for an id that has no row.
    const CExoString& GetAnimationName(AnimationId id, eAnimationMode mode = eAnimationMode::Default) const;

    // Fills in the priority of the request's animation.
    void LoadAnimation(CAnimation& request) const;
    // The seconds until the next twitch of this animation, drawn at random. 0 for one that never twitches.
    float DrawTwitchDelay(AnimationId id) const;

    // For the animation that a loaded object's model will take up again.
    void StoreAnimation(const CAnimation& record) {
        m_Animations[record.m_oidObject].push_back(std::make_shared<CAnimation>(record));
    }

    void Update(float dt);

private:
    // A request that is being worked on shares the records that it uses, which keeps a clean-up off them.
    using Record = std::shared_ptr<CAnimation>;
    using CAnimationList = std::vector<Record>; // oldest first

    struct Priority {
        int typeId;
        int blockedBy;
    };
    // The models of one object. Any event may delete them.
    struct Models {
        // True when the body accepts. Only then does the head play it too.
        bool Play(const char* name, const CAnimation& request) const;
        void RemoveQueuedRuns() const;
        // Whether the body has just come to the end of an animation that moves or turns it.
        bool HasArrivedBy(const char* name) const;
        // The length of the animation, or less than 0 when the body doesn't have it.
        float GetLength(const CExoString& name) const;

        SafePointer<CZypObject> body;
        SafePointer<CZypObject> head;
    };

    TableRow Row(AnimationId id) const;
    bool ShareGroups(AnimationId a, AnimationColumn column, AnimationId b) const;
    bool ChooseAnimation(CAnimation& request, const CAnimation& current, CGameObject& object) const;
    bool FindAlternateAnimation(CAnimation& request, int modFlags) const;
    bool FindRandomTwitchAnimation(CAnimation& request, int blockedGroups) const;
    std::optional<CAnimation> GetTransitionAnim(const CAnimation& current, const CAnimation& request) const;
    bool GetShouldSync(const CAnimation& current, const CAnimation& request) const;

    void PlayTransition(CAnimation& request, const CAnimation& current, const Models& models);
    bool Synchronize(CAnimation& request, const CAnimation& current, const Models& models) const;
    void QueueReturnAnimation(const CAnimation& request, const Models& models);
    void StartTwitchTimer(const Record& record);

    Record FindCurrentRecord(CGameObject* object);
    Record StoreAnimation(const CAnimation& request, const Models& models);
    void CleanAnimList(CAnimationList& records, const Models& models) const;

    std::unique_ptr<C2DA> m_table;
    std::vector<CExoString> m_names; // by row
    std::vector<Priority> m_priorities;
    std::map<uint32_t, CAnimationList> m_Animations; // by the object's id
    std::vector<std::weak_ptr<CAnimation>> m_lstTimed;
    float m_fMeasuredLength = 0;
    int m_transitionDepth = 0;
};
