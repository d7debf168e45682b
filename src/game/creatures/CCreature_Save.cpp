/*
 * Writes a creature to GFF fields and reads it back from a save or a template. Both directions run
 * through the same lists of fields, handed a FieldWriter or a FieldReader, so that labels and
 * usual values agree. CGameObject::Save or Load goes first, and LoadSettings then relies on the
 * orientation and tag the creature has by that time. Saves and templates share LoadSettings but
 * take separate ways for stats and styles. Saving also changes the creature: it clears the Stunt
 * flag, may finish a death fade and cleans up a temporary style.
 */
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/animation/CAnimationController.h"
#include "game/animation/CAnimationSystem.h"
#include "game/animation/CReplayAnimState.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CFocus.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/creatures/CCreature.h"
#include "game/creatures/CResCreature.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CRandomRewards.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr uint32_t StructId = 0;
constexpr float UsualStat = 10;
constexpr uint32_t NoAnimationSaved = 0xFFFFFFFF;

// The order is that of m_fCombatProbabilities and UsualCombatProbabilities, since
// ProbabilityFields uses one index for all three.
constexpr const char* ProbabilityLabels[] = {"Attack", "Block", "Heal", "Move", "SwitchStyle", "Idle"};

enum class SizeCode : uint8_t { Normal = 0, Small = 1, Large = 2, ByTag = 3 };
constexpr float SmallSize = 0.95f, LargeSize = 1.05f;

// The lists of fields below serve saving and loading alike, through one of these two. The type of a field is
// that of its member, except for flags, which name it.
struct FieldWriter {
    // The type comes from the member alone. Without type_identity_t a usual value such as -1 would
    // take part in the deduction and clash with members of another type than int.
    template <class T>
    void operator()(GffLabel label, const T& value, const std::type_identity_t<T>& usual = {}) {
        fields.Write(label, value, usual);
    }
    template <class Field>
    void Flag(GffLabel label, bool value) {
        fields.Write(label, static_cast<Field>(value));
    }

    SavedFields fields;
};

struct FieldReader {
    template <class T>
    void operator()(GffLabel label, T& value, const std::type_identity_t<T>& usual = {}) {
        fields.Read(label, value, usual);
    }
    // The field has a number type of its own, and any value but 0 reads as true.
    template <class Field>
    void Flag(GffLabel label, bool& value) {
        value = fields.Value<Field>(label) != 0;
    }

    SavedFields fields;
};

void TopFields(CCreature& creature, auto field) {
    field("EnOrientChange", creature.m_bEnableOrientationChanges, true);
    field("MatOver", creature.m_nMaterialOverride);
    field("UseDefaultDeath", creature.m_bUseDefaultDeath, true);
    field.template Flag<uint8_t>("PlotGiver", creature.m_bPlotGiver);
    field.template Flag<uint8_t>("TravelGiver", creature.m_bTravelGiver);
    field("PauseType", creature.m_nPauseType, CCreature::UsualPauseType);
    field("OverrideBody", creature.m_nOverrideBody);
    field("OverrideHead", creature.m_nOverrideHead);
}

void MovementFields(CCreature& creature, auto field) {
    field("Speed", creature.m_fSpeed);
    field("Strafe", creature.m_fStrafe);
}

void StatFields(CCreature& creature, auto field) {
    field("Charm", creature.m_nCharm);
    field("Intimidate", creature.m_nIntimidate);
    field("Intuition", creature.m_nIntuition);
    field("MinimumHealth", creature.m_nMinimumHealth);
    field("Appearance", creature.m_nAppearance, -1);
    field("HeadType", creature.m_nHeadType, -1);
}

