/*
 * Runs the AI's share of a frame: events that are due, then conversations, then objects. The
 * objects first look around, within a budget of time, and then all work on their queues. They are
 * noted by id and looked up again before each use, because what one of them does may delete
 * another.
 */
#include "game/ai/CAIMaster.h"

#include "core/base/CExoTimers.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/conversation/CConversation.h"
#include "game/effects/CEffectListHandler.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"

#include <algorithm>

namespace {

// Null unless the object is there to think. Scripts may have deleted it since its id was noted.
CGameObject* FindThinker(CObjectId id) {
    CGameObject* object = FindObject(id);
    return object && object->GetCGameObject_AI() && (object->IsUpdateable() || object->AsCArea()) ? object : nullptr;
}

void Think(CGameObject& object) {
    // The object's own update runs first, and its answer decides whether its AI is updated as
    // well.
    if (object.AIUpdate())
        object.GetCGameObject_AI()->AIUpdate();
}

} // namespace

CAIMaster::CAIMaster()
    : m_pEffectListHandler(std::make_unique<CEffectListHandler>()) {
    m_pEffectListHandler->InitializeEffects();
}

CAIMaster::~CAIMaster() = default;

void CAIMaster::UpdateState() {
    DeliverEvents();
    UpdateConversations();
    UpdateObjects();
}

void CAIMaster::SetAILevel(CGameObject* object, int level) {
    if (CGameObject_AI* ai = object ? object->GetCGameObject_AI() : nullptr)
        ai->m_nAILevel = std::clamp<int32_t>(level, AI_LEVEL_QUEUE_ONLY, AI_LEVEL_PLAYER);
}

void CAIMaster::AddConversation(std::shared_ptr<CConversation> conversation) {
    m_lstConversations.push_back(std::move(conversation));
}

void CAIMaster::UpdateConversations() {
    // A conversation that ends during its update stays in the list until the next frame.
    std::erase_if(m_lstConversations, [](const auto& conversation) { return conversation->HasEnded(); });
    // Their scripts may start others.
    for (const auto& conversation : std::vector(m_lstConversations))
        conversation->Update();
}

// Every queue gets its turn in every frame, because a walk that missed one would stutter.
void CAIMaster::UpdateObjects() {
    if (!ActiveArea())
        return;
    std::vector<CObjectId> objects{ActiveArea()->GetId()};
    if (Player())
        objects.push_back(Player()->GetId());
    for (const CGameObject* object : Objects().GetAll())
        objects.push_back(object->GetId());

    LookAround(objects);
    for (const CObjectId id : objects)
        if (CGameObject* object = FindThinker(id))
            object->GetCGameObject_AI()->RunActions();
}

// Looking costs tests of sight, so the middle levels share a budget of time and take turns.
void CAIMaster::LookAround(const std::vector<CObjectId>& objects) {
    constexpr uint64_t BudgetMicroseconds = 4000;
    CExoTimers clock;
    const uint64_t deadline = clock.GetHighResolutionTimer() + BudgetMicroseconds;
    const size_t first = m_nNextToLook;
    bool hasTime = true;
    for (size_t step = 0; step < objects.size(); ++step) {
        // With 10 objects and a start at 4, the order is 4 to 9 and then 0 to 3. If time runs out
        // after 7, the next frame starts at 8. The remainder also brings a start beyond the end of
        // a shorter list back into range.
        const size_t index = (first + step) % objects.size();
        CGameObject* object = FindThinker(objects[index]);
        const int level = object ? object->GetCGameObject_AI()->m_nAILevel : AI_LEVEL_QUEUE_ONLY;
        if (level >= AI_LEVEL_PLAYER) {
            Think(*object);
        } else if (level >= AI_LEVEL_LOW && hasTime) {
            Think(*object);
            // The clock is read only after an object has thought, so at least one of the middle
            // levels gets its turn however slow the frame is. Once time is up this branch isn't
            // entered again, and the start noted below stays.
            hasTime = clock.GetHighResolutionTimer() < deadline;
            m_nNextToLook = hasTime ? first : index + 1;
        }
    }
}

int CAIMaster::OnEffectApplied(CGameObject* object, CGameEffect* effect, bool loading) {
    return m_pEffectListHandler->OnEffectApplied(object, effect, loading);
}

int CAIMaster::OnEffectRemoved(CGameObject* object, CGameEffect* effect) {
    return m_pEffectListHandler->OnEffectRemoved(object, effect);
}

int CAIMaster::OnEffectPulsed(CGameObject* object, CGameEffect* effect) {
    return m_pEffectListHandler->OnEffectPulsed(object, effect);
}
