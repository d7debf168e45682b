/*
 * Holds what game objects have in common: flags, tag, room, loading and saving, updates and
 * scripts. An object may have parts for AI, effects, visuals, inventory, sound and position, and
 * each getter gives null for a part it lacks, so the shared methods ask before they use one.
 * Events come in through EventHandler, script events go on to OnScriptEvent, and most of those end
 * in RunScript. Scripts for a slot come from the template, which may be missing.
 */
#include "game/world/CGameObject.h"

#include "core/base/CExoDebug.h"
#include "core/script/CVirtualMachine.h"
#include "engine/scene/CZypRoom.h"
#include "game/Game.h"
#include "game/ai/CAIMaster.h"
#include "game/campaign/CCampaign.h"
#include "game/commands/CScriptEvent.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ObjectTemplate.h"
#include "game/world/things/CArtPlaceable.h"

namespace {

// The object that runs cut-scenes stands anywhere, and counts as being in the first room.
constexpr const char* CutsceneObjectTag = "j00p_cutscene";

struct TemplateFlag {
    const char* label;
    GameObjectFlag flag;
    // The value for a template that doesn't have the field. An object is therefore active unless
    // its template says otherwise.
    bool usual;
};
constexpr TemplateFlag TemplateFlags[] = {
    {"Active", GameObjectFlag::Active, true},
    {"Untargetable", GameObjectFlag::Untargetable, false},
    {"Unselectable", GameObjectFlag::Unselectable, false},
    {"PlotObject", GameObjectFlag::Plot, false},
};

} // namespace

CGameObject::CGameObject() = default;
CGameObject::~CGameObject() = default;

void CGameObject::Init() {
    m_nRoom = NoRoom;
    // No flag is set, so the object is inactive until Load or Activate changes that.
    m_nFlags = 0;
    m_oidLastDamager = m_oidLastKiller = CObjectId::INVALID_OID;
    m_nLastDamage = {};
}

void CGameObject::Clean() {
    if (CGameObject_AI* ai = GetCGameObject_AI())
        ai->Clean();
    if (CGameObject_Effects* effects = GetCGameObject_Effects())
        effects->Reset();
    if (CGameObject_VisualEffects* visuals = GetCGameObject_VisualEffects())
        visuals->KillAllVisualEffects();
    if (CGameObject_Inventory* inventory = GetCGameObject_Inventory())
        inventory->m_slots.clear();
    if (CGameObject_SoundSource* sound = GetCGameObject_SoundSource())
        sound->CleanUp();
    // Cleared last, so the object still counts as active while its parts are emptied.
    SetFlag(GameObjectFlag::Active, false);
}

// Serves templates and saves alike. Values that the fields lack keep their present or usual state,
// and the result is 0 as soon as the AI or the effects fail to load.
int CGameObject::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    // An object that has a template already keeps it, whatever name the fields hold.
    if (const auto name = fields.Value<CResRef>("Template"); name.IsValid() && !m_cTemplateResRef.IsValid()) {
        m_cTemplateResRef = name;
        CreateStaticCResObject();
    }
    // Tags are kept in lower case, here and in SetTag, so they can be compared directly, as
    // DetermineRoom does.
    m_sTag = fields.Value("Tag", m_sTag).LowerCase();
    for (const auto& [label, flag, usual] : TemplateFlags)
        SetFlag(flag, fields.Value(label, usual));
    // This must follow the loop. A save has the whole set of flags and replaces what the loop set
    // from single fields; a template without this field keeps the loop's result.
    fields.Read("BitArray", m_nFlags, m_nFlags);

    if (CGameObject_Positional* positional = GetCGameObject_Positional())
        positional->Load(fields);
    if (CGameObject_Inventory* inventory = GetCGameObject_Inventory())
        inventory->Load(fields);
    CGameObject_AI* ai = GetCGameObject_AI();
    CGameObject_Effects* effects = GetCGameObject_Effects();
    return (!ai || ai->Load(file, owner)) && (!effects || effects->Load(file, owner));
}

int CGameObject::Save(CResGFF* file, CResStruct* owner) {
    SavedFields fields(file, owner);
    fields.Write("Template", m_cTemplateResRef);
    fields.Write("Tag", m_sTag);
    // Without this field the flags would be read as those of a template.
    fields.WriteAlways("BitArray", m_nFlags);

    if (const CGameObject_Positional* positional = GetCGameObject_Positional())
        positional->Save(fields);
    if (const CGameObject_Inventory* inventory = GetCGameObject_Inventory())
        inventory->Save(fields);
    const CGameObject_AI* ai = GetCGameObject_AI();
    const CGameObject_Effects* effects = GetCGameObject_Effects();
    // If the AI can't be saved, the effects aren't tried.
    return (!ai || ai->Save(file, owner)) && (!effects || effects->Save(file, owner));
}