// The same list runs in both directions, so the order matters when reading: the duration must be
// there before it decides whether the colour is read.
void OtherFields(CCreature& creature, auto field) {
    field.template Flag<uint8_t>("UseDefaultStyleAI", creature.m_bUseDefaultStyleAI);
    field("CombatTemplate", creature.m_nCombatTemplate);
    field("Aggressiveness", creature.m_nAggressiveness);
    field("CombatTeam", creature.m_nCombatTeam);
    field("RecoveryTime", creature.m_nRecoveryTime);
    field("FavoredMove", creature.m_nFavoredMove);
    field.template Flag<uint8_t>("ObtainPowerUp", creature.m_bObtainPowerUp);
    field("NeutralBehavior", creature.m_nNeutralBehavior);
    field("DestAlpha", creature.m_fDestAlpha, 1.f);
    field.template Flag<uint8_t>("DisableCombatAI", creature.m_bDisableCombatAI);
    field("IlluminationDuration", creature.m_fIlluminationDuration);
    if (creature.m_fIlluminationDuration > 0) {
        field("IlluminationR", creature.m_vIllumination.x);
        field("IlluminationG", creature.m_vIllumination.y);
        field("IlluminationB", creature.m_vIllumination.z);
    }
}

// What scripts have given the creature for good, mostly as it came into the world. The player leaves it behind with the
// area, whose scripts couldn't take it back from him any more.
void SaveScriptedState(CCreature& creature, SavedFields other) {
    // Nothing is written for a player on his way to another area, so on loading he gets a speed of
    // 1 and doesn't shun fights.
    const CPlayerCreature* player = creature.AsCPlayerCreature();
    if (player && !player->m_sPendingArea.IsEmpty())
        return;
    other.Write("ScriptedSpeed", creature.m_fOwnScriptedSpeed, 1);
    other.Write("ShunsFights", creature.GetStatus(Status::DoNotEnterCombatAreas));
    // The emotion is left out during a conversation, so what is worn only for the talk isn't kept.
    if (!creature.m_pAI->IsInConversation())
        other.Write("Emotion", creature.m_nEmotion);
}

// A speed that is negative, infinite or not a number becomes 1, while 0 is kept. The time factor
// is multiplied, not set, so this may run only once for each load: with a speed of 0.5 a second
// run would turn a factor of 0.5 into 0.25.
void LoadScriptedState(CCreature& creature, const SavedFields& other) {
    const float speed = other.Value("ScriptedSpeed", 1.0f);
    creature.m_fScriptedSpeed = creature.m_fOwnScriptedSpeed = speed >= 0 && std::isfinite(speed) ? speed : 1;
    creature.m_fTimeFactor *= creature.m_fScriptedSpeed;
    creature.SetStatus(Status::DoNotEnterCombatAreas, other.Value<bool>("ShunsFights"));
    other.Read("Emotion", creature.m_nEmotion);
}

void ProbabilityFields(CCreature& creature, auto field) {
    for (size_t i = 0; i < std::size(ProbabilityLabels); ++i)
        field(ProbabilityLabels[i], creature.m_fCombatProbabilities[i],
              CCreature::UsualCombatProbabilities[i]);
}

void BaseOverrideFields(CCreature& creature, auto field) {
    field.template Flag<uint32_t>("BHealthOver", creature.m_bHealthBaseOverride);
    field("NHealthOver", creature.m_nHealthBaseOverride);
    field.template Flag<uint32_t>("BChiOver", creature.m_bChiBaseOverride);
    field("NChiOver", creature.m_nChiBaseOverride);
    field.template Flag<uint32_t>("BFocusOver", creature.m_bFocusBaseOverride);
    field("NFocusOver", creature.m_nFocusBaseOverride);
    field.template Flag<uint32_t>("BDrunkOver", creature.m_bDrunkBaseOverride);
    field("NDrunkOver", creature.m_nDrunkBaseOverride);
}

// Exact comparison works because SizeOfCode hands out these same constants. Any other size is
// taken to come from the tag and isn't stored as a number; loading works it out again.
SizeCode CodeOfSize(float size) {
    if (size == 1)
        return SizeCode::Normal;
    return size == SmallSize ? SizeCode::Small : size == LargeSize ? SizeCode::Large : SizeCode::ByTag;
}

