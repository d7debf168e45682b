// The walk through a conversation's tree. After each script it may have ended, and any object may be gone.

#include "game/conversation/CConversation.h"

#include "core/script/CVirtualMachine.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CAppBase.h"
#include "game/app/CWorldTimer.h"
#include "game/campaign/CCampaign.h"
#include "game/conversation/ConversationPanels.h"
#include "game/conversation/Speech.h"
#include "game/creatures/Surroundings.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"

#include <algorithm>

namespace {

// Gives the script's result, or 0.
int RunScript(const CResRef& script, CObjectId self) {
    CExoString name = script.GetResRefStr();
    int type = 0;
    void* result = nullptr;
    if (Scripts().RunScript(&name, self, 1))
        Scripts().GetRunScriptReturnValue(&type, &result);
    return static_cast<int>(reinterpret_cast<intptr_t>(result));
}

bool IsPresent(CObjectId id) {
    CGameObject* object = FindObject(id);
    const CCreature* creature = object ? object->AsCCreature() : nullptr;
    return creature ? creature->IsUpdateable() && !creature->IsDeadOrDying() : object && !object->GetDead();
}

// Also false for one who was switched off, and is seen until his last animation ends.
bool IsStaying(CObjectId id) {
    const CCreature* creature = FindCreature(id);
    return IsPresent(id) && FindObject(id)->IsUpdateable() && !(creature && creature->m_fDeactivateTimer > 0);
}

} // namespace

CConversation::CConversation(const CResRef& name, std::unique_ptr<ConversationTree> tree, CObjectId owner,
                             CObjectId partner, bool bands)
    : m_oidSpeaker(owner)
    , m_oidListener(partner)
    , m_rName(name)
    , m_pTree(std::move(tree))
    , m_oidOwner(owner)
    , m_oidPartner(partner)
    , m_bBands(bands) {}

bool CConversation::Start() {
    const ConversationLink* start = FindStart(false);
    if (!start || !AreSpeakersPresent()) {
        End({});
        return false;
    }
    Join(m_oidOwner);
    Join(m_oidPartner);
    if (const CObjectId kept = FindAI(m_oidOwner)->m_oidCameraOwner;
        kept.IsValid() && !m_oidCameraOwner.IsValid())
        SetOwnerForCamera(kept);
    if (CPlayerCreature* player = Player(); player && player->GetId() == m_oidPartner) {
        m_bWithPlayer = true;
        m_bInterruptsFight = player->IsInCombatMode();
        Gui().DeletePanel(Panel::FloatingText);
        player->SetHenchmanLocationOnConversation(m_oidOwner);
        // A scene in the middle of a fight runs at the world's own pace, and in its own colours.
        if (m_bBands)
            App().DeactivateFocusMode();
        Campaign()->StartCutscene(m_oidOwner, m_bBands, false);
    }
    TakeEntry(*start);
    return true;
}

void CConversation::Update() {
    if (!HasEnded() && !AreSpeakersPresent())
        Abort();
    if (!IsSayingLine())
        return;
    // A guest who goes may have held the line until he had done something, and can't let it go on any more.
    if (CountGuests() < m_nGuests) {
        m_nGuests = 0;
        m_oidSpeaker = m_oidOwner;
        m_oidListener = m_oidPartner;
        FindAI(m_oidOwner)->m_nConversationWaitCount = 0;
    }
    m_fLineSecondsLeft -= WorldTimer().GetElapsedSeconds();
    // Lines without words take no time, unless a script holds them.
    while (IsSayingLine() && m_fLineSecondsLeft <= 0 && !IsHeld())
        OfferReplies();
}

void CConversation::Abort() {
    End(m_pTree->abortScript);
}

void CConversation::SkipLine() {
    if (!IsSayingLine() || MayBeBlow())
        return;
    m_fLineSecondsLeft = 0;
    Speech::Stop();
}

// Whoever is in the middle of a fight goes on striking, and would never see what is said. So there each line stands for
// a while, until he has answered.
bool CConversation::MayBeBlow() const {
    constexpr uint32_t MillisecondsToSeeLine = 2500;
    return m_bInterruptsFight && WorldMilliseconds() - m_nLineBeganAt < MillisecondsToSeeLine;
}

void CConversation::ChooseReply(int choice) {
    if (!IsOfferingReplies() || choice < 0 || choice >= std::ssize(m_offeredReplies))
        return;
    const ConversationLink& link = *m_offeredReplies[choice];
    if (const CPlayerCreature* player = Player())
        Campaign()->AddConversationString(player->GetFullName(), m_pTree->replies[link.index].text, {});
    m_nSilentSteps = 0;
    m_bInterruptsFight = false;
    TakeReply(link);
}

void CConversation::SetOwnerForCamera(CObjectId object) {
    m_oidCameraOwner = object;
    if (CGameObject_AI* ai = FindAI(object))
        ai->ClearAllActions();
    Join(object);
}