int CGameObject::LoadFromTemplate() {
    CResGFF nothing;
    // Without a template an empty file stands in, so Load still runs and gives the flags their
    // usual values. The file is declared first because the fields refer to it until Load is done.
    SavedFields fields = m_pTemplate ? m_pTemplate->Fields() : SavedFields::Top(nothing);
    return Load(fields.File(), fields.Struct());
}

int CGameObject::Activate() {
    // The flag, the room and the sound are set before the event is posted, so a spawn script finds
    // the object in place.
    SetFlag(GameObjectFlag::Active, true);
    DetermineRoom();
    MoveSoundSource();
    // Only a creature that has no prior activation gets this event. The AI part isn't tested for
    // null, so every creature must have one.
    if (GetType() == ObjectType::Creature && !GetCGameObject_AI()->m_nPriorActivation)
        PostScriptEvent(ScriptEventType::Spawned, GetId());
    return 1;
}

int CGameObject::Deactivate(int) {
    SetFlag(GameObjectFlag::Active, false);
    if (CGameObject_SoundSource* sound = GetCGameObject_SoundSource())
        sound->CleanUp();
    return 1;
}

void CGameObject::DefaultUpdate() {
    if (CGameObject_Effects* effects = GetCGameObject_Effects())
        effects->UpdateEffectList();
    if (CGameObject_VisualEffects* visuals = GetCGameObject_VisualEffects())
        visuals->UpdateVisualEffectsList();
    // Effects and visuals have been updated by now even for an object that isn't updateable. Only
    // the room, the sound and the last position are skipped.
    if (!IsUpdateable())
        return;
    DetermineRoom();
    MoveSoundSource();
    if (CGameObject_Positional* positional = GetCGameObject_Positional()) {
        // Noted at the end, so that until the next update the difference between the two positions
        // shows how far the object has moved.
        positional->m_vLastPosition = positional->m_vPosition;
        positional->m_vLastOrientation = positional->m_vOrientation;
    }
}

void CGameObject::MoveSoundSource() {
    // The test for a position matters, since GetPosition raises an assertion for an object without
    // one.
    if (CGameObject_SoundSource* sound = GetCGameObject_SoundSource(); sound && Positional())
        sound->UpdatePosition(GetPosition());
}

void CGameObject::EventHandler(AIEventId event, CObjectId caller, CAIVariantData payload) {
    // Each branch takes the payload out as the type that belongs to the event, and does nothing if
    // that gives null. Other events are ignored.
    if (event == EVENT_TIMED_EVENT) {
        if (auto situation = payload.ReleaseAsCVirtualMachineScript())
            Scripts().RunScriptSituation(situation.release(), GetId(), 1);
    } else if (event == EVENT_SIGNAL_EVENT) {
        if (const auto scriptEvent = payload.ReleaseAsCScriptEvent())
            OnScriptEvent(*scriptEvent, caller);
    } else if (event == EVENT_DESTROY_OBJECT) {
        // The last step, as the object may be gone after this call. Nothing that touches its
        // members may follow.
        Objects().DeleteGameObject(GetId());
    }
}

void CGameObject::OnScriptEvent(const CScriptEvent& event, CObjectId caller) {
    CGameObject_AI* ai = GetCGameObject_AI();
    if (event.m_nType == ScriptEventType::RunScript) {
        RunScript(event.GetString(0));
    } else if (event.m_nType == ScriptEventType::UserDefined) {
        // The number is stored before the script runs, so that the script can ask for it.
        if (ai)
            ai->m_nUserDefinedEventNumber = event.GetInteger(0);
        RunScript(ScriptSlot::OnUserDefined);
    } else if (event.m_nType == ScriptEventType::Conversation && ai) {
        ai->AcceptConversationRequest(caller, event);
        const CResRef* script = GetScript(ScriptSlot::OnConversation);
        // The default script runs only when the template names no slot script at all. A slot with
        // an empty name counts as a script, and RunScript then does nothing.
        RunScript(script ? script->GetResRefStr() : DefaultConversationScript);
    } else if (event.m_nType == ScriptEventType::OneLiner && ai) {
        ai->m_bDelayedConversation = false;
        const CGameObject* player = Player();
        // Without a player the line is spoken to an invalid id.
        ai->RunConversationOneLiner(event.GetString(0), player ? player->GetId() : CObjectId(),
                                    event.GetInteger(0));
    }
}

void CGameObject::SetTag(const CExoString& tag) {
    m_sTag = tag.LowerCase();
    if (CCampaign* campaign = Campaign()) {
        // The old entry goes first, or the object would still be found under its former tag.
        // Without a campaign only the tag itself changes.
        campaign->RemoveObjectFromTagLookup(GetId());
        campaign->AddObjectToTagLookup(m_sTag, GetId());
    }
}