// One of ten sizes, so that the people of a crowd differ.
float SizeOfTag(const CExoString& tag) {
    constexpr uint32_t Sizes = 10;
    constexpr float SizeStep = 0.01f;
    uint32_t sum = 0;
    uint64_t power = 1;
    for (const unsigned char letter : std::string_view(tag.CStr())) {
        sum += letter * static_cast<uint32_t>(power) + letter;
        // The power has 64 bits so that the multiplication can't overflow before the limit is
        // applied. The sum may wrap around, which is well defined for unsigned numbers.
        power = std::min<uint64_t>(power * 10, INT32_MAX);
    }
    return static_cast<float>(sum % Sizes) * SizeStep + SmallSize;
}

float SizeOfCode(SizeCode code, const CExoString& tag) {
    switch (code) {
    case SizeCode::Small:
        return SmallSize;
    case SizeCode::Large:
        return LargeSize;
    case SizeCode::ByTag:
        return SizeOfTag(tag);
    // Normal ends up here, and so does a code that isn't known.
    default:
        return 1;
    }
}

uint32_t TypeOfField(SavedFields fields, GffLabel label) {
    return fields.File()->GetFieldType(fields.Struct(), label);
}

bool HasStruct(const SavedFields& fields, GffLabel label) {
    return fields.GetStruct(label).Exists();
}

// Chi and health have the same usual value here as in ReadStat, and the two places must be changed
// together.
void SaveStats(CCreature& creature, SavedFields stats) {
    stats.Write("Chi", creature.m_fChi, UsualStat);
    stats.Write("Health", creature.m_fHealth, UsualStat);
    stats.Write("Alignment", creature.m_nAlignment, CCreature::NeutralAlignment);
    StatFields(creature, FieldWriter{stats});
    creature.m_cFocus->Save(stats.File(), stats.AddStruct("Focus", StructId).Struct());
    creature.SaveStyles(stats);
}

void SaveOther(CCreature& creature, SavedFields other) {
    OtherFields(creature, FieldWriter{other});
    other.Write("AttackPattern", creature.m_pCombatAI->m_nAttackPattern);
    other.Write("Size", CodeOfSize(creature.m_fSize));
    SaveScriptedState(creature, other);
    ProbabilityFields(creature, FieldWriter{other.AddStruct("CombatProb", StructId)});
}

// All that a template and a save read alike.
void LoadSettings(CCreature& creature, const SavedFields& fields) {
    // The creature starts out wanting to face the way it already faces, so it doesn't turn after
    // loading. Its orientation must be loaded by now.
    creature.m_vDesiredOrientation = creature.m_vTurnStep = creature.GetOrientation();
    TopFields(creature, FieldReader{fields});
    // Without this struct speed and strafe keep the values they have.
    if (HasStruct(fields, "Movement"))
        MovementFields(creature, FieldReader{fields.GetStruct("Movement")});

    const SavedFields other = fields.GetStruct("Other");
    // OtherFields reads the colour only for a duration above 0, so an old colour would otherwise
    // stay.
    creature.m_vIllumination = {};
    OtherFields(creature, FieldReader{other});
    // The list of fields sets the member directly. The setter then limits it and passes it on to
    // the combat AI.
    creature.SetAggressivenessValue(creature.m_nAggressiveness);
    creature.m_pCombatAI->SetAttackPattern(other.Value<int32_t>("AttackPattern"));
    ProbabilityFields(creature, FieldReader{other.GetStruct("CombatProb")});
    // The tag must be loaded by now, since a size stored as ByTag is worked out from it.
    creature.m_fSize = SizeOfCode(other.Value<SizeCode>("Size"), creature.GetTag());
}

// Older saves hold whole numbers.
float ReadStat(const SavedFields& stats, GffLabel label) {
    return TypeOfField(stats, label) == GffType::Int ? static_cast<float>(stats.Value<int32_t>(label))
                                                     : stats.Value(label, UsualStat);
}