const ConversationEntry* CConversation::GetCurrentEntry() const {
    return m_nCurrentEntry == ConversationEntry::None ? nullptr : &m_pTree->entries[m_nCurrentEntry];
}

bool CConversation::IsHeld() const {
    const CGameObject_AI* owner = FindAI(m_oidOwner);
    return owner && owner->m_nConversationWaitCount > 0;
}

bool CConversation::AreSpeakersPresent() const {
    return IsPresent(m_oidOwner) && IsPresent(m_oidPartner);
}

int CConversation::CountGuests() const {
    const auto isGuest = [this](CObjectId id) {
        return id != m_oidOwner && id != m_oidPartner && IsStaying(id);
    };
    return isGuest(m_oidSpeaker) + isGuest(m_oidListener);
}

// One who owns another conversation stays in that.
void CConversation::Join(CObjectId participant) {
    CGameObject_AI* ai = FindAI(participant);
    if (!ai || (ai->GetConversation() && ai->GetConversation() != this))
        return;
    ai->SetConversationOwner(m_oidOwner);
    if (std::ranges::count(m_participants, participant) == 0)
        m_participants.push_back(participant);
}

int CConversation::RunLinkScript(const CResRef& script, const ConversationLink& link) {
    if (!script.IsValid() || HasEnded())
        return 0;
    const int32_t outer = std::exchange(m_nDesignerNumber, link.designerNumber);
    const int result = RunScript(script, m_oidOwner);
    m_nDesignerNumber = outer;
    return result;
}

bool CConversation::IsOpen(const ConversationLink& link) {
    return (!link.condition.IsValid() || RunLinkScript(link.condition, link) != 0) && !HasEnded();
}

const ConversationLink* CConversation::FindStart(bool oneLiner) {
    for (const ConversationLink& link : m_pTree->starts)
        if (link.oneLiner == oneLiner && IsOpen(link))
            return &link;
    return nullptr;
}

// The entry is set before its script runs, so that the script can stage it.
void CConversation::TakeEntry(const ConversationLink& link) {
    const ConversationEntry& entry = m_pTree->entries[link.index];
    SetEntry(link.index);
    m_state = State::Line;
    m_nLineBeganAt = WorldMilliseconds();
    FrameSpeakers(entry);
    RunLinkScript(link.action, link);
    if (HasEnded())
        return;
    m_nGuests = CountGuests();
    Perform(entry);
    Say(entry);
}

void CConversation::OfferReplies() {
    // A tree whose silent lines lead in a circle would hang the game.
    constexpr int MostSilentSteps = 256;
    if (++m_nSilentSteps > MostSilentSteps)
        return Abort();

    m_offeredReplies.clear();
    for (const ConversationLink& link : GetCurrentEntry()->replies)
        if (IsOpen(link))
            m_offeredReplies.push_back(&link);
    if (m_offeredReplies.empty() || HasEnded())
        return End(m_pTree->endScript);

    std::vector<CExoLocString> texts;
    for (const ConversationLink* link : m_offeredReplies)
        texts.push_back(m_pTree->replies[link->index].text);
    auto* panel = m_bWithPlayer ? Gui().Find<CPanelConversationReply>() : nullptr;
    if (!panel || (texts.size() == 1 && texts[0].GetString(Gender::Male).IsEmpty()))
        return TakeReply(*m_offeredReplies[0]);
    m_state = State::Replies;
    panel->SetReplies(texts);
}

void CConversation::TakeReply(const ConversationLink& link) {
    m_state = State::Line;
    RunLinkScript(link.action, link);
    for (const ConversationLink& next : m_pTree->replies[link.index].entries)
        if (IsOpen(next))
            return TakeEntry(next);
    End(m_pTree->endScript);
}

// The script runs last, so that it can start the next conversation.
void CConversation::End(const CResRef& script) {
    if (std::exchange(m_state, State::Ended) == State::Ended)
        return;
    for (const CObjectId participant : m_participants)
        Release(participant);
    if (m_bWithPlayer) {
        Speech::Stop();
        ClearConversationPanels();
        Campaign()->EndCutscene(m_bBands, false, true);
    }
    if (script.IsValid())
        RunScript(script, m_oidOwner);
}

void CConversation::Release(CObjectId participant) const {
    CGameObject_AI* ai = FindAI(participant);
    if (!ai || (ai->m_oidConversationOwner != m_oidOwner && ai->m_oidConversationOwner.IsValid()))
        return;
    ai->SetConversationOwner({});
    ai->m_nConversationWaitCount = 0;
    if (CCreature* creature = ai->m_pObject->AsCCreature()) {
        ai->SetLockOrientationToObject({});
        creature->SetEmotion(ECreatureEmotions::Normal);
    }
}
