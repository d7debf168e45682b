// The combat AI.

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/combat/CCombat.h"
#include "game/combat/ai/CCombatAI.h"
#include "game/commands/families/Families.h"
#include "game/player/CPlayerCreature.h"

namespace {

// Lets scripts read and change how creatures fight: their template, temper, team, favored move and
// attack pattern, as well as the AI level of other objects and the combat mode of henchmen.
// Readers return a fixed value such as 0 or -1 when the object is missing, and setters then do
// nothing. Many setters also refuse the player, through the check below. Several store a value in
// the creature and then have its combat AI load its settings again.
bool IsNonPlayer(const CCreature* creature) {
    return creature && !creature->IsPlayer();
}

// The combat AI works with a copy of the creature's settings, or of its template's.
void Refresh(CCreature& creature) {
    // Call this after the new value is stored in the creature. Called earlier, the AI would go on
    // with the old one.
    creature.m_pCombatAI->SetCreatureVariables();
    creature.m_pCombatAI->SetInitialProbabilities();
}

// --- Switches

void ExecuteCommandDisableCombatAI(bool off) {
    // One switch for combat as a whole. The next command does the same for a single creature.
    Combat().DisableCombatAI(off);
}

void ExecuteCommandDisableCreatureCombatAI(CCreature* creature, bool off) {
    if (creature)
        creature->DisableCreatureCombatAIFromScripting(off);
}

// --- Templates

int32_t ExecuteCommandGetCombatTemplate(CCreature* creature) {
    // A missing creature gives 0, which a script can't tell from a template that is row 0.
    return creature ? creature->m_nCombatTemplate : 0;
}

void ExecuteCommandSetCombatTemplate(CCreature* creature, int32_t row) {
    if (IsNonPlayer(creature))
        creature->SetCombatTemplate(static_cast<uint16_t>(row));
}

bool ExecuteCommandGetUseDefaultStyleAI(CCreature* creature) {
    return creature && creature->m_bUseDefaultStyleAI;
}

void ExecuteCommandSetUseDefaultStyleAI(CCreature* creature, int32_t on) {
    if (!IsNonPlayer(creature))
        return;
    // Only the low 8 bits count: 1 and -1 switch it on, but 256 is the same as 0 and switches it
    // off.
    creature->m_bUseDefaultStyleAI = static_cast<uint8_t>(on) != 0;
    Refresh(*creature);
}

// --- Temper

int32_t ExecuteCommandGetAggressivenessValue(CCreature* creature) {
    return creature ? creature->m_nAggressiveness : 0;
}

void ExecuteCommandSetAggressivenessValue(CCreature* creature, int32_t value) {
    if (!IsNonPlayer(creature))
        return;
    // Also cut to 16 bits, so -1 is passed on as 65535.
    creature->SetAggressivenessValue(static_cast<uint16_t>(value));
    Refresh(*creature);
}

int32_t ExecuteCommandGetRecoveryTime(CCreature* creature) {
    return creature ? creature->m_nRecoveryTime : 0;
}

void ExecuteCommandSetRecoveryTime(CCreature* creature, int32_t frames) {
    // The player isn't refused here, unlike in the setters for aggressiveness and probabilities.
    if (!creature)
        return;
    creature->m_nRecoveryTime = static_cast<uint16_t>(frames);
    Refresh(*creature);
}

// The commands that follow this one ask for the further states, in their order.
constexpr int GetAttackProbability = 793;

float ExecuteCommandGetCombatProbabilities(CommandCall& call, CCreature* creature) {
    // The distance from the first command number is the index of the state: 793 asks for 0, 795
    // for 2 and 798 for 5. The numbers must therefore stay consecutive.
    return creature ? creature->GetCombatProbabilities(call.Number() - GetAttackProbability) : 0;
}

void ExecuteCommandSetCombatProbabilities(CCreature* creature, float attack, float block, float heal,
                                          float move, float switchStyle, float idle) {
    if (!IsNonPlayer(creature))
        return;
    // The values go in by position and not by name, so their order in the braces matters.
    creature->SetCombatProbabilities({attack, block, heal, move, switchStyle, idle});
    Refresh(*creature);
}

// --- Habits

int32_t ExecuteCommandGetCombatTeam(CCreature* creature) {
    return creature ? creature->m_nCombatTeam : 0;
}

void ExecuteCommandSetCombatTeam(CCreature* creature, int32_t team) {
    if (IsNonPlayer(creature))
        creature->m_nCombatTeam = static_cast<uint16_t>(team);
}

int32_t ExecuteCommandGetFavoredMove(CCreature* creature) {
    return creature ? creature->m_nFavoredMove : 0;
}

void ExecuteCommandSetFavoredMove(CCreature* creature, FavoredMove move) {
    // A script can pass any number as the enum, so the range is tested here. A number outside it
    // leaves the old move in place.
    if (IsNonPlayer(creature) && move >= FavoredMove::None && move <= FavoredMove::Area)
        creature->m_nFavoredMove = static_cast<uint16_t>(move);
}

int32_t ExecuteCommandGetCombatNeutralBehavior(CCreature* creature) {
    return creature ? creature->m_nNeutralBehavior : 0;
}

void ExecuteCommandSetCombatNeutralBehavior(CCreature* creature, int32_t row) {
    // Open to the player too, and the row is passed on at its full width.
    if (creature)
        creature->SetCombatNeutralBehavior(row);
}

int32_t ExecuteCommandGetAttackPattern(CCreature* creature) {
    // Gives -1 and not 0 without a creature. The combat AI is used untested, so this relies on the
    // creature having one.
    return creature ? creature->m_pCombatAI->m_nAttackPattern : -1;
}

bool ExecuteCommandSetAttackPattern(CCreature* creature, int32_t row) {
    // False means either that there was no creature or that its AI reported failure.
    return creature && creature->m_pCombatAI->SetAttackPattern(row);
}

int32_t ExecuteCommandGetAvoidCombatState(CCreature* creature, int32_t state) {
    return creature ? creature->m_pCombatAI->GetAvoidState(state) : 0;
}

bool ExecuteCommandSetAvoidCombatState(CCreature* creature, int32_t state, int32_t value) {
    // State and value are passed on as they are, and the script gets the AI's own answer as to
    // whether they were taken.
    return creature && creature->m_pCombatAI->SetAvoidState(state, value);
}

// --- Any object that takes orders

int32_t ExecuteCommandGetAILevel(CGameObject_AI* ai) {
    // The parameter is the base with an AI and not a creature, so other kinds of objects can be
    // asked as well.
    return ai ? ai->m_nAILevel : -1;
}

void ExecuteCommandSetAILevel(CGameObject_AI* ai, int32_t level) {
    if (ai)
        ai->m_nAILevel = level;
}

int32_t ExecuteCommandGetPriorActivation(CGameObject_AI* ai) {
    return ai ? ai->m_nPriorActivation : 0;
}

// --- Followers

int32_t ExecuteCommandGetHenchmanCombatMode(int32_t slot) {
    // Followers are reached by slot through the player, so without a player the answer is -1.
    return Player() ? Player()->GetHenchmanCombatMode(slot) : -1;
}

void ExecuteCommandSetHenchmanCombatMode(int32_t slot, int32_t mode) {
    if (Player())
        Player()->SetHenchmanCombatMode(slot, static_cast<uint16_t>(mode));
}

} // namespace