// Focus comes either as a struct of its own or as a single number. With neither, the focus stays
// as it is.
void LoadFocus(CFocus& focus, const SavedFields& stats) {
    if (HasStruct(stats, "Focus"))
        focus.Load(stats.File(), stats.GetStruct("Focus").Struct());
    else if (TypeOfField(stats, "Focus") == GffType::Float)
        focus.SetStat(stats.Value<float>("Focus"), true);
}

void LoadStats(CCreature& creature, const SavedFields& stats) {
    creature.m_fChi = ReadStat(stats, "Chi");
    creature.m_fHealth = ReadStat(stats, "Health");
    LoadFocus(*creature.m_cFocus, stats);
    // Drunkenness has no field among the stats, so it starts again from nothing.
    creature.m_fDrunk = 0;
    StatFields(creature, FieldReader{stats});
    creature.LoadStyles(stats);
}

void LoadCurrentAnimation(CCreature& creature, const SavedFields& fields) {
    // The usual value turns into -1 on its way to a signed number.
    const AnimationId id = AnimationIdOf(static_cast<int32_t>(fields.Value("AnimCurrent", NoAnimationSaved)));
    if (id == AnimationId::None)
        return;
    creature.m_cAnimationController->m_nCurrentAnimation = id;
    // The controller's current animation and the record in the animation system are set together,
    // so that both name the same one.
    CAnimation record(id, creature.GetId());
    record.m_nFlags |= RequestFlag::IsReturn;
    Animations().StoreAnimation(record);
}

// A template names its styles by their numbers, and they begin as newly learnt.
void LearnStyles(CCreature& creature, const SavedFields& stats) {
    for (const SavedFields& entry : stats.GetList("Styles")) {
        const auto style = static_cast<int32_t>(entry.Value<uint32_t>("StyleId"));
        creature.AddStyle(style);
        // The level is read only if the style can be found after adding it, since there is no
        // entry to hold it otherwise.
        if (const int index = creature.GetStyleIndex(style); index != -1)
            entry.Read("StyleLevel", creature.m_lstStyles[index]->m_nStyleLevel, 1);
    }
    if (!creature.m_lstStyles.empty()) {
        // A missing or unknown current style gives -1, which becomes 0, the first style. With no
        // styles at all the index isn't touched.
        const int current =
            creature.GetStyleIndex(static_cast<int32_t>(stats.Value("CurrentStyleId", UINT32_MAX)));
        creature.m_nCurrentStyleIndex = std::max(current, 0);
    }
}

} // namespace

// Returns 0 as soon as the base object or one of the structs for stats and other fields can't be
// written. The fields written up to then stay in the file.
int CCreature::Save(CResGFF* file, CResStruct* owner) {
    if (IsDeadOrDying() && m_bDeathFade)
        Deactivate(0);
    // Unlike the Active flag below, this one isn't put back after saving.
    SetFlag(GameObjectFlag::Stunt, false);
    // Who is still leaving has left when the save is loaded.
    const bool leaves = m_fDeactivateTimer > 0;
    if (leaves)
        SetFlag(GameObjectFlag::Active, false);
    const int saved = CGameObject::Save(file, owner);
    // The flag is restored before the result is looked at, so a failed save doesn't leave the
    // living creature inactive.
    if (leaves)
        SetFlag(GameObjectFlag::Active, true);
    if (!saved)
        return 0;

    SavedFields fields(file, owner);
    TopFields(*this, FieldWriter{fields});
    MovementFields(*this, FieldWriter{fields.AddStruct("Movement", StructId)});
    const SavedFields stats = fields.AddStruct("Stats", StructId),
                      other = fields.AddStruct("Other", StructId);
    if (!stats.Exists() || !other.Exists())
        return 0;
    SaveStats(*this, stats);
    SaveOther(*this, other);
    // A creature that is leaving gets no animation, as it will be inactive when it is loaded.
    if (m_pAnimBase && !leaves) {
        fields.Write("AnimCurrent", static_cast<uint32_t>(m_cAnimationController->m_nCurrentAnimation),
                     NoAnimationSaved);
        m_pAnimBase->SaveModelAnimState(file, owner);
    }
    m_cRandomRewards->SaveFields(fields);
    BaseOverrideFields(*this, FieldWriter{fields});
    return 1;
}

