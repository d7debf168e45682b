#pragma once

// The families of commands. Each has a source file of its name, and shows nothing else of itself.

#include "game/commands/CommandTable.h"

// Which of a pair of commands is meant: the one that starts a walk over a list, or the one that goes on.
enum class Walk { First, Next };

void AddActionCommands(CommandTable& table);
void AddCameraCommands(CommandTable& table);
void AddCombatCommands(CommandTable& table);
void AddCombatAICommands(CommandTable& table);
void AddCombatAreaCommands(CommandTable& table);
void AddConversationCommands(CommandTable& table);
void AddCreatureCommands(CommandTable& table);
void AddCutsceneCommands(CommandTable& table);
void AddEffectCommands(CommandTable& table);
void AddEventCommands(CommandTable& table);
void AddItemCommands(CommandTable& table);
void AddLookCommands(CommandTable& table);
void AddObjectCommands(CommandTable& table);
void AddPlaceCommands(CommandTable& table);
void AddPlayerCommands(CommandTable& table);
void AddQuestCommands(CommandTable& table);
void AddSceneCommands(CommandTable& table);
void AddScreenCommands(CommandTable& table);
void AddSoundCommands(CommandTable& table);
void AddStoryCommands(CommandTable& table);
void AddStyleCommands(CommandTable& table);
void AddSystemCommands(CommandTable& table);
void AddTextCommands(CommandTable& table);
void AddValueCommands(CommandTable& table);
void AddVariableCommands(CommandTable& table);

inline constexpr void (*COMMAND_FAMILIES[])(CommandTable&) = {
    AddActionCommands,     AddCameraCommands,       AddCombatCommands,   AddCombatAICommands,
    AddCombatAreaCommands, AddConversationCommands, AddCreatureCommands, AddCutsceneCommands,
    AddEffectCommands,     AddEventCommands,        AddItemCommands,     AddLookCommands,
    AddObjectCommands,     AddPlaceCommands,        AddPlayerCommands,   AddQuestCommands,
    AddSceneCommands,      AddScreenCommands,       AddSoundCommands,    AddStoryCommands,
    AddStyleCommands,      AddSystemCommands,       AddTextCommands,     AddValueCommands,
    AddVariableCommands,
};
