// The player in the shape of a follower. He takes that one's character, which is its looks, name, stats and
// styles, and keeps all that belongs to the story. His own character waits in the working folder, and so
// travels with every save.

#include "game/campaign/CCampaign.h"

#include "core/base/CExoBase.h"
#include "game/Game.h"
#include "game/cameras/CameraType.h"
#include "game/combat/CFocus.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/CPanelPlayerStatus.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CObjectStorage.h"
#include "game/world/SavedFields.h"

#include <algorithm>

namespace {

constexpr const char* OwnCharacterFile = "polyplayer";

void Fail(const char* message) {
    CExoDebug::Assert(__LINE__, __FILE__, message);
}

void ExportCharacter(CCreature& creature, const CStyleMapping& mapping, CResGFF& file) {
    CResStruct topStruct;
    file.CreateGFFFile(&topStruct, "GFF ");
    SavedFields top(&file, &topStruct);
    top.WriteText("Name", creature.GetFullName());
    top.Write("Gender", static_cast<uint8_t>(creature.GetGender()));
    top.Write("Appearance", creature.GetAppearanceType());
    top.Write("HeadType", creature.GetHeadType());
    top.Write("SoundSet", creature.GetSoundSet());
    top.Write("HealthBase", creature.GetHealthBase());
    top.Write("ChiBase", creature.GetChiBase());
    top.Write("Health", creature.m_fHealth);
    top.Write("Chi", creature.m_fChi);
    creature.m_cFocus->Save(&file, top.AddStruct("Focus", 0).Struct());
    creature.SaveStyles(top);
    mapping.Save(top.AddStruct("Map", 0));
}

// The items that have improved him, each as often as he has it.
std::vector<uint16_t> ListImprovements(const CPlayerCreature& player) {
    std::vector<uint16_t> items;
    for (const CInventorySlot& slot : player.m_cInventory.m_slots)
        if (slot.GetType() == ItemType::Improvement)
            items.insert(items.end(), slot.m_nCount, slot.m_nItem);
    std::ranges::sort(items);
    return items;
}

// What has improved him for good while he was another has raised only that one's stats. His attributes, from which the
// stats are raised too, are the same in every shape.
void CatchUpOnImprovements(CPlayerCreature& player, const std::vector<uint16_t>& before) {
    std::vector<uint16_t> gained;
    std::ranges::set_difference(ListImprovements(player), before, std::back_inserter(gained));
    const uint32_t body = player.m_nBody, mind = player.m_nMind, spirit = player.m_nSpirit;
    for (const uint16_t item : gained)
        player.AcquireImprovement(item, /*count=*/0, /*silent=*/true);
    player.m_nBody = body;
    player.m_nMind = mind;
    player.m_nSpirit = spirit;
}

bool ExportPlayer(CPlayerCreature& player) {
    CResGFF file;
    ExportCharacter(player, player.m_cStyleMapping, file);
    SavedFields::Top(file).WriteValues("Improvements", 0, "Item", ListImprovements(player));
    return UpdateWorkingFolder([&](const CExoString& folder) {
               return file.WriteGFFFile(folder + OwnCharacterFile, RESTYPE_GFF);
           }) == SaveResult::Ok;
}

// The follower needn't be in the world, so a creature is made just for this.
bool ExportFollower(CPlayerCreature& player, int slot, CResGFF& file) {
    CHenchmanInfo* info = player.GetHenchmanInfo(slot);
    const CExoString name = CPlayerCreature::GetHenchmanResref(slot);
    CGameObject* object = !info || name.IsEmpty()
                              ? nullptr
                              : Objects().CreateDynamicGameObject(name, ObjectType::Creature);
    if (!object)
        return false;
    CCreature& follower = *object->AsCCreature();
    follower.CheckStyleList();
    // To read its level is also to know it by this creature, while the true one may wait somewhere.
    const CObjectId companion = info->m_oidHenchman;
    player.LoadHenchmanLevelData(slot, &follower, true);
    info->m_oidHenchman = companion;

    CStyleMapping mapping;
    size_t next = 0;
    for (const auto& style : follower.m_lstStyles)
        if (style->IsValid() && next < mapping.m_nStyles.size())
            mapping.m_nStyles[next++] = style->m_nStyleId;
    ExportCharacter(follower, mapping, file);
    Objects().DeleteGameObject(follower.GetId());
    return true;
}

} // namespace

void CCampaign::PolymorphPlayerToHenchman(int slot) {
    const bool turnsBack = slot < 0;
    if (!m_pPlayer || !ActiveArea() || (turnsBack && !m_pPlayer->m_bPolymorphed))
        return;
    CResGFF character;
    if (turnsBack) {
        const CExoString name = CExoString(WorkingFolder) + OwnCharacterFile;
        if (character.GetFileData(g_pExoBase->m_aliasList.ResolveFileName(name, RESTYPE_GFF).CStr()) != 0)
            return Fail("CCampaign::PolymorphPlayerToHenchman() Could not import the player");
    } else if (!ExportFollower(*m_pPlayer, slot, character)) {
        return Fail("CCampaign::PolymorphPlayerToHenchman() Could not create the follower");
    } else if (!m_pPlayer->m_bPolymorphed && !ExportPlayer(*m_pPlayer)) {
        return Fail("CCampaign::PolymorphPlayerToHenchman() Could not export the player");
    }

    m_pPlayer->m_bPolymorphed = !turnsBack;
    const SavedFields fields = SavedFields::Top(character);
    ImportPlayer(fields);
    if (turnsBack && fields.Has("Improvements"))
        CatchUpOnImprovements(*m_pPlayer, fields.ReadValues<uint16_t>("Improvements", "Item"));
    // A follower gains no levels, so the icon that offers one waits for the hero.
    if (auto* icons = Gui().Find<CPanelPlayerStatus>()) {
        icons->RemoveStatus(PlayerStatus::LevelUp);
        if (turnsBack && m_pPlayer->IsLevelUpPending())
            icons->AddStatus(PlayerStatus::LevelUp);
    }
}

void CCampaign::ImportPlayer(SavedFields character) {
    CPlayerCreature& player = *m_pPlayer;
    player.Deactivate(0);
    player.m_sFullName = character.Text("Name");
    character.Read("Gender", player.m_nGender);
    character.Read("Appearance", player.m_nAppearance);
    player.m_nBaseAppearance = player.m_nAppearance;
    character.Read("HeadType", player.m_nHeadType);
    character.Read("SoundSet", player.m_sSoundSet);
    player.SetHealthBase(character.Value<uint32_t>("HealthBase"));
    player.SetChiBase(character.Value<uint32_t>("ChiBase"));
    character.Read("Health", player.m_fHealth);
    character.Read("Chi", player.m_fChi);
    player.m_cFocus->Load(character.File(), character.GetStruct("Focus").Struct());
    player.m_lstStyles.clear();
    player.LoadStyles(character);
    player.m_cStyleMapping.Load(character.GetStruct("Map"));

    player.Activate("");
    if (IsInCutscene())
        player.SetCameraBehavior(CameraType::Cutscene);
    player.SetStatus(Status::StatsChanged, true);
    if (CPanelCombatStyleSelector1* cross = Gui().m_pStyleSelector) {
        cross->SetupIcons();
        cross->ResyncToPlayer();
    }
}