// Settings and animation are read in each mode, the rest depends on it. Without a master load
// everything is read; ReadingMaster leaves out the alignment, ReadingNewGame the stats, rewards
// and base overrides. Creatures other than the player count as None whatever the campaign is
// doing.
int CCreature::Load(CResGFF* file, CResStruct* owner) {
    const SavedFields fields(file, owner);
    if (!CGameObject::Load(file, owner) || !HasStruct(fields, "Other") || !HasStruct(fields, "Stats"))
        return 0;
    LoadSettings(*this, fields);

    // The hero of a master save keeps what he has gained, but starts with the new game's alignment.
    const MasterLoadMode mode =
        IsPlayer() && Campaign() ? Campaign()->m_eMasterLoadMode : MasterLoadMode::None;
    const SavedFields stats = fields.GetStruct("Stats");
    if (mode != MasterLoadMode::ReadingMaster)
        stats.Read("Alignment", m_nAlignment, NeutralAlignment);
    if (mode != MasterLoadMode::ReadingNewGame) {
        LoadStats(*this, stats);
        // Once the body has gone there is no activation that would find it dead.
        if (!HasFlag(GameObjectFlag::Active) && m_fHealth < 1)
            SetStatus(Status::Dead, true);
        m_cRandomRewards->LoadFields(fields);
        BaseOverrideFields(*this, FieldReader{fields});
    }
    // Neither mode of a master load takes over what scripts have set, nor does it multiply the
    // time factor.
    if (mode == MasterLoadMode::None)
        LoadScriptedState(*this, fields.GetStruct("Other"));
    LoadCurrentAnimation(*this, fields);
    LoadModelAnimState(fields);
    return 1;
}

// Unlike Load, this takes the creature's own base values where the template gives no health or
// chi. No base overrides, scripted state or animation are read, as a creature fresh from its
// template begins without them.
int CCreature::LoadFromTemplate() {
    CResCreature* source = Template("LoadFromTemplate");
    if (!source)
        return 0;
    SavedFields fields = source->Fields();
    if (!CGameObject::Load(fields.File(), fields.Struct()))
        return 0;
    LoadSettings(*this, fields);

    const SavedFields stats = fields.GetStruct("Stats");
    stats.Read("Alignment", m_nAlignment, NeutralAlignment);
    stats.Read("Health", m_fHealth, static_cast<float>(GetHealthBase()));
    stats.Read("Chi", m_fChi, static_cast<float>(GetChiBase()));
    // The maximum is set first, so what the template says about focus has the last word.
    m_cFocus->SetStatMax(static_cast<float>(GetFocusBase()));
    LoadFocus(*m_cFocus, stats);
    StatFields(*this, FieldReader{stats});
    LearnStyles(*this, stats);
    m_cRandomRewards->LoadFields(fields);
    return 1;
}

