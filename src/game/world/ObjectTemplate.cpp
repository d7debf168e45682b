/*
 * Opens the resource behind an object and reads what the kinds of objects have in common: name,
 * conversation and scripts. The object type chooses the resource type and the file type, and the
 * file stays in m_file for whoever needs further fields. A name that isn't valid leaves that file
 * empty.
 */
#include "game/world/ObjectTemplate.h"

#include <algorithm>

namespace {

// Ties an object type to the resource to look for and the file type to expect, padded with a space
// to four characters. The first row is also the fallback, so moving the creature's row would
// change what unlisted types load.
struct TemplateKind {
    ObjectType type;
    RESTYPE resource;
    const char* fileType;
};

// A type that isn't listed, such as the player, has the first.
constexpr TemplateKind TemplateKinds[] = {
    {ObjectType::Creature, RESTYPE_CRE, "CRE "}, {ObjectType::Trigger, RESTYPE_TRG, "TRG "},
    {ObjectType::Area, RESTYPE_ARE, "ARE "},     {ObjectType::ArtPlaceable, RESTYPE_PLA, "PLA "},
    {ObjectType::Waypoint, RESTYPE_WAY, "WAY "}, {ObjectType::SoundObject, RESTYPE_SND, "SND "},
    {ObjectType::Store, RESTYPE_STO, "STO "},
};

// The strings are field names in the resource's "Scripts" struct. Each is paired with its slot, so
// the order here doesn't matter, but a slot left out is never read.
constexpr std::pair<ScriptSlot, const char*> ScriptKeys[] = {
    {ScriptSlot::OnHeartBeat, "OnHeartBeat"},
    {ScriptSlot::OnEnter, "OnEnter"},
    {ScriptSlot::OnExit, "OnExit"},
    {ScriptSlot::OnUserDefined, "OnUserDefined"},
    {ScriptSlot::OnDamaged, "OnDamaged"},
    {ScriptSlot::OnDeath, "OnDeath"},
    {ScriptSlot::OnOpen, "OnOpen"},
    {ScriptSlot::OnClicked, "OnClicked"},
    {ScriptSlot::OnClose, "OnClose"},
    {ScriptSlot::OnLock, "OnLock"},
    {ScriptSlot::OnUnlock, "OnUnlock"},
    {ScriptSlot::OnUsed, "OnUsed"},
    {ScriptSlot::OnDisarm, "OnDisarm"},
    {ScriptSlot::OnConversation, "OnConversation"},
    {ScriptSlot::OnStoreOpen, "OnStoreOpen"},
    {ScriptSlot::OnPerception, "OnPerception"},
    {ScriptSlot::OnStoreClose, "OnStoreClose"},
    {ScriptSlot::OnSubCombatStart, "OnSubCombatStart"},
    {ScriptSlot::OnSubCombatEnd, "OnSubCombatEnd"},
    {ScriptSlot::OnCombatStart, "OnCombatStart"},
    {ScriptSlot::OnSpawn, "OnSpawn"},
    {ScriptSlot::OnCombatEnd, "OnCombatEnd"},
    {ScriptSlot::OnBlocked, "OnBlocked"},
    {ScriptSlot::OnFailToOpen, "OnFailToOpen"},
    {ScriptSlot::OnPerceptionVan, "OnPerceptionVan"},
    {ScriptSlot::OnDead, "OnDead"},
};

CResGFF LoadTemplate(ObjectType type, const CResRef& name) {
    if (!name.IsValid())
        return {};
    const auto kind = std::ranges::find(TemplateKinds, type, &TemplateKind::type);
    const TemplateKind& chosen = kind != std::end(TemplateKinds) ? *kind : TemplateKinds[0];
    return {chosen.resource, chosen.fileType, name};
}

} // namespace

ObjectTemplate::ObjectTemplate(ObjectType type, const CResRef& name)
    : m_file(LoadTemplate(type, name)) {
    const SavedFields fields = Fields();
    // Creatures and the player keep their name in a different field from everything else.
    const bool isCreature = type == ObjectType::Creature || type == ObjectType::PlayerCreature;
    m_name = fields.Text(isCreature ? "FNameText" : "Name");
    fields.Read("Conversation", m_conversation);
    const SavedFields scripts = fields.GetStruct("Scripts");
    for (const auto& [slot, key] : ScriptKeys)
        scripts.Read(key, m_scripts[static_cast<size_t>(slot)]);
}

const CResRef* ObjectTemplate::GetScript(ScriptSlot slot) const {
    const auto index = static_cast<size_t>(slot);
    // Null stands both for a slot past the end and for one without a script. Otherwise the pointer
    // leads into this template and lasts only as long as it does.
    return index < m_scripts.size() && m_scripts[index].IsValid() ? &m_scripts[index] : nullptr;
}