void AddCombatAICommands(CommandTable& table) {
    table.Add(930, ExecuteCommandDisableCombatAI);
    table.Add(935, ExecuteCommandDisableCreatureCombatAI);

    table.Add(864, ExecuteCommandGetCombatTemplate);
    table.Add(865, ExecuteCommandSetCombatTemplate);
    table.Add(862, ExecuteCommandGetUseDefaultStyleAI);
    table.Add(863, ExecuteCommandSetUseDefaultStyleAI);

    table.Add(769, ExecuteCommandGetAggressivenessValue);
    table.Add(770, ExecuteCommandSetAggressivenessValue);
    table.Add(784, ExecuteCommandGetRecoveryTime);
    table.Add(785, ExecuteCommandSetRecoveryTime);
    // The handler subtracts the first number in this list from the number of the call, so a number
    // that breaks the sequence would ask for the wrong state.
    table.Add({GetAttackProbability, 794, 795, 796, 797, 798}, ExecuteCommandGetCombatProbabilities);
    table.Add(799, ExecuteCommandSetCombatProbabilities);

    table.Add(767, ExecuteCommandGetCombatTeam);
    table.Add(768, ExecuteCommandSetCombatTeam);
    table.Add(791, ExecuteCommandGetFavoredMove);
    table.Add(792, ExecuteCommandSetFavoredMove);
    table.Add(983, ExecuteCommandGetCombatNeutralBehavior);
    table.Add(984, ExecuteCommandSetCombatNeutralBehavior);
    table.Add(941, ExecuteCommandGetAttackPattern);
    table.Add(942, ExecuteCommandSetAttackPattern);
    table.Add(925, ExecuteCommandGetAvoidCombatState);
    table.Add(926, ExecuteCommandSetAvoidCombatState);

    table.Add(285, ExecuteCommandGetAILevel);
    table.Add(286, ExecuteCommandSetAILevel);
    table.Add(159, ExecuteCommandGetPriorActivation);

    table.Add(317, ExecuteCommandGetHenchmanCombatMode);
    table.Add(316, ExecuteCommandSetHenchmanCombatMode);
}