CExoLocString CGameObject::GetFullName() const {
    return m_pTemplate ? m_pTemplate->m_name : CExoLocString();
}

void CGameObject::SetFlag(GameObjectFlag flag, bool on) {
    const auto bit = static_cast<uint32_t>(flag);
    m_nFlags = on ? m_nFlags | bit : m_nFlags & ~bit;
}

const CGameObject_Positional* CGameObject::Positional() const {
    // The getter isn't const, hence the cast. The result is const again, so callers can't change
    // the object through it.
    return const_cast<CGameObject*>(this)->GetCGameObject_Positional();
}

Vector CGameObject::GetPosition() const {
    if (const CGameObject_Positional* positional = Positional())
        return positional->m_vPosition;
    CExoDebug::Assert(__LINE__, __FILE__, "CGameObject::GetPosition() Object does not have positional data");
    return {};
}

Vector CGameObject::GetOrientation() const {
    if (const CGameObject_Positional* positional = Positional())
        return positional->m_vOrientation;
    CExoDebug::Assert(__LINE__, __FILE__,
                      "CGameObject::GetOrientation() Object does not have positional data");
    return {};
}

void CGameObject::SetPositionFar(const Vector& position, int) {
    // The last position is set too, so that a jump doesn't look like a movement made since the
    // last update.
    if (CGameObject_Positional* positional = GetCGameObject_Positional())
        positional->m_vPosition = positional->m_vLastPosition = position;
}

CScriptLocation CGameObject::GetScriptLocation() const {
    CScriptLocation location;
    if (const CArea* area = GetArea())
        location.m_oidArea = area->GetId();
    if (const CGameObject_Positional* positional = Positional()) {
        location.m_vPosition = positional->m_vPosition;
        location.m_vOrientation = positional->m_vOrientation;
    }
    return location;
}

CArea* CGameObject::GetArea() const {
    CArea* area = Objects().GetActiveArea();
    // Ids carry the number of their area. An object that belongs to any area but the active one
    // gets null, and so does one with an invalid id.
    return area && GetId().IsValid() && area->GetId().GetArea() == GetId().GetArea() ? area : nullptr;
}

void CGameObject::DetermineRoom() {
    const CArea* area = Objects().GetActiveArea();
    if (!Positional() || m_sTag == CutsceneObjectTag) {
        m_nRoom = 0;
        return;
    }
    m_nRoom = area ? area->GetRoomIndex(GetPosition()) : NoRoom;
    // This also covers a missing area, which gives NoRoom above, so the area can be used below
    // without a test.
    if (m_nRoom == NoRoom)
        return;
    const CZypRoom* engineRoom = area->GetRooms().GetRoomAt(m_nRoom)->m_pZypRoom;
    // A room that isn't loaded is kept as a number below NoRoom, and the same formula turns it
    // back. Room 3 becomes NoRoom - 4, and NoRoom - 1 - (NoRoom - 4) is 3 again.
    if (!engineRoom || engineRoom->m_loadState != RoomLoadState::Loaded)
        m_nRoom = NoRoom - 1 - m_nRoom;
}

bool CGameObject::SameCombatArea(CObjectId a, CObjectId b) {
    CGameObject* object = FindObject(a);
    // Creatures and placeables each have a test of their own. For any other object, or an id that
    // isn't found, the answer is no.
    if (CCreature* creature = object ? object->AsCCreature() : nullptr)
        return creature->SameCombatArea(b);
    const CArtPlaceable* placeable = object ? object->AsCArtPlaceable() : nullptr;
    return placeable && placeable->SameCombatArea(b);
}

const CResRef* CGameObject::GetScript(ScriptSlot slot) const {
    return m_pTemplate ? m_pTemplate->GetScript(slot) : nullptr;
}

void CGameObject::RunScript(ScriptSlot slot) {
    if (const CResRef* script = GetScript(slot))
        RunScript(script->GetResRefStr());
}

// The name is taken by value because the script machine wants a pointer to a string it may use
// during the call.
void CGameObject::RunScript(CExoString name) {
    if (!name.IsEmpty())
        Scripts().RunScript(&name, GetId(), 1);
}

void CGameObject::PostScriptEvent(ScriptEventType type, CObjectId caller, uint32_t milliseconds) {
    AIMaster().SignalEvent(caller, GetId(), CScriptEvent(type), milliseconds);
}

void CGameObject::SetLastDamageAmount(int type, int amount) {
    if (type < 0 || type >= DamageTypes)
        return;
    // Only the latest kind of damage is remembered. After 7 of type 2 and then 3 of type 0, type 2
    // reads 0 again. A type out of range leaves the old record as it was.
    m_nLastDamage = {};
    m_nLastDamage[type] = amount;
}

int CGameObject::GetLastDamageAmountByType(int type) const {
    return type >= 0 && type < DamageTypes ? m_nLastDamage[type] : 0;
}