void CCreature::SaveStyles(SavedFields& stats) {
    // This comes before the index is used, since it can remove a style and choose another as the
    // current one.
    CleanTemporaryStyle(false);
    const bool hasCurrent = m_nCurrentStyleIndex >= 0 && m_nCurrentStyleIndex < std::ssize(m_lstStyles);
    const int32_t current =
        hasCurrent ? m_lstStyles[m_nCurrentStyleIndex]->m_nStyleId : CStyleDescriptor::RemovedBit;
    // Both numbers are written even if they are the usual ones. LoadStyles takes a missing
    // CurrentStyleId as a sign that the styles are incomplete.
    stats.WriteAlways("PreviousStyleId", static_cast<uint32_t>(m_nPreviousStyle));
    stats.WriteAlways("CurrentStyleId", static_cast<uint32_t>(current));

    std::vector<SavedFields> entries = stats.AddList("Styles", GetNumValidStyles(), StructId);
    auto entry = entries.begin();
    for (const std::unique_ptr<CStyleDescriptor>& style : m_lstStyles) {
        // The list was made for the valid styles only, so the others are skipped. The test for the
        // end keeps the writing inside the list should the two counts ever differ.
        if (style->IsValid() && entry != entries.end())
            style->Save(stats.File(), (entry++)->Struct());
    }
}

// The styles are replaced only if both fields exist and the list has entries; otherwise the
// creature keeps those it has. The result tells only whether the fields were there, so an empty
// list still gives true.
bool CCreature::LoadStyles(const SavedFields& stats) {
    const auto current = static_cast<int32_t>(stats.Value("CurrentStyleId", UINT32_MAX));
    const bool complete = stats.Has("CurrentStyleId") && stats.Has("Styles");
    if (std::vector<SavedFields> entries = stats.GetList("Styles"); complete && !entries.empty()) {
        m_lstStyles.clear();
        for (SavedFields& entry : entries)
            m_lstStyles.emplace_back(std::make_unique<CStyleDescriptor>())
                ->Load(entry.File(), entry.Struct());
        if (current == NoStyle)
            m_nCurrentStyleIndex = 0;
        else if (GetHasStyle(current) || m_nCurrentStyleIndex >= std::ssize(m_lstStyles))
            m_nCurrentStyleIndex = GetStyleIndex(current);
    }

    // A style that has a price is no style to fall back on.
    m_nPreviousStyle = static_cast<int32_t>(stats.Value("PreviousStyleId", static_cast<uint32_t>(current)));
    if (TableRow(RulesTable::Styles, m_nPreviousStyle).Int("StyleCost") > 0 && !m_lstStyles.empty())
        m_nPreviousStyle = m_lstStyles.front()->m_nStyleId;
    return complete;
}

// The state is only kept here, until it is dropped by DeleteReplayModelAnimState or replaced by
// another load.
void CCreature::LoadModelAnimState(const SavedFields& fields) {
    m_pReplayAnimState = CReplayAnimState::Load(fields);
}

void CCreature::DeleteReplayModelAnimState() {
    m_pReplayAnimState.reset();
}

// The creature and its combat AI each hold a copy. Setting the value through this method keeps
// them equal and within the maximum.
void CCreature::SetAggressivenessValue(uint16_t value) {
    m_nAggressiveness = std::min<uint16_t>(value, CCombatAI::MaxAggressiveness);
    m_pCombatAI->m_nAggressiveness = m_nAggressiveness;
}

void CCreature::ModifyStyleResistanceBasedOnApperance() {
    for (const std::unique_ptr<CStyleDescriptor>& style : m_lstStyles)
        style->ModifyResistanceBasedOnAppearance(GetAppearanceType());
}

// Does nothing unless uses of a temporary style are left. In combat, without force, the creature
// only switches back and is marked as leaving the style, which stays in the list for now.
// Otherwise the current style is the one removed, so the temporary style must be current at that
// point.
void CCreature::CleanTemporaryStyle(bool force) {
    if (m_nTemporaryStyleUses <= 0)
        return;
    if (!force && IsInCombatMode()) {
        SetStatus(Status::LeavingTemporaryStyle, true);
        SwitchToPreviousStyle();
        return;
    }
    RemoveTemporaryStyle(m_nCurrentStyleIndex);
    // The index is looked up after the removal, which can shift the places in the list. If the
    // previous style is gone, the first one takes over.
    m_nCurrentStyleIndex = std::max(GetStyleIndex(m_nPreviousStyle), 0);
}
