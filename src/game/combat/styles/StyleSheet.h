#pragma once

// The tables that a row of the style groups names. Each is a worksheet of the group's workbook where the
// rules allow workbooks and the group asks for one, and otherwise a table among the resources.

#include <memory>

class C2DA;

enum class StyleSheet { Moves, Animations, CutsceneMoves, LevelUps };

// Null when the group has no such table.
std::unique_ptr<C2DA> LoadStyleSheet(int group, StyleSheet sheet);
// The row of the style groups that belongs to a row of the style list.
int GroupOfStyle(int style);
